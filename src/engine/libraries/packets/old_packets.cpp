#include "engine/libraries/packets/old_packets.h"

#include <bit>

#include "engine/files/conversion/early/old_articulations.h"
#include "engine/files/conversion/playback/old_chords.h"
#include "engine/libraries/packets/library_file.h"
#include "engine/records/tags.h"
#include "engine/utility/files/byte_order.h"

namespace {

template <class Record, class Convert>
void convert_record(OLD_LIBPACKET& packet, Convert convert) {
    Record record;
    std::memcpy(static_cast<void*>(&record), packet.words, sizeof record);
    convert(record);
    std::memcpy(packet.words, &record, sizeof record);
}

void convert_release_2(const LIBFILE& file, OLD_LIBPACKET& packet) {
    switch (packet.tag) {
        case kArticulationTag:  // its first record
            if (file.counters.articulation != packet.cmper)
                convert_record<OTHERBLOCK>(packet, ConvertArticDefRecord);
            break;
        case kTextExpressionTag:
            if (file.counters.LastLibCmper != packet.cmper) packet.words[2] = reversed_bytes(packet.words[2]);
            break;
    }
}

}  // namespace

void ConvertPreR5LibPacket(const LIBFILE& file, OLD_LIBPACKET& packet) {
    constexpr uint32_t kLastWithOldLearnedChords = 0x03600107;
    if (file.version <= kLastOfReleaseTwo) convert_release_2(file, packet);
    if (file.version <= kLastWithOldLearnedChords && packet.tag == kLearnedChordTag) {
        ConvertLearnedChordCmpers_3_6(packet.cmper, packet.words[0]);
        ConvertCHRDSPEC_3_6(packet.words[1], packet.words[2]);
    }
}
