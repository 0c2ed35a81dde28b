#include "app/settings/choosers/selection_cells.h"

#include <algorithm>
#include <string>

#include "app/dialogs/display.h"
#include "app/settings/bracket_dialog.h"
#include "app/settings/choosers/paper_paint.h"
#include "engine/engraving/expressions/shape_expression.h"
#include "engine/engraving/expressions/text_expression.h"
#include "engine/engraving/fretboards/previews.h"
#include "engine/engraving/items/chord_suffixes.h"
#include "engine/engraving/notes/noteheads.h"
#include "engine/engraving/shapes/styled_lines.h"
#include "engine/graphics/contexts/bounds.h"
#include "engine/graphics/fonts/document_fonts.h"
#include "engine/graphics/fonts/font_metrics.h"
#include "engine/graphics/fonts/typed_text.h"
#include "engine/graphics/paths/shape_records.h"
#include "engine/score/chords/fret_group.h"
#include "engine/score/marks/articulations.h"
#include "engine/score/performance/exec_shape.h"
#include "engine/score/pitch/key.h"
#include "engine/store/options/option_variables.h"
#include "engine/store/tables/arrays.h"
#include "engine/store/tables/others.h"
#include "engine/utility/texts/unicode.h"
#include "platform/windows/look.h"

namespace {

constexpr double kCellMargin = 6;
constexpr double kSymbolZoom = 1.5;  // at their size on the page, dots and dashes can hardly be told apart
constexpr double kAnyZoom = 1000;
constexpr int16_t kStemConnectionSize = 24;
constexpr platform::Color kCellNumberColor{110, 110, 110};

platform::Rect inset_cell(const platform::Rect& r, double by) {
    return {r.left + by, r.top + by, r.right - by, r.bottom - by};
}
platform::Rect upper_half(const platform::Rect& r) {
    return {r.left, r.top, r.right, (r.top + r.bottom) / 2};
}
platform::Rect lower_half(const platform::Rect& r) {
    return {r.left, (r.top + r.bottom) / 2, r.right, r.bottom};
}

platform::Font cell_text_font() {
    return platform::window_font().with_size(platform::window_font().size() * 0.75);
}

// In the cell's top left corner, or so far right of it. Answers its width.
double DrawCellText(platform::Canvas& canvas, std::string_view text, const platform::Rect& cell,
                    double indent = 0, platform::Color color = kCellNumberColor) {
    const platform::Font font = cell_text_font();
    return canvas.text(font, to_utf16(text), {cell.left + 4 + indent, cell.top + 1 + font.ascent()}, color);
}

double DrawCellNumber(platform::Canvas& canvas, int number, const platform::Rect& cell) {
    return DrawCellText(canvas, std::to_string(number), cell);
}

ORVENAFONT scaling_font(ORVENAFONT font) {
    font.effects &= uint16_t(~(kFontAbsolute | kFontHidden));
    return font;
}

double dots_of_size(int16_t points) { return points * HardContext().dots_per_inch_y / 72.; }

// Below the number. The line's height counts with the character, so that all which fit share a baseline.
void draw_cell_character(platform::Canvas& canvas, uint16_t code, const ORVENAFONT& font,
                         platform::Rect cell) {
    const CFontMetrics& metrics = MetricsOf(font);
    if (metrics.names_glyphs() ? !metrics.GetGlyphIndex(code) : code < ' ') return;
    cell.top += CalcCellTextHeight() - 2;
    DrawToFit(canvas, inset_cell(cell, 2), 1, [&] {
        setfont(scaling_font(font));
        GetGraphicsContext().EGC_Char(code, 0, 0);
        const float em = font.size * 4.f;
        if (!metrics.names_glyphs()) UpdateOrvenaObject(em * 0.9f, 0, -em * 0.25f, 0);
    });
}

ORVENAFONT font_of_connection(const STEMCONNECT& connection) {
    return {connection.font, kStemConnectionSize, 0};
}

bool draw_stem_connection(platform::Canvas& canvas, int index, const platform::Rect& cell) {
    if (index >= CountStemConnections()) return false;
    const STEMCONNECT& connection = StemConnections[index];
    draw_cell_character(canvas, uint16_t(connection.character), font_of_connection(connection), cell);
    DrawCellText(canvas, GetOrvenaFontName(connection.font), cell,
                 DrawCellNumber(canvas, index + 1, cell) + 4);
    return true;
}

bool draw_articulation_cell(platform::Canvas& canvas, int16_t number, const platform::Rect& cell) {
    ARTICULATION mark;
    if (!mark.LoadArticulation(number)) return false;
    const auto draw = [&](bool alternate, const platform::Rect& rect) {
        if (mark.has(alternate ? kAltSymbolIsShape : kMainSymbolIsShape))
            return DrawShapeInRect(canvas, int16_t(alternate ? mark.altShape : mark.mainShape), rect);
        DrawToFit(canvas, rect, kSymbolZoom, [&] {
            setfont(scaling_font(alternate ? mark.GetOrvenaFontAlt() : mark.GetOrvenaFontMain()));
            GetGraphicsContext().EGC_Char(alternate ? mark.alt_character() : mark.main_character(), 0, 0);
        });
    };
    const bool above = mark.has(kAltSymbolAbove), below = mark.has(kAltSymbolBelow);
    const bool alike = !mark.has(kMainSymbolIsShape) && !mark.has(kAltSymbolIsShape) &&
                       mark.mainChar == mark.altChar && mark.mainFont == mark.altFont;
    if (above == below || alike) {
        draw(above, inset_cell(cell, kCellMargin));
    } else {
        const platform::Rect both = inset_cell(cell, kCellMargin / 2);
        draw(false, inset_cell(upper_half(both), kCellMargin / 2));
        draw(true, inset_cell(lower_half(both), kCellMargin / 2));
    }
    return true;
}

bool draw_suffix_cell(platform::Canvas& canvas, uint16_t number, const platform::Rect& cell) {
    const std::vector<CHSUFFIX> suffix = LoadChordSuffixList(number);
    DrawToFit(canvas, inset_cell(cell, kCellMargin), kSymbolZoom, [&] {
        setfont(scaling_font(OrvenaFonts[kFontChordSuffixes]));
        DrawChordSuffix(suffix, 0, 0, {});
    });
    return !suffix.empty();
}

bool draw_shape_expression_cell(platform::Canvas& canvas, int16_t number, const platform::Rect& cell) {
    ShapeExprDef expression;
    if (!expression.LoadShapeExpression(number)) return false;
    const platform::Rect inside = inset_cell(cell, kCellMargin);
    BRACKSPEC bracket;
    if (!expression.has(kShapeIsBrackets))
        DrawShapeInRect(canvas, expression.shape(), inside);
    else if (const PaperPaint paint(canvas); LoadBracketList(expression.content, &bracket, 1) > 0)
        DrawBracketInBox(device_rect(cell), BracketType(bracket.kind));
    return true;
}

// The text in the left half, its description in the right one.
bool draw_text_expression_row(platform::Canvas& canvas, int16_t number, const platform::Rect& row) {
    const double indent = row.width() / 12, middle = (row.left + row.right) / 2;
    const double baseline = row.top + row.height() * 0.75;
    TextExpression expression;
    {
        const platform::Canvas::Scope scope(canvas);
        canvas.clip({row.left, row.top, middle + indent - kCellMargin, row.bottom});
        canvas.translate(row.left + indent, baseline);
        const PaperPaint paint(canvas);
        if (!expression.LoadTextExpression(number)) return false;
        expression.DrawTextExpression(0, 0);
    }
    canvas.text({platform::kSerifFamily, platform::window_font().size()},
                to_utf16(FromDocumentText(expression.description())), {middle + indent, baseline});
    return true;
}

// The kinds that show their own number.
bool draw_numbered(platform::Canvas& canvas, uint16_t number, int16_t kind, const platform::Rect& cell,
                   const SHAPE_USERDATA& data) {
    const auto id = int16_t(number);
    switch (kind) {
        case kSelectCharacter:
            if (const auto* font = std::get_if<ORVENAFONT>(&data))
                draw_cell_character(canvas, number, *font, cell);
            return true;
        case kArticulationTag:
            return draw_articulation_cell(canvas, id, cell);
        case kChordSuffixTag:
            return draw_suffix_cell(canvas, number, cell);
        case kExecShapeTag:
            DrawShapeInRect(canvas, EXECSHAPE(id).shape, inset_cell(cell, kCellMargin));
            return EXECSHAPE::ExistExecShape(id);
        case kShapeTag:
            DrawShapeInRect(canvas, id, inset_cell(cell, kCellMargin));
            return SHAPEDEF::Exist(id);
        case kShapeExpressionTag:
            return draw_shape_expression_cell(canvas, id, cell);
        case kTextExpressionTag:
            return draw_text_expression_row(canvas, id, cell);
        default:
            return false;
    }
}

}  // namespace

bool DrawObjectInRect(platform::Canvas& canvas, uint16_t number, int16_t kind, const platform::Rect& cell,
                      const SHAPE_USERDATA& data) {
    if (kind == kChordSuffixTag && number >= kMinorFretGroups) {
        const PaperPaint paint(canvas);
        DefaultTextInRect(device_rect(cell), number);
        return true;
    }
    switch (kind) {
        case kSelectArrowhead: {
            EGraphicsPath path;
            if (!path.BuildPresetArrowPath(number + 1, 0, 0, {})) return false;
            DrawShapeInRect(canvas, path, inset_cell(cell, kCellMargin));
            return true;
        }
        case kSelectStemConnection:
            return draw_stem_connection(canvas, number, cell);
        case kPercussionMapTag:
            DrawCellText(canvas, FromDocumentText(LoadStringFromOthers(kind, number, 0)), cell, 0,
                         platform::kBlack);
            return ExistOther(kind, number);
        case kFretGroupTag: {
            const auto* chord = std::get_if<CreateEditFretboardCallbackData>(&data);
            if (!chord) return false;
            ChordAssign shown = chord->chord;
            shown.SetFretGroupInci(int16_t(number - 1));
            const EKeySig key(chord->key);
            const PaperPaint paint(canvas);
            if (KCFretGroup group; group.LoadFretGroup(shown, false, key))
                DrawFretboardToFit(group, device_rect(cell), shown, key, false);
            return true;
        }
        case kLineStyleTag:
            if (SSLINESTYLE style; style.LoadSmartShapeLineStyle(number))
                DrawSmartLineInRect(canvas, style, cell);
            return true;
        default:
            if (!draw_numbered(canvas, number, kind, cell, data)) return false;
            DrawCellNumber(canvas, number, cell);
            return true;
    }
}

void DrawToFit(platform::Canvas& canvas, const platform::Rect& rect, double most_zoom,
               const std::function<void()>& draw) {
    platform::Point from, to;
    {
        const PaperPaint paint(canvas);
        const MeasureScope no_ink;
        EOBJDATA object;
        object.StartOrvenaObject(kObjectShape);
        draw();
        object.EndOrvenaObject(false);
        const eFloatBoundRect box = object.GetFloatBoundRect();
        if (IsEmpty(box) || rect.empty()) return;
        from = HardContext().place(box.left, box.top), to = HardContext().place(box.right, box.bottom);
    }
    const double zoom = std::min(
        {most_zoom, rect.width() / std::max(to.x - from.x, 1.), rect.height() / std::max(to.y - from.y, 1.)});
    const platform::Canvas::Scope scope(canvas);
    canvas.translate((rect.left + rect.right - zoom * (from.x + to.x)) / 2,
                     (rect.top + rect.bottom - zoom * (from.y + to.y)) / 2);
    canvas.scale(zoom, zoom);
    const PaperPaint paint(canvas);
    draw();
}

void DrawShapeInRect(platform::Canvas& canvas, int16_t shape, const platform::Rect& rect) {
    if (EGraphicsPath path; path.LoadShape(shape)) DrawShapeInRect(canvas, path, rect);
}

void DrawShapeInRect(platform::Canvas& canvas, EGraphicsPath& path, const platform::Rect& rect) {
    DrawToFit(canvas, rect, kAnyZoom, [&] { path.ProcessPath(0, 0, true); });
}

void DrawSmartLineInRect(platform::Canvas& canvas, const SSLINESTYLE& style, const platform::Rect& rect,
                         int text) {
    constexpr double kLineMargin = 10;
    SSLINESTYLE shown = style;
    if (text == kCentreFullText) shown.texts[kCentreShortText] = 0;
    if (text == kCentreShortText) shown.texts[kCentreFullText] = 0;

    const PaperPaint paint(canvas);
    const auto line = [&](const platform::Rect& r, SMARTSEG_TYPE type) {
        const auto at = [y = DUNIT((r.top + r.bottom) / 2)](double x) {
            return GState::CurGState.EHPOINTtoEPOINT({y, DUNIT(x)});
        };
        const EPOINT start = at(r.left + kLineMargin);
        BuildSmartLine(start, at(r.right - kLineMargin), type, {}, shown).ProcessPath(start.x, start.y, true);
    };
    if (!shown.texts[kLeftContinuationText]) return line(rect, kWholeShape);
    line(upper_half(rect), kFirstSegment);
    line(lower_half(rect), kLastSegment);
}

double CalcCellTextHeight() { return cell_text_font().ascent() + cell_text_font().descent() + 2; }

CellSize CalcFontDimensions(const ORVENAFONT& font) {
    // Music fonts claim the room of their few huge signs; those are drawn smaller.
    constexpr double kMostEms = 1.25;
    const double size = dots_of_size(font.size);
    double widest = 0;
    for (uint16_t code = ' '; code <= UINT8_MAX; ++code)
        widest = std::max<double>(widest, MetricsOf(font).GetCharWidth(code, float(size)));
    return {std::min(widest, size * kMostEms) + cell_text_font().width(u"999") + 2,
            CalcCellTextHeight() + size * kMostEms + 2};
}

CellSize CalcStemConnectionsDimensions() {
    const double size = dots_of_size(kStemConnectionSize);
    return {size, CalcCellTextHeight() + size + 2};
}

int CountStemConnections() { return int(CountDefinedStemConnections(StemConnections)); }
