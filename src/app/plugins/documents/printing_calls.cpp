// Plug-ins print scores.
#include <cstring>

#include "app/documents/printing/print_commands.h"
#include "app/documents/printing/print_record.h"
#include "app/documents/printing/print_settings.h"
#include "app/plugins/call_context.h"
#include "app/plugins/host_table.h"
#include "app/plugins/text_buffer.h"
#include "app/shell/documents/document.h"
#include "app/shell/playback_asks.h"
#include "engine/store/current_document.h"
#include "engine/utility/texts/numbers.h"

namespace {

TmxPrintSettings public_settings(const TPrintSettings& from) {
    TmxPrintSettings to = {};
    to.copies = from.scoreCopies;
    to.first_page = saturated<int16_t>(from.firstPage), to.last_page = saturated<int16_t>(from.lastPage);
    put_text(to.page_ranges, sizeof to.page_ranges, from.pageRanges);
    to.parity = int16_t(from.parity);
    to.reverse = from.reverse;
    to.crop_marks = from.cropMarks, to.registration_marks = from.registrationMarks;
    to.page_labels = from.pageLabels;
    to.tile_pages = from.tilePages;
    to.pages_per_sheet = int16_t(from.pagesPerSheet);
    to.tile_overlap = from.tileOverlap.value;
    to.in_colour = from.inColor;
    to.inside_printable_area = from.insidePrintableArea;
    return to;
}

TPrintSettings own_settings(const TmxPrintSettings& from) {
    TPrintSettings to = gPrintSettings;
    to.scoreCopies = from.copies;
    to.firstPage = from.first_page, to.lastPage = from.last_page;
    to.pageRanges.assign(from.page_ranges, strnlen(from.page_ranges, sizeof from.page_ranges));
    to.parity = PageParity(from.parity);
    to.reverse = from.reverse;
    to.cropMarks = from.crop_marks, to.registrationMarks = from.registration_marks;
    to.pageLabels = from.page_labels;
    to.tilePages = from.tile_pages;
    to.pagesPerSheet = from.pages_per_sheet;
    to.tileOverlap = OVPU(int32_t{from.tile_overlap});
    to.inColor = from.in_colour;
    to.insidePrintableArea = from.inside_printable_area;
    to.printScore = true;
    return to;
}

}  // namespace

int32_t PX_GetPrintSettings(TmxPrintSettings* settings) {
    return ServePlugIn(PlugInNeeds::kNothing, [&] {
        if (settings) *settings = public_settings(gPrintSettings);
        return int32_t(settings != nullptr);
    });
}

int32_t PX_PrintDocument(int16_t number, const TmxPrintSettings* settings) {
    return ServePlugIn(PlugInNeeds::kNothing, [&] {
        Document* document = Document::GetDocument(number);
        if (!document || GetPlaybackIsActive()) return 0;
        ReopenToolForPlugIn();
        EndAllPlugInSteps();
        if (!settings) return int32_t(!DoPrintScore(*document, nullptr, 0));
        const TPrintSettings preset = own_settings(*settings);
        return int32_t(!DoPrintScore(*document, &preset, kNeverShowPageSetup));
    });
}
int32_t PX_PrintDocuments(const int16_t* documents, int16_t count, const TmxPrintSettings* settings) {
    int32_t all_printed = documents || count <= 0;
    for (int16_t i = 0; documents && i < count; ++i) all_printed &= PX_PrintDocument(documents[i], settings);
    return all_printed;
}
int32_t PX_PrintCurrentDocument(const TmxPrintSettings* settings) {
    return PX_PrintDocument(CurrOrvenaDocClass::CurrentOrvenaDocument, settings);
}

const HostCalls kPrintingCalls([](TamsorFuncs& table) {
    table.PX_GetPrintSettings = PX_GetPrintSettings;
    table.PX_PrintDocument = PX_PrintDocument;
    table.PX_PrintDocuments = PX_PrintDocuments;
    table.PX_PrintCurrentDocument = PX_PrintCurrentDocument;
});
