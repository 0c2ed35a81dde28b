#include "engine/engraving/items/syllable_places.h"
#include "engine/engraving/shapes/kinds.h"
#include "engine/engraving/shapes/strokes.h"
#include "engine/graphics/contexts/bounds.h"
#include "engine/reports/find_cells.h"
#include "engine/reports/find_entries.h"
#include "engine/score/entries/durations.h"
#include "engine/score/marks/baselines.h"
#include "engine/score/marks/lyrics.h"
#include "engine/store/options/option_variables.h"
#include "engine/text/syllables.h"

namespace engraving {
namespace {

constexpr OVPU kBeforeSyllable = kStaffSpace / 2;  // behind a word extension

// The syllable of the end's lyric. A word that goes on in another kind of lyric names the number of the one
// it began in; then it is the first of that kind.
std::optional<LYRDATA> syllable_at(const SS_LYRIC_ENDPT& end) {
    LYRDATA lyric;
    for (int16_t inci = 0; lyric.LoadLyricData(end.tag, end.entry, inci); ++inci)
        if (lyric.lyric_number() == end.lyric) return lyric;
    return lyric.LoadLyricData(end.tag, end.entry, 0) ? std::optional(lyric) : std::nullopt;
}

// What hangs on a syllable, and lies on the baseline of its verse.
class OnSyllables : public SSDRAWCONTEXT {
public:
    using SSDRAWCONTEXT::SSDRAWCONTEXT;

protected:
    bool look_at_music() override {
        first_ = syllable_at(shape_.GetLyricStartPt());
        return first_.has_value();
    }

    bool place_end(ShapeSide side) override {
        SS_LYRIC_ENDPT end = side == kShapeStart ? shape_.GetLyricStartPt() : shape_.GetLyricEndPt();
        if (end.lyric < 0) end = shape_.GetLyricStartPt();
        const std::optional<LYRDATA> lyric = syllable_at(end);
        Lyric_Object drawn;
        IMTRACKER cell;
        if (!lyric || FindSysIMT(segment_.system.system, end.staff, end.measure, &cell) < 0 ||
            !GetLyricReport(end.staff, end.measure, end.entry, int16_t(lyric->lyric_number()), end.tag,
                            drawn) ||
            IsEmpty(drawn.bounds))
            return false;
        const ERECT text = UnscaledRect(drawn.bounds, aspect);
        const auto [point, offset] = connection(side);
        const EPOINT anchor{point == kSyllableLeft ? text.left : text.right,
                            GetVersePosition(cell, end.tag, *lyric)};
        points.ends[side] = {{anchor.x + OVPU(offset.x), anchor.y + OVPU(offset.y)}, {anchor}};
        return true;
    }

    // The baseline of the verse in this system, where the first syllable isn't.
    OVPU continued_height(const IMTRACKER& cell) const {
        return GetVersePosition(cell, shape_.startLyricTag, *first_);
    }

    std::optional<LYRDATA> first_;

private:
    OVPU GetVersePosition(const IMTRACKER& cell, int16_t tag, const LYRDATA& lyric) const {
        return GetLyricBaseline(segment_.staves[kShapeStart].GetHarmonicMidLine(cell.referenceY), tag,
                                int16_t(lyric.lyric_number()), cell.system, cell.staff,
                                OVPU(lyric.vertOffset));
    }
};

class Hyphens : public OnSyllables {
public:
    using OnSyllables::OnSyllables;

    std::vector<EPOINT> handles() const override { return {}; }

    void draw() const override {
        const auto text = LockSyllable(lyric_text_kind(shape_.startLyricTag),
                                       uint16_t(first_->lyric_number()), first_->syllable);
        if (text)
            DrawHyphenDashes(float(start().x), float(end().x), float(start().y), text->style,
                             !segment_.has(kShapeEnd), !segment_.has(kShapeStart));
    }

private:
    enum AtSystemStart : int16_t { kAlways = 0, kUnlessSyllableFollows = 1 };

    SSENTCNCTSTYLE connection(ShapeSide side) const override { return StdHyphenConnectStyles[side]; }

    bool place_at_break(ShapeSide side, const IMTRACKER& cell, EPOINT& point) const override {
        if (side == kShapeEnd) return true;
        point.y = continued_height(cell);
        return segment_.type == kMiddleSegment || SmartHyphenStart == kAlways ||
               (SmartHyphenStart == kUnlessSyllableFollows && !ends_at_start_of(cell));
    }

    bool ends_at_start_of(const IMTRACKER& cell) const {
        const SS_ENTRY_ENDPT end = segment_.entry(kShapeEnd);
        const ENTREPORT* entry = FindEntryReport(end.staff, end.measure, end.entry);
        return end.measure == cell.measure && entry && entry->elapsed <= cell.IMTStartODU();
    }
};

class WordExtension : public OnSyllables {
public:
    using OnSyllables::OnSyllables;

    std::vector<EPOINT> handles() const override { return {level_end()}; }

    // A long syllable can reach beyond the note on which it ends.
    void draw() const override {
        if (const OVPU length = end().x - start().x; length > 0 && length >= WordExtMinLength)
            stroke_polyline({start(), level_end()}, DefWordExtLineWidth);
    }

private:
    // Of WordExtConnectStyles.
    enum Row { kStart, kToNote, kLeftEdge, kRightEdge, kToDots, kToDuration, kShortest, kNoLength, kByHand };

    Row end_row() const {
        if (shape_.endLyric < 0) return kNoLength;
        if (shape_.start.point.position == shape_.end.point.position) return kShortest;
        if (!WordExtOffsetToNotehead) return kToDuration;
        if (shape_.HasManualPositioning()) return kByHand;
        return CountDots(entries_[kShapeEnd].report.duration) ? kToDots : kToNote;
    }

    SSENTCNCTSTYLE connection(ShapeSide side) const override {
        return WordExtConnectStyles[side == kShapeStart ? kStart : end_row()];
    }

    bool look_at_music() override {
        const bool needs_note = shape_.IsLyricAndEntryBased() && segment_.has(kShapeEnd);
        return OnSyllables::look_at_music() &&
               (!needs_note || entries_[kShapeEnd].find(segment_.entry(kShapeEnd)));
    }

    bool place_end(ShapeSide side) override {
        if (side == kShapeEnd && shape_.IsLyricAndEntryBased()) return place_on_entry(side);
        if (!OnSyllables::place_end(side)) return false;
        SEGMENT_POINTS::End& end = points.ends[side];
        const SSENDPTADJ& by_hand = segment_.term(side).adjustment;
        end.adjusted = by_hand != SSENDPTADJ();
        if (end.adjusted) end.point = {end.anchor.at.x + OVPU(by_hand.x), end.anchor.at.y + OVPU(by_hand.y)};
        return true;
    }

    bool place_at_break(ShapeSide side, const IMTRACKER&, EPOINT& point) const override {
        point.x += OVPU(WordExtConnectStyles[side == kShapeStart ? kLeftEdge : kRightEdge].offset.x);
        return true;
    }

    void place_controls() override {
        if (segment_.has(kShapeEnd) && !points.ends[kShapeEnd].adjusted) stay_off_next_syllable();
        // The left edge keeps to the verse also when it was moved by hand.
        IMTRACKER cell;
        if (!segment_.has(kShapeStart) &&
            FindSysIMT(segment_.system.system, segment_.staff(), segment_.system.firstMeasure, &cell) >= 0)
            points.ends[kShapeStart].point.y =
                continued_height(cell) + OVPU(connection(kShapeStart).offset.y);
    }

    // A long one begins before its note.
    void stay_off_next_syllable() {
        const SS_ENTRY_ENDPT last = segment_.entry(kShapeEnd);
        const int16_t lyric = int16_t(first_->lyric_number());
        const auto behind = std::min(int16_t(last.measure + 1), segment_.system.lastMeasure);
        bool passed = false;
        IterateEntryReports({last.staff, last.measure, behind}, [&](const WalkedEntry& next) {
            if (!next.onPage) return false;
            if (next.report.entnum == last.entry) return passed = true;
            if (!passed) return true;
            for (const Lyric_Object& syllable : next.report.attached.list<Lyric_Object>()) {
                if (syllable.tag != shape_.startLyricTag || syllable.lyric != lyric) continue;
                OVPU& x = points.ends[kShapeEnd].point.x;
                x = std::min(x, UnscaledRect(syllable.bounds, aspect).left - kBeforeSyllable);
                return false;
            }
            return true;
        });
    }
};

}  // namespace

std::unique_ptr<SSDRAWCONTEXT> new_hyphens(const ShapeSegment& segment) {
    return std::make_unique<Hyphens>(segment);
}
std::unique_ptr<SSDRAWCONTEXT> new_word_extension(const ShapeSegment& segment) {
    return std::make_unique<WordExtension>(segment);
}

}  // namespace engraving
