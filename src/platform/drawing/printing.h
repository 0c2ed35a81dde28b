#pragma once

#include <cstddef>
#include <memory>
#include <string>
#include <vector>

#include "platform/geometry.h"

namespace platform {

class Canvas;

// Paper and how the page lies on it, in points (1/72 inch).
struct Paper {
    double width = 595, height = 842;  // as it lies: a landscape page is wider than high
    Rect printable = {0, 0, 595, 842};
    bool landscape() const { return width > height; }
};

// One printer, or a PDF file in its place, and a job on it. The person's usual printer unless a dialog picks
// another one.
class Printer {
public:
    Printer();
    ~Printer();
    Printer(const Printer&) = delete;
    Printer& operator=(const Printer&) = delete;

    // The dialogs of the desktop; false for Cancel. `pages` is how many there are to choose from.
    bool ask_paper();
    bool ask_job(int pages);

    Paper paper() const;
    void set_paper(double width, double height);
    double dots_per_inch() const;
    // False when the printer doesn't know this resolution; then it keeps its own.
    bool set_dots_per_inch(int dots);

    int copies() const;
    void set_copies(int copies);
    int first_page() const;  // 1 unless the person chose pages
    int last_page() const;   // 0: all
    void set_pages(int first, int last);
    void set_job_name(const std::string& name);

    // The PDF file that is written instead; empty: paper.
    std::string file() const;
    void print_to_file(const std::string& path);

    // Paper and margins as bytes to keep in a document. Bytes that aren't ours change nothing and answer
    // false.
    std::vector<std::byte> save_paper() const;
    bool restore_paper(const std::vector<std::byte>& saved);

    // Starts a page, and the job with the first one. Its unit is the printer's dot, its origin the corner of
    // the paper. Null when the printer refuses. The canvas of the page before is gone then.
    Canvas* next_page();
    // Sends the job off; false when it failed.
    bool finish();
    // Drops the job.
    void cancel();

private:
    struct Inside;
    std::unique_ptr<Inside> inside_;
};

}  // namespace platform
