#include "engine/files/asks.h"
#include "engine/files/file_header.h"
#include "engine/store/tables/arrays.h"
#include "engine/utility/files/file_object.h"

// Movies aren't built yet: no file is known as one.
bool CanOpenMovie(const ORVENAFILE&) { return false; }

// Worksheets aren't built yet: a document keeps theirs as they came.
constexpr int16_t kWorksheetsTag = 297;
std::string GetWorksheetsDataAsXML() { return LoadStringFromOthers(kWorksheetsTag, 1, 0); }
void SetWorksheetsDataAsXML(const std::string& text) { SaveStringToOthers(kWorksheetsTag, 1, 0, text); }
