#include <gmock/gmock.h>

#include <cstring>
#include <random>

#include "engine/files/file_header.h"
#include "engine/files/segments.h"
#include "engine/playback/files/note_store.h"
#include "engine/playback/files/play_disk.h"
#include "engine/playback/midi/queues.h"
#include "engine/playback/run/playback.h"
#include "platform/windows/alerts.h"
#include "support/performance.h"
#include "support/score_text.h"
#include "support/support.h"

namespace {

constexpr char kTwoMeasures[] = "1/4 |\ntreble: 4c5~ | 8~c5 8d5\nbass: 4c3 | 4d3";

std::string packets_text(PLAYFILE& file) {
    std::string text;
    const PLAYPACKET* packet = file.GetPlayPacket(kFirstPlayPacket);
    for (; packet && packet->time != PLAYFILE::kEndTime; packet = file.GetPlayPacket(kNextPlayPacket))
        text += std::to_string(packet->time.value) + ':' + std::to_string(packet->type) + ':' +
                std::to_string(packet->data[0]) + ' ';
    return text;
}

std::string played(PLAYFILE& file, int16_t measure = 1) {
    std::deque<MIDIPACKET> sent;
    const StMidiCapture capture(sent);
    PlayDiskHelper helper(file, {.start = {measure, 0}});
    if (helper.Phase0() == 0) helper.pdintproc(true, INT32_MAX, kToRealTime, 0);
    return support::notes_text({sent.begin(), sent.end()});
}

struct PlayFiles : testing::Test {
    const support::Score score{kTwoMeasures};
    PLAYFILE file;
    PlayFiles() { file.GetPlaybackFileName(kPlayToTemporaryFile); }
    void fill(const std::string& bytes) { platform::replace_file(file.file.GetFullPath(), bytes); }
};

TEST_F(PlayFiles, HoldTheRunInItsOrder) {
    support::add_playing_expression({.type = kPlayTempo, .value = 60}, 2);
    InstrumentRecords::StoreInstSettings(1, 5, {kProgramOnly, 42});
    ASSERT_TRUE(playback({.mode = kPlayForExport, .file = &file}));
    OutputChannel::DeleteAll();
    ASSERT_EQ(file.init_pDISK(true, true), 0);
    EXPECT_EQ(packets_text(file),
              "0:11:1 0:144:72 0:144:48 1024:11:2 1024:1:1573 1024:128:48 1024:144:50 "
              "1536:128:72 1536:144:74 2048:11:3 2048:128:74 2048:128:50 ");
    EXPECT_EQ(file.GetPlayPacket(kNextPlayPacket)->time, PLAYFILE::kEndTime);
    EXPECT_EQ(PlayState.channels[5].patch.GetPatchPC(), 42);
    EXPECT_EQ(played(file, 2), "d3 625-1625 /5, d5 1125-1625");
}

// As a machine of the other byte order writes it.
std::string with_bytes_turned(const FSSpec& path) {
    ORVENAFILE from(path), to(FSSpec(path) += "-turned");
    OrvenaFileHeader header;
    from.OpenOrvenaFile(EFILE_READ), to.OpenOrvenaFile(EFILE_WRITE);
    header.ReadOrvenaFileHeader(from);
    to.swapped = true;
    header.WriteOrvenaFileHeader(to);
    for (SegmentWalk walk(from); walk.next();) {
        const EF_SEGMENT& segment = walk.segment();
        WriteOrvenaFileSegmentHeader(to, to.GetOrvenaFilePos(), segment.kind, segment.data_length(), false);
        std::string data(segment.data_length(), '\0');
        from.ReadOrvenaFileBuf(data.data(), int32_t(data.size()));
        const bool holds_packets = segment.kind == kThirdPlaybackSegment;
        for (size_t at = 0; at < data.size(); at += holds_packets ? sizeof(PLAYPACKET) : 2) {
            const auto turn = [&](size_t place, size_t bytes) {
                std::reverse(data.begin() + long(at + place), data.begin() + long(at + place + bytes));
            };
            if (!holds_packets) {
                turn(0, 2);
                continue;
            }
            const bool is_tempo = data[at + 12] == kTempoPacket || data[at + 12] == kTempoChangePacket;
            turn(0, 4);
            for (const size_t word : {4, 6, 8, 10, 18, 20, 22}) turn(word, 2);
            is_tempo ? turn(14, 4) : (turn(14, 2), turn(16, 2));
        }
        to.WriteOrvenaFileBuf(data.data(), int32_t(data.size()));
    }
    to.CloseOrvenaFile();
    std::string bytes;
    platform::read_file(to.GetFullPath(), bytes);
    return bytes;
}

TEST_F(PlayFiles, OfEitherByteOrderSoundTheSame) {
    support::add_playing_expression({.type = kPlayTempo, .value = 60}, 2);
    ASSERT_TRUE(playback({.mode = kPlayForExport, .file = &file}));
    const std::string sounds = played(file);
    EXPECT_THAT(sounds, testing::StartsWith("c5 0-1125, c3 0-625 /1, d3 625-1625 /1"));
    fill(with_bytes_turned(file.file.GetFullPath()));
    EXPECT_EQ(played(file), sounds);
}

TEST_F(PlayFiles, KeepAnEchoOfTheStaffThatIsTapped) {
    ASSERT_TRUE(playback({.mode = kPlayToTemporaryFile, .file = &file, .echoStaff = 2}));
    ASSERT_EQ(file.init_pDISK(true, true), 0);
    std::string echo;
    for (const PLAYPACKET* packet = file.GetPlayPacket(kFirstPlayPacket);
         packet && packet->time != PLAYFILE::kEndTime; packet = file.GetPlayPacket(kNextPlayPacket))
        if (packet->flags & PLAYPACKET::kEcho)
            echo += std::to_string(packet->time.value) + ':' + std::to_string(packet->data[0]) + ' ';
    EXPECT_EQ(echo, "0:48 1023:48 1024:50 2047:50 ");
}

TEST_F(PlayFiles, OneThatCannotBeWrittenFailsTheRun) {
    file.file.SetFSSpec("/no/such/folder/file");
    EXPECT_FALSE(playback({.mode = kPlayToFile, .file = &file}));
    EXPECT_EQ(file.file.error, kFileNotWritten);
    EXPECT_FALSE(GetPlaybackON());
}

TEST_F(PlayFiles, OfTheOlderFormEndWhereTimeGoesBack) {
    std::string bytes(96, '\0');
    bytes[2] = 7;
    for (const auto& [time, type] :
         {std::pair(0, kNoteOnPacket), {1024, kNoteOffPacket}, {512, kNoteOnPacket}}) {
        char packet[16] = {char(time), char(time >> 8), 0, 0, 0, char(type), 0, 2, 0, 3, 60};
        bytes.append(packet, sizeof packet);
    }
    fill(bytes);
    EXPECT_EQ(played(file), "c4 0-625 /7");
}

TEST_F(PlayFiles, DamagedOnesDoNoHarm) {
    ASSERT_TRUE(playback({.mode = kPlayToTemporaryFile, .file = &file}));
    std::string whole;
    platform::read_file(file.file.GetFullPath(), whole);
    const platform::AlertRecorder alerts;
    std::mt19937 random(5);
    for (const auto end = std::chrono::steady_clock::now() + support::soak_time();
         std::chrono::steady_clock::now() < end;) {
        std::string bytes = whole;
        // Half of it among the packets.
        for (int i = 0; i < 40; ++i)
            bytes[bytes.size() - 1 - random() % (i % 2 ? 300 : bytes.size())] = char(random());
        if (random() % 8 == 0) bytes.resize(random() % bytes.size());
        fill(bytes);
        played(file, int16_t(1 + random() % 2));
    }
}

TEST(NoteStore, KeysSortAsBytesAndBeatsFollowTheirKey) {
    VNOTEKEY early{-5, 0x100}, late{3, 0x001};
    early.TransformNoteKey(true), late.TransformNoteKey(true);
    EXPECT_LT(std::memcmp(&early, &late, sizeof early), 0);
    early.TransformNoteKey(false);
    EXPECT_EQ(early, (VNOTEKEY{-5, 0x100}));

    NoteStore store;
    BT_POOL& pool = store.pools[0] = {.active = true, .current = {4}, .written = {}};
    store.WriteBeatPool(pool);
    pool.current.key = 9;
    store.WriteBeatPool(pool);
    EXPECT_THAT(store.beats, testing::ElementsAre(testing::Key(9)));
}

}  // namespace
