#include "app/documents/printing/print_run.h"

#include <algorithm>
#include <cstdlib>

#include "app/documents/printing/job_dialog.h"
#include "app/documents/printing/print_status.h"
#include "app/shell/documents/document.h"
#include "app/shell/documents/window_focus.h"
#include "app/shell/life/program_options.h"
#include "app/shell/message_bar.h"
#include "engine/graphics/contexts/scaling.h"
#include "engine/layout/pages/linked_parts.h"
#include "engine/layout/pages/page_layout.h"
#include "engine/layout/pages/printed_pages.h"
#include "engine/layout/update.h"
#include "engine/score/measures/measure.h"
#include "engine/score/pages/pages.h"
#include "engine/store/caret_commands.h"
#include "engine/store/options/option_variables.h"
#include "engine/text/file_info.h"
#include "engine/utility/texts/texts.h"
#include "platform/texts.h"
#include "platform/windows/alerts.h"
#include "texts/29560-printing.h"
#include "texts/4600-edits.h"

namespace {

// What chooses pages holds for one run, and so do preset options.
class StRunOptions {
public:
    explicit StRunOptions(const TPrintSettings* preset = nullptr) {
        if (!preset) return;
        before_ = gPrintSettings;
        gPrintSettings = *preset;
    }
    ~StRunOptions() {
        gPrintSettings.pageRanges.clear();
        gPrintSettings.parity = kAllPages;
        if (before_) gPrintSettings = std::move(*before_);
    }
    StRunOptions(const StRunOptions&) = delete;
    StRunOptions& operator=(const StRunOptions&) = delete;

private:
    std::optional<TPrintSettings> before_;
};

void take_pages_from(const KCPrintSettings& settings) {
    gPrintSettings.firstPage = settings.first_page;
    gPrintSettings.lastPage = settings.last_page ? settings.last_page : -1;
}

void take_title_from(const Document& document) {
    constexpr size_t kLongestTitle = 80;
    gPrintSettings.title = platform::cut_text(PrintedName(document.GetDescriptor()), kLongestTitle);
}

platform::FilePath proposed_pdf(const Document& document) {
    FolderSpec folder = document.file().GetFullPath().parent_path();
    if (folder.empty() && MusicFolderEnabled) folder = MusicFolder;
    if (const char* home = std::getenv("HOME"); folder.empty() && home) folder = home;
    return folder / (PrintedName(document.GetDescriptor()) + ".pdf");
}

bool PresentPrintJobDialog(const Document& document, const KCPrintPageFormat& format, int pages,
                           KCPrintSettings& settings, const KCPrintJobDialog::JobsOf& jobs_of = {}) {
    return KCPrintJobDialog().DoPrintJobDialog({format.paper, pages, proposed_pdf(document)}, settings,
                                               gPrintSettings, jobs_of);
}

enum PartSpacingMode { kKeepSpacing = 0, kRespace = 1, kRespaceAndSave = 2 };

PartSpacingMode ask_part_spacing() {
    constexpr int32_t kPartSpacingAlert = 10596;
    const int button = platform::show_alert(platform::alert(kPartSpacingAlert));
    return button == kRespace || button == kRespaceAndSave ? PartSpacingMode(button) : kKeepSpacing;
}

// Only an extracted part that has no pages yet is spaced.
void lay_out_for_printing(Document& document, PartSpacingMode spacing) {
    if (PartExtractMode == kShowsExtraction && PAGESPEC(1).firstSystem == 0) {
        const ESCALING true_size(100);
        Edit edit(kUndoUpdateLayout);
        if (spacing != kKeepSpacing) spart_elayo(curIUpage, false);
        recalc(curIUpage, 1, false, -1, true);
        edit.end();
        if (spacing == kRespaceAndSave) document.DoSave();
    }
    init_pages(curIUpage);
    EnsureLayout(curIUpage, 1);
}

// Two upright pages stand beside each other. Half of a sheet of their shape would stay empty.
void turn_for_two_pages(KCPrintPageFormat& format) {
    const bool chosen = KCPrintPageFormat().ReadFromOrvenaDatabase();
    if (gPrintSettings.pagesPerSheet == 2 && !chosen && !format.paper.landscape())
        format.paper = {format.paper.height, format.paper.width};
}

KCPrintPageFormat page_format_for_parts() {
    constexpr double kPoints = 72. / kOvpuPerInch.value;
    const PAGEFORMAT pages = UsablePageFormat(ExtractPartsInfo.pageFormat);
    KCPrintPageFormat format{{pages.pageWidth * kPoints, pages.pageHeight * kPoints}};
    format.ReadFromOrvenaDatabase();
    SetMaxResolution(format, true);
    return format;
}

// Their files take the name of the chosen one.
std::vector<KCPrintSettings> one_for_each_part(const std::vector<PrintedPart>& parts,
                                               const std::string& score, const KCPrintSettings& settings) {
    const std::string common = (settings.IsDestFile() ? settings.GetDestBaseCopy() : score) + " - ";
    std::vector<std::string> names;
    for (const PrintedPart& part : parts) names.push_back(common + NameOfPart(curIUscroll, part));
    return settings.OneForEach(names);
}

}  // namespace

std::string PrintedName(const std::string& descriptor) {
    constexpr size_t kExtensionBytes = 4;  // with its dot; "Op. 5" has none
    const platform::FilePath name(descriptor);
    const std::string extension = name.extension().string();
    const bool has_one = extension.size() == kExtensionBytes && extension[1] != ' ';
    return has_one ? name.stem().string() : descriptor;
}

int16_t PrintDocument(KCPrintManager& manager, Document& document, uint16_t flags,
                      const KCPrintSettings* given, int16_t score_copies, const TPrintSettings* preset) try {
    manager.SetPrintingManagerError(0);
    const StWindowFocus focus(document.front_window());
    const StRunOptions options(preset);
    const PartSpacingMode spacing = flags & kAskPartSpacing ? ask_part_spacing() : kKeepSpacing;
    if (const int16_t cancelled = PrepPrintRecord(document, flags)) return cancelled;
    lay_out_for_printing(document, spacing);

    const std::string name = PrintedName(document.GetDescriptor());
    KCPrintPageFormat format = GetPrintPageFormat(document);
    KCPrintSettings settings = given ? *given : KCPrintSettings();
    const std::string title = GetFileInfoString(kCaretTitle);
    settings.name = title.empty() ? name : title;
    if (!given && !preset && !PresentPrintJobDialog(document, format, CountPages(), settings))
        return kPrintCancelled;

    if (!preset) {
        gPrintSettings.scoreCopies = score_copies;
        take_pages_from(flags & kPrintAllPages ? KCPrintSettings() : settings);
        if (flags & kPrintAllPages) gPrintSettings.pageRanges.clear(), gPrintSettings.tileOverlap = 0;
    }
    take_title_from(document);
    settings.copies *= std::max<int>(gPrintSettings.scoreCopies, 1);
    if (SelectedPages(gPrintSettings, CountPages()).empty()) return kNoPageChosen;
    turn_for_two_pages(format);
    format.Validate(settings);
    const TmxPrintStatusDialog status(name, manager, TmxPrintStatusDialog::kForScore);
    return PrintSelectedPages(curIUpage, manager, format, settings);
} catch (...) {
    return manager.NoteException();
}

int16_t PrintParts(KCPrintManager& manager, Document& document) try {
    manager.SetPrintingManagerError(0);
    const StWindowFocus focus(document.front_window());
    const StRunOptions options;
    lay_out_for_printing(document, kKeepSpacing);

    const std::string name = PrintedName(document.GetDescriptor());
    const std::vector<PrintedPart> parts = PartsToPrint(curIUscroll);
    const auto jobs_of = [&](const KCPrintSettings& chosen) {
        return one_for_each_part(parts, name, chosen);
    };
    KCPrintPageFormat format = page_format_for_parts();
    KCPrintSettings settings;
    // No part is laid out yet, but none has more pages than measures.
    if (!PresentPrintJobDialog(document, format, CountMeasures(), settings, jobs_of)) return kPrintCancelled;
    take_pages_from(settings);
    take_title_from(document);
    turn_for_two_pages(format);
    format.Validate(settings);

    const std::vector<KCPrintSettings> jobs = jobs_of(settings);
    TmxPrintStatusDialog status(name, manager, TmxPrintStatusDialog::kForParts);
    const bool modified = document.IsModified();
    bool printed = false;
    for (size_t i = 0; i < parts.size(); ++i) {
        status.ShowPart(NameOfPart(curIUscroll, parts[i]));
        const StPrintedPart laid_out(parts[i]);
        document.SetModified(modified);  // for the mark in its title
        printed |= !SelectedPages(gPrintSettings, CountPages()).empty();
        if (const int16_t error = PrintSelectedPages(kPrintedStaves, manager, format, jobs[i])) return error;
    }
    return printed ? 0 : kNoPageChosen;
} catch (...) {
    return manager.NoteException();
}
