#include "engine/playback/files/play_file.h"

#include <algorithm>

#include "engine/files/file_header.h"
#include "engine/files/file_kind.h"
#include "engine/files/segments.h"
#include "engine/playback/midi/queues.h"
#include "engine/playback/packets/packet_queue.h"
#include "engine/playback/run/play_state.h"
#include "engine/playback/run/playback.h"
#include "engine/utility/error_reports.h"
#include "engine/utility/files/byte_order.h"
#include "engine/utility/files/file_dialogs.h"

static_assert(GetPlayResolution() == resoMIDI());

namespace {

constexpr EFILE_SEG kRouteSegment = kFirstPlaybackSegment, kPatchSegment = kSecondPlaybackSegment,
                    kPacketSegment = kThirdPlaybackSegment;

struct RouteInFile {
    int16_t route, channel;
};
struct PatchInFile {
    int16_t channel;
    TMX_PATCH patch;
    int16_t one = 1;
};

ORVENA_ERROR begin_segment(ORVENAFILE& file, EFILE_SEG kind, size_t length) {
    return WriteOrvenaFileSegmentHeader(file, file.GetOrvenaFilePos(), kind, uint32_t(length), false);
}

template <class Entry, size_t kCount>
ORVENA_ERROR write_table(ORVENAFILE& file, EFILE_SEG kind, const Entry (&entries)[kCount]) {
    const ORVENA_ERROR error = begin_segment(file, kind, sizeof entries);
    return error ? error : file.WriteOrvenaFileBuf(entries, sizeof entries);
}

template <class Entry, class Take>
ORVENA_ERROR read_table(ORVENAFILE& file, uint32_t length, Take take) {
    for (Entry entry; length >= sizeof entry; length -= sizeof entry) {
        if (const ORVENA_ERROR error = file.ReadOrvenaFileBuf(&entry, sizeof entry)) return error;
        if (file.swapped) reverse_words(entry);
        take(entry);
    }
    return 0;
}

// ---- The older form has no header: two tables, then its packets.

struct OldPlayTables {
    static constexpr int kRoutesThen = 64, kChannelsThen = 32;
    uint8_t channels[kRoutesThen];
    uint8_t programs[kChannelsThen];
};

struct OldPlayPacket {
    int32_t time;
    uint8_t unused, type, flags, route, unused_too, count;
    int16_t words[3];

    PLAYPACKET converted() const {
        constexpr int kMostWords = 3;
        if (time == -1 || route > OldPlayTables::kRoutesThen || count > kMostWords)
            return {.time = PLAYFILE::kEndTime};
        const bool is_note = type == kNoteOnPacket;
        return {.time = ODU(time),
                .layer = KC_DynamicPlayData::kNoLayer,
                .route = route,
                .type = type,
                .count = int8_t(count),
                .data = {words[0], words[1], is_note ? words[2] : int16_t(words[2] & 0xFF),
                         int16_t(is_note ? 100 : 0)},
                .flags = flags};
    }
};
static_assert(sizeof(OldPlayTables) == 96 && sizeof(OldPlayPacket) == 16);

}  // namespace

bool PLAYFILE::GetPlaybackFileName(PLAYMODE mode) {
    switch (mode) {
        case kPlayToTemporaryFile:
            return file.GetOrvenaTempFileName() == 0;
        case kPlayToFile:
            return OrvenaSaveAsDlg(&file, kPlaybackFile, true);
        case kPlayForExport:
            return OrvenaSaveAsDlg(&file, kMidiFile, true);
        case kPlayFromFile:
            return OrvenaOpenDlg(&file, kPlaybackFile);
        default:
            return false;
    }
}

// ---- Writing

bool PLAYFILE::query_pvMEM(PlayQueue& packets) {
    file.kind = kPlaybackFile;
    return file.ReplaceOrvenaFile([&](ORVENAFILE& next) { return write(next, packets); }) == 0;
}

ORVENA_ERROR PLAYFILE::write(ORVENAFILE& to, PlayQueue& packets) {
    pOCS = LoadOutputChannels();
    firstPATCHES = OutputChannel::LoadAllChannelPatches();
    RouteInFile routes[kRoutes];
    for (int16_t i = 0; i < kRoutes; ++i) routes[i] = {i, pOCS[size_t(i)]};
    PatchInFile patches[kVirtualChannels];
    for (int16_t i = 0; i < kVirtualChannels; ++i) patches[i] = {i, firstPATCHES[size_t(i)]};

    ORVENA_ERROR error = OrvenaFileHeader().WriteNewOrvenaFileHeader(to, kCurrentFileVersion);
    if (!error) error = write_table(to, kRouteSegment, routes);
    if (!error) error = write_table(to, kPatchSegment, patches);
    if (!packets.empty()) packets.insert({.time = kEndTime});
    if (!error) error = begin_segment(to, kPacketSegment, packets.size() * sizeof(PLAYPACKET));
    for (; !error && !packets.empty(); packets.pop()) {
        PLAYPACKET packet = packets.front();
        packet.time = std::max(packet.time, ODU());
        error = to.WriteOrvenaFileBuf(&packet, sizeof packet);
    }
    return error;
}

// ---- Reading

ORVENA_ERROR PLAYFILE::init_pDISK(bool use_file_patches, bool tempo_changes, bool keep_timing) {
    if (GetPlaybackON()) return kNoPlayPackets;
    if (const ORVENA_ERROR error = file.IsOpen() ? 0 : file.OpenOrvenaFile(EFILE_READ)) return error;
    pOCS = {}, firstPATCHES = {}, count_ = 0, current_ = {};
    EFILE_TYPE kind = kUnknownFile;
    ORVENA_ERROR error = IdentifyOrvenaFile(file, kind);
    is_old_ = kind == kUnknownFile && (!error || error == kFileKindUnknown);
    if (is_old_)
        error = read_old_tables();
    else if (!error)
        error = kind == kPlaybackFile ? read_tables() : kFileKindUnknown;
    if (!error && !GetPlayPacket(kFirstPlayPacket)) error = kNoPlayPackets;
    if ((file.error = error)) return error;

    use_file_patches ? PlayState.ResetPlaybackState(&pOCS, &firstPATCHES) : PlayState.ResetPlaybackState();
    const TempoRatios tempo = SyncCountsODU(MidiSyncMode) ? TempoRatios()
                              : keep_timing               ? PlayTiming
                                                          : TempoRatios::of_document();
    PlayTiming = {};
    PlayTiming.set_tempo(tempo.RTUtoODU);
    PlayTiming.sync = MidiSyncMode;
    PlayTiming.DoTempoChanges = tempo_changes;
    return 0;
}

ORVENA_ERROR PLAYFILE::read_tables() {
    ORVENA_ERROR error = OrvenaFileHeader().ReadOrvenaFileHeader(file);
    if (error) return error;
    for (SegmentWalk walk(file); !error && walk.next();) {
        const uint32_t length = walk.segment().data_length();
        if (walk.segment().kind == kRouteSegment)
            error = read_table<RouteInFile>(file, length, [this](RouteInFile entry) {
                if (size_t(entry.route) < pOCS.size()) pOCS[size_t(entry.route)] = entry.channel;
            });
        if (walk.segment().kind == kPatchSegment)
            error = read_table<PatchInFile>(file, length, [this](PatchInFile entry) {
                if (size_t(entry.channel) < firstPATCHES.size())
                    firstPATCHES[size_t(entry.channel)] = entry.patch;
            });
        if (walk.segment().kind == kPacketSegment && !count_)
            first_position_ = file.GetOrvenaFilePos(), count_ = int32_t(length / sizeof(PLAYPACKET));
    }
    return error;
}

ORVENA_ERROR PLAYFILE::read_old_tables() {
    OldPlayTables tables;
    int32_t length = 0;
    if (file.ReadOrvenaFileBuf(&tables, sizeof tables) || file.GetOrvenaFileLen(length) ||
        std::ranges::max(tables.channels) >= OldPlayTables::kChannelsThen ||
        std::ranges::max(tables.programs) > kHighestMidiValue)
        return kFileKindUnknown;
    std::ranges::copy(tables.channels, pOCS.begin());
    std::ranges::transform(tables.programs, firstPATCHES.begin(),
                           [](uint8_t program) { return TMX_PATCH(kProgramOnly, program); });
    first_position_ = sizeof tables;
    count_ = (length - first_position_) / int32_t(sizeof(OldPlayPacket));
    return 0;
}

// The file object reads ahead, so one packet at a time costs little.
std::optional<PLAYPACKET> PLAYFILE::load_pDISK(int32_t index) {
    if (index < 0 || index >= count_) return {};
    PLAYPACKET packet;
    OldPlayPacket old;
    const auto size = int32_t(is_old_ ? sizeof old : sizeof packet);
    ORVENA_ERROR error = file.SetOrvenaFilePos(first_position_ + index * size);
    if (!error) error = file.ReadOrvenaFileBuf(is_old_ ? static_cast<void*>(&old) : &packet, size);
    if (error) return HardError(error, &file), std::nullopt;
    if (is_old_) return old.converted();
    if (file.swapped) packet.ReverseBytes();
    return packet;
}

const PLAYPACKET* PLAYFILE::GetPlayPacket(GPP_COMMAND command) {
    if (command == kFirstPlayPacket) current_ = load_pDISK(index_ = 0);
    if (command == kNextPlayPacket && current_ && current_->time != kEndTime) {
        const ODU before = current_->time;
        current_ = load_pDISK(++index_);
        if (is_old_ && current_ && current_->time < before) current_ = {.time = kEndTime};
    }
    while (command == kBackInPlayFile && current_) {
        const std::optional<PLAYPACKET> before = load_pDISK(index_ - 1);
        if (!before || before->time < current_->time) break;
        current_ = before, --index_;
    }
    return current_ ? &*current_ : nullptr;
}
