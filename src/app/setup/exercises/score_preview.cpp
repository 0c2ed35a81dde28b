#include "app/setup/exercises/score_preview.h"

#include <cmath>

#include "app/shell/document_asks.h"
#include "engine/graphics/contexts/gstate.h"
#include "engine/graphics/contexts/paint.h"
#include "engine/layout/pages/printed_pages.h"
#include "engine/layout/passes/drawing.h"
#include "engine/layout/update.h"
#include "engine/records/staff_lists.h"
#include "engine/reports/page.h"
#include "engine/store/passing_document.h"
#include "engine/store/undo/edits.h"
#include "platform/drawing/canvas.h"

namespace {

platform::Image white_paper(float percent) {
    double width, height;
    GetPageSizeInPoints(1, width, height);
    const double dots = HardContext().dots_per_inch_x / 72. * percent / 100;  // for each point
    platform::Image paper(int(std::ceil(width * dots)), int(std::ceil(height * dots)));
    paper.fill(platform::kWhite);
    return paper;
}

}  // namespace

std::optional<platform::Image> PictureOfFirstPage(const ORVENAFILE& file, float percent) {
    const StUndoOff no_undo;
    const StPassingDocument document([&] { return OpenTamsorFile(file, false); });
    if (!document) return {};
    EnsureLayout(kScoreStaves, 1);
    platform::Image picture = white_paper(percent);
    platform::Canvas canvas(picture);
    const PaintScope paint(canvas, percent);
    const GrafGlobals at_origin;
    GState::CurGState.SetPageTop(HUNIT(picture.height()));
    EPage page;
    page.SetPageNum(1);
    DrawPage(page, kScoreStaves, nullptr, true);
    return picture;
}
