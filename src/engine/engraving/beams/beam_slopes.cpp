#include <algorithm>
#include <cstdlib>

#include "engine/engraving/beams/beam_alterations.h"
#include "engine/engraving/beams/beams.h"
#include "engine/engraving/notes/stems.h"
#include "engine/graphics/contexts/scaling.h"
#include "engine/records/tags.h"
#include "engine/score/frames/frame.h"
#include "engine/store/options/option_variables.h"
#include "engine/utility/texts/numbers.h"

// gBeamingStyle: how beams follow their notes.
enum BeamingStyle : int16_t {
    kSlopesWithEndNotes = 0,
    kFlatBeams = 1,
    kSlopesWithStandardNote = 2,
    kSlopesWithExtremeNote = 3,
};

namespace {

// Follows the outermost notes on one side of a group: whether they rise or fall all the way, and which one is
// nearest to the middle of the staff.
class StandardNoteInfo {
public:
    void CheckAndSetupStandardNote(OVPU value, int16_t entry, bool up, OVPU reference) {
        follow(value);
        const OVPU distance = OVPU(std::abs((value - reference).value));
        if (contour_ != kOne && value == value_ && distance == distance_) {
            ++count_;
        } else if (contour_ == kOne || distance < distance_ ||
                   (distance == distance_ && (up ? value > value_ : value < value_))) {
            value_ = value, distance_ = distance, entry_ = entry, count_ = 1;
        }
    }
    // Unless the notes lead one way, or away from the nearest one at an end.
    bool FlattenBasedOnStandardNote(int16_t first, int16_t last) const {
        if (contour_ == kRising || contour_ == kFalling) return false;
        return count_ > 1 || (entry_ != first && entry_ != last);
    }

private:
    enum Contour { kNone, kOne, kLevel, kRising, kFalling, kMixed };

    void follow(OVPU value) {
        const Contour step = value > before_ ? kRising : value < before_ ? kFalling : kLevel;
        contour_ = contour_ == kNone ? kOne : contour_ == kOne || contour_ == step ? step : kMixed;
        before_ = value;
    }

    Contour contour_ = kNone;
    OVPU before_, value_, distance_;
    int16_t entry_ = -1;
    int count_ = 0;
};

OFIX with_fonts(OVPU length) { return ScaledWithFonts(length); }

// What a group shows to one of its two beams.
struct Side {
    bool up;
    OVPU first, last;  // outermost notes at the ends of the group
    bool found = false;
    OVPU extreme;  // of all notes
    int16_t extremeEntry = -1;
    OFIX extremeX;
    StandardNoteInfo outline;

    Side(bool up, const TENTRY& start, const TENTRY& end) : up(up), first(height(start)), last(height(end)) {
        extreme = first;
        extremeX = stem_place(start, up);
    }
    OVPU height(const TENTRY& entry) const { return up ? adjstemhi(entry) : adjstemlo(entry); }

    void add(const TENTRY& entry, int16_t index, int16_t last_index) {
        const OVPU y = height(entry);
        outline.CheckAndSetupStandardNote(y, index, up, entry.stemReversalLine);
        if (!found || (up ? y > extreme : y < extreme)) {
            extreme = y, extremeEntry = index, extremeX = stem_place(entry, up);
            found = true;
        } else if (y == extreme && index != last_index) {
            extremeEntry = index;
        }
    }
    bool slopes(int16_t first_index, int16_t last_index) const {
        if (first == last) return false;
        switch (gBeamingStyle) {
            case kFlatBeams:
                return false;
            case kSlopesWithStandardNote:
                return !outline.FlattenBasedOnStandardNote(first_index, last_index);
            case kSlopesWithExtremeNote:
                return extremeEntry == first_index || extremeEntry == last_index;
            default:
                return true;
        }
    }
};

// The edge of a beam that looks away from its notes, from its left to its right end.
struct Edge {
    OFIX left, right;
};

// Moves the ends of a slightly sloped beam so that each hangs from a staff line, straddles it or sits on the
// next one: no wedge of white remains between beam and line. Lines lie `space` apart, one of them at
// `middle`.
Edge meet_lines(Edge edge, bool up, OFIX middle, OFIX space) {
    const OFIX width = ScaledWithFonts(DefBeamWidth), half = width / 2;
    if (edge.left == edge.right) return edge;
    const auto line_below = [&](OFIX y) {
        const int32_t above = (y - middle).value;
        return y - OFIX((above % space.value + space.value) % space.value);
    };
    const OFIX left_line = line_below(edge.left), right_line = line_below(edge.right);
    const OFIX from_line = edge.left - left_line;
    const OFIX rest = from_line == 0 ? space : from_line;  // an end on a line belongs to the space below it
    const bool right_on_line = edge.right == right_line;
    OFIX left, right;
    if (edge.left < edge.right) {
        left = rest >= half && rest < width ? half : OFIX();
        if (rest < width)
            right = right_on_line ? width - space : width;
        else
            right = half + right_line - left_line > space ? half - space : half;
    } else if (rest < width) {
        left = half;
        right = left + left_line < space + right_line ? OFIX() : space;
    } else {
        left = from_line == 0 ? width - space : width;
        right = half;
    }
    if (!up) left += width, right += width;  // the edge below
    return {left_line + left, right_line + right};
}

class Slopes {
public:
    Slopes(const LTGRAF& frame, int16_t first, int16_t last, bool grace_group)
        : frame_(frame),
          first_(first),
          last_(last),
          grace_group_(grace_group),
          start_(*frame.entry(first)),
          end_(*frame.entry(last)),
          line_(start_.stemReversalLine) {}

    BEAMINFO calculate();

private:
    template <class Visit>
    void for_members(Visit visit) const {
        for (int16_t i = first_; i >= 0 && i <= last_; i = frame_.NextEntryVoice(i)) {
            const TENTRY& entry = *frame_.entry(i);
            if ((entry.visibility & kShowsEntry) && entry.IsGraceNote() == grace_group_) visit(i, entry);
        }
    }
    static bool counts(const TENTRY& entry) { return entry.is_note() || (gBeamSettings & kBeamsMindRests); }

    bool direction(const Side& above, const Side& below) const;
    BeamLine place(const Side& side, OVPU reach) const;
    Edge fit_staff(const Side& side, const BeamLine& line, Edge edge) const;
    bool keeps_off_staff() const { return all_cross_ || grace_group_; }

    const LTGRAF& frame_;
    const int16_t first_, last_;
    const bool grace_group_;
    const TENTRY &start_, &end_;
    const OVPU line_;         // the middle of the staff
    bool all_cross_ = false;  // the notes lie on another staff
};

bool Slopes::direction(const Side& above, const Side& below) const {
    constexpr uint32_t kDecided = kStemFrozen | kVoice2 | kLaunchesVoice2;
    for (int16_t i = first_; i >= 0 && i <= last_; i = frame_.NextEntryVoice(i)) {
        const TENTRY& entry = *frame_.entry(i);
        if (entry.IsGraceNote() != grace_group_) continue;
        if (!(entry.flags & kStemFrozen) && (entry.drawFlags & (kForceStemUp | kForceStemDown)))
            return entry.drawFlags & kForceStemUp;
        if (grace_group_ || (entry.flags & kDecided)) return entry.IsUpstem();
    }
    const OVPU high = above.extreme - line_, low = line_ - below.extreme;
    if (high != low) return high < low;
    int balance = 0;  // notes above the middle, less those below
    for_members([&](int16_t, const TENTRY& entry) {
        for (const OVPU y : {adjstemhi(entry), adjstemlo(entry)})
            balance += (y > entry.stemReversalLine) - (y < entry.stemReversalLine);
    });
    return balance < 0;
}

// `reach` is how far the beam's outer edge lies from the outermost note. Heights count away from the notes in
// here, so that both sides are the same.
BeamLine Slopes::place(const Side& side, OVPU reach) const {
    const int away = side.up ? 1 : -1;
    const OFIX middle = OFIX(line_) * away;
    OFIX extreme = OFIX(side.extreme * away + reach);
    if (!keeps_off_staff()) extreme = std::max(extreme, middle);

    BeamLine line;
    line.thickness = -1;
    line.x = stem_place(start_, side.up);
    line.run = to_ovpu(stem_place(end_, side.up) - line.x);
    if (line.run == 0) line.run = 1;
    const bool flat = (start_.flags2 & kFlatBeam) || (start_.drawFlags & kDrawsFlatBeam);
    Edge edge{extreme, extreme};
    if (!flat && side.slopes(first_, last_)) {
        const OFIX most = std::max(with_fonts(uMAXSLOPE), OFIX());
        const OFIX rise = std::clamp(OFIX(side.last - side.first) * away, -most, most);
        edge.left = slopevertOFIX(line.run, to_ovpu(rise), side.extremeX, extreme, line.x);
        edge.right = edge.left + rise;
        if (!keeps_off_staff()) {
            const OFIX nearest = middle - with_fonts(uHMBEAMTIP);
            const OFIX short_by = nearest - std::min(edge.left, edge.right);
            if (short_by > 0) edge.left += short_by, edge.right += short_by;
        }
    } else if (start_.drawFlags & kFixedStemEnds) {
        edge.left = edge.right = away * (side.up ? start_.staffTop + start_.stemEndOffsetUp
                                                 : start_.staffBottom + start_.stemEndOffsetDown);
    }
    edge = {edge.left * away, edge.right * away};
    line.rise = to_ovpu(edge.right - edge.left);
    if (!(gBeamSettings & kBeamsIgnoreLines) && !grace_group_ && !end_.allcross())
        edge = fit_staff(side, line, edge);
    line.y = edge.left + (side.up ? OFIX() : ScaledWithFonts(DefBeamWidth));
    line.rise = to_ovpu(edge.right - edge.left);
    return line;
}

// Within the staff, beams slope little and meet its lines; stems get longer rather than too short.
Edge Slopes::fit_staff(const Side& side, const BeamLine& line, Edge edge) const {
    const OFIX space = start_.lineSpacing, middle = OFIX(line_);
    const OFIX half_width = ScaledWithFonts(DefBeamWidth) / 2;
    const auto outside = [&](OFIX y) { return std::abs((middle - y).value) > 2 * space.value; };
    if (space <= 0 || edge.left == edge.right ||
        (outside(edge.left + half_width) && outside(edge.right - half_width)))
        return edge;

    const OFIX most = space / 2;
    OFIX& shorter = (edge.left < edge.right) == side.up ? edge.left : edge.right;
    const OFIX other = (edge.left < edge.right) == side.up ? edge.right : edge.left;
    if (std::abs((edge.left - edge.right).value) > most.value) shorter = other + (side.up ? -most : most);
    edge = meet_lines(edge, side.up, middle, space);

    const OFIX step = side.up ? space : -space;
    for_members([&](int16_t, const TENTRY& entry) {
        if (!counts(entry)) return;
        const OFIX beam = slopevertOFIX(line.run, line.rise, line.x, edge.left, stem_place(entry, side.up));
        const OFIX stem = (beam - OFIX(side.height(entry))) * (side.up ? 1 : -1);
        if (stem < 3 * space) edge.left += step, edge.right += step;
    });
    return edge;
}

void alter(BeamLine& line, const TENTRY& start, int16_t tag) {
    BEAMALT& change = line.alteration;
    if (!(start.flags & kHasBeamAlterations) || !LoadBeamAlt(change, tag, start.entnum, 0)) return;
    line.altered = change.style == gBeamingStyle;
    if (!line.altered) {
        change = BEAMALT();
        return;
    }
    line.x += OVPU(change.leftHorz), line.y += OVPU(change.leftVert);
    line.run += OVPU(change.run), line.rise += OVPU(change.rise);
    if (line.run == 0) line.run = 1;
    line.thickness = change.thickness;
}

BEAMINFO Slopes::calculate() {
    Side above(true, start_, end_), below(false, start_, end_);
    ODU shortest = kQuarterNote;
    all_cross_ = true;
    for_members([&](int16_t i, const TENTRY& entry) {
        shortest = std::min(shortest, entry.duration);
        all_cross_ &= (entry.flags & kHasCrossStaffNotes) && entry.allcross();
        if (!counts(entry)) return;
        above.add(entry, i, last_);
        below.add(entry, i, last_);
    });

    BEAMINFO beam;
    beam.first = first_, beam.last = last_;
    beam.beams = int16_t(CountFlags(shortest));
    beam.up = direction(above, below);

    OVPU reach = to_ovpu(with_fonts(uSTEMLENGTH));
    if (start_.noteheadMode == kRhythmicNotes) reach += to_ovpu(ScaledWithFonts(start_.lineSpacing));
    reach += std::max(beam.beams - 2, 0) * to_ovpu(with_fonts(uBEAMSEPAR));
    beam.upStems = place(above, reach);
    beam.downStems = place(below, reach);
    alter(beam.upStems, start_, kUpBeamTag);
    alter(beam.downStems, start_, kDownBeamTag);
    return beam;
}

}  // namespace

BEAMINFO calcbeam(const LTGRAF& frame, int16_t first, int16_t last, bool grace_group) {
    return Slopes(frame, first, last, grace_group).calculate();
}

OFIX beam_height(const BeamLine& line, OFIX x) {
    return slopevertOFIX(line.run, line.rise, line.x, line.y, x);
}
OFIX beam_thickness(const BeamLine& line) {
    return line.thickness < 0 ? ScaledWithFonts(DefBeamWidth) : OFIX(line.thickness);
}
