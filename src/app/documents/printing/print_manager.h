#pragma once

#include <cstdint>
#include <set>
#include <string>

#include "platform/drawing/printing.h"

// Results of printing beside 0 and the numbers of file errors.
inline constexpr int16_t kPrintCancelled = 128;  // never told
inline constexpr int16_t kPrintFailed = -1;
inline constexpr int16_t kNoPageChosen = -30871;
inline constexpr int16_t kNoPrinter = -30872;
inline constexpr int16_t kPrintJobRefused = -30870;

// One session of printing, with what went wrong in it. There is one at a time: a second one throws.
class KCPrintManager {
public:
    KCPrintManager();
    ~KCPrintManager() { sManager = nullptr; }
    KCPrintManager(const KCPrintManager&) = delete;
    KCPrintManager& operator=(const KCPrintManager&) = delete;

    inline static KCPrintManager* sManager = nullptr;

    // The loop over the pages stops at any error, so kPrintCancelled is how a person ends it.
    int16_t GetPrintingManagerError() const { return error_; }
    // Answers the code. The reason is a sentence for the person.
    int16_t SetPrintingManagerError(int16_t code, std::string reason = {});
    // Within a handler: makes the exception the session's error, and answers that.
    int16_t NoteException();

    // Only the preview of this picture could be printed, or its frame.
    void NotePoorPicture(const std::string& name) { poor_pictures_.insert(name); }

    // Tells the person, with the reason that the session has. For 0 these are the poor pictures if there are
    // any, and nothing for a cancel.
    void ReportPrintManagerErr(int16_t code) const;

private:
    int16_t error_ = 0;
    std::string reason_;
    std::set<std::string> poor_pictures_;
};

inline int16_t MaxDeviceDPI = 0;  // a cap on kPrintResolution; 0: none

// Nothing is printed or written unless it is closed.
class KCPrinterJob {
public:
    KCPrinterJob(KCPrintManager& manager, const platform::Paper& paper, int dots_per_inch,
                 const platform::PrintJob& choices);

    // A new sheet. Its unit is the dot, its origin the top left corner.
    platform::Canvas& BeginPage() { return printer_.next_page(); }
    // Sends the sheets off. A failure becomes the session's error, and is answered.
    int16_t Close();

private:
    KCPrintManager& manager_;
    platform::FilePath file_;
    platform::Printer printer_;
};
