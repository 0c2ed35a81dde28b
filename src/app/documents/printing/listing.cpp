#include "app/documents/printing/listing.h"

#include <algorithm>
#include <optional>
#include <system_error>

#include "app/documents/file_dialogs.h"
#include "app/documents/printing/listing_dialog.h"
#include "app/documents/printing/listing_progress.h"
#include "app/documents/printing/page_format_dialog.h"
#include "app/documents/printing/print_run.h"
#include "app/shell/commands/commands.h"
#include "app/shell/current_tool.h"
#include "app/shell/document_asks.h"
#include "app/shell/documents/document.h"
#include "app/shell/documents/document_window.h"
#include "app/shell/documents/window_focus.h"
#include "app/shell/message_bar.h"
#include "engine/layout/pages/page_layout.h"
#include "engine/layout/pages/printed_pages.h"
#include "engine/layout/update.h"
#include "engine/postscript/output_file.h"
#include "engine/postscript/score_pages.h"
#include "engine/score/pages/pages.h"
#include "engine/store/options/option_variables.h"
#include "engine/store/options/options.h"
#include "engine/store/undo/edits.h"
#include "engine/utility/error_reports.h"
#include "engine/utility/files/file_object.h"
#include "engine/utility/message_box.h"
#include "engine/utility/texts/local_forms.h"
#include "engine/utility/texts/texts.h"
#include "texts/10014-who-saved-a-file.h"
#include "texts/10215-postscript-listing.h"
#include "texts/29560-printing.h"
#include "texts/4600-edits.h"

namespace {

// What a file says of itself, when it holds these pages.
PSFileInfo about_pages(const PSListing& listing, const std::string& title, int16_t first, int16_t last) {
    const PSListingPaper& paper = gPSListingPaper;
    PSFileInfo info{.title = title,
                    .creator = HardGetString(kFullEdition),
                    .recipient = listing.recipient,
                    .creation_date = listing.creation_date,
                    .sheets = 0,
                    .manual_feed = listing.manual_feed,
                    .embed_fonts = paper.embed_fonts,
                    .paper_width = paper.page.paper_width,
                    .paper_length = paper.page.paper_length};
    for (int16_t page = first; page <= last; ++page) info.sheets += with_page(paper.page, page).tiles();
    if (info.sheets == 1) info.box = box_on_paper(with_page(paper.page, first));
    return info;
}

constexpr auto kCancelled = std::errc::operation_canceled, kNoSuchPage = std::errc::result_out_of_range;

// The chosen pages of what is laid out now. The parts' look is there only while a page is drawn, since the
// window answers between two.
std::error_code write_listing(const PSListing& listing, uint16_t list, const ORVENAFILE& to,
                              const std::string& title, ListingProgress& progress) {
    const int16_t first = std::max<int16_t>(listing.first_page, 1);
    const int16_t last = listing.last_page ? std::min(listing.last_page, CountPages()) : CountPages();
    if (first > last) return make_error_code(kNoSuchPage);

    PSOutFile file;
    file.create_psf(to.GetFullPath(), about_pages(listing, title, first, last));
    for (int16_t page = first; page <= last && !file.error(); ++page) {
        if (!progress.start_page(page, file.size())) return make_error_code(kCancelled);
        std::optional<StPartLook> as_part;
        if (list == kPrintedStaves) as_part.emplace();
        WriteScorePage(file, list, page, gPSListingPaper.page);
    }
    return file.close_psf();
}

std::optional<ORVENAFILE> ask_for_file(const std::string& name) {
    constexpr int32_t kSaveListingDialog = 110;
    ORVENAFILE file = GetTopDocumentWindow()->document().file();
    file.SetFileName(name);
    if (!TamsorFileSaveDlg(file, kSaveListingDialog, true)) return std::nullopt;
    return file;
}

// Tells the person what went wrong, and answers whether nothing did.
bool succeeded(std::error_code result, ORVENAFILE& file) {
    if (result == kNoSuchPage) {
        TmxMessageBox(nullptr, kNoteSign, kNothingPrinted);
    } else if (result && result != kCancelled) {
        file.system_error = system_error_number(result);
        HardError(kFileNotWritten, &file);
    }
    return !result;
}

// Both answer the last file that was written; none when the person had enough before.
std::string list_score(const PSListing& listing, const std::string& name) {
    std::optional<ORVENAFILE> file = ask_for_file(name);
    if (!file) return {};
    std::error_code result;
    {
        ListingProgress progress(file->CopyFileName());
        result = write_listing(listing, curIUpage, *file, name, progress);
    }
    return succeeded(result, *file) ? file->CopyFileName() : std::string();
}

std::string list_parts(const PSListing& listing, Document& document) {
    Edit format(kUndoFormatParts);
    if (!FormatPartsDialog(nullptr, ExtractPartsInfo)) return {};
    PackGlobals();
    format.end();

    std::string written;
    const bool modified = document.IsModified();
    for (const PrintedPart& part : PartsToPrint(curIUscroll)) {
        const std::string title =
            PrintedName(document.GetDescriptor()) + " - " + NameOfPart(curIUscroll, part);
        std::optional<ORVENAFILE> file = ask_for_file(title);
        if (!file) break;
        std::error_code result;
        {
            ListingProgress progress(file->CopyFileName());
            const StPrintedPart laid_out(part);
            document.SetModified(modified);  // for the mark in its title
            result = write_listing(listing, kPrintedStaves, *file, title, progress);
        }
        if (!succeeded(result, *file)) break;
        written = file->CopyFileName();
    }
    return written;
}

const Commands kListingCommand{
    {.code = command("CmPS"), .run = DoCompilePostScriptListing, .enabled = DocumentInFront}};

}  // namespace

void DoCompilePostScriptListing() {
    std::string written;
    {
        Document& document = GetTopDocumentWindow()->document();
        const StSuspendTool suspended;
        const StWindowFocus focus(document.front_window());
        init_pages(curIUpage);
        EnsureLayout(curIUpage, 1);
        const std::string now =
            "(" + FormatCurrentOrvenaDate(kShortDate) + ") (" + FormatCurrentOrvenaTime(false) + ")";
        PSListing listing{.creation_date = now, .recipient = HardGetString(kUnknownUser)};
        if (!compost_dialog(listing)) return;
        written = listing.parts ? list_parts(listing, document)
                                : list_score(listing, PrintedName(document.GetDescriptor()));
    }
    if (written.empty())
        HardMessage(kNoListingWritten);
    else
        HardMessage(kListingWritten, {written});
}
