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

    void SetPatchPC(uint8_t program) { typeAndProgram = uint16_t((typeAndProgram & 0xFF00) | program); }
    // Bank bytes that the type doesn't send become 0.
    void SetTmxPatch(PATCH_TYPE type, uint8_t program, uint8_t msb, uint8_t lsb) {
        *this = {type, program, 0, 0};
        if (sends_msb()) bank |= uint16_t(msb << 8);
        if (sends_lsb() || type == kTwoPrograms) bank |= lsb;
    }
    bool sends_msb() const { return GetPatchType() == kBothBankBytes || GetPatchType() == kBankMSBOnly; }
    bool sends_lsb() const { return GetPatchType() == kBothBankBytes || GetPatchType() == kBankLSBOnly; }

    // As records and packets carry it.
    static constexpr TMX_PATCH of_words(int16_t first, int16_t second) {
        TMX_PATCH patch;
        patch.typeAndProgram = uint16_t(first), patch.bank = uint16_t(second);
        return patch;
    }
};
static_assert(sizeof(TMX_PATCH) == 4);
