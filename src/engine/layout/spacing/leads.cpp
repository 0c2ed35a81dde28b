#include "engine/layout/spacing/leads.h"

#include <algorithm>

#include "engine/layout/passes/barlines.h"
#include "engine/layout/passes/cell_pass.h"
#include "engine/layout/passes/repeat_bars.h"
#include "engine/records/clef_chart.h"
#include "engine/reports/drawn_system.h"
#include "engine/score/measures/beat_chart.h"
#include "engine/score/measures/measure_rests.h"
#include "engine/score/measures/own_key_and_metre.h"
#include "engine/score/pitch/clefs.h"
#include "engine/score/pitch/key.h"
#include "engine/store/options/option_variables.h"

namespace {

constexpr OVPU kBehindAnnouncedKey = 12;  // the staff goes on a little

// A staff in a measure, as far as its signatures go.
struct StaffAt {
    int16_t staff;
    const MSPEC& record;
    const STAFFSPEC& definition;

    uint16_t key() const { return GetKeySig(staff, record.measure, true, nullptr, &record, &definition); }

    TIMESIG metre() const {
        FLOATS own;
        if (!definition.has(kStaffHasOwnMetre) || !own.Load(staff, record.measure) ||
            !(own.flags & kHasOwnMetre))
            return record.GetShownTimeSig();
        TIMESIG metre;
        own.flags& kShowsOtherOwnMetre ? own.GetDispTimeSig(metre) : own.GetTimeSig(metre);
        return metre;
    }
};

bool begins_system(LeadPlace place) { return place == kLeadAtStart || place == kLeadContinued; }

void choose_clef(StaffSigns& signs, const StaffAt& here, const StaffAt* before, LeadPlace place) {
    ClefLook look;
    const int16_t measure = here.record.measure;
    signs.clef = GetTransposedClef(here.staff, measure, 0, nullptr, &here.definition, &look);
    if (!begins_system(place) || look.hidden || here.definition.has(kStaffHidesClefs)) return;
    if (here.definition.is_tablature() && !here.definition.has(kTabShowsClef)) return;
    if (ShowClefFirstSystemOnly && before &&
        signs.clef ==
            GetTransposedClef(here.staff, int16_t(measure - 1), kMeasureEnd, nullptr, &before->definition))
        return;
    signs.clefPercent = look.mode == kClefAlwaysOwnSize && look.percent > 0 ? look.percent : int16_t(100);
}

void choose_key(StaffSigns& signs, const StaffAt& here, const StaffAt* before, LeadPlace place) {
    if (here.definition.has(kStaffHidesKeys)) return;
    const uint16_t key = here.key(), old = before ? before->key() : key;
    const bool changes = place != kLeadContinued && !KeysLookAlike(key, old);
    const bool announces = gCautionaryChanges & kCautionaryKey;
    const bool repeats = begins_system(place) && (!ShowKeyFirstSystemOnly || !before);
    if (place == kLeadAnnounced ? !changes || !announces : !changes && !repeats) return;
    signs.key = key;
    if (changes && !(place == kLeadAtStart && announces)) signs.cancelledKey = old;
}

void choose_metre(StaffSigns& signs, const StaffAt& here, const StaffAt* before, LeadPlace place) {
    if (place == kLeadContinued || here.definition.has(kStaffHidesMetres)) return;
    if (place == kLeadAnnounced && !(gCautionaryChanges & kCautionaryMetre)) return;
    const TIMESIG metre = here.metre();
    if (!before || !metre.LooksLike(before->metre())) signs.metre = metre;
}

// Each answers where it ends.

OVPU put_clef(const StaffSigns& signs, const STAFFSPEC& definition, EPOINT at, SignMode mode) {
    return drawclef(ClefChart[size_t(signs.clef)], at.x + OVPU(DefMusSepar.beforeClef), at.y,
                    signs.clefPercent, definition.GetLineSpacing(), mode) +
           OVPU(DefMusSepar.afterClef);
}

OVPU put_key(const StaffSigns& signs, const STAFFSPEC& definition, EPOINT at, SignMode mode,
             ERECT* drawn = nullptr) {
    const EKeySig cancelled(signs.cancelledKey.value_or(0));
    return DrawKeySignature(EKeySig(*signs.key), at.x, at.y, signs.clef, definition,
                            signs.cancelledKey ? &cancelled : nullptr, mode, drawn);
}

// The signs of all staves, and the room of the widest of each kind.
struct Signs {
    std::vector<StaffSigns> staves;
    OVPU clefs, keys, metres;
    bool all_come_back = true;  // after they were hidden
    bool changes = false;       // on a staff that was there before

    Signs(const SSYSINFO& system, const MSPEC& record, LeadPlace place) {
        const SuspendObjects only_measured;
        const MSPEC earlier(int16_t(record.measure - 1));
        for (const ShownStaff& staff : ShownStaves(system, record.measure)) {
            STAFFSPEC earlier_definition = staff.definition;
            if (earlier.measure) earlier_definition.ReloadStaffSpec(earlier.measure, 0);
            const StaffAt here{staff.staff, record, staff.definition};
            const StaffAt before{staff.staff, earlier, earlier_definition};
            // A staff that was hidden begins anew.
            const bool anew = place == kLeadInside && was_hidden(system, before);
            all_come_back &= anew;
            add(staff, here, earlier.measure ? &before : nullptr, anew ? kLeadAtStart : place);
            // The clef may have changed in the first piece. It gets the room of the one that the measure
            // begins with, which lines are filled with.
            if (const OVPU cut = system.tracker.firstFrom;
                place == kLeadContinued && cut != 0 && !staves.empty() && staves.back().slot == staff.slot) {
                const ODU time = OvpuToOdu(OVPU(record.width), cut, staff.staff, record.measure, 0);
                staves.back().clef = GetTransposedClef(staff.staff, record.measure, std::max(time - 1, ODU()),
                                                       nullptr, &here.definition);
            }
        }
    }

    OVPU width() const { return clefs + keys + metres; }

    // Answers where they end.
    OVPU place_from(OVPU x) {
        for (StaffSigns& signs : staves)
            signs.clefX = x, signs.keyX = x + clefs, signs.metreX = x + clefs + keys;
        return x + width();
    }

    OVPU room_before_repeat() const {
        const int16_t room = metres > 0  ? uRepeatAfterTimeSpace
                             : keys > 0  ? uRepeatAfterKeySpace
                             : clefs > 0 ? uRepeatAfterClefSpace
                                         : int16_t(0);
        return std::max(scaled(kStaffSpace, room, 64), OVPU());
    }

private:
    // On pages a long rest shows the staves of its first measure.
    static bool was_hidden(const SSYSINFO& system, const StaffAt& before) {
        if (!before.definition.has(kStaffIsHidden)) return false;
        int16_t measure = before.record.measure;
        return system.tracker.system == kScrollSystem || !FindMultiMeasureRests(measure, measure, &measure) ||
               STAFFSPEC(before.staff, measure, 0).has(kStaffIsHidden);
    }

    void add(const ShownStaff& staff, const StaffAt& here, const StaffAt* before, LeadPlace place) {
        StaffSigns signs;
        signs.slot = staff.slot;
        choose_key(signs, here, before, place);
        choose_metre(signs, here, before, place);
        if (signs.key || begins_system(place)) choose_clef(signs, here, before, place);
        // A small staff asks for the usual room, a large one for more.
        const auto widen = [&](OVPU& room, OVPU own) {
            room = std::max(room, scaled(own, std::max<int16_t>(staff.percent, 100), 100));
            changes |= place == kLeadInside && own > 0;
        };
        if (signs.clefPercent) widen(clefs, put_clef(signs, here.definition, {}, kMeasureSign));
        if (signs.key) widen(keys, put_key(signs, here.definition, {}, kMeasureSign, &signs.keyRect));
        if (signs.metre)
            widen(metres, DrawTimeSig(*signs.metre, 0, 0, here.definition, kMeasureSign, &signs.metreRect));
        if (signs.clefPercent || signs.key || signs.metre) staves.push_back(signs);
    }
};

}  // namespace

LeadPlace lead_place(const MEASUREPASS& pass) {
    return pass.is_continued() ? kLeadContinued : pass.atStart ? kLeadAtStart : kLeadInside;
}

const StaffSigns* Lead::of_slot(int16_t slot) const {
    const auto found = std::ranges::find(staves, slot, &StaffSigns::slot);
    return found == staves.end() ? nullptr : &*found;
}

bool ShowsChanges(const SSYSINFO& system, int16_t measure) {
    const Signs signs(system, MSPEC(measure), kLeadInside);
    return signs.all_come_back ? signs.width() > 0 : signs.changes;
}

Lead MeasureLead(const SSYSINFO& system, int16_t measure, LeadPlace place) {
    Lead lead;
    const MSPEC record(measure);
    if (!record.measure || system.staves.count() == 0) return lead;
    Signs signs(system, record, place);
    const Bar bar = begins_system(place) ? BarAtStart(system, measure, place == kLeadContinued)
                                         : BarBehind(system, int16_t(measure - 1), false);
    const OVPU bar_width = GetBarWidth(system, bar);
    lead.width = signs.place_from(bar_width);

    if (bar.forward) {
        lead.repeatWidth = GetRepeatDotsWidth(true) + (bar.backward ? OVPU() : bar_width);
        lead.width += GetRepeatDotsWidth(true);
    } else if (record.HasForwardRepeatBar() && place != kLeadContinued && ShowsRepeatBars(system, measure)) {
        const OVPU start = signs.width() > 0 ? lead.width : OVPU();
        lead.repeatX = start + signs.room_before_repeat();
        lead.width = *lead.repeatX + GetBarWidth(system, {.forward = measure}) + GetRepeatDotsWidth(true);
        lead.repeatWidth = lead.width - start;
    }
    lead.staves = std::move(signs.staves);
    return lead;
}

Lead MeasureTail(const SSYSINFO& system, int16_t next_measure) {
    Lead tail;
    if (system.staves.count() == 0) return tail;
    tail.width = GetBarWidth(system, BarBehind(system, int16_t(next_measure - 1), true));
    const MSPEC record(next_measure);
    if (!record.measure || system.tracker.system == kScrollSystem) return tail;
    Signs signs(system, record, kLeadAnnounced);
    tail.width = signs.place_from(tail.width);
    if (signs.keys > 0 && signs.metres == 0) tail.width += kBehindAnnouncedKey;
    tail.staves = std::move(signs.staves);
    tail.announcedMeasure = next_measure;
    return tail;
}

void DrawSigns(const CellPass& cell, const Lead& lead, OVPU barline_x) {
    const StaffSigns* signs = lead.of_slot(cell.slot);
    if (!signs) return;
    const auto at = [&](OVPU x) { return EPOINT{cell.own(barline_x + x), cell.reference}; };
    if (signs->clefPercent) {
        cell.file(Reported(Clef_Object(), DLOBJ_CLEF, kObjectClef,
                           [&] { put_clef(*signs, cell.definition, at(signs->clefX), kDrawSign); }));
    }
    if (signs->keyRect != ERECT()) {
        Key_Sig_Object key;
        key.announcedMeasure = lead.announcedMeasure;
        cell.file(Reported(key, DLOBJ_KEY_SIGNATURE, kObjectKeySignature,
                           [&] { put_key(*signs, cell.definition, at(signs->keyX), kDrawSign); }));
    }
    if (signs->metre) {
        Time_Sig_Object metre;
        metre.announcedMeasure = lead.announcedMeasure;
        cell.file(Reported(metre, DLOBJ_TIME_SIGNATURE, kObjectTimeSignature, [&] {
            DrawTimeSig(*signs->metre, at(signs->metreX).x, cell.reference, cell.definition, kDrawSign);
        }));
    }
}
