// Plug-ins have MIDI files written down in music that is there.
#include <gmock/gmock.h>

#include "engine/records/staff_lists.h"
#include "platform/windows/alerts.h"
#include "plugins/bundles.h"
#include "support/edit_checks.h"
#include "support/score_text.h"

using namespace std::string_literals;
using testing::HasSubstr;

namespace {

// A whole note of this key under a name.
std::string track(const std::string& name, char key) {
    const std::string events = "\0\xFF\x03"s + char(name.size()) + name + "\0\x90"s + key + "\x40\x60\x80"s +
                               key + "\0\0\xFF\x2F\0"s;
    return "MTrk\0\0\0"s + char(events.size()) + events;
}

// Three tracks, whose quarters have 24 ticks.
std::string write_file() {
    const platform::FilePath path = platform::temporary_folder() / "accompaniment.mid";
    platform::replace_file(
        path, "MThd\0\0\0\6\0\1\0\3\0\x18"s + track("piano", 76) + track("Bass", 40) + track("Other", 60));
    return path;
}

constexpr const char* kMusic =
    "4/4 | | |\n"
    "treble: 1c5 | 4c5[C] 4d5 2e5[Em7] | 1c5\n"
    "treble: 1r | 1g4 | 1r\n"
    "bass: | |";

TEST(MidiFilesOfPlugIns, GoIntoARegion) {
    const support::Score score(kMusic);
    platform::AlertRecorder recorder;
    PXMidiData data = {{{kScoreStaves, 1, 2, 0}, {kScoreStaves, 2, 2, 0x7FFFFFFF}}, {}};
    {
        const RunningTest plug_in;
        write_file().copy(data.path, PX_PATH_SIZE - 1);
        PX_ProcessMidiData(&data);
        EXPECT_THAT(support::Score::text(),
                    HasSubstr("treble: 1c5 | 1e5 | 1c5\ntreble: 1r | bass 1e2 | treble 1r"));
        EXPECT_TRUE(recorder.alerts.empty());
        data.path[5] = '!';
        PX_ProcessMidiData(&data);
        EXPECT_EQ(recorder.alerts.size(), 1);
        PX_ProcessMidiData(nullptr);
    }
    EXPECT_EQ(support::lost_by_edits(), "");
}

TEST(MidiFilesOfPlugIns, AreAccompaniments) {
    for (const uint8_t new_staves : {0, 1}) {
        const support::Score score(kMusic);
        platform::AlertRecorder recorder;
        PxpAcPRGMidiData data = {};
        data.region = {{kScoreStaves, 1, 2, 0}, {kScoreStaves, 1, 2, 0x7FFFFFFF}};
        data.new_staves = new_staves;
        data.piano_staff = 2, data.piano = PX_TRACK_SLASHES_AND_CHORDS;
        data.bass_staff = 3, data.bass = PX_TRACK_NOTES;
        {
            const RunningTest plug_in;
            write_file().copy(data.path, PX_PATH_SIZE - 1);
            PXP_ProcessAcPRGMidiData(&data);
        }
        EXPECT_TRUE(recorder.alerts.empty());
        EXPECT_THAT(support::Score::text(),
                    HasSubstr(new_staves ? "1g4 | 1r\nbass:\ntreble: | 1e5[C]\nbass: | 1e2"
                                         : "treble: 1r | 1e5[C] | 1r\nbass: | 1e2"));
        EXPECT_EQ(support::lost_by_edits(), "");
    }
}

}  // namespace
