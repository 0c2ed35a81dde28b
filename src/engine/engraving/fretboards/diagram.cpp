#include "engine/engraving/fretboards/diagram.h"

#include <string>

#include "engine/graphics/contexts/bounds.h"
#include "engine/graphics/contexts/colors.h"
#include "engine/graphics/contexts/context.h"
#include "engine/graphics/contexts/gstate.h"
#include "engine/graphics/contexts/scaling.h"
#include "engine/graphics/paths/polycurves.h"
#include "engine/graphics/paths/shape_records.h"
#include "engine/score/chords/fret_group.h"
#include "engine/score/chords/fret_presets.h"
#include "engine/score/chords/fret_style.h"
#include "engine/score/marks/chords.h"
#include "engine/store/options/option_variables.h"

namespace {

constexpr int16_t kWhiteShade = 100;

float ovpus_of(FretStyleData::Distance distance) { return EFLOAT(length_of(distance)); }
float size_of(FretStyleData::Distance distance) { return std::max(ovpus_of(distance), 0.f); }

// False when there is no such shape.
bool draw_own_shape(int16_t shape, float x, float y) {
    if (!shape || !SHAPEDEF::Exist(shape)) return false;
    drawshape(OVPU(x), OVPU(y), shape, nullptr, true);
    return true;
}

class Diagram {
public:
    Diagram(const KCFretboard& board, FPOINT handle, const KCFretStyle& style, int strings)
        : board_(board),
          style_(style),
          grid_(board, style, strings),
          middle_(handle.x - ovpus_of(style.handleX)),
          top_(handle.y - ovpus_of(style.handleY)) {}

    void draw() const {
        draw_grid();
        for (const KCFretCell cell : board_.cells) {
            if (!has_string(cell.string()) || cell.row() > grid_.frets + 1) continue;
            const FPOINT at{middle_ + grid_.x_of(cell.string()), top_ + grid_.y_of(cell.row())};
            if (cell.marks()) draw_marks(cell, at);
            if (cell.finger()) draw_finger(cell, at);
        }
        for (const KCFretBarre barre : board_.barres)
            if (has_string(barre.first_string()) && has_string(barre.last_string()) &&
                barre.row <= grid_.frets + 1)
                draw_barre(barre);
        if (board_.flags & (kFretboardUpTheNeck | kFretboardShowsNumber)) draw_fret_number();
    }

private:
    bool has_string(int string) const { return string >= 1 && string <= grid_.strings; }
    void set_pen(float width, int16_t shade = 0) const {
        context_.CreateOrvenaPen(kPenWithDocument, width, 0, 0, shade);
    }

    // The outer lines reach over the corners.
    void draw_grid() const {
        const float left = middle_ - grid_.width() / 2, right = left + grid_.width();
        set_pen(grid_.fretWidth);
        for (int row = 1; row < grid_.frets + (style_.showsLastFret ? 1 : 0); ++row) {
            const float y = top_ + grid_.end_of(row) - grid_.fretWidth / 2;
            const float inset = row < grid_.frets ? grid_.stringWidth / 2 : 0;
            context_.EGC_Line(left + inset, y, right - inset, y);
        }
        const float upper = top_ - grid_.topLine / 2;
        set_pen(grid_.topLine);
        context_.EGC_Line(left, upper, right, upper);

        const float lower =
            top_ + grid_.end_of(grid_.frets) - (style_.showsLastFret ? grid_.fretWidth / 2 : 0);
        set_pen(grid_.stringWidth);
        for (int string = 1; string <= grid_.strings; ++string)
            context_.EGC_Line(middle_ + grid_.x_of(string), lower, middle_ + grid_.x_of(string), upper);
    }

    void draw_marks(KCFretCell cell, FPOINT at) const {
        const auto is_ours = [&](FretMark mark, int16_t shape) {
            return (cell.marks() & mark) && !draw_own_shape(shape, at.x, at.y);
        };
        const float size = std::min(grid_.fretGap, grid_.stringGap) * 6 / 7;
        const float nearer = cell.row() == 0 ? at.y - grid_.fretGap / 5 : at.y;
        set_pen(grid_.fretWidth * 3 / 4);
        if (is_ours(kClosedMark, style_.closedShape)) context_.EGC_Ellipse(at.x, at.y, size, size, 0, true);
        if (is_ours(kOpenMark, style_.openShape))
            context_.EGC_Ellipse(at.x, nearer, size, size, grid_.fretWidth * 5 / 12, true, kWhiteShade);
        if (is_ours(kMutedMark, style_.mutedShape))
            for (const float half = size * 5 / 12; const float rise : {half, -half})
                context_.EGC_Line(at.x - half, nearer - rise, at.x + half, nearer + rise);
        if (is_ours(kCustomMark, style_.customShape))
            context_.EGC_Polygon(at.x, at.y, size, size, 4, OVPU(1), true, kWhiteShade);
    }

    void draw_finger(KCFretCell cell, FPOINT at) const {
        setfont(style_.fingerNumberFont);
        const auto character = uint16_t(cell.finger() == kThumb ? 'T' : '0' + cell.finger());
        const float height = context_.font.metrics().ascent, base = at.y - height / 2;
        if (!cell.marks() && cell.row() >= 1 && cell.row() <= grid_.frets) {
            const float more = ovpus_of(style_.whiteout);
            set_pen(2 * grid_.stringWidth, kWhiteShade);
            context_.EGC_Line(at.x, base + height + more, at.x, base - more);
        }
        const SAVECOLOR color;
        if (style_.whiteFingerNumbers && (GetUseOrvenaColoring() || (cell.marks() & kClosedMark)))
            SetTrueOrvenaColor(ECOLOR_WHITE);
        context_.EGC_Char(character,
                          at.x - context_.EGC_CharWidth(character) / 2 + ovpus_of(style_.fingerNumberX),
                          base + ovpus_of(style_.fingerNumberY));
    }

    void draw_barre(KCFretBarre barre) const {
        const int span = barre.last_string() - barre.first_string();
        if (span < 1) return;
        const float left = middle_ + grid_.x_of(barre.last_string()),
                    width = float(span) * grid_.string_pitch();
        const float y = top_ + grid_.end_of(barre.row) + grid_.fretWidth;
        if (style_.barreShape && SHAPEDEF::Exist(style_.barreShape)) return draw_barre_shape(left, y, width);

        const float inset = span == 1 ? width / 8 : width * 7 / 32;
        const float outer = y + grid_.fretGap * 7 / (span == 1 ? 16.f : 10.f);
        const float inner = outer - grid_.fretGap * float(span + 4) / 24;
        const float right = left + width;
        POLYCURVE crescent;
        crescent.AddMoveTo({left, y});
        crescent.AddCurveTo({left + inset, outer}, {right - inset, outer}, {right, y});
        crescent.AddCurveTo({right - inset, inner}, {left + inset, inner}, {left, y});
        set_pen(EFLOAT(OFIX(1)));
        context_.EGC_PolyCurve(crescent, true, 0, true);
    }

    void draw_barre_shape(float left, float y, float width) const {
        const ERECT own = [this] {
            const SuspendObjects only_measured;
            return drawshape(0, 0, style_.barreShape, nullptr, false);
        }();
        const int32_t percent =
            own.right > own.left ? rounded(100 * width / float(own.right - own.left)) : 100;
        if (percent > 0) drawshape(OVPU(left), OVPU(y), style_.barreShape, nullptr, true, percent);
    }

    void draw_fret_number() const {
        setfont(style_.fretNumberFont);
        context_.EGC_String(
            std::to_string(board_.fretNumber) + style_.GetFretNumText(),
            middle_ + (grid_.width() + grid_.stringGap) / 2 + ovpus_of(style_.fretNumberX),
            top_ - (grid_.fret_pitch() + context_.font.metrics().ascent) / 2 + ovpus_of(style_.fretNumberY));
    }

    EGraphicsContext& context_ = GetGraphicsContext();
    const KCFretboard& board_;
    const KCFretStyle& style_;
    const FretGrid grid_;
    const float middle_, top_;
};

}  // namespace

FretGrid::FretGrid(const KCFretboard& board, const KCFretStyle& style, int strings)
    : strings(std::max(strings, 1)),
      frets(board.GetNumFrets()),
      stringGap(size_of(style.stringGap)),
      stringWidth(size_of(style.stringWidth)),
      fretGap(size_of(style.fretGap)),
      fretWidth(size_of(style.fretWidth)),
      topLine(board.is_up_the_neck() ? fretWidth : size_of(style.nutWidth)) {}

void DrawFretboard(const KCFretboard& board, FPOINT handle, const KCFretStyle& style,
                   const KCFretInst& instrument) {
    const SAVEPEN pen;
    const SAVEFONT font;
    const ESCALING scaling;
    const float percent = GetGlobalFretPercent();
    GState::CurGState.SetOrvenaScalingRelative_Float(percent);
    GState::CurGState.SetFontScalingRelative_Float(percent);
    Diagram(board, {handle.x * 100 / percent, handle.y * 100 / percent}, style, instrument.GetNumStrings())
        .draw();
}

void DrawFretboardDiagram(const ChordAssign& chord, const EKeySig& key, OVPU x, OVPU y) {
    KCFretGroup group;
    if (group.LoadFretGroup(chord, false, key))
        DrawFretboard(group.active(), {float(x), float(y)}, KCFretStyle(chord.fretStyle), group.instrument());
}

void DrawFretboardOfCharacter(uint16_t character, OVPU x, OVPU y) {
    const std::optional<FretPreset> preset = FindFretPreset(character);
    if (!preset) return;
    KCFretboard board;
    CreateBoard(board, *preset);
    DrawFretboard(board, {float(x), float(y)}, KCFretStyle(gDefFretStyleID), KCFretInst());
}
