#pragma once

#include "engine/libraries/packets/packet.h"
#include "engine/records/layout_options.h"
#include "engine/records/page_format.h"
#include "engine/records/part_extraction.h"

// The packets in which libraries bring a document's options.

// The page format up to the first system's distance; the rest keeps its defaults.
struct PAGEFORMATLIB : LIBPACKET {
    static constexpr int16_t kId = kPageFormatPacket;
    PAGEFORMAT record;

    PAGEFORMATLIB() : LIBPACKET(kId) {}
    void fields(PacketFields& f) override;
};

// And what came to it later.
struct PAGEFORMATLIB2 : LIBPACKET {
    static constexpr int16_t kId = kPageFormat2Packet;
    int16_t systemPercent = 0, staffHeight = 0;

    PAGEFORMATLIB2() : LIBPACKET(kId) {}
    void fields(PacketFields& f) override {
        int16_t unused = 0;
        f(systemPercent, staffHeight, unused);
    }
};

struct EXTRACTPARTSINFOLIB : LIBPACKET {
    static constexpr int16_t kId = kExtractionPacket;
    EXTRACTPARTSINFO record;

    EXTRACTPARTSINFOLIB() : LIBPACKET(kId) {}
    void fields(PacketFields& f) override;
};

// Without the table of allotments, which has records of its own.
struct LAYOPTLIB : LIBPACKET {
    static constexpr int16_t kId = kLayoutOptionsPacket;
    int16_t layoutType = 0, minMeasureWidth = 0, maxMeasureWidth = 0, minDistance = 0, minTieDistance = 0;
    uint16_t switches = 0, useAllotments = 0;
    int32_t referenceDuration = 0, referenceWidth = 0;
    int32_t ratio = 0;  // in ten thousandths
    int32_t graceDistance = StdDefaultLayoutOptions.graceDistance;
    uint16_t carried = StdDefaultLayoutOptions.carried;
    int16_t graceManualMode = int16_t(StdDefaultLayoutOptions.graceManualMode);

    LAYOPTLIB() : LIBPACKET(kId) {}
    void fields(PacketFields& f) override;
    LAYOUT_OPTIONS GetLayoutOptions() const;
};

// An option record as it was read from an older file gets the values that came later.
void BringOptionUpToDate(LIBFILE& file, int16_t tag, OTHERBLOCK& record);
