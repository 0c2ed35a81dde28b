#include "app/tools/simple_entry/entry_picture.h"

#include <algorithm>

#include "app/shell/palettes/palette.h"
#include "app/tools/simple_entry/tool_state.h"
#include "engine/engraving/notes/noteheads.h"
#include "engine/engraving/notes/stems.h"
#include "engine/graphics/contexts/canvas_context.h"
#include "engine/graphics/contexts/gstate.h"
#include "engine/graphics/contexts/scaling.h"
#include "engine/records/music_symbols.h"
#include "engine/reports/page.h"
#include "engine/score/entries/entry.h"
#include "engine/store/options/option_variables.h"
#include "platform/drawing/icons.h"

namespace {

constexpr float kStemLength = 84, kGap = 8;          // OVPU
constexpr float kTickFrom = 24, kTickTo = 40;        // above and below the head
constexpr float kReach = 160;                        // of head, stem and signs around the head's middle
constexpr float kButtonSize = 20, kMostButtons = 4;  // dots

// Draws at the scale of the staff; x moves on to the right.
class Painter {
public:
    Painter(const EntryPicture& picture, const IMTRACKER& cell)
        : picture_(picture),
          state_(gSimpleToolState),
          tablature_(cell.tablature),
          top_(cell.topLine),
          bottom_(cell.bottomLine),
          spacing_(std::max(to_ovpu(cell.lineSpacing), OVPU(1))),
          size_(float(cell.staffScale) / float(GetCurrentEPagePtr()->viewScale)),
          x_(float(picture.x) * float(cell.systemScale) / float(cell.staffScale)),
          y_(cell.referenceY - to_ovpu(cell.lineSpacing / 2 * picture.staffPos)) {}

    // On the page.
    EFRECT Extent() const {
        return {(x_ - kReach) * size_, (float(std::max(y_, top_)) + kReach) * size_, (x_ + kReach) * size_,
                (float(std::min(y_, bottom_)) - kReach) * size_};
    }

    void Draw() {
        const ESCALING scaling(GState::CurGState.document_scaling * size_);
        context().CreateOrvenaPen(kPenWithDocument, DefLegerlineWidth);
        const float middle = x_;
        left_ = x_ - kGap;
        if (state_.repitchMode || state_.GetDoTask(kDurationModes))
            DrawEntry();
        else
            context().EGC_Ellipse(x_, y_, 2 * kGap, 2 * kGap, kPenWidth, false), x_ += 2 * kGap;
        for (const float side : {1, -1})
            if (picture_.overEntry)
                context().EGC_Line(middle, float(y_) + side * kTickFrom, middle, float(y_) + side * kTickTo);
        if (picture_.withMarks) DrawMarks();
    }

private:
    static EGraphicsContext& context() { return GetGraphicsContext(); }

    void DrawEntry() {
        TENTRY entry;
        entry.duration = state_.repitchMode ? kQuarterNote : state_.GetDuration(false);
        set_bits(entry.flags, kNoteEntry, !state_.GetDoTask(kRestMode));
        context().font.SetFont(entry.is_note() ? kFontNoteheads : kFontRests);
        const uint16_t head = GetNoteheadChar(entry);
        const float width = context().EGC_CharWidth(head);
        left_ = x_ - width / 2;
        x_ = context().EGC_Char(head, left_, y_);
        if (entry.is_rest()) return;

        if (!tablature_) {
            doledg(int16_t((y_ - top_).value / spacing_.value), top_, spacing_, OVPU(left_), OVPU(width));
            doledg(int16_t((bottom_ - y_).value / spacing_.value), bottom_, -spacing_, OVPU(left_),
                   OVPU(width));
        }
        if (state_.repitchMode || entry.duration >= kWholeNote) return;
        float end = float(y_) + kStemLength;
        if (CountFlags(entry.duration)) {
            context().font.SetFont(kFontFlags);
            end = DrawUpFlag(entry.duration, OVPU(left_), end, x_ - float(OVPU(left_)), true);
        }
        context().EGC_Stem(x_, float(y_) + kGap / 2, end, kPenLeftOf);
        if (CountFlags(entry.duration)) x_ += width / 2;
    }

    void DrawMarks() {
        context().font.SetFont(kFontMusic);
        if (state_.IsToolActive(kDotTool)) {
            const OVPU in_a_space = picture_.staffPos % 2 ? y_ : y_ + spacing_ / 2;
            x_ = context().EGC_Char(MusicSymbols[kSymbolDot], x_ + kGap, in_a_space);
        }
        for (const auto& [button, symbol] : {std::pair{kSharpTool, kSymbolSharp},
                                             {kFlatTool, kSymbolFlat},
                                             {kNaturalTool, kSymbolNatural}}) {
            const uint16_t sign = MusicSymbols[symbol];
            if (state_.IsToolActive(button) && !tablature_)
                context().EGC_Char(sign, left_ - kGap - context().EGC_CharWidth(sign), y_);
        }

        platform::Point at = HardContext().place(x_ + 2 * kGap, float(y_));
        for (const TMXTOOLID button :
             {kHalfStepUpTool, kHalfStepDownTool, kTieTool, kTupletTool, kGraceNoteTool, kEraserTool}) {
            if (!state_.IsToolActive(button)) continue;
            draw_icon(HardContext().canvas(), GetToolButton(button).icon,
                      {at.x, at.y, at.x + kButtonSize, at.y + kButtonSize}, on_canvas(picture_.color));
            at.x += kButtonSize;
        }
    }

    EntryPicture picture_;
    KCSimpleToolState state_;
    bool tablature_;
    OVPU top_, bottom_, spacing_;
    float size_;  // of the staff on the page
    float x_, left_ = 0;
    OVPU y_;
};

}  // namespace

OverlayItem EntryPicture::In(const IMTRACKER& cell) const {
    const Painter painter(*this, cell);
    return OverlayItem::drawing(painter.Extent(), withMarks ? kMostButtons * kButtonSize : 1, color,
                                [painter] { Painter(painter).Draw(); });
}
