// Page Setup, Print and Print Parts, and the request to print files.
#include "app/documents/printing/print_commands.h"

#include "app/documents/printing/job_dialog.h"
#include "app/documents/printing/print_run.h"
#include "app/shell/commands/commands.h"
#include "app/shell/current_tool.h"
#include "app/shell/document_asks.h"
#include "app/shell/documents/document.h"
#include "app/shell/documents/document_window.h"
#include "engine/store/options/option_variables.h"
#include "engine/store/parts/part_definition.h"
#include "platform/windows/alerts.h"

bool RefusesExtractedPart() {
    constexpr int32_t kExtractedPartAlert = 2580;
    if (PartExtractMode != kShowsExtraction) return false;
    platform::show_alert(platform::alert(kExtractedPartAlert));
    return true;
}

namespace {

Document& document_to_print() { return GetTopDocumentWindow()->document(); }

void DoPageSetup() { DoPrintStyleDialog(document_to_print()); }

void print_top_score() {
    if (RefusesExtractedPart()) return;
    if (KCPartDefinition::CountParts() || ConcertKeyMessage())
        DoPrintScore(document_to_print(), nullptr, kNeverShowPageSetup);
}

void DoPrintParts() {
    if (!ConcertKeyMessage() || RefusesExtractedPart()) return;
    const StSuspendTool suspended;
    KCPrintManager manager;
    manager.ReportPrintManagerErr(PrintParts(manager, document_to_print()));
}

const Commands kPrintCommands{
    {.code = command("page"), .run = DoPageSetup, .enabled = DocumentInFront},
    {.code = command("prnt"), .run = print_top_score, .enabled = DocumentInFront},
    {.code = command("PrPt"), .run = DoPrintParts, .enabled = DocumentInFront},
};

// One that isn't open is so only meanwhile, and unseen.
class RequestedDocument {
public:
    explicit RequestedDocument(const platform::FilePath& path)
        : open_(Document::FindOpenedDocument(ORVENAFILE(path))),
          document(open_ ? open_
                         : Document::OpenDocument(ORVENAFILE(path), kOpenFile, {.off_screen = true})) {}
    ~RequestedDocument() {
        if (document && !open_) document->Close();
    }
    RequestedDocument(const RequestedDocument&) = delete;
    RequestedDocument& operator=(const RequestedDocument&) = delete;

private:
    Document* const open_;

public:
    Document* const document;  // null: it can't be opened, and the person was told
};

// The settings for each file, from one dialog that offers the first one's paper. None for Cancel.
std::optional<std::vector<KCPrintSettings>> ask_about_files(const std::vector<platform::FilePath>& files,
                                                            Document& first) {
    constexpr int kAnyPages = 9999;
    std::vector<std::string> names;
    for (const platform::FilePath& file : files) names.push_back(PrintedName(file.filename().string()));
    const platform::PrintQuestion question{GetPrintPageFormat(first).paper, kAnyPages,
                                           files.front().parent_path() / (names.front() + ".pdf")};
    const auto jobs_of = [&](const KCPrintSettings& chosen) {
        return files.size() > 1 ? chosen.OneForEach(names) : std::vector{chosen};
    };
    KCPrintSettings settings;
    if (!KCPrintJobDialog().DoPrintJobDialog(question, settings, gPrintSettings, jobs_of))
        return std::nullopt;
    return jobs_of(settings);
}

}  // namespace

int16_t DoPrintScore(Document& document, const TPrintSettings* preset, uint16_t flags) {
    const StSuspendTool suspended;
    KCPrintManager manager;
    const int16_t result = PrintDocument(manager, document, flags, nullptr, 1, preset);
    manager.ReportPrintManagerErr(result);
    return result == kPrintCancelled ? 0 : result;
}

bool PrintFiles(const std::vector<platform::FilePath>& files) {
    const StToolClosed texts_stored;
    std::optional<std::vector<KCPrintSettings>> jobs;
    TPrintSettings chosen;
    bool printed = false;
    for (size_t i = 0; i < files.size(); ++i) {
        const RequestedDocument requested(files[i]);
        if (!requested.document) return false;
        if (!jobs) {
            jobs = ask_about_files(files, *requested.document);
            if (!jobs) return gPrintSettings.pageRanges.clear(), true;
            chosen = gPrintSettings;
        }
        gPrintSettings = chosen;  // each run forgets which pages
        KCPrintManager manager;
        const int16_t result = PrintDocument(manager, *requested.document, kNeverShowPageSetup, &(*jobs)[i]);
        // One without such pages, as a short one has no even ones, is passed over while others have them.
        if (result == kNoPageChosen && (printed || i + 1 < files.size())) continue;
        manager.ReportPrintManagerErr(result);
        if (result) return result == kPrintCancelled;
        printed = true;
    }
    return true;
}
