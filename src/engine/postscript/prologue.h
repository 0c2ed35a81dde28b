#pragma once

#include <string>

// The procedures that all PostScript of the program is written with, in the dictionary TamsorDict.
class KCPostScriptPrologue {
public:
    // What a printer's lines are wide: as written, or whole dots of the device.
    enum PrologueType { kEPSFile = 0, kPrinter = 1, kPrinterWholeDots = 2, kFile = 3 };

    explicit KCPostScriptPrologue(PrologueType type) : type_(type) {}
    std::string GetPrologueString() const;

private:
    PrologueType type_;
};
