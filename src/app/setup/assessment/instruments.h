#pragma once

#include <string>
#include <vector>

#include "app/setup/score/catalogue.h"

// The instruments that can be assessed. Their file has a section for each: its Name, BPXTPA=1, and with Inst
// the instrument of the catalogue.
class AssessedInstruments {
public:
    AssessedInstruments(const Brightplay::HFile& assessed, const Brightplay::HFile& catalogue)
        : assessed_(assessed), catalogue_(catalogue) {}

    std::vector<std::string> names() const;
    // The key in which the instrument reads what sounds in C major or A minor.
    uint16_t GetTransposedKey(const std::string& name, bool minor) const;
    // The key in which it sounds what it reads in this one.
    uint16_t GetConcertKey(const std::string& name, uint16_t written) const;

private:
    int32_t transposition(const std::string& name) const;

    const Brightplay::INIFile assessed_;
    const InstrumentCatalogue catalogue_;
};
