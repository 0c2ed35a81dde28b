#include "engine/postscript/score_pages.h"

#include "engine/graphics/contexts/paint.h"
#include "engine/layout/pages/print_state.h"
#include "engine/layout/pages/printed_pages.h"
#include "engine/layout/passes/drawing.h"
#include "engine/postscript/output_file.h"
#include "engine/reports/page.h"

psPageInfo with_page(psPageInfo paper, int16_t page) {
    GetPageSizeInPoints(page, paper.page_width, paper.page_height);
    return paper;
}

bool WriteScorePage(PSOutFile& file, uint16_t list, int16_t number, const psPageInfo& paper,
                    const ERECT* region) {
    const psPageInfo info = with_page(paper, number);
    const double ovpus = kOvpuPerPoint.value;
    const ERECT whole{OVPU(0), OVPU(info.page_height * ovpus), OVPU(info.page_width * ovpus), OVPU(0)};
    const TmxOrvenaPrintState state(kOutputPostScriptFile, kPrintResolution, false);
    GState::CurGState.ResetGState(100);
    file.start_psp();
    {
        const ClipScope within(region ? *region : whole);
        EPage page;
        page.SetPageNum(number);
        DrawPage(page, list, nullptr, true);
    }
    return file.end_psp(number, info);
}
