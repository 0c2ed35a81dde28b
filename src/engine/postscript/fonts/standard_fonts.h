#pragma once

#include <cstdint>
#include <optional>
#include <string_view>

// The 35 fonts that every PostScript printer has.
struct KCAdobe35 {
    static bool IsElement(std::string_view postscript_name);
    // What it calls a family in this style (ORVENAFONT::effects); empty when the family isn't one of its own.
    static std::string_view NameOf(std::string_view family, uint16_t effects);
};

// Signs of Mac Roman that text fonts of printers lack, though their font "Symbol" has them at this code.
std::optional<uint8_t> CodeInSymbol(uint8_t mac_roman);

// Which forms of a family there are, as a sum; 0 when the machine lacks it.
enum FontDataType : int32_t { kHasType1 = 1, kPrintersHaveIt = 2, kIsTrueType = 4 };
int32_t GetAvailFontDataTypes(std::string_view family);
