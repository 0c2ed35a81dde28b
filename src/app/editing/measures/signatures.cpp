#include "app/editing/measures/signatures.h"

#include <algorithm>

#include "app/editing/measures/cut_measures.h"
#include "app/editing/measures/moved_barlines.h"
#include "app/editing/measures/rebar.h"
#include "app/editing/measures/tap_tempo_notes.h"
#include "app/editing/notes/ties.h"
#include "app/shell/life/preferences.h"
#include "engine/score/frames/frame.h"
#include "engine/score/measures/beat_chart.h"
#include "engine/score/measures/measure.h"
#include "engine/score/measures/own_key_and_metre.h"
#include "engine/score/measures/pickup.h"
#include "engine/score/pages/parts.h"
#include "engine/score/pitch/key.h"
#include "engine/score/staves/staff.h"
#include "engine/score/staves/staff_slots.h"
#include "engine/score/time/time_signature.h"
#include "engine/store/current_document.h"
#include "engine/store/notices.h"

namespace {

const Preferences kRebarSettings{
    Preference(186, RebarStopFlags),
    Preference(188, RebeamOnRebar),
    Preference(248, RebarWhenTimeSigChanged),
};

// ---- keys

// A key that comes to have the accidentals of the given one gets its mode too.
uint16_t shifted_key(uint16_t old_key, int shift, uint16_t given, bool wrap) {
    if (!is_linear_key(old_key)) return given;
    const int accidentals = int8_t(key_accidentals(old_key) + shift);
    const bool arrives = is_linear_key(given) && accidentals == key_accidentals(given);
    const uint16_t key = linear_key(key_mode(arrives ? given : old_key), accidentals);
    return wrap ? WrapKey(key) : key;
}

// The notes on the two sides of the barline have changed in different ways.
void drop_ties_that_lead_nowhere(int16_t only_staff, int16_t before_barline) {
    TGRAF frame;
    for (const int16_t staff : only_staff ? std::vector{only_staff} : AllStaves())
        for (int16_t layer = 0; layer < kLayers; ++layer)
            if (frame.fetch_GHFRAME(staff, before_barline, layer))
                frame.SaveTGRAF(staff, before_barline, layer, nullptr, kCheckTies, false, false, true);
}

// ---- metres

// 0 unless the region is one staff that has metres of its own.
int16_t staff_with_own_metre(const TMXREGION& region) {
    const int16_t staff = region.start.slot == region.end.slot ? GetInst(region.start) : int16_t(0);
    return staff && STAFFSPEC(staff, region.start.measure, 0).has(kStaffHasOwnMetre) ? staff : int16_t(0);
}

TIMESIG copy_of_metre(const TIMESIG& metre) {
    TIMESIG copy;
    copy.DeepCopyTimeSig(metre);
    return copy;
}

template <class Record>
void replace_metre(Record& record, const TIMESIG& real, const TIMESIG* shown) {
    record.DeleteTimeSig();
    record.DeleteDispTimeSig();
    record.SetTimeSig(copy_of_metre(real));
    if (shown) record.SetDispTimeSig(copy_of_metre(*shown));
}

// `shown` is null where the real one shows.
void store_metre(int16_t staff, int16_t measure, const TIMESIG& real, const TIMESIG* shown) {
    if (!staff) {
        MSPEC record(measure);
        replace_metre(record, real, shown);
        set_bits(record.flags3, kShowsOtherMetre, shown != nullptr);
        record.SaveMSPEC();
    } else if (FLOATS own; own.Load(staff, measure)) {
        replace_metre(own, real, shown);
        own.flags |= kHasOwnMetre;
        set_bits(own.flags, kShowsOtherOwnMetre, shown != nullptr);
        own.Save(staff, measure);
        notices::times_changed(false);
    }
}

// Of the measures, and of the staves that don't follow them.
std::vector<SaveMeasDur> lengths_of(const std::vector<int16_t>& measures) {
    std::vector<SaveMeasDur> lengths;
    const auto note = [&](int16_t staff, int16_t measure, const TIMESIG& metre) {
        const ODU start = GetMeasureStart(measure);
        lengths.push_back({staff, measure, metre.CalcTotalDuration() - start, start});
    };
    for (const int16_t measure : measures) note(0, measure, MSPEC(measure).GetTimeSig());
    for (const int16_t staff : AllStaves())
        for (const int16_t measure : measures)
            if (FLOATS::Exist(staff, measure)) note(staff, measure, TIMESIG(staff, measure));
    return lengths;
}

void renew_beat_charts(int16_t first, int16_t last) {
    for (const int16_t part : ScoreAndParts()) {
        const StCurrentPart there(part);
        for (int16_t measure = first; measure <= last; ++measure) {
            const MSPEC record(measure);
            if (!record.uses_beat_chart()) continue;
            DeleteBeatChart(measure);
            CreateBeatChart(measure, record.width, record.GetTimeSig());
        }
    }
}

}  // namespace

void SetKeySignature(uint16_t key, int16_t first, int16_t last, const KeySetting& how) {
    const StCurrentPart score(0);
    first = std::max<int16_t>(first, 1), last = std::min(last, CountMeasures());
    if (first > last) return;
    const uint16_t first_key = StoredKey(how.staff, first);
    const bool shifts = how.shift_following && is_linear_key(first_key);
    const int shift = key_accidentals(key) - key_accidentals(first_key);

    using Move = std::pair<uint16_t, uint16_t>;  // from one key to another; {}: the key stays
    Move move_before;
    std::vector<int16_t> seams;  // measures whose notes move otherwise than those of the next
    for (int16_t measure = first; measure <= last; ++measure) {
        const uint16_t old_key = StoredKey(how.staff, measure);
        const uint16_t new_key = shifts && measure > first ? shifted_key(old_key, shift, key, how.wrap) : key;
        if (old_key != new_key) spKeyChange(how.mode, measure, old_key, new_key, how.staff);
        StoreKey(how.staff, measure, new_key);
        const Move move = old_key == new_key ? Move() : Move(old_key, new_key);
        if (std::exchange(move_before, move) != move && measure > 1) seams.push_back(int16_t(measure - 1));
    }
    if (move_before != Move() && last < CountMeasures()) seams.push_back(last);

    DoCheckEntryTies(MakeStackRegion(kScoreStaves, first, last));
    for (const int16_t measure : seams) drop_ties_that_lead_nowhere(how.staff, measure);
}

int16_t LastMeasureInKey(int16_t staff, int16_t measure) {
    const uint16_t key = StoredKey(staff, measure);
    while (measure < CountMeasures() && StoredKey(staff, int16_t(measure + 1)) == key) ++measure;
    return measure;
}

bool SetTimeSignature(TIMESIG& real, TIMESIG& shown, const TMXREGION& region) {
    const int16_t staff = staff_with_own_metre(region);
    const std::vector<int16_t> measures = RegionMeasures(region);
    const StCurrentPart score(0);
    Rebar rebar{.stops = RebarStopFlags,
                .layers = Reach::kEverything,
                .rebeam = RebeamOnRebar,
                .fill_empty = true,
                .fill_short = true,
                .lengths = lengths_of(measures)};
    MovedBarlines barlines(measures);
    const TIMESIG* other = real.LooksLike(shown) ? nullptr : &shown;
    for (const int16_t measure : measures) store_metre(staff, measure, real, other);
    real.DeleteTimeSig();
    shown.DeleteTimeSig();
    if (measures.empty()) return true;

    const int16_t first = measures.front(), last = measures.back(), before = CountMeasures();
    const auto new_last = [=] { return int16_t(last + CountMeasures() - before); };
    const bool rebars = RebarWhenTimeSigChanged && !barlines.is_empty();
    if (first == 1 && GetPickupValue(1) > 0) UpdatePlaceHolders(false);
    if (rebars && !staff && !barlines.MakeMeasures()) return false;
    renew_beat_charts(first, new_last());
    CreateDefaultTapTempoStaffNotes(first, new_last(), true);
    if (rebars && staff) {
        if (!MMReBarMusic(MakeRegion(kScoreStaves, staff, first, 0, staff, last, kMeasureEnd), rebar))
            return false;
    } else if (rebars) {
        const int16_t last_source = barlines.old_last();
        std::erase_if(rebar.lengths, [=](const auto& length) { return length.measure > last_source; });
        for (auto added = last_source; added++ < barlines.last();) rebar.lengths.push_back({0, added, 0});
        const TMXREGION music = MakeStackRegion(kScoreStaves, first, std::max(last_source, barlines.last()));
        if (!MMReBarMusic(music, rebar) || !barlines.Follow()) return false;
    }
    if (rebars && new_last() < CountMeasures()) drop_ties_that_lead_nowhere(staff, new_last());
    return true;
}

TIMESIG GetShownTimeSig(int16_t staff, int16_t measure) {
    FLOATS own;
    if (!staff || !own.Load(staff, measure) || !(own.flags & kHasOwnMetre))
        return MSPEC(measure).GetShownTimeSig();
    TIMESIG shown;
    own.GetDispTimeSig(shown);
    return shown;
}

void SetRegionToNextTimeSig(TMXREGION& region) {
    const int16_t staff = staff_with_own_metre(region);
    int16_t& last = region.end.measure = region.start.measure;
    const int16_t whole = WholeMeasureBeside(staff, last);
    const TIMESIG shown = GetShownTimeSig(staff, last), real(staff, whole ? whole : last);
    const ODU length = real.CalcTotalDuration();
    const auto goes_on = [&](int16_t next) {
        const TIMESIG metre(staff, next);
        const bool is_cut = length == shown.CalcTotalDuration() && metre.CalcTotalDuration() < length;
        return (metre == real || is_cut) && GetShownTimeSig(staff, next).LooksLike(shown);
    };
    while (last < CountMeasures() && goes_on(int16_t(last + 1))) ++last;
}
