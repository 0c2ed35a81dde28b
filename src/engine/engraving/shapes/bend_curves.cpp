#include <algorithm>
#include <string>

#include "engine/engraving/shapes/kinds.h"
#include "engine/engraving/shapes/styled_lines.h"
#include "engine/graphics/contexts/context.h"
#include "engine/graphics/contexts/gstate.h"
#include "engine/graphics/fonts/typed_text.h"
#include "engine/graphics/paths/shape_path.h"
#include "engine/records/entry_flags.h"
#include "engine/reports/find_entries.h"
#include "engine/store/options/option_variables.h"
#include "engine/utility/texts/texts.h"
#include "texts/304-messages.h"

namespace engraving {
namespace {

constexpr int kWholeSpan = 2048;  // in control points

// The size of a bend, over its tip. 0 semitones stand for a quarter tone.
void DrawBendCurveText(int semitones, EPOINT tip) {
    constexpr OVPU kLift = 8;
    EGraphicsContext& context = GetGraphicsContext();
    // It begins so many halves of its width before the tip.
    const auto write = [&](const std::string& text, EFONTIDX font, int halves) {
        setfont(OrvenaFonts[font]);
        context.EGC_StringOVPU(text, tip.x - context.EGC_StringWidthOVPU(text) * halves / 2, tip.y + kLift);
    };
    if (semitones < 2) return write(semitones ? "1/2" : "1/4", kFontBendFractions, 1);
    if (semitones == 2 && GuitarBendUseFull)
        return write(ToDocumentText(HardGetString(kFullBend), OrvenaFonts[kFontFullBends].id), kFontFullBends,
                     1);
    write(std::to_string(semitones / 2), kFontBendNumbers, semitones % 2 ? 3 : 1);
    if (semitones % 2) write("1/2", kFontBendFractions, 0);
}

// A bend on tablature: an arrow from a fret number up to above the staff, or from there down to one.
class BendCurve : public SSDRAWCONTEXT {
public:
    using SSDRAWCONTEXT::SSDRAWCONTEXT;

    void draw() const override {
        const auto& [first, second] = points.controls;
        EGraphicsPath path;
        path.SetPathFloat(true);
        path.Append_st_startobject(0, 0);
        AppendLineStyle(path, line_style_or_solid(shape_.lineStyle), segment_.type);
        path.Append_st_curve(first.x - start().x, first.y - start().y, second.x - first.x, second.y - first.y,
                             end().x - second.x, end().y - second.y);
        path.Append_st_stroke();
        path.Append_End();
        path.ProcessPath(start().x, start().y, true);
        if (GuitarBendGenText && segment_.has(kShapeEnd) && (semitones_ > 0 || rows_[kShapeEnd] >= kBeside))
            DrawBendCurveText(semitones_, end());
    }

private:
    // Of BendCurveConnectStyles. The higher ones clear a number on the first string.
    enum Row { kAtNote, kTip, kRelease, kOverNote, kHigherRelease, kHigherTip, kBeside, kHigherBeside };

    bool look_at_music() override {
        if (!find_entries()) return false;
        const SS_ENTRY_ENDPT from = segment_.entry(kShapeStart), to = segment_.entry(kShapeEnd);
        if (from.entry != to.entry && follows_rest(to)) return false;
        semitones_ = to.GetPitch() - from.GetPitch();
        if (semitones_ < 0) {
            direction = kShapeAbove;
            rows_[kShapeStart] = reaches_over_staff(kShapeStart) ? kHigherRelease : kRelease;
            rows_[kShapeEnd] = kOverNote;
        } else if (semitones_ == 0 && from.entry == to.entry) {
            rows_[kShapeEnd] = reaches_over_staff(kShapeEnd) ? kHigherBeside : kBeside;
        } else {
            direction = kShapeBelow;
            rows_[kShapeEnd] = reaches_over_staff(kShapeEnd) ? kHigherTip : kTip;
        }
        return true;
    }

    bool follows_rest(const SS_ENTRY_ENDPT& end) const {
        const ENTREPORT& its = entries_[kShapeEnd].report;
        bool rest = false;
        IterateEntryReports({end.staff, segment_.entry(kShapeStart).measure, end.measure, its.layer,
                             (its.entryFlags & kVoice2) != 0, true},
                            [&](const WalkedEntry& walked) {
                                if (walked.report.entnum == end.entry) return false;
                                rest = !(walked.report.entryFlags & kNoteEntry);
                                return true;
                            });
        return rest;
    }

    bool reaches_over_staff(ShapeSide side) const {
        const ENTREPORT& entry = entries_[side].report;
        return entry.notes.count() &&
               entry.GetHVal(int16_t(entry.notes.count() - 1)) >= entry.staffY - kStaffSpace / 2;
    }

    bool is_over_staff(ShapeSide side) const { return rows_[side] != kAtNote && rows_[side] != kOverNote; }
    SSENTCNCTSTYLE connection(ShapeSide side) const override { return BendCurveConnectStyles[rows_[side]]; }

    std::optional<EPOINT> anchor_on_entry(ShapeSide side) const override {
        std::optional<EPOINT> anchor = SSDRAWCONTEXT::anchor_on_entry(side);
        if (anchor && is_over_staff(side))
            anchor->y = entries_[side].cell.topLine + OVPU(connection(side).offset.y);
        return anchor;
    }

    bool place_at_break(ShapeSide side, const IMTRACKER& cell, EPOINT& point) const override {
        point.x += side == kShapeStart ? SlurLeftBreakHorzAdj : SlurRightBreakHorzAdj;
        point.y = cell.topLine + OVPU(is_over_staff(side) ? connection(side).offset.y : 0);
        return true;
    }

    // It sets out level, and arrives upright.
    void place_controls() override {
        const std::optional<SSCTLPTADJ> by_hand = controls_by_hand();
        points.controlsAdjusted = by_hand.has_value();
        const int16_t arrival = end().y < start().y ? kWholeSpan / 2 : -kWholeSpan / 2;
        const SSCTLPTADJ controls = by_hand.value_or(SSCTLPTADJ{kWholeSpan, 0, 0, arrival});
        const auto share = [](OVPU span, int part) {
            return scaled(std::max({span, -span, OVPU(1)}), part, kWholeSpan);
        };
        const OVPU wide = end().x - start().x, high = end().y - start().y;
        points.controls[0] = {start().x + share(wide, controls.x1), start().y + share(high, controls.y1)};
        points.controls[1] = {end().x + share(wide, controls.x2), end().y + share(high, controls.y2)};
    }

    Row rows_[2] = {kAtNote, kTip};
    int semitones_ = -1;
};

}  // namespace

std::unique_ptr<SSDRAWCONTEXT> new_bend_curve(const ShapeSegment& segment) {
    return std::make_unique<BendCurve>(segment);
}

}  // namespace engraving
