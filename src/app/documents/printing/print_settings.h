#pragma once

#include <cstdint>
#include <string>
#include <vector>

#include "engine/records/units.h"
#include "platform/drawing/printing.h"

// What the desktop's dialog chooses for one run: destination, copies, first and last page.
class KCPrintSettings : public platform::PrintJob {
public:
    bool IsDestFile() const { return !file.empty(); }
    // The name of the file without ".pdf"; empty for a printer.
    std::string GetDestBaseCopy() const;
    // Another file in the same folder, with the same extension. Whatever the name holds, it stays in there.
    void SetDestFN(std::string_view name);

    // The same settings once for each name, as their jobs' name and, for a file destination, their files'
    // too. Equal files are numbered.
    std::vector<KCPrintSettings> OneForEach(const std::vector<std::string>& names) const;
};

enum PageParity : int32_t { kAllPages = 0, kOddPages = 1, kEvenPages = 2 };

// The program's own options. They last while it runs, but for those that choose pages.
struct TPrintSettings {
    int16_t scoreCopies = 1;  // times those of the dialog
    int32_t firstPage = 1;
    int32_t lastPage = 9999;  // -1: to the end
    std::string title;        // for labels
    std::string pageRanges;   // "1, 7-5"; neither parity nor reverse order applies to them
    PageParity parity = kAllPages;
    bool reverse = false;
    bool cropMarks = false, registrationMarks = false, pageLabels = false;
    bool tilePages = false;  // holds over fitToSheet
    int32_t pagesPerSheet = 1;
    bool fitToSheet = true;
    bool printScore = true;
    OVPU tileOverlap;
    bool inColor = false;
    bool insidePrintableArea = false;

    bool has_marks() const { return cropMarks || registrationMarks || pageLabels; }
};
inline TPrintSettings gPrintSettings;

// The pages that the options choose of so many, in the order of printing. A listed page that isn't there ends
// them.
std::vector<int16_t> SelectedPages(const TPrintSettings& options, int16_t count);
