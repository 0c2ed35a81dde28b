#include "app/documents/printing/print_manager.h"

#include "app/shell/message_bar.h"
#include "engine/utility/error_reports.h"
#include "engine/utility/exceptions.h"
#include "engine/utility/files/file_object.h"
#include "engine/utility/message_box.h"
#include "engine/utility/texts/texts.h"
#include "platform/windows/alerts.h"
#include "texts/29560-printing.h"
#include "texts/29740-picture-files.h"
#include "texts/32002-printing-errors.h"

KCPrintManager::KCPrintManager() {
    if (sManager) throw KCException("Too many connections opened for KCPrintManager");
    sManager = this;
}

int16_t KCPrintManager::SetPrintingManagerError(int16_t code, std::string reason) {
    reason_ = std::move(reason);
    return error_ = code;
}

int16_t KCPrintManager::NoteException() {
    try {
        throw;
    } catch (const KCNumericException& failure) {
        const auto code = int16_t(failure.error());
        return SetPrintingManagerError(code ? code : kPrintFailed, failure.what());
    } catch (const std::exception& failure) {
        return SetPrintingManagerError(kPrintFailed, failure.what());
    } catch (...) {
        return SetPrintingManagerError(kPrintFailed);
    }
}

void KCPrintManager::ReportPrintManagerErr(int16_t code) const {
    constexpr int32_t kPrintErrorAlert = 14956;
    const std::string written = files_written();
    if (code == kNoPrinter)
        TmxMessageBox(nullptr, kExclamationSign, kNoPrinterFound);
    else if (code == kNoPageChosen)
        TmxMessageBox(nullptr, kNoteSign, kNothingPrinted);
    else if (code && code != kPrintCancelled)
        platform::show_alert(
            platform::alert(kPrintErrorAlert, {reason_, code, written.empty() ? "" : "\n\n" + written}));
    else if (written_.size() > 1)
        ShowMessageBox(nullptr, kNoteSign, written);
    else if (!written.empty())
        HardMessage(written);
    if (code || poor_pictures_.empty()) return;
    std::string names;
    for (const std::string& name : poor_pictures_) names += (names.empty() ? "" : ", ") + name;
    TmxMessageBox(nullptr, kExclamationSign, kPoorPictures, names);
}

std::string KCPrintManager::files_written() const {
    if (written_.empty()) return {};
    const platform::FilePath& first = written_.front();
    if (written_.size() == 1) return platform::fill_text(HardGetString(kPagesWritten), {first.string()});
    return platform::fill_text(HardGetString(kFilesWritten),
                               {written_.size(), first.parent_path().string(), NamesOfFiles(written_)});
}

std::string WhyNotWritten(const platform::FilePath& file, const std::error_code& refused) {
    ORVENAFILE named;
    named.system_error = system_error_number(refused);
    const std::string why = ReasonOfFileError(kFileNotWritten, named);
    return file.empty()
               ? platform::fill_text(HardGetString(kJobFileNotWritten), {why})
               : platform::fill_text(HardGetString(kPrintFileNotWritten), {file.filename().string(), why});
}

std::string NamesOfFiles(const std::vector<platform::FilePath>& files) {
    constexpr size_t kMostNamed = 8;  // an alert has to fit a small screen
    std::string names;
    for (size_t i = 0; i < files.size() && i < kMostNamed; ++i)
        names += (i ? "\n" : "") + files[i].filename().string();
    if (files.size() > kMostNamed)
        names += "\n" + platform::fill_text(HardGetString(kMoreFiles), {files.size() - kMostNamed});
    return names;
}

KCPrinterJob::KCPrinterJob(KCPrintManager& manager, const platform::Paper& paper, int dots_per_inch,
                           const platform::PrintJob& choices)
    : manager_(manager), name_(choices.name), file_(choices.file), printer_(choices, paper, dots_per_inch) {}

int16_t KCPrinterJob::Close() {
    using platform::PrintFailure;
    const std::optional<PrintFailure> failure = printer_.finish();
    if (!failure) {
        if (!file_.empty()) manager_.NoteWrittenFile(file_);
        return 0;
    }
    if (failure->kind == PrintFailure::kNoPrinter) return manager_.SetPrintingManagerError(kNoPrinter);
    if (failure->kind == PrintFailure::kRefused)
        return manager_.SetPrintingManagerError(
            kPrintJobRefused,
            platform::fill_text(HardGetString(kPrinterRefusedJob), {name_, failure->reason}));
    return manager_.SetPrintingManagerError(system_error_number(failure->error),
                                            WhyNotWritten(file_, failure->error));
}
