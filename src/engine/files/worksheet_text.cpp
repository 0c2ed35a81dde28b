#include "engine/files/worksheet_text.h"

#include "engine/store/tables/arrays.h"

constexpr int16_t kWorksheetTag = 297;

bool DocHasWorksheetsData() { return !GetWorksheetsDataAsXML().empty(); }
std::string GetWorksheetsDataAsXML() { return LoadStringFromOthers(kWorksheetTag, 1, 0); }
void SetWorksheetsDataAsXML(const std::string& text) { SaveStringToOthers(kWorksheetTag, 1, 0, text); }

bool DropTooLongWorksheet() {
    if (GetWorksheetsDataAsXML().size() <= kLongestWorksheet) return false;
    SetWorksheetsDataAsXML({});
    return true;
}
