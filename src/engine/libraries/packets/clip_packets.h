#pragma once

#include <string>

#include "engine/libraries/packets/packet.h"
#include "engine/records/measure_data.h"
#include "engine/records/note.h"
#include "engine/records/region.h"
#include "engine/score/staves/staff_slots.h"

// The packets that only clips have. Staves, measures and entries have the numbers of the copied document.

struct CCPIHEADER : LIBPACKET {
    static constexpr int16_t kId = kClipHeaderPacket;
    TMXREGION region;
    ODU duration;

    CCPIHEADER() : LIBPACKET(kId) {}
    void fields(PacketFields& f) override;
};

// A copied staff; `cmper` is its list. On tablature its instrument follows.
struct INSTUSEDLIB : LIBPACKET {
    static constexpr int16_t kId = kStaffSlotTag;
    INSTUSED record;
    int16_t tablature = 0;

    INSTUSEDLIB() : LIBPACKET(kId) {}
    void fields(PacketFields& f) override { f(cmper), f.record(record), f(tablature); }
};

// The clef of a staff where the clip starts.
struct FIRSTCLEFCLIP : LIBPACKET {
    static constexpr int16_t kId = kFirstClefPacket;
    int16_t staff = 0, clef = 0, mode = 0, percent = 0, hidden = 0;
    int16_t clefBefore = 0;  // -1 in the first measure

    FIRSTCLEFCLIP() : LIBPACKET(kId) {}
    void fields(PacketFields& f) override { f(staff, clef, mode, percent, hidden, clefBefore); }
};

// `cmper` is the measure.
struct MSPECLIB : LIBPACKET {
    static constexpr int16_t kId = kMeasureTag;
    MeasSpecData record;

    explicit MSPECLIB(int16_t measure = 0) : LIBPACKET(kId, measure) {}
    void fields(PacketFields& f) override;
};

// From here on measures last so long.
struct FRAMEDURA : LIBPACKET {
    static constexpr int16_t kId = kDurationPacket;
    int16_t measure, staff;  // 0: the measure itself
    ODU duration;

    explicit FRAMEDURA(int16_t measure = 0, int16_t staff = 0, ODU duration = 0)
        : LIBPACKET(kId), measure(measure), staff(staff), duration(duration) {}
    void fields(PacketFields& f) override;
};

// A cell; the entries of its first layer follow.
struct GFHOLDCLIP : LIBPACKET {
    static constexpr int16_t kId = kCellPacket;
    static constexpr uint16_t kIgnoresKeys = 0x8000;  // beside the flags of the cell

    int16_t staff = 0, measure = 0;
    int16_t clef = 0, percent = 0;
    uint16_t flags = 0, frame = 0;

    GFHOLDCLIP() : LIBPACKET(kId) {}
    void fields(PacketFields& f) override { f(staff, measure, clef, percent, flags, frame); }
};

// Those of the next layer follow.
struct LAYERCLIP : LIBPACKET {
    static constexpr int16_t kId = kLayerPacket;
    int16_t staff, measure;
    int16_t layer;  // 1 to 3, counted from 0
    uint16_t frame;

    explicit LAYERCLIP(int16_t staff = 0, int16_t measure = 0, int16_t layer = 0, uint16_t frame = 0)
        : LIBPACKET(kId), staff(staff), measure(measure), layer(layer), frame(frame) {}
    void fields(PacketFields& f) override { f(staff, measure, layer, frame); }
};

// An entry; its details follow.
struct ENTRYDATA : LIBPACKET {
    static constexpr int16_t kId = kEntryPacket;
    int32_t entnum = 0;
    int16_t duration = 0;
    uint16_t actdur = 0;
    int16_t posOffset = 0;
    uint32_t flags = 0;
    uint16_t flags2 = 0;
    int16_t numNotes = 0;
    ENOTE notes[kMostNotes];

    ENTRYDATA() : LIBPACKET(kId) {}
    void fields(PacketFields& f) override;
};

// The syllable of the assignment before it; `cmper` is the number of its lyric.
struct LYRCLIP : LIBPACKET {
    std::string text;

    // By the tag of the assignment.
    static constexpr int16_t id_of(int16_t tag) {
        return tag == kChorusTag    ? kChorusSyllablePacket
               : tag == kSectionTag ? kSectionSyllablePacket
                                    : kVerseSyllablePacket;
    }
    explicit LYRCLIP(int16_t id = kVerseSyllablePacket, int lyric = 0) : LIBPACKET(id, lyric) {}
    void fields(PacketFields& f) override;
};
