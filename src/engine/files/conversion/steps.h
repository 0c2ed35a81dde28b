#pragma once

#include <cstdint>
#include <span>

#include "engine/files/conversion.h"
#include "engine/files/conversion/old_tie_options.h"

// The steps that bring the records of an older document up to date. Each is an act on the current document,
// whose records lie there as the file had them; later acts find them as the earlier ones left them. The
// folders hold the acts by subject, steps.cpp the table of when they run.

// What an act can go by, and what one leaves for another.
struct Conversion {
    ORVENAFILE& file;
    OrvenaFileHeader* header = nullptr;  // null when the file has none
    FileVersions versions{};
    int16_t platform = 0;
    uint8_t skip_flags = 0;

    TIE_GLOBALS_37 old_tie_options{};  // for the ties that were changed by hand, long after the options
};

using ConversionAct = void (*)(Conversion& conversion);

struct VersionRange {
    uint32_t first = 0, last = UINT32_MAX;

    constexpr bool has(uint32_t version) const { return version >= first && version <= last; }
};

// For which documents an act is: those whose versions lie in all of the ranges, or in the last one alone.
struct ConversionGate {
    VersionRange file{}, compatibility{}, program{};
    VersionRange or_file{1, 0};

    constexpr bool holds(const FileVersions& versions) const {
        return (file.has(versions.file) && compatibility.has(versions.compatibility) &&
                program.has(versions.program)) ||
               or_file.has(versions.file);
    }
};

struct ConversionStep {
    int16_t number;  // acts of the same number belong together
    ConversionGate gate;
    ConversionAct act;
};

// In the order in which they run.
std::span<const ConversionStep> conversion_steps();

// Runs one act as a conversion does: nothing that was remembered of the records outlives it.
void RunConversionAct(ConversionAct act, Conversion& conversion);

// While this is alive the document's options lie in their variables. Then all of them are written, in today's
// form: only for acts that come late enough.
class StUnpackedOptions {
public:
    StUnpackedOptions();
    ~StUnpackedOptions();
    StUnpackedOptions(const StUnpackedOptions&) = delete;
    StUnpackedOptions& operator=(const StUnpackedOptions&) = delete;
};
