#pragma once

#include <cstdint>

#include "engine/records/bits.h"

// ENCLSPEC::flags. The low four bits are the shape.
enum EnclosureFlag : uint16_t {
    kEnclosureFixedSize = 0x0800,  // the margins are half of its size
    kEnclosureNotNarrow = 0x1000,  // at least as wide as high
    kEnclosureEqualSides = 0x4000,
    kEnclosureOpaque = 0x8000,
};

// From 3 on a regular polygon with as many sides.
enum EnclosureShape : uint16_t { kNoEnclosure = 0, kEnclosedInRectangle = 1, kEnclosedInEllipse = 2 };

// What is drawn around a text. Offsets and margins are in OVPU.
struct ENCLSPEC {
    int16_t horzOffset = 0, vertOffset = 0;
    int16_t horzMargin = 18, vertMargin = 18;
    int16_t lineWidth = 224;  // OFIX
    uint16_t flags = 0;

    EnclosureShape shape() const { return EnclosureShape(get_field<0, 4>(flags)); }
    // To the document's default: a rectangle.
    void ResetEnclosure();
    // One of the ten kinds that dialogs offer.
    void SetEnclosureType(int16_t type);
    void ReverseBytes();
    bool operator==(const ENCLSPEC&) const = default;
};
static_assert(sizeof(ENCLSPEC) == 12);
