#pragma once

#include <cstdint>
#include <string>
#include <string_view>
#include <vector>

#include "engine/utility/files/ini_file.h"

// An instrument that was chosen for a score.
struct TGroupPart {
    std::string group, id;
    bool spacer = false;  // no instrument, but more room between two

    bool operator==(const TGroupPart&) const = default;
};

// What the catalogue says of one. Names can hold text commands.
struct CatalogueInstrument {
    enum class Kind { kOrdinary, kGrand, kOrgan, kTablature, kPercussion, kSingleLine, kColoredNotes };

    std::string name, abbreviation;
    Kind kind = Kind::kOrdinary;
    int16_t clef = 0;
    int16_t transposed_clef = -1;  // -1: the same
    int32_t transposition = 0;     // semitones from what is written to what sounds
    bool shows_keys = false, shows_stems = true;
    int16_t patch = 0;
    std::string fretted_instrument;
    bool tab_letters = false;

    int staves() const { return kind == Kind::kOrgan ? 3 : kind == Kind::kGrand ? 2 : 1; }
    bool is_unpitched() const { return kind == Kind::kPercussion || kind == Kind::kSingleLine; }
};

// The instruments that the wizard offers: see resources/components/instrument.txt. What the file doesn't say
// has its default, whatever it holds.
class InstrumentCatalogue {
public:
    explicit InstrumentCatalogue(const Brightplay::HFile& file) : file_(file) {}

    std::vector<std::string> groups() const;
    std::vector<TGroupPart> instruments_of(const std::string& group) const;
    CatalogueInstrument instrument(const TGroupPart& part) const;
    // Whether barlines cross the gaps between a group's staves.
    bool has_group_bars(const std::string& group) const;
    // Its place from the top of a score; one that isn't listed comes behind all others.
    int rank(const TGroupPart& part) const;
    int count_staves(const std::vector<TGroupPart>& parts) const;

    // As lists show them.
    std::string shown_name(const std::string& group) const;
    std::string shown_name(const TGroupPart& part) const;

private:
    std::string read(const std::string& section, const char* key) const;
    std::string as_shown(const std::string& name) const;

    Brightplay::INIFile file_;
};

// 0, the treble clef, for a name that is none.
int16_t GetClefID(std::string_view name);
