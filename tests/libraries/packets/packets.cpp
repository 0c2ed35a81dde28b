#include <gmock/gmock.h>

#include <fstream>

#include "engine/libraries/packets/clip_packets.h"
#include "engine/libraries/packets/definition_packets.h"
#include "engine/libraries/packets/measure_packets.h"
#include "engine/libraries/packets/option_packets.h"
#include "engine/store/tags.h"
#include "libraries/packets/packet_files.h"
#include "support/score_text.h"

using namespace std::string_literals;

namespace {

std::string words(std::initializer_list<int> values) {
    std::string bytes;
    for (const int value : values) bytes += char(value), bytes += char(value >> 8);
    return bytes;
}

// Every byte is another one.
std::string pattern(size_t count) {
    std::string bytes;
    while (bytes.size() < count) bytes += char(bytes.size() + 1);
    return bytes;
}

std::string written(const LIBPACKET& packet, bool swapped = false) {
    return packet_bytes([&](LIBFILE& file) { file.write(packet); }, swapped);
}

}  // namespace

TEST(Packets, HaveTheirSizesAndComeBackFromBothByteOrders) {
    const support::Score score("4/4\ntreble: 1c5");
    const struct {
        int id;
        size_t size;
        std::string end = {};  // lengths and what they count
    } cases[] = {
        {0, 2},
        {65, 16},
        {1066, 16},
        {9027, 34},
        {9048, 34},
        {159, 30},
        {9062, 14},
        {176, 32},
        {9031, 14},
        {9036, 10},
        {1072, 36},
        {1060, 16},
        {1051, 8},
        {1027, 20},
        {1058, 24},
        {1007, 24},
        {1009, 18},
        {1059, 16},
        {1031, 26},
        {1064, 16},
        {1054, 16},
        {1041, 26},
        {1055, 28},
        {1056, 16},
        {1052, 52},
        {177, 20},
        {243, 18},
        {244, 16},
        {204, 24},
        {203, 20},
        {240, 16},
        {180, 20},
        {9010, 8},
        {232, 136},
        {9043, 32},
        {217, 100},
        {1030, 28},
        {218, 16},
        {222, 72},
        {9039, 36},
        {1062, 12},
        {132, 28},
        {121, 42},
        {136, 16},
        {9040, 52},
        {9072, 102},
        {9028, 10},
        {9061, 32, words({2}) + pattern(12)},
        {11891, 9, words({3}) + "la-"},
        {2005, 6, words({0})},
        {183, 35, words({3}) + "mf\0"s},
        {9030, 22, words({4}) + "Font"},
        {241, 42, words({4}) + "loud"},
        {235, 38, words({0})},
        {1053, 59, words({3, 0, 0, 0}) + "PNG"},
        {9042, 74, words({2}) + "D\0"s + words({1, 0}) + pattern(62)},
        {150, 66, words({2, 0, 0}) + pattern(52)},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(c.id);
        PacketFile file(words({c.id}) + pattern(c.size - 2 - c.end.size()) + c.end);
        ASSERT_TRUE(file.next());
        EXPECT_TRUE(file.IsEndOfFile());
        const std::string own = written(*file.reader.current());
        EXPECT_EQ(own.size(), c.size);

        PacketFile other(written(*file.reader.current(), true), true);
        ASSERT_TRUE(other.next());
        EXPECT_EQ(written(*other.reader.current()), own);

        PacketFile cut(own.substr(0, c.size - 1));
        EXPECT_FALSE(cut.next());
        EXPECT_FALSE(cut.reader.current());
    }
}

TEST(Packets, NumbersOfTheOtherByteOrderAreTurnedFieldByField) {
    ENTRYDATA entry;
    entry.entnum = 0x01020304, entry.duration = 0x0506, entry.flags = 0x80000001, entry.numNotes = 1;
    entry.notes[0] = {0x0A0B, 0x11121314};
    EXPECT_EQ(written(entry, true), "#e\1\2\3\4\5\6\0\0\0\0\x80\0\0\1\0\0\0\1\x0A\x0B\x11\x12\x13\x14"s);

    // The long values of a smart shape are two words each, the low one first.
    SMARTSHAPE shape;
    shape.flags = 0x01020304;
    EXPECT_EQ(written(SMARTSHAPELIB(shape), true).substr(6, 4), "\3\4\1\2");
}

TEST(Packets, CountsAndLengthsThatCantBeAreDamage) {
    const std::pair<std::string, ORVENA_ERROR> cases[] = {
        {words({9061}) + pattern(16) + words({13}) + pattern(100), kFileDamaged},
        {words({9061}) + pattern(16) + words({-1}) + pattern(100), kFileDamaged},
        {words({11894, 1, 50}) + "short", kFileDamaged},
        {words({9030}) + pattern(14) + words({97}) + pattern(100), kFileDamaged},
        {words({241}) + pattern(34) + words({97}) + pattern(100), kFileDamaged},
        {words({1053}) + pattern(46) + words({-1, 0x7FFF, 0, 0}), kFileDamaged},
        {words({9042, 1, 0, -1, 0x7FFF}), kFileDamaged},
        {words({150, 0, 0, 20, 25}) + pattern(200), kFileDamaged},
        {words({2004, 0}), kUnknownPacket},
        {words({300, 0}), kUnknownPacket},
        {"", kFileEnded},
    };
    for (const auto& [bytes, error] : cases) {
        PacketFile file(bytes);
        EXPECT_FALSE(file.next());
        EXPECT_EQ(file.error, error) << testing::PrintToString(bytes);
    }
}

TEST(Packets, OptionsOfOlderFilesGetTheValuesThatCameLater) {
    const support::Score score("4/4\ntreble: 1c5");
    const auto record = [](int16_t tag) { return words({NewToOldOtherTag(tag), 65534, 1, 1, 1, 1, 1, 0}); };
    const auto last_of = [](const std::string& bytes, uint32_t version) {
        PacketFile file(bytes, false, version);
        while (!file.IsEndOfFile() && file.next()) continue;
        return written(*file.reader.current());
    };
    EXPECT_EQ(last_of(record(65), 0x07000106), words({65, 65534, 0, 1536, 0, 1536, 8500, 1}));
    EXPECT_EQ(last_of(record(65), 0x07000107), words({65, 65534, 1, 1, 1, 1, 1, 0}));
    EXPECT_EQ(last_of(record(23) + record(30) + record(36) + record(55), 0x05000001),
              words({55, 65534, 1, 0x0155, 1, 1, 1, 0}));
    EXPECT_EQ(last_of(record(55), 0x05000001), words({55, 65534, 1, 0x001E, 1, 1, 1, 0}));

    // A body of 24 bytes is the whole packet.
    EXPECT_EQ(last_of(record(40) + pattern(10) + record(41) + pattern(10), 0x04000000),
              words({41, 65534, 1, 1, 1, 1, 1, 0}));

    PacketFile file(words({9039}) + pattern(26), false, 0x0A000003);
    ASSERT_TRUE(file.next());
    EXPECT_EQ(file.peek<LAYOPTLIB>()->GetLayoutOptions().graceDistance, 12);
}

TEST(LibraryFile, IsOpenedOnlyAsWhatItIs) {
    LIBFILE file;
    file.CreateOrvenaTempFile();
    ASSERT_EQ(
        WritePacketFile(file, kLibrarySegment, [&] { file.write(OTLIB(65, 1)), file.write(NULLPACKET()); }),
        0);
    EXPECT_EQ(OpenTamsorLibrary(file, kClipFile), kFileKindUnknown);
    EXPECT_FALSE(file.IsOpen());

    ASSERT_EQ(OpenTamsorLibrary(file, kLibraryFile), 0);
    uint32_t length = 0;
    ASSERT_EQ(FindOrvenaFileSegment(file, kLibrarySegment, length), 0);
    EXPECT_EQ(length, 18u);
    EXPECT_TRUE(file.next() && file.take<OTLIB>(65, 1) && file.current_id() == kNullPacket);
    file.CloseOrvenaFile();

    std::ofstream(file.GetFullPath(), std::ios::binary) << pattern(52);
    EXPECT_EQ(OpenTamsorLibrary(file, kLibraryFile), 0);
    EXPECT_EQ(file.version, 0u);
    file.CloseOrvenaFile();
    file.DeleteOrvenaFile();
}
