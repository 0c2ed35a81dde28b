#include <algorithm>
#include <vector>

#include "engine/engraving/beams/beam_alterations.h"
#include "engine/engraving/beams/beams.h"
#include "engine/engraving/notes/stems.h"
#include "engine/engraving/part_listener.h"
#include "engine/engraving/progress.h"
#include "engine/engraving/staff_frames.h"
#include "engine/graphics/contexts/bounds.h"
#include "engine/graphics/contexts/context.h"
#include "engine/graphics/contexts/gstate.h"
#include "engine/graphics/contexts/scaling.h"
#include "engine/records/callbacks.h"
#include "engine/records/tags.h"
#include "engine/reports/cell.h"
#include "engine/reports/drawing_state.h"
#include "engine/score/entries/durations.h"
#include "engine/score/time/time_signature.h"
#include "engine/store/options/option_variables.h"
#include "engine/store/tables/entry_details.h"

namespace {

// TENTRY::beamDirection: a bit for each beam that leaves the entry to the right, and one for each that
// arrives from the left. Level 0 is the first beam.
constexpr int kMarkedLevels = 8;
uint16_t leaves(int level) { return level < kMarkedLevels ? uint16_t(1 << level) : uint16_t(0); }
uint16_t arrives(int level) { return uint16_t(leaves(level) << kMarkedLevels); }

// Entries of the group that stand under one beam, as places in the list of members.
struct Run {
    int first, last;
};

// The stems between which a piece of a beam lies.
struct Ends {
    OFIX left, right;
    EPEN_VMODE leftSide, rightSide;
};

// Draws the beams on one side of a group, level by level.
class BeamSide {
public:
    BeamSide(STGRAF& staff, int16_t first, int16_t last, const BEAMINFO& beam, bool grace_group,
             const EntryPass& pass)
        : pass_(pass),
          frame_(staff.frame()),
          up_(beam.up),
          line_(up_ ? beam.upStems : beam.downStems),
          thickness_(beam_thickness(line_)),
          step_((up_ ? -1 : 1) * ScaledWithFonts(uBEAMSEPAR)) {
        for (int16_t i = first; i >= 0 && i <= last; i = frame_.NextEntryVoice(i))
            if (frame_.entry(i)->IsGraceNote() == grace_group) members_.push_back(i);
        load_extension(staff.cell);
    }

    void draw_all() {
        if (members_.empty()) return;
        draw_first_beam();
        int levels = 0;
        for (size_t i = 0; i < members_.size(); ++i)
            levels = std::max(levels, CountFlags(member(int(i)).duration));
        for (int level = 1; level < levels; ++level) draw_level(level);
    }

private:
    TENTRY& member(int i) const { return *frame_.entry(members_[size_t(i)]); }
    int last_member() const { return int(members_.size()) - 1; }
    const TENTRY& start() const { return member(0); }

    void load_extension(const IMTREPORT* cell);
    void draw_first_beam();
    void draw_level(int level);
    Run find_run(int first, ODU value) const;
    // Beams over rests join notes, unless the rests have stems.
    bool can_end(int i) const { return member(i).is_note() || (gBeamSettings & kBeamedRestStems); }
    bool carries(int i, ODU value) const;
    bool breaks(int i, ODU value) const;

    bool is_reversed(int i) const { return member(i).flags & (up_ ? kReverseUpStem : kReverseDownStem); }
    int levels_beyond(Run run, ODU value) const;
    void join_reversed_stems(Run run, const BeamLine& line) const;
    BeamLine alter(BeamLine line, const TENTRY& entry, ODU value, bool& altered) const;
    void draw_run(Run run, int level, BeamLine line);
    void draw_stub(int i, int level, BeamLine line);
    bool stub_points_right(int i, int level, bool& chosen) const;
    bool leads_on(int i) const;

    Ends ends(Run run) const {
        const TENTRY &left = member(run.first), &right = member(run.last);
        return {stem_place(left, up_), stem_place(right, up_), stem_side(left, up_), stem_side(right, up_)};
    }
    void beamer(const BeamLine& line, const Ends& ends) const;
    bool shows_beams(const TENTRY& entry) const {
        return (entry.drawFlags & kDrawsStems) && entry.noteheadMode != kSlashes;
    }
    DrawnBeam report(const TENTRY& entry, const BeamLine& line, const Ends& ends, int16_t tag) const {
        return {entry,     members_[0], line.run, line.rise,  line.x, line.y,
                ends.left, ends.right,  up_,      thickness_, tag};
    }

    const EntryPass& pass_;
    LTGRAF& frame_;
    const bool up_;
    const BeamLine& line_;
    const OFIX thickness_;
    const OFIX step_;  // from one beam to the next, towards the notes
    std::vector<int16_t> members_;
    BeamExtension extension_;
};

void BeamSide::load_extension(const IMTREPORT* cell) {
    const int16_t tag = up_ ? kUpBeamExtensionTag : kDownBeamExtensionTag;
    if (members_.empty() || !(start().flags & kHasBeamExtensions) ||
        !LoadEntryDetail(tag, start().entnum, 0, &extension_)) {
        extension_ = BeamExtension();
        return;
    }
    if (!cell || cell->cell.stretch <= 0) return;
    for (int16_t* length : {&extension_.left, &extension_.right})
        *length = saturated<int16_t>(scaled(*length, cell->cell.stretch, 10000));
}

void BeamSide::beamer(const BeamLine& line, const Ends& ends) const {
    if (uSTEMLENGTH == 0 && uSTEM2 == 0) return;
    const OFIX origin = GState::CurGState.music_left;
    GetGraphicsContext().EGC_Beam(ends.left + origin, beam_height(line, ends.left), ends.right + origin,
                                  beam_height(line, ends.right), thickness_, ends.leftSide, ends.rightSide);
}

void BeamSide::draw_first_beam() {
    for (int i = 0; i <= last_member(); ++i) {
        member(i).beamDirection = uint16_t((i < last_member() ? leaves(0) : 0) | (i > 0 ? arrives(0) : 0));
    }
    Ends where = ends({0, last_member()});
    if (gPartListener) {
        const int16_t tag = up_ ? kUpBeamTag : kDownBeamTag;
        gPartListener->beam(report(start(), line_, where, line_.altered ? tag : int16_t(0)));
    }
    if (extension_.extends(512)) where.left += OVPU(extension_.left), where.right += OVPU(extension_.right);
    if (gPartListener)
        gPartListener->beam_extension(
            report(start(), line_, where, up_ ? kUpBeamExtensionTag : kDownBeamExtensionTag));
    if (shows_beams(start())) beamer(line_, where);
}

// ---- the further beams. `value` is the longest duration that has one, and names the level in records.

bool BeamSide::carries(int i, ODU value) const {
    const TENTRY& entry = member(i);
    return (entry.visibility & kShowsEntry) && entry.duration < 2 * value &&
           (entry.is_note() || (gBeamSettings & kSecondaryOverRests));
}
bool BeamSide::breaks(int i, ODU value) const {
    const TENTRY& entry = member(i);
    return (entry.flags & kHasBeamBreaks) && DoSecBeamBreak(entry.entnum, value);
}

Run BeamSide::find_run(int first, ODU value) const {
    Run run{first, first};
    while (run.last < last_member() && carries(run.last + 1, value) && !breaks(run.last + 1, value))
        ++run.last;
    while (run.last > run.first && !can_end(run.last)) --run.last;
    return run;
}

void BeamSide::draw_level(int level) {
    const ODU value = ODU(512 >> level);
    BeamLine line = line_;
    line.y += level * step_;
    for (int i = 0; i <= last_member(); ++i) {
        if (!carries(i, value) || !can_end(i)) continue;
        const Run run = find_run(i, value);
        BeamLine own = line;
        int reversed = 0;
        for (int m = run.first; m <= run.last; ++m) reversed += is_reversed(m);
        if (reversed == run.last - run.first + 1)
            own.y = line_.y - levels_beyond(run, value) * step_;
        else if (reversed)
            join_reversed_stems(run, line);

        const bool extended = extension_.extends(value) && ((run.first == 0 && extension_.left) ||
                                                            (run.last == last_member() && extension_.right));
        if (run.first != run.last || extended)
            draw_run(run, level, own);
        else
            draw_stub(i, level, own);
        i = run.last;
    }
}

// Where all stems come from the far side, the beam lies there too, as near to the first one as the beams of
// the neighbours allow: they end at the run.
int BeamSide::levels_beyond(Run run, ODU value) const {
    const auto missing = [&](int neighbour, int broken_at) {
        int levels = 0;
        for (ODU longer = 2 * value; longer < 512; longer *= 2, ++levels)
            if (neighbour >= 0 && neighbour <= last_member() && carries(neighbour, longer) &&
                !breaks(broken_at, longer))
                break;
        return levels;
    };
    const int before = missing(run.first - 1, run.first);
    const int after = run.last < last_member() ? missing(run.last + 1, run.last + 1) : missing(-1, 0);
    return 1 + std::min(before, after);
}

// Stems from the far side reach through the first beam to this one.
void BeamSide::join_reversed_stems(Run run, const BeamLine& line) const {
    const OFIX lift = (up_ ? 1 : -1) * ScaledWithFonts(DefStemLift);
    for (int i = run.first; i <= run.last; ++i) {
        if (!is_reversed(i)) continue;
        const OFIX x = stem_place(member(i), up_);
        draw_stem_line(x, beam_height(line, x) - thickness_ / 2, beam_height(line_, x) + lift,
                       stem_side(member(i), up_));
    }
}

BeamLine BeamSide::alter(BeamLine line, const TENTRY& entry, ODU value, bool& altered) const {
    BEAMALT change;
    altered = (entry.flags & kHasBeamAlterations) &&
              FindBeamAlt(change, up_ ? kUpSecondaryBeamTag : kDownSecondaryBeamTag, entry.entnum, value);
    if (!altered) return line;
    line.x += OVPU(change.leftHorz), line.y += OVPU(change.leftVert);
    line.run += OVPU(change.run), line.rise += OVPU(change.rise);
    if (line.run == 0) line.run = 1;
    return line;
}

void BeamSide::draw_run(Run run, int level, BeamLine line) {
    const ODU value = ODU(512 >> level);
    for (int i = run.first; i <= run.last; ++i)
        member(i).beamDirection |=
            uint16_t((i < run.last ? leaves(level) : 0) | (i > run.first ? arrives(level) : 0));
    const TENTRY& first = member(run.first);
    bool altered = false;
    line = alter(line, first, value, altered);
    Ends where = ends(run);
    if (gPartListener) {
        const int16_t tag = up_ ? kUpSecondaryBeamTag : kDownSecondaryBeamTag;
        DrawnBeam drawn = report(first, line, where, altered ? tag : int16_t(0));
        drawn.index = members_[size_t(run.first)], drawn.level = value;
        gPartListener->beam(drawn);
    }
    if (extension_.extends(value)) {
        if (run.first == 0) where.left += OVPU(extension_.left);
        if (run.last == last_member()) where.right += OVPU(extension_.right);
    }
    if (shows_beams(first)) beamer(line, where);
}

// ---- stubs: beams of a single entry

void BeamSide::draw_stub(int i, int level, BeamLine line) {
    TENTRY& entry = member(i);
    const ODU value = ODU(512 >> level);
    if (entry.noteheadMode == kSlashes) return;
    bool chosen = false, altered = false;
    const bool right = stub_points_right(i, level, chosen);
    entry.beamDirection |= right ? leaves(level) : arrives(level);
    line = alter(line, entry, value, altered);
    const OFIX length = ScaledWithFonts(uBeamStubLength);
    Ends where = ends({i, i});
    if (right)
        where.right = where.left + length, where.rightSide = kPenRightOf;
    else
        where.left = where.right - length, where.leftSide = kPenLeftOf;
    if (OrvenaCallBacks.stubDrawn)
        OrvenaCallBacks.stubDrawn(entry, int16_t(value.value), chosen, OFIX(entry.hpos), right);
    if (shows_beams(start())) beamer(line, where);
}

bool BeamSide::stub_points_right(int i, int level, bool& chosen) const {
    const TENTRY& entry = member(i);
    const ODU value = ODU(512 >> level);
    bool left = false;
    chosen = (entry.flags & kHasBeamAlterations) && ChosenStubDirection(entry.entnum, value, left);
    if (chosen) return !left;
    if (i == 0) return true;
    if (i == last_member()) return false;
    const bool goes_on = entry.beamDirection & leaves(level - 1);
    const bool comes = entry.beamDirection & arrives(level - 1);
    if (!goes_on || !comes) return !comes;
    if (breaks(i, value)) return true;
    if (breaks(i + 1, value)) return false;
    return leads_on(i);
}

// Whether the entry belongs to the next one rather than to the one before: it stands on the stronger time.
bool BeamSide::leads_on(int i) const {
    const TENTRY &entry = member(i), &before = member(i - 1), &next = member(i + 1);
    if (pass_.metre.IsComposite()) {
        if (before.duration == 3 * entry.duration) return false;
        return next.duration == 3 * entry.duration || before.duration < next.duration;
    }
    const auto offset = [&](const TENTRY& at) {
        return at.elldur - pass_.metre.GetBeatStart(pass_.metre.FindBeat(at.elldur));
    };
    const ODU own = offset(entry), following = offset(next);
    const ODU beat = ODU(pass_.metre.beatDur);
    for (ODU unit = beat / ((2 << CountDots(beat)) - 1); unit > 0; unit /= 2) {
        if (own % unit == 0) return true;
        if (following % unit == 0) return false;
    }
    return true;
}

}  // namespace

void bmdraw(STGRAF& staff, int16_t first, int16_t last, const BEAMINFO& beam, bool grace_group,
            const EntryPass& pass) {
    if (!(DrawFlags & kDrawEntries)) return;
    tell_progress(kStageBeams, pass.state);
    EOBJDATA object;
    object.StartOrvenaObject(kObjectBeam);
    BeamSide(staff, first, last, beam, grace_group, pass).draw_all();
    object.EndOrvenaObject();
}
