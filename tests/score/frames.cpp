#include <gmock/gmock.h>

#include "engine/files/document_reader.h"
#include "engine/files/document_saving.h"
#include "engine/score/frames/frame.h"
#include "engine/store/document_store.h"
#include "engine/utility/files/file_object.h"
#include "support/score_text.h"

namespace {

using support::Score;

// "start+length" of each entry of the first staff's first layer.
std::string times(int16_t measure) {
    TGRAF frame;
    frame.fetch_GHFRAME(1, measure, 0);
    std::string text;
    for (int16_t i = 0; i < frame.CountEntries(); ++i)
        text += std::to_string(frame.entry(i)->elldur.value) + "+" +
                std::to_string(frame.entry(i)->actdur.value) + " ";
    return text;
}

TEST(Frames, AScoreComesBackAsItWasWritten) {
    const std::string text =
        "4/4 D | 6/8 | 3/4 Bbm |\n"
        "treble: 4d5 8e5+g5 8.r 16f#5 4bb4~ | 4.~bb4+cb5 g8e5 g/8e5 4.a##5 | bass 4db3\n"
        "  layer 2: | 2.a3\n"
        "bass: 2e3 {4c3 4d3} 2f3 | | alto 0c4";
    EXPECT_EQ(Score(text).text(), text);
}

TEST(Frames, TupletsTakeTheirTimeToTheLastUnit) {
    const std::tuple<const char*, const char*> kCases[] = {
        {"3:2/8(8c5 8d5 8e5) 4f5", "0+341 341+342 683+341 1024+1024 "},
        {"5:4/16(16c5 8d5 g8e5 8e5) 4f5", "0+205 205+409 614+0 614+410 1024+1024 "},
        {"3:2/4(4c5 3:2/8(8d5 8e5 8f5) 4g5) 4a5", "0+683 683+227 910+228 1138+227 1365+683 2048+1024 "},
        {"2e5 {3:2/4(4c5 4d5 4e5)} 4f5", "0+2048 0+683 683+682 1365+683 2048+1024 "},
    };
    const platform::FilePath path = platform::temporary_folder() / "tuplets.tqs";
    for (const auto& [music, expected] : kCases) {
        const std::string text = "4/4 C\ntreble: " + std::string(music);
        const Score score(text);
        EXPECT_EQ(times(1), expected) << music;
        TGRAF frame;
        frame.fetch_GHFRAME(1, 1, 0);
        frame.SaveTGRAF(1, 1, 0, nullptr, kCheckTies, false, false, false);
        EXPECT_EQ(times(1), expected) << music << ", saved again";
        EXPECT_EQ(score.text(), text);

        ORVENAFILE file(path);
        ASSERT_EQ(SaveMusicFile(file), 0);
        const StCurrentDocument other(2);
        DeleteAllDocumentRecords();
        EFILE_TYPE kind;
        ASSERT_EQ(ReadMusicFile(file, kind, false), 0);
        EXPECT_EQ(times(1), expected) << music << ", read from a file";
    }
    std::filesystem::remove(path);
}

}  // namespace
