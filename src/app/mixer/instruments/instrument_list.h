#pragma once

#include <cstdint>
#include <string>
#include <string_view>
#include <vector>

#include "engine/records/midi_patch.h"

// The instruments of the current document by their names, as they were when this was made. No two have the
// same name; capital and small letters count as the same.
class INSTRUMENTLIST {
public:
    INSTRUMENTLIST();

    int GetNumInstruments() const { return int(instruments_.size()); }
    int16_t GetInstNum(int index) const { return instruments_.at(size_t(index)).number; }
    const std::string& GetInstName(int index) const { return instruments_.at(size_t(index)).name; }
    int InstNumToIndex(int16_t instrument) const;  // -1: it isn't there

private:
    struct Instrument {
        int16_t number;
        std::string name;
    };
    std::vector<Instrument> instruments_;
};

// Answers its number; below 0, with an alert, when there is no room.
int16_t AddInstrument(std::string_view name, int16_t channel, const TMX_PATCH& patch);
// What played through it has no instrument then.
void DeleteInstrument(int16_t instrument);

// What plays through an instrument: a whole staff, or one of its entries.
struct InstrumentUse {
    int16_t slot, entry;
};
std::vector<InstrumentUse> UsesOfInstrument(int16_t instrument);
