#pragma once

#include <cstdint>
#include <set>
#include <string>
#include <system_error>
#include <vector>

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

    // Told with the result.
    void NoteWrittenFile(const platform::FilePath& file) { written_.push_back(file); }

    // Tells the person how it ended: the reason that the session has for an error, the files that were
    // written, and after a whole run the poor pictures.
    void ReportPrintManagerErr(int16_t code) const;

private:
    std::string files_written() const;

    int16_t error_ = 0;
    std::string reason_;
    std::set<std::string> poor_pictures_;
    std::vector<platform::FilePath> written_;
};

// A sentence or two. An empty path stands for the file that goes to a printer.
std::string WhyNotWritten(const platform::FilePath& file, const std::error_code& refused);
// Below each other, for an alert. Of many only the first.
std::string NamesOfFiles(const std::vector<platform::FilePath>& files);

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
    const std::string name_;
    const platform::FilePath file_;
    platform::Printer printer_;
};
