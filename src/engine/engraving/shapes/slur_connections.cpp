#include "engine/engraving/shapes/slur_connections.h"

#include <optional>

#include "engine/reports/entry_report.h"
#include "engine/score/entries/entry.h"

namespace {

bool is_up(uint32_t entry_flags) { return entry_flags & kStemUp; }
bool is_up(const ENTREPORT& entry) { return is_up(entry.entryFlags); }
bool has_stem(const ENTREPORT& entry) { return entry.has(kReportHasStem) && !entry.is_rest(); }
bool beam_leaves(const ENTREPORT& entry) {
    return entry.stemType == kBeamStartStem || entry.stemType == kBeamInsideStem;
}
bool beam_arrives(const ENTREPORT& entry) {
    return entry.stemType == kBeamInsideStem || entry.stemType == kBeamEndStem;
}

// The rows of a slur on one side, by what it finds there.
struct Rows {
    SMARTDIR direction;
    SLUR_CONNECT_IDX startHead, startStem, startFlag, startBeam, endHead, endStem, endBeam;

    SlurConnections between(const ENTREPORT& start, const ENTREPORT& end) const {
        const auto meets_stem = [&](const ENTREPORT& entry) {
            return has_stem(entry) && is_up(entry) == (direction == kShapeAbove);
        };
        SlurConnections slur{direction, startHead, endHead};
        if (meets_stem(start))
            slur.start = beam_leaves(start)               ? startBeam
                         : start.stemType == kFlaggedStem ? startFlag
                                                          : startStem;
        if (meets_stem(end)) slur.end = beam_arrives(end) ? endBeam : endStem;
        return slur;
    }
};
constexpr Rows kOver{kShapeAbove,    kStartOverHead, kStartOverStem, kStartOverFlag,
                     kStartOverBeam, kEndOverHead,   kEndOverStem,   kEndOverBeam};
constexpr Rows kUnder{kShapeBelow,     kStartUnderHead, kStartUnderStem, kStartUnderFlag,
                      kStartUnderBeam, kEndUnderHead,   kEndUnderStem,   kEndUnderBeam};
constexpr Rows kOverMixed{kShapeAbove,    kStartOverHead, kStartOverMixedStem, kStartOverMixedFlag,
                          kStartOverBeam, kEndOverHead,   kEndOverMixedStem,   kEndOverBeam};

// Between fret numbers, on the side that has no stems.
std::optional<SlurConnections> on_tablature(SMARTDIR wanted, const ENTREPORT& start, const ENTREPORT& end) {
    constexpr uint16_t kStemBits = kReportTabStems | kReportStemForcedUp | kReportStemForcedDown;
    if (start.notation != kTablature || end.notation != kTablature) return {};
    if ((start.reportFlags ^ end.reportFlags) & kStemBits) return {};
    SMARTDIR side = wanted == kShapeBelow ? kShapeBelow : kShapeAbove;
    if (start.has(kReportTabStems)) {
        if (!start.has(kReportStemForcedUp) && !start.has(kReportStemForcedDown)) return {};
        side = start.has(kReportStemForcedUp) ? kShapeBelow : kShapeAbove;
        if (wanted == -side) return {};
    }
    return side == kShapeAbove ? SlurConnections{side, kStartOverFret, kEndOverFret}
                               : SlurConnections{side, kStartUnderFret, kEndUnderFret};
}

std::optional<SlurConnections> from_grace_notes(const CALCSLURSTATE& state, SMARTDIR wanted,
                                                const ENTREPORT& start, const ENTREPORT& end) {
    if (!state.leadsFromGraceNotes) return {};
    const bool may_go_under = wanted != kShapeAbove, may_go_over = wanted != kShapeBelow;
    if (may_go_under && is_up(start) && !is_up(end) && end.notes.count() <= 1)
        return {
            {kShapeBelow, kStartUnderGraceHead, has_stem(end) ? kEndBeforeStemAfterGrace : kEndUnderHead}};
    if (may_go_over && is_up(start) && is_up(end) && state.voice == kShapeAbove)
        return {{kShapeAbove, beam_leaves(start) ? kStartOverBeam : kStartOverGraceStem,
                 has_stem(end) ? kEndOverStemAfterGrace : kEndOverHead}};
    if (may_go_under && !is_up(start) && !is_up(end) && state.voice == kShapeBelow)
        return {{kShapeBelow, beam_leaves(start) ? kStartUnderBeam : kStartUnderGraceStem,
                 has_stem(end) ? kEndUnderStemAfterGrace : kEndUnderHead}};
    return {};
}

}  // namespace

void SlurConnections::go_over_stem_tip(ShapeSide side) {
    for (const Rows& rows : {kOver, kUnder, kOverMixed}) {
        if (side == kShapeStart && (start == rows.startStem || start == rows.startFlag))
            start = rows.startBeam;
        if (side == kShapeEnd && end == rows.endStem) end = rows.endBeam;
    }
}

void CALCSLURSTATE::add(uint32_t entry_flags) {
    const bool grace = entry_flags & kGraceNote, up = is_up(entry_flags);
    leadsFromGraceNotes = any_ && only_grace_notes_ && !grace;
    only_grace_notes_ &= grace;
    any_ = true;
    if (!(entry_flags & kNoteEntry)) return;  // a rest has no stem to go by
    if (!grace && voice == kShapeAutomatic && (entry_flags & (kStemFrozen | kVoice2 | kLaunchesVoice2)))
        voice = up ? kShapeAbove : kShapeBelow;
    const bool both = entry_flags & (kSplitStem | kDoubleStem);
    hasUpStems |= both || up;
    hasDownStems |= both || !up;
}

SMARTDIR CALCSLURSTATE::side(SMARTDIR wanted) const {
    if (wanted != kShapeAutomatic) return wanted;
    if (voice != kShapeAutomatic) return voice;
    return hasUpStems && !hasDownStems ? kShapeBelow : kShapeAbove;
}

SlurConnections BuildSlurDrawContext(const CALCSLURSTATE& state, SMARTDIR wanted, const ENTREPORT& start,
                                     const ENTREPORT& end) {
    if (const auto slur = on_tablature(wanted, start, end)) return *slur;
    if (const auto slur = from_grace_notes(state, wanted, start, end)) return *slur;
    const SMARTDIR side = state.side(wanted);
    const bool mixed = state.hasUpStems && state.hasDownStems && state.voice != side;
    SlurConnections slur = (side == kShapeBelow ? kUnder : mixed ? kOverMixed : kOver).between(start, end);
    if (slur.start == kStartOverMixedFlag && state.leadsFromGraceNotes) slur.start = kStartOverGraceStem;
    return slur;
}
