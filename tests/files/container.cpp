#include <gtest/gtest.h>

#include <random>

#include "engine/files/file_header.h"
#include "engine/files/file_kind.h"
#include "engine/files/segment_reader.h"
#include "engine/files/segment_writer.h"
#include "engine/files/version_text.h"
#include "engine/utility/files/file_object.h"
#include "support/support.h"

namespace {

class Container : public testing::Test {
protected:
    ~Container() override { file.DeleteOrvenaFile(); }

    void write() { ASSERT_EQ(file.OpenOrvenaFile(EFILE_WRITE), 0); }
    void reopen() {
        ASSERT_EQ(file.CloseOrvenaFile(), 0);
        ASSERT_EQ(file.OpenOrvenaFile(EFILE_READ), 0);
    }
    std::string bytes() {
        file.CloseOrvenaFile();
        std::string all;
        platform::read_file(file.GetFullPath(), all);
        return all;
    }
    void set_bytes(std::string_view all) {
        file.CloseOrvenaFile();
        platform::replace_file(file.GetFullPath(), all);
        ASSERT_EQ(file.OpenOrvenaFile(EFILE_READ), 0);
    }

    ORVENAFILE file{platform::temporary_folder() / "container.tqs"};
};

TEST_F(Container, HeadersComeBackFromEitherByteOrder) {
    for (const bool swapped : {false, true})
        for (const size_t length : {size_t{0}, size_t{135}, size_t{136}, size_t{40000}}) {
            OrvenaFileHeader written;
            written.UpdateOrvenaFileHeader(true, kDocumentFile);
            written.versions[kLastSavedRecord].file_version = 0x0A000001;
            written.SetDescription(std::string(length, 'x'));
            file.swapped = swapped;
            write();
            ASSERT_EQ(written.WriteOrvenaFileHeader(file), 0);
            file.WriteOrvenaFileByte('!');
            reopen();

            OrvenaFileHeader read;
            ASSERT_EQ(read.ReadOrvenaFileHeader(file), 0) << length;
            EXPECT_EQ(file.GetOrvenaFilePos(), length < 136 ? 512 : length == 136 ? 513 : 0x7FFF);
            EXPECT_EQ(read.description(), written.description());
            EXPECT_EQ(read.versions[kCreatedRecord].file_version, kCurrentFileVersion);
            EXPECT_EQ(file.version, 0x0A000001u);
            EXPECT_EQ(file.swapped, swapped);
            EXPECT_EQ(read.CreateDocumentInformationString(kCreatedRecord),
                      "Tamsor Quillet R13.r1, Mac or Linux");
        }
}

TEST_F(Container, KindsAreToldByContents) {
    struct {
        std::string_view begins;
        EFILE_TYPE kind;
    } const texts[] = {
        {"ORVENA TRANSPORTABLE FILE", kTransportableFile},
        {"ORVENA transportable file", kOldTransportableFile},
        {"ORVENA x", kUnknownFile},
        {"Tamsor", kOldestDocumentFile},
        {"TAMSOR BPX WITH ASSESSMENT", kPracticeFile},
        {"TAMSOR PERFORMANCE ASSESSMEN", kUnknownFile},
        {"MThd", kMidiFile},
        {"BM", kBitmapFile},
        {"", kUnknownFile},
    };
    for (const auto& c : texts) {
        set_bytes(c.begins);
        EFILE_TYPE kind = kUnknownFile;
        EXPECT_EQ(IdentifyOrvenaFile(file, kind), c.kind == kUnknownFile ? kFileKindUnknown : 0) << c.begins;
        EXPECT_EQ(kind, c.kind) << c.begins;
    }

    struct {
        std::vector<int> segments;
        EFILE_TYPE kind;
        ORVENA_ERROR error = 0;
    } const binaries[] = {
        {{26, 27, 22, 23, 19}, kDocumentFile},
        {{26, 40, 27, 23}, kDocumentWithoutEntries},
        {{6, 7, 8}, kPlaybackFile},
        {{11, 13}, kClipFile},
        {{14}, kFontAnnotationFile},
        {{13, kEndMarker, 11}, kLibraryFile},
        {{6, 7}, kUnknownFile, kFileKindUnknown},
    };
    for (const auto& c : binaries) {
        write();
        OrvenaFileHeader().WriteNewOrvenaFileHeader(file, kCurrentFileVersion);
        for (const int kind : c.segments) SegmentWriter(file, EFILE_SEG(kind)).finish();
        reopen();
        EFILE_TYPE kind = kUnknownFile;
        EXPECT_EQ(IdentifyOrvenaFile(file, kind), c.error) << c.segments.front();
        EXPECT_EQ(kind, c.kind) << c.segments.front();
    }
}

TEST_F(Container, WhatCantBeAnIntactFileIsRefusedWithItsReason) {
    write();
    OrvenaFileHeader().WriteNewOrvenaFileHeader(file, kCurrentFileVersion);
    SegmentWriter segment(file, kTextsSegment);
    segment.write("text", 4);
    segment.finish();
    const std::string intact = bytes();

    struct {
        size_t at;
        std::string_view bytes;
        size_t cut;  // at the end
        ORVENA_ERROR error;
    } const cases[] = {
        {0, "", 0, kFileKindUnknown},                            // one segment alone is no kind of file
        {96, std::string_view("\x77\x01", 2), 0, kFileDamaged},  // a header of 375 bytes
        {96, std::string_view("\xFF\xFF", 2), 0, kFileDamaged},  // of -1
        {96, std::string_view("\xFF\x7F", 2), 0, kFileEnded},    // longer than the file
        {140 + 22, std::string_view("\x04\0\0\x0D", 4), 0, kFileTooNew},
        {514, std::string_view("\0\0\0\0", 4), 0, kFileDamaged},        // a segment of length 0 leads nowhere
        {514, std::string_view("\xFF\xFF\xFF\xFF", 4), 0, kFileEnded},  // one of 4 GB
        {0, "", 1, kFileEnded},
        {0, "", 8, kFileEnded},
        {0, "", 200, kFileEnded},
    };
    for (const auto& c : cases) {
        std::string changed = intact;
        changed.replace(c.at, c.bytes.size(), c.bytes).resize(intact.size() - c.cut);
        set_bytes(changed);
        EFILE_TYPE kind = kUnknownFile;
        EXPECT_EQ(IdentifyOrvenaFile(file, kind), c.error) << c.at << ", " << c.cut;
        EXPECT_EQ(kind, kUnknownFile);
    }
}

TEST_F(Container, SegmentsAreFoundWholeOrDamaged) {
    std::mt19937 random(7);
    for (const EFILE_SEG kind : {kTextsSegment, kDeflatedTextsSegment})
        for (const size_t length : {0, 1, 65536, 131072, 131073, 500000}) {
            std::string written(length, '\0');
            for (char& byte : written) byte = char(random() % 7 * random() % 50);
            write();
            OrvenaFileHeader().WriteNewOrvenaFileHeader(file, kCurrentFileVersion);
            SegmentWriter(file, kClipSegment).finish();
            SegmentWriter segment(file, kind);
            for (size_t at = 0; at < length; at += 1000)
                segment.write(written.data() + at, std::min<size_t>(1000, length - at));
            ASSERT_EQ(segment.finish(), 0);
            reopen();

            const auto read = [&] {
                EF_SEGMENT found{kind};
                EXPECT_EQ(FindOrvenaFileSegment(file, kind, found.length), 0);
                found.length += kSegmentHeadSize;
                SegmentReader reader(file, found);
                const std::string got = reader.read_rest();
                const ORVENA_ERROR error = reader.finish();
                EXPECT_EQ(error ? written : got, written) << length;
                return error;
            };
            EXPECT_EQ(read(), 0) << length;
            if (length == 0 || kind == kTextsSegment) continue;
            std::string changed = bytes();
            ++changed[changed.size() - 1 - random() % std::min<size_t>(changed.size() - 530, 1000)];
            set_bytes(changed);
            EXPECT_EQ(read(), kFileDamaged) << length;
        }
    uint32_t length;
    EXPECT_EQ(FindOrvenaFileSegment(file, kLibrarySegment, length), kFileEnded);
    EXPECT_EQ(length, 0u);
}

// Made by another program: all 256 characters, then sentences with repeats, in coded literals.
constexpr std::string_view kImploded =
    "01042009fc811ff0053ec01b78014fe0019718b8033722e00a5c803370028ec001d8033b600b6c8035b002248125b000e6c0"
    "0c987a50c20126a000c620874d48000b6c7c291e4c5c090e3616260c0c74e8d0801148a08105e2c0508c2a12ba2850a10840"
    "0c4c3e328f8b04a21c360b110cc8a083062290401854600011e83b4c06dda6512916082198644327814c531519023c787020"
    "054110007a4017e800128038200688022280302004080202003fc007f0023c0037c00570021c003bc006b0022c0033c00430"
    "020c003d4007d00234003540055002140039400690022400314004100204003e8007e002380036800560026da00534810650"
    "076a4015a80065a0041481029007724016c80069200524810410076240148800612004048100e0077c8017f0006ec0053801"
    "0760076c8015b00066c004180103a007748016d00018801a4007d000544005a000c80012a004100104001e800314002c0003"
    "400372400648012800128000c001300014000180012000100060516c0f32d9622078a6a6c31b9ea683f720249349aad721d8"
    "9a57de6e3a2005e7e93a15cf07a56271299d22c7a0efa7bdd0bab2bbf1d34c7801ff";

TEST_F(Container, OldCompressionIsRead) {
    std::string plain, imploded;
    for (int i = 0; i < 256; ++i) plain += char(i);
    for (int i = 0; i < 3; ++i) plain += "The quick brown fox jumps over the lazy dog. ";
    plain += "A quick fox and a lazy dog: the quick, the lazy.";
    for (size_t i = 0; i < kImploded.size(); i += 2)
        imploded += char(std::stoi(std::string(kImploded.substr(i, 2)), nullptr, 16));

    constexpr uint32_t kCheckWord = 0x99208AD9;  // of the plain text
    struct {
        uint32_t check_word;
        std::string stream;
        ORVENA_ERROR error;
    } const cases[] = {
        {0, imploded, 0},  // not every program wrote a check word
        {kCheckWord, imploded, 0},
        {kCheckWord + 1, imploded, kFileDamaged},
        {0, imploded.substr(0, imploded.size() - 2), kFileDamaged},  // no end mark
        {0, std::string("\0\x07", 2) + imploded, kFileDamaged},
        {0, std::string("\0\x04\xFF\xFF\xFF", 5), kFileDamaged},  // a copy from before the start
    };
    for (const auto& c : cases) {
        write();
        file.WriteNumber(c.check_word);
        file.WriteOrvenaFileBuf(c.stream.data(), int32_t(c.stream.size()));
        reopen();
        SegmentReader reader(file, {kImplodedTextsSegment, uint32_t(kSegmentHeadSize + 4 + c.stream.size())});
        const std::string got = reader.read_rest();
        EXPECT_EQ(reader.finish(), c.error) << c.stream.size();
        EXPECT_EQ(c.error ? plain : got, plain);
    }
}

TEST_F(Container, ASegmentThatSwellsWithoutEndIsRefused) {
    if (support::soak_time() < std::chrono::seconds(10)) GTEST_SKIP() << "takes seconds: make soak";
    write();
    SegmentWriter segment(file, kDeflatedTextsSegment);
    const std::vector<char> zeros(1 << 20);
    for (int i = 0; i < 1025; ++i) segment.write(zeros.data(), zeros.size());
    ASSERT_EQ(segment.finish(), 0);
    reopen();
    EF_SEGMENT head;
    ReadOrvenaFileSegmentHeader(file, head);
    EXPECT_EQ(SegmentReader(file, head).finish(), kFileDamaged);
}

TEST(VersionTexts, FollowTheProgramsNumbering) {
    struct {
        uint32_t version;
        int16_t platform, application;
        bool complete;
        const char* text;
    } const cases[] = {
        {0x0D00042D, 1, 1, true, "R13.r45"},  {0x0D01042D, 1, 1, true, "R13a.r45"},
        {0x0D00022D, 1, 1, true, "R13.b45"},  {0x0D00832D, 1, 1, true, "R13.rc45d"},
        {0x0D00042D, 1, 1, false, "R13"},     {0x02500407, 1, 2, true, "2.5.0r7"},
        {0x03000307, 1, 2, false, "3.0"},     {0x03000307, 0, 2, false, "3.0.0rc7"},
        {0x06020407, 1, 6, true, "6.0b.r7"},  {0x0C000407, 1, 6, true, "R12.r7"},
        {0x0E000407, 1, 1, true, "14.0.0r7"},
    };
    for (const auto& c : cases)
        EXPECT_EQ(FormatVersion(c.version, c.platform, c.application, c.complete), c.text);
}

}  // namespace
