#include "app/documents/printing/print_manager.h"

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
    if (code == kNoPrinter)
        TmxMessageBox(nullptr, kExclamationSign, kNoPrinterFound);
    else if (code == kNoPageChosen)
        TmxMessageBox(nullptr, kNoteSign, kNothingPrinted);
    else if (code && code != kPrintCancelled)
        platform::show_alert(platform::alert(kPrintErrorAlert, {reason_, code}));
    if (code || poor_pictures_.empty()) return;
    std::string names;
    for (const std::string& name : poor_pictures_) names += (names.empty() ? "" : ", ") + name;
    TmxMessageBox(nullptr, kExclamationSign, kPoorPictures, names);
}

KCPrinterJob::KCPrinterJob(KCPrintManager& manager, const platform::Paper& paper, int dots_per_inch,
                           const platform::PrintJob& choices)
    : manager_(manager), file_(choices.file), printer_(choices, paper, dots_per_inch) {}

int16_t KCPrinterJob::Close() {
    using platform::PrintFailure;
    const std::optional<PrintFailure> failure = printer_.finish();
    if (!failure) return 0;
    if (failure->kind == PrintFailure::kNoPrinter) return manager_.SetPrintingManagerError(kNoPrinter);
    if (failure->kind == PrintFailure::kRefused)
        return manager_.SetPrintingManagerError(
            kPrintJobRefused, platform::fill_text(HardGetString(kPrinterRefusedJob), {failure->reason}));

    ORVENAFILE refused;
    const int16_t code = refused.system_error = system_error_number(failure->error);
    const std::string why = ReasonOfFileError(kFileNotWritten, refused);
    return manager_.SetPrintingManagerError(
        code, file_.empty() ? platform::fill_text(HardGetString(kJobFileNotWritten), {why})
                            : platform::fill_text(HardGetString(kPrintFileNotWritten),
                                                  {file_.filename().string(), why}));
}
