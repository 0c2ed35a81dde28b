#pragma once

#include <optional>

#include "engine/playback/packets/play_packet.h"
#include "engine/playback/settings/output_channels.h"
#include "engine/utility/files/file_object.h"

class PlayQueue;

enum GPP_COMMAND : int32_t {
    kFirstPlayPacket = 0,
    kCurrentPlayPacket = 1,
    kNextPlayPacket = 2,
    kBackInPlayFile = 4,  // to the first packet of the current one's time
};

// A performance on disk: where its routes lead, the channels' first patches, and its packets in their order.
//
//     PLAYFILE file;
//     file.GetPlaybackFileName(kPlayToTemporaryFile);
//     playback({.mode = kPlayForExport, .file = &file});
//     if (file.init_pDISK(true, true) == 0)
//         for (auto* p = file.GetPlayPacket(kFirstPlayPacket); p && p->time != PLAYFILE::kEndTime;
//              p = file.GetPlayPacket(kNextPlayPacket)) ...
class PLAYFILE {
public:
    static constexpr ODU kEndTime = ODU::max();  // of the packet behind the last one
    static constexpr ORVENA_ERROR kNoPlayPackets = -200;

    ORVENAFILE file;
    OutputRouteTable pOCS = {};
    ChannelPatchTable firstPATCHES;

    // A temporary name, or one that the person chooses.
    bool GetPlaybackFileName(PLAYMODE mode);

    // Writes the packets, which are gone then, with the current document's instruments. A file of this name
    // stays as it is until the new one is whole. After a failure `file` tells why.
    bool query_pvMEM(PlayQueue& packets);

    // Opens it at its first packet, and resets PlayState and PlayTiming for it; not during a run. Without
    // `use_file_patches` the instruments are the document's; `keep_timing` leaves the tempo as it is.
    ORVENA_ERROR init_pDISK(bool use_file_patches, bool tempo_changes, bool keep_timing = false);
    // Null when there is none, or it can't be read. The end packet stays the current one.
    const PLAYPACKET* GetPlayPacket(GPP_COMMAND command);

private:
    ORVENA_ERROR write(ORVENAFILE& to, PlayQueue& packets);
    ORVENA_ERROR read_tables();
    ORVENA_ERROR read_old_tables();
    std::optional<PLAYPACKET> load_pDISK(int32_t index);

    bool is_old_ = false;
    int32_t first_position_ = 0, count_ = 0;  // of the packets in the file
    int32_t index_ = 0;
    std::optional<PLAYPACKET> current_;
};

// Of the times in play files, against resoMIDI: they are ODU as they stand.
constexpr int32_t GetPlayResolution() { return 1000; }
