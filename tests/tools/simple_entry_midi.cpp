// Chords from a MIDI keyboard.
#include <sstream>

#include "app/devices/midi/midi_system.h"
#include "app/devices/midi/system_choice.h"
#include "app/tools/simple_entry/edited_entry.h"
#include "engine/score/pitch/string_channels.h"
#include "platform/clock_thread.h"
#include "support/midi_keyboard.h"
#include "support/records.h"
#include "tools/simple_entry_test.h"

namespace {

class SimpleEntryByMidi : public SimpleEntryTest {
protected:
    SimpleEntryByMidi() {
        auto system = std::make_unique<MIDI_SYS>();
        system->AddInput(std::make_unique<MIDI_IN_DEV>(*system, "Keys", 9, 0));
        InstallMIDISystem(std::move(system));
    }

    // Keys with the ms at which they are struck, and a channel: "60@0 64@40/3". They lie in the past.
    void play(const std::string& keys) {
        support::let_tool_listen();
        std::istringstream words(keys);
        const int32_t start = timeMIDI(false) - 10000;
        for (std::string word; words >> word;) {
            int key = 0, ms = 0, channel = 0;
            sscanf(word.c_str(), "%d@%d/%d", &key, &ms, &channel);
            for (const uint8_t velocity : {64, 0})
                EnQM(kInputQueue,
                     MIDIPACKET::Message(int16_t(channel), kMidiNoteOn, uint8_t(key), velocity, start + ms),
                     false);
        }
        support::let_tool_listen();
        // A moment later no more keys can belong to the last chord.
        for (const int64_t heard = platform::monotonic_ms(); platform::monotonic_ms() == heard;)
            platform::run_waiting();
        support::let_tool_listen();
    }
};

TEST_F(SimpleEntryByMidi, ChordsAreGatheredSpelledAndEntered) {
    const struct {
        std::string measures, before, script, keys, after;
    } kCases[] = {
        {"4/4 C | |", "", "quarter", "67@0 60@40 63@80 62@130", "4c4+eb4+g4 4d4"},
        {"4/4 C | |", "", "quarter", "60 61 61@200 62@200", "4c4+db4 4c#4+d4"},
        {"4/4 E | |", "", "rest", "63 66", "4d#4+f#4"},
        {"2/4 C | F |", "", "half +dot", "59 66", "2b3~+f#4~ | 4~b3+~f#4"},
        {"4/4 C | |", "2g4 2a4", "repitch", "60 64", "2c4+e4 2a4"},
        {"4/4 C | |", "", "quarter C D Left Left", "64 67", "4e4+g4 4d5"},
        {"4/4 C | |", "", "whole", "48 50 52 53 55 57 59 60 62 64 65 67 69",
         "1c3+d3+e3+f3+g3+a3+b3+c4+d4+e4+f4+g4"},
        {"4/4 C | |", "", "quarter SMid", "", ""},
    };
    for (const auto& [measures, before, script, keys, after] : kCases) {
        SCOPED_TRACE(script + " / " + keys);
        open(measures + "\ntreble: " + before);
        act(script);
        play(keys);
        EXPECT_EQ(music(), after);
        EXPECT_EQ(support::lost_records(), "");
    }
    EXPECT_FALSE(EnQM(kInputQueue, MIDIPACKET::Message(0, kMidiNoteOn, 60, 64), false)) << "it still listens";
}

TEST_F(SimpleEntryByMidi, KeysAreWrittenPitchesOrDrums) {
    open("4/4 C |\ntreble: ", on_first_staff([](STAFFSPEC& staff) {
             staff.transposition = STAFF_TRANSPOSITION::by_chromatic(1, 0);
         }));
    play("60 66");
    EXPECT_EQ(music(), "8bb3+e4");
    open("4/4 D |\ntreble: \ndrums 1");
    play("35 38");
    EXPECT_EQ(music(), "8b1+d2");
}

TEST_F(SimpleEntryByMidi, ChannelsChooseTheStrings) {
    open("4/4 C | |\ntreble: \ntablature 1");
    act("quarter");
    SetUseTabMidiChannels(true);
    play("64@0/2 67@0/99");
    EditedFrame frame(1, 1);
    ASSERT_EQ(frame.CountEntries(), 1);
    EXPECT_EQ(EditedEntry(frame, 0).PitchOf(0).string, 3);
    EXPECT_EQ(EditedEntry(frame, 0).PitchOf(1).string, 2) << "near the other note";
}

}  // namespace
