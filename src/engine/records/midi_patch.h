#pragma once

#include <cstdint>

// Which messages choose a sound, before its program change.
enum PATCH_TYPE : uint8_t {
    kProgramOnly = 0,
    kBothBankBytes = 1,  // controllers 0 and 32
    kBankMSBOnly = 2,
    kBankLSBOnly = 3,
    kTwoPrograms = 4,  // the first one stands in the place of the LSB
};

// The sound of an instrument.
struct TMX_PATCH {
    uint16_t typeAndProgram = 0;
    uint16_t bank = 0;

    constexpr TMX_PATCH() = default;
    constexpr TMX_PATCH(PATCH_TYPE type, uint8_t program, uint8_t msb = 0, uint8_t lsb = 0)
        : typeAndProgram(uint16_t(type << 8 | program)), bank(uint16_t(msb << 8 | lsb)) {}
    bool operator==(const TMX_PATCH&) const = default;

    PATCH_TYPE GetPatchType() const { return PATCH_TYPE(typeAndProgram >> 8); }
    uint8_t GetPatchPC() const { return uint8_t(typeAndProgram); }
    uint8_t GetPatchMSB() const { return uint8_t(bank >> 8); }
    uint8_t GetPatchLSB() const { return uint8_t(bank); }
};
static_assert(sizeof(TMX_PATCH) == 4);
