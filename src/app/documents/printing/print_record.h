#pragma once

#include <cstdint>

#include "platform/drawing/printing.h"

class Document;
class KCPrintSettings;

// The paper that is printed on, as against the size of the score's pages.
class KCPrintPageFormat {
public:
    platform::Paper paper;
    int16_t resolution = 72;  // dots per inch

    // Takes the paper and margins that the job's destination has for it.
    void Validate(const KCPrintSettings& settings);

    // Of the current document. False, and nothing changes, when it holds none of ours.
    bool ReadFromOrvenaDatabase();
    // No step of undo.
    void WriteToOrvenaDatabase() const;
};

// Sets the format's resolution and answers it; without `use_device_cap` that is the screen's.
int16_t SetMaxResolution(KCPrintPageFormat& format, bool use_device_cap);

// The records are the only copy, so there is nothing to read when a document is opened or reverted. Until
// Page Setup has stored a paper, it is that of the first page.
KCPrintPageFormat GetPrintPageFormat(Document& document);
void SetPrintPageFormat(Document& document, const KCPrintPageFormat& format);

enum PrintFlag : uint16_t {
    kAskPartSpacing = 0x04,
    kNeverShowPageSetup = 0x08,
    kAlwaysShowPageSetup = 0x10,
    kPrintAllPages = 0x20,
};

// Shows Page Setup if the flags want it, and stores the answer. 0 or kPrintCancelled.
int16_t PrepPrintRecord(Document& document, uint16_t flags);
inline int16_t DoPrintStyleDialog(Document& document) {
    return PrepPrintRecord(document, kAlwaysShowPageSetup);
}

// A setting that is kept, though this edition never warns.
bool GetShowPaperSizeWarning();
void SetShowPaperSizeWarning(bool show);
