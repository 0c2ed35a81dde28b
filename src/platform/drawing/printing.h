#pragma once

#include <cstddef>
#include <functional>
#include <memory>
#include <optional>
#include <span>
#include <string>
#include <utility>
#include <vector>

#include "platform/files/files.h"
#include "platform/geometry.h"

namespace platform {

class Canvas;
class Form;

// A sheet as it lies, in points (1/72 inch): a landscape one is wider than high.
struct Paper {
    double width = 612, height = 792;
    Rect printable = {0, 0, width, height};
    bool landscape() const { return width > height; }
};

// As bytes to keep in a document. None for bytes that aren't ours.
std::vector<std::byte> save_paper(const Paper& paper);
std::optional<Paper> restore_paper(std::span<const std::byte> saved);

// What a person chooses in the print dialog.
struct PrintJob {
    std::string name;     // in the printer's queue, and the title of a PDF file
    FilePath file;        // the PDF file to write; empty: a printer takes the job
    std::string printer;  // empty: the usual one
    int copies = 1;       // a file holds each sheet once
    int first_page = 1;
    int last_page = 0;                                         // 0: to the end
    std::optional<Paper> paper;                                // only when another one was asked for
    std::vector<std::pair<std::string, std::string>> options;  // for the print server: sides, tray ...
};

// The sheet that this job gets, with the printer's margins. A printer that lacks the paper takes its own.
Paper paper_for(const PrintJob& job, const Paper& wanted);

// ---- The dialogs of the desktop. False for Cancel, and where nobody can answer.

bool ask_paper(Paper& paper);

struct PrintQuestion {
    Paper paper;
    int pages = 1;  // to choose from
    FilePath proposed_file;
    Form* options = nullptr;  // the program's own, shown on a tab
    // Whether the job may go into this PDF file. If not, the person knows why, and goes on in the dialog.
    std::function<bool(const FilePath&)> accepts_file = {};
};
bool ask_job(const PrintQuestion& question, PrintJob& job);

// Tests put functions here that answer in the place of a person.
extern std::function<bool(Paper&)> paper_answerer;
extern std::function<bool(const PrintQuestion&, PrintJob&)> job_answerer;

// ---- The job

struct PrintFailure {
    enum Kind { kNoPrinter, kRefused, kFile } kind;
    std::string reason;          // kRefused: in the print server's words
    std::error_code error = {};  // kFile
};

// Gathers the pages of one job as a PDF in memory. Nothing reaches printer or file before finish(), so a job
// that ends without it is dropped whole.
class Printer {
public:
    Printer(PrintJob job, const Paper& paper, int dots_per_inch);
    ~Printer();
    Printer(const Printer&) = delete;
    Printer& operator=(const Printer&) = delete;

    // Starts a page; the canvas of the one before is gone then. Its unit is the dot, its origin the top left
    // corner of the paper.
    Canvas& next_page();
    // Sends the pages off, if there are any.
    [[nodiscard]] std::optional<PrintFailure> finish();

private:
    struct Inside;
    std::unique_ptr<Inside> inside_;
};

}  // namespace platform
