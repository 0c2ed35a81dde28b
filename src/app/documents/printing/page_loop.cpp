// From the chosen pages to the sheets of one job.
#include <optional>

#include "app/documents/printing/print_run.h"
#include "app/documents/printing/print_status.h"
#include "app/documents/printing/sheets.h"
#include "engine/graphics/contexts/paint.h"
#include "engine/layout/pages/print_state.h"
#include "engine/layout/pages/printed_pages.h"
#include "engine/layout/passes/drawing.h"
#include "engine/reports/page.h"
#include "engine/score/pages/pages.h"

namespace {

// The page is drawn at its true size, and the canvas scales it: no place is rounded otherwise than at 100 %.
void draw_page_image(platform::Canvas& canvas, uint16_t list, int16_t number, const PageImage& image,
                     int16_t dots_per_inch) {
    const double dots = dots_per_inch / 72.;  // for each point
    double width, height;
    GetPageSizeInPoints(number, width, height);
    const platform::Canvas::Scope placed(canvas);
    canvas.translate(image.left * dots, image.top * dots);
    canvas.scale(image.percent / 100., image.percent / 100.);

    std::optional<StPartLook> as_part;
    if (list == kPrintedStaves) as_part.emplace();
    const TmxOrvenaPrintState printing(kOutputPrinting, dots_per_inch, gPrintSettings.inColor);
    const PaintScope paint(canvas, 100);
    GState::CurGState.SetPageTop(HUNIT(height * dots));
    DrawPageMarks(gPrintSettings, number);

    canvas.clip({0, 0, width * dots, height * dots});
    EPage page;
    page.SetPageNum(number);
    DrawPage(page, list, nullptr, true);
}

}  // namespace

int16_t PrintSelectedPages(uint16_t list, KCPrintManager& manager, const KCPrintPageFormat& format,
                           const KCPrintSettings& settings) try {
    const std::vector<int16_t> pages = SelectedPages(gPrintSettings, CountPages());
    if (pages.empty()) return 0;
    KCPrinterJob job(manager, format.paper, format.resolution, settings);
    platform::Canvas* sheet = nullptr;
    int32_t slot = 0;
    for (const int16_t page : pages) {
        double width, height;
        GetPageSizeInPoints(page, width, height);
        int32_t tile = 0;
        do {
            if (slot == 0) sheet = &job.BeginPage();
            const PageImage image =
                SetupSpecialEffects(gPrintSettings, width, height, format.paper, tile, slot);
            draw_page_image(*sheet, list, page, image, format.resolution);
            TmxPrintStatusDialog::StaticPSDIdleProc();
            if (const int16_t error = manager.GetPrintingManagerError()) return error;
        } while (tile != 0);
    }
    return job.Close();
} catch (...) {
    return manager.NoteException();
}
