#pragma once

#include <cstdint>

#include "engine/records/rounding.h"

enum LayoutType : int32_t { kNoSpacing = 0, kBeatSpacing = 1, kNoteSpacing = 2, kClampWidths = 3 };

// LAYOUT_OPTIONS::switches: what keeps apart, and more.
enum SpacingSwitch : uint16_t {
    kSpaceAccidentals = 0x0001,
    kSpaceLyrics = 0x0002,
    kSpaceChords = 0x0004,
    kSpaceArticulations = 0x0008,
    kSpaceNotes = 0x0010,  // of all layers, with rests, flags and dots
    kSpaceClefs = 0x0020,
    kSpaceSeconds = 0x0040,
    kSpaceLedgerLines = 0x0080,
    kSpaceUnisons = 0x0100,  // notes of two layers that were moved apart
    kSpaceHiddenNotes = 0x0200,
    kKeepManualOffsets = 0x2000,     // and give them room
    kScaleShorterDuration = 0x4000,  // for one that the table lacks; else it lies between its neighbours
    kClearManualOffsets = 0x8000,
};

// What happens to offsets that were made by hand.
enum ManualOffsets : int32_t { kManualCleared = 0, kManualIgnored = 1, kManualKept = 2 };

// A width for a duration.
struct Allotment {
    int16_t duration = -1;  // ODU; -1 = unused
    int16_t width = -1;     // OVPU
    bool operator==(const Allotment&) const = default;
};
inline constexpr int kMostAllotments = 64;

// How music is spaced. Distances are in OVPU.
struct LAYOUT_OPTIONS {
    LayoutType layoutType = kNoteSpacing;
    int32_t minMeasureWidth = 360, maxMeasureWidth = 1800;
    int32_t minDistance = 12;     // between neighbouring things
    int32_t minTieDistance = 36;  // between noteheads that a tie joins
    uint16_t switches = 0x21FF;
    bool useAllotments = false;  // widths from the table; else by the formula:
    int32_t referenceDuration = 1024;
    int32_t referenceWidth = 84;
    float ratio = 1.618f;  // for a doubled duration
    int32_t graceDistance = 12;
    uint16_t carried = 84;  // kept through load and save
    int32_t graceManualMode = kManualKept;
    Allotment allotments[kMostAllotments];  // by rising duration, unused ones last

    ManualOffsets GetManualMode() const {
        return switches & kClearManualOffsets  ? kManualCleared
               : switches & kKeepManualOffsets ? kManualKept
                                               : kManualIgnored;
    }
    bool operator==(const LAYOUT_OPTIONS&) const = default;
};
inline constexpr LAYOUT_OPTIONS StdDefaultLayoutOptions;

// What a document stores of it; the table has records of its own. 32-bit values are two words, the low one
// first.
struct LAYOUT_GLOBALS {
    uint16_t words[17] = {0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 84, 12, 0, 2};

    LAYOUT_GLOBALS() = default;
    explicit LAYOUT_GLOBALS(const LAYOUT_OPTIONS& from) {
        words[0] = uint16_t(from.layoutType);
        words[1] = uint16_t(from.minMeasureWidth);
        words[2] = uint16_t(from.maxMeasureWidth);
        words[3] = uint16_t(from.minDistance);
        words[4] = uint16_t(from.minTieDistance);
        words[5] = from.switches;
        words[6] = from.useAllotments;
        put(7, from.referenceDuration);
        put(9, from.referenceWidth);
        put(11, rounded(double(from.ratio) * 10000));
        words[13] = from.carried;
        put(14, from.graceDistance);
        words[16] = uint16_t(from.graceManualMode);
    }
    // The values as they stand; the layout room repairs what makes no sense.
    void copy_to(LAYOUT_OPTIONS& to) const {
        to.layoutType = LayoutType(int16_t(words[0]));
        to.minMeasureWidth = int16_t(words[1]);
        to.maxMeasureWidth = int16_t(words[2]);
        to.minDistance = int16_t(words[3]);
        to.minTieDistance = int16_t(words[4]);
        to.switches = words[5];
        to.useAllotments = words[6] != 0;
        to.referenceDuration = get(7);
        to.referenceWidth = get(9);
        to.ratio = float(get(11) / 10000.0);
        to.carried = words[13];
        to.graceDistance = get(14);
        to.graceManualMode = int16_t(words[16]);
    }

private:
    void put(int at, int32_t value) { words[at] = uint16_t(value), words[at + 1] = uint16_t(value >> 16); }
    int32_t get(int at) const { return int32_t(words[at] | uint32_t(words[at + 1]) << 16); }
};
static_assert(sizeof(LAYOUT_GLOBALS) == 34);
