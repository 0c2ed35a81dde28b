#include "app/setup/assessment/instruments.h"

#include "app/setup/score/instrument_staves.h"
#include "engine/score/pitch/key.h"

namespace {

// The key as an instrument reads it that sounds so many semitones above what is written. That holds for horns
// too, whose staves show no key signature.
uint16_t read_key(uint16_t sounding, int32_t semitones) {
    const STAFF_TRANSPOSITION transposition = TranspositionOfInstrument(semitones, true);
    return TransposeKeySig(sounding, int16_t(transposition.key_change()), true);
}

}  // namespace

std::vector<std::string> AssessedInstruments::names() const {
    std::vector<std::string> names;
    for (const auto& section : assessed_.ReadSections())
        if (section.str() != "void" && assessed_.ReadBool(section, "BPXTPA", false))
            names.push_back(assessed_.ReadString(section, "Name").str());
    return names;
}

// One that the catalogue lacks doesn't transpose.
int32_t AssessedInstruments::transposition(const std::string& name) const {
    for (const auto& section : assessed_.ReadSections())
        if (assessed_.ReadString(section, "Name").str() == name)
            return catalogue_.instrument({.group = {}, .id = assessed_.ReadString(section, "Inst").str()})
                .transposition;
    return 0;
}

uint16_t AssessedInstruments::GetTransposedKey(const std::string& name, bool minor) const {
    return read_key(linear_key(minor ? kMinor : kMajor, 0), transposition(name));
}

uint16_t AssessedInstruments::GetConcertKey(const std::string& name, uint16_t written) const {
    return read_key(written, -transposition(name));
}
