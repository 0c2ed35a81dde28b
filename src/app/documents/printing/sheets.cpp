#include "app/documents/printing/sheets.h"

#include <algorithm>
#include <cmath>

#include "app/documents/printing/print_settings.h"
#include "engine/graphics/contexts/colors.h"
#include "engine/graphics/contexts/context.h"
#include "engine/graphics/contexts/gstate.h"
#include "engine/graphics/fonts/default_fonts.h"
#include "engine/graphics/fonts/typed_text.h"
#include "engine/layout/pages/printed_pages.h"
#include "platform/texts.h"
#include "texts/10225-printed-labels.h"

namespace {

constexpr double kOvpusInPoint = kOvpuPerPoint.value;
constexpr double kMarkSpace = 180 / kOvpusInPoint;  // on each side of a page
constexpr double kSliver = 2;  // points: sizes of paper are rounded, and so much needs no tile

// The sheet and the page along one of their sides, in points.
struct SheetSide {
    double paper, margin_before, margin_behind, page;
};

struct FittedSide {
    double start, room, cell;  // the cell holds a page and its marks
    double percent(int cells) const { return cell > 0 ? room * 100 / (cells * cell) : 100; }
};

FittedSide fitted_side(const SheetSide& side, const TPrintSettings& options, double marks) {
    const double margin = options.insidePrintableArea ? std::max(side.margin_before, side.margin_behind) : 0;
    return {margin, side.paper - 2 * margin, side.page + 2 * marks};
}

PageImage fit_on_sheet(const TPrintSettings& options, const SheetSide& x, const SheetSide& y, int32_t& slot) {
    const double marks = options.has_marks() ? kMarkSpace : 0;
    const FittedSide across = fitted_side(x, options, marks), down = fitted_side(y, options, marks);
    const int columns = options.pagesPerSheet == 2 || options.pagesPerSheet == 4 ? 2 : 1;
    const int rows = options.pagesPerSheet == 4 ? 2 : 1;

    double exact = std::min(across.percent(columns), down.percent(rows));
    if (columns > 1) exact = std::min(exact, 100.);
    // Rounding up costs a page some of its margin, but would push marks off the sheet.
    const int32_t percent = std::max(marks > 0 ? int32_t(exact) : rounded(exact), 1);
    const auto place = [&](const FittedSide& side, int index) {
        const double left_over = side.room - side.cell * percent / 100;
        const double centring = columns == 1 && percent != 100 ? std::max(left_over, 0.) / 2 : 0;
        return side.start + centring + (index * side.cell + marks) * percent / 100;
    };
    const PageImage image{place(across, slot % columns), place(down, slot / columns), percent};
    slot = (slot + 1) % (columns * rows);
    return image;
}

struct TiledSide {
    int32_t tiles = 1;
    double start = 0, step = 0;
};

// With marks the page stands in the middle of its tiles, which make room for them.
TiledSide tiled_side(const SheetSide& side, const TPrintSettings& options) {
    const double margins = side.margin_before + side.margin_behind;
    const double printable = std::max(side.paper - margins, 1.);
    const double overlap = std::clamp(options.tileOverlap.value / kOvpusInPoint, 0., printable / 2);
    const double needed = side.page + (options.has_marks() ? 2 * kMarkSpace + margins : 0);
    TiledSide tiled{.step = printable - overlap};
    if (options.tilePages && needed > side.paper + kSliver)
        tiled.tiles += saturated<int16_t>(rounded(std::ceil((needed - side.paper - kSliver) / tiled.step)));
    if (options.has_marks()) tiled.start = (side.paper + (tiled.tiles - 1) * tiled.step - side.page) / 2;
    return tiled;
}

PageImage tile_on_sheet(const TPrintSettings& options, const SheetSide& x, const SheetSide& y,
                        int32_t& tile) {
    const TiledSide across = tiled_side(x, options), down = tiled_side(y, options);
    const PageImage image{across.start - tile % across.tiles * across.step,
                          down.start - tile / across.tiles * down.step};
    tile = (tile + 1) % (across.tiles * down.tiles);
    return image;
}

constexpr float kMarkLine = 2, kMarkLength = 72;  // OVPU

void doCropMark(float x, float y, float dx, float dy) {
    constexpr float kGap = 18;
    GetGraphicsContext().EGC_Line(x, y + kGap * dy, x, y + kMarkLength * dy);
    GetGraphicsContext().EGC_Line(x + kGap * dx, y, x + kMarkLength * dx, y);
}

void doRegMark(float x, float y) {
    GetGraphicsContext().EGC_Line(x, y - kMarkLength, x, y + kMarkLength);
    GetGraphicsContext().EGC_Line(x - kMarkLength, y, x + kMarkLength, y);
    GetGraphicsContext().EGC_Ellipse(x, y, kMarkLength, kMarkLength, kMarkLine, false);
}

void draw_page_label(const std::string& title, int16_t page, float x, float y) {
    constexpr int16_t kLabelSize = 10;
    const SAVEFONT font;
    const std::string label = platform::fill_text(HardGetString(kLabelWithPage), {title, page});
    for (const TypedRun& run : FitText(label, DefaultFont_SansSerif())) {
        setfont(run.font, kLabelSize, 0);
        x = GetGraphicsContext().EGC_String(run.bytes, x, y);
    }
}

}  // namespace

PageImage SetupSpecialEffects(const TPrintSettings& options, double page_width, double page_height,
                              const platform::Paper& paper, int32_t& tile, int32_t& slot) {
    const SheetSide x{paper.width, paper.printable.left, paper.width - paper.printable.right, page_width};
    const SheetSide y{paper.height, paper.printable.top, paper.height - paper.printable.bottom, page_height};
    const bool fits = options.pagesPerSheet > 1 || (options.fitToSheet && !options.tilePages);
    return fits ? fit_on_sheet(options, x, y, slot) : tile_on_sheet(options, x, y, tile);
}

void DrawPageMarks(const TPrintSettings& options, int16_t page) {
    constexpr float kToRegMark = 90, kLabelFromMiddle = 144, kLabelAbove = 38;
    double width, height;
    GetPageSizeInPoints(page, width, height);
    const float right = static_cast<float>(width * kOvpusInPoint);
    const float top = static_cast<float>(height * kOvpusInPoint);
    const SAVEPEN pen;
    const SAVECOLOR color;
    SetTrueOrvenaColor(ECOLOR_BLACK);
    GetGraphicsContext().CreateOrvenaPen(kPenWithDocument, kMarkLine);
    if (options.cropMarks) {
        doCropMark(0, top, -1, 1);
        doCropMark(right, top, 1, 1);
        doCropMark(0, 0, -1, -1);
        doCropMark(right, 0, 1, -1);
    }
    if (options.registrationMarks) {
        doRegMark(right / 2, -kToRegMark);
        doRegMark(right / 2, top + kToRegMark);
        doRegMark(-kToRegMark, top / 2);
        doRegMark(right + kToRegMark, top / 2);
    }
    if (options.pageLabels)
        draw_page_label(options.title, page, right / 2 + kLabelFromMiddle, top + kLabelAbove);
}
