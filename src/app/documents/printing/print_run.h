#pragma once

#include <cstdint>
#include <string>

#include "app/documents/printing/print_manager.h"
#include "app/documents/printing/print_record.h"
#include "app/documents/printing/print_settings.h"

// Both runs leave document and view as they were. They answer 0, kPrintCancelled or an error, of which nobody
// was told yet (ReportPrintManagerErr), and throw nothing.

// The pages of the document as page view shows them. The print dialog is shown unless `settings` stands for
// its choices, or `preset` for gPrintSettings. `flags` are PrintFlags.
int16_t PrintDocument(KCPrintManager& manager, Document& document, uint16_t flags,
                      const KCPrintSettings* settings = nullptr, int16_t score_copies = 1,
                      const TPrintSettings* preset = nullptr);

// After the print dialog, a job or a file for each staff, laid out as its player's part.
int16_t PrintParts(KCPrintManager& manager, Document& document);

// The pages of the current document that gPrintSettings chooses, as one job; no job when there are none.
int16_t PrintSelectedPages(uint16_t list, KCPrintManager& manager, const KCPrintPageFormat& format,
                           const KCPrintSettings& settings);

// Its name without the extension: for jobs, labels and files.
std::string PrintedName(const std::string& descriptor);
