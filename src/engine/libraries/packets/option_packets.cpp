#include "engine/libraries/packets/option_packets.h"

#include <algorithm>
#include <cstddef>

#include "engine/libraries/packets/library_file.h"
#include "engine/records/bits.h"
#include "engine/records/far_limits.h"
#include "engine/store/options/option_variables.h"

namespace {

constexpr uint32_t kLastVersionWithSeparateBeaming = 0x05000001, kLastVersionWithoutShapeNotes = 0x05000006,
                   kLastVersionWithoutGraceOptions = 0x0A000003;

void old_page_format(PacketFields& f, PAGEFORMAT& format) {
    f(format.pageHeight, format.pageWidth);
    f.words(format, words_from_to(offsetof(PAGEFORMAT, pagePercent) / 2,
                                  offsetof(PAGEFORMAT, systemPercent) / 2 - 1));
    if (f.reading) limit_distance(format.pageHeight), limit_distance(format.pageWidth);
}

// Switches of beaming had a word each; now they are bits of one word.
constexpr int16_t kFirstBeamingTag = 23, kBeamingFlagsTag = 55;
constexpr struct {
    int16_t tag;
    int word;
    uint16_t bits;
} kOldBeamingSwitches[] = {{kFirstBeamingTag, 5, 0x0008},
                           {30, 4, 0x0101},
                           {36, 0, 0x0040},
                           {36, 5, 0x0002},
                           {kBeamingFlagsTag, 1, 0x0004}};

// Up to these versions the words meant nothing, or something else.
constexpr struct {
    uint32_t version;
    int16_t tag;
    int word;
    int16_t value;
} kLaterOptionWords[] = {
    {0x0500000C, 50, 1, 0},    {0x07000106, 65, 0, 0},    {0x07000106, 65, 1, 1536}, {0x07000106, 65, 2, 0},
    {0x07000106, 65, 3, 1536}, {0x07000106, 65, 4, 8500}, {0x07000106, 65, 5, 1},    {0x07000106, 67, 3, 1},
    {0x07000106, 67, 4, 18},   {0x07000106, 67, 5, 4500}, {0x09000000, 28, 3, -12},  {0x0A000001, 83, 1, 0},
    {0x0A000003, 34, 3, 20},
};
constexpr int16_t kShapeNotesOptionTag = 15;

void gather_beaming(LIBFILE& file, int16_t tag, OTHERBLOCK& record) {
    uint16_t& flags = file.counters.beaming;
    if (tag == kFirstBeamingTag) flags = decltype(file.counters)().beaming;
    for (const auto& old : kOldBeamingSwitches)
        if (old.tag == tag) set_bits(flags, old.bits, std::exchange(record.words[old.word], 0) != 0);
    if (tag == kBeamingFlagsTag) record.words[1] = flags;
}

}  // namespace

void PAGEFORMATLIB::fields(PacketFields& f) { old_page_format(f, record); }

void EXTRACTPARTSINFOLIB::fields(PacketFields& f) {
    old_page_format(f, record.pageFormat);
    f.words(record, words_from_to(sizeof(PAGEFORMAT) / 2, kExtractPartsBytes / 2 - 1));
}

void LAYOPTLIB::fields(PacketFields& f) {
    f(layoutType, minMeasureWidth, maxMeasureWidth, minDistance, minTieDistance, switches, useAllotments);
    f(referenceDuration, referenceWidth, ratio);
    if (f.version > kLastVersionWithoutGraceOptions) f(graceDistance, carried, graceManualMode);
}

LAYOUT_OPTIONS LAYOPTLIB::GetLayoutOptions() const {
    return {.layoutType = LayoutType(layoutType),
            .minMeasureWidth = minMeasureWidth,
            .maxMeasureWidth = maxMeasureWidth,
            .minDistance = minDistance,
            .minTieDistance = minTieDistance,
            .switches = switches,
            .useAllotments = useAllotments != 0,
            .referenceDuration = within_limits(ODU(referenceDuration)).value,
            .referenceWidth = within_limits(OVPU(referenceWidth)).value,
            .ratio = float(ratio / 10000.0),
            .graceDistance = within_limits(OVPU(graceDistance)).value,
            .carried = carried,
            .graceManualMode = graceManualMode,
            .allotments = {}};
}

void BringOptionUpToDate(LIBFILE& file, int16_t tag, OTHERBLOCK& record) {
    if (file.version <= kLastVersionWithSeparateBeaming) gather_beaming(file, tag, record);
    if (file.version <= kLastVersionWithoutShapeNotes && tag == kShapeNotesOptionTag)
        record.words[1] = DoShapeNotes ? 1 : 0;
    for (const auto& later : kLaterOptionWords)
        if (file.version <= later.version && tag == later.tag)
            record.words[later.word] = uint16_t(later.value);
}
