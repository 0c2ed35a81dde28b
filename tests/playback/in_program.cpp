// Runs that are heard, through the MIDI system and its clock; and the times that pages show.
#include <gmock/gmock.h>

#include <chrono>

#include "app/devices/midi/midi_system.h"
#include "app/devices/midi/system_choice.h"
#include "app/dialogs/answers.h"
#include "app/shell/current_view.h"
#include "app/shell/documents/document.h"
#include "app/shell/music_view.h"
#include "engine/playback/midi/lock.h"
#include "engine/playback/midi/queues.h"
#include "engine/playback/run/measure_walk.h"
#include "engine/playback/run/playback.h"
#include "engine/playback/settings/play_spec_handler.h"
#include "engine/playback/time/midi_time_code.h"
#include "engine/playback/time/repeat_order.h"
#include "engine/records/callbacks.h"
#include "engine/score/measures/measure_numbers.h"
#include "engine/store/notices.h"
#include "engine/store/options/option_variables.h"
#include "engine/store/undo/edits.h"
#include "engine/store/undo/undo_commands.h"
#include "engine/utility/scoped_value.h"
#include "platform/event.h"
#include "platform/event_loop.h"
#include "platform/robot.h"
#include "platform/windows/alerts.h"
#include "support/patient_clock.h"
#include "support/performance.h"
#include "support/program.h"
#include "support/score_text.h"

namespace {

// Keeps each note message with the time at which it was due, and by how much any came too early.
class Ear : public MIDI_OUT_DEV {
public:
    Ear() : MIDI_OUT_DEV("", 1, 0) {}

    std::vector<MIDIPACKET> notes() const {
        const MidiLock lock;
        return notes_;
    }
    void forget() {
        const MidiLock lock;
        notes_.clear();
    }
    int32_t most_early = 0;

private:
    bool TransmitPacketToOS(const MIDIPACKET& packet) override {
        if (!packet.starts_note() && !packet.ends_note()) return true;
        notes_.push_back(packet);
        notes_.back().virtChan = packet.status & 0x0F;
        if (packet.time != kMidiNow) most_early = std::max(most_early, packet.time - timeMIDI(false));
        return true;
    }
    std::vector<MIDIPACKET> notes_;
};

class InProgram : public testing::Test {
protected:
    InProgram() {
        SetInternalSpeakerPlayback(false);
        auto system = std::make_unique<MIDI_SYS>(kMidiPorts);
        system->AddOutput(std::unique_ptr<MIDI_OUT_DEV>(ear));
        keyboard = new MIDI_IN_DEV(*system, "", 2, 0);
        keyboard->passesRealTime = keyboard->passesTimeCode = true;
        system->AddInput(std::unique_ptr<MIDI_IN_DEV>(keyboard));
        InstallMIDISystem(std::move(system));
        Document::OpenDocument({}, kNewFromDefaultFile);
    }

    void write(const std::string& text, int16_t tempo) {
        const StUndoOff off;
        support::Score(text, CurrOrvenaDocClass::CurrentOrvenaDocument);
        uDefTempo = {tempo, kQuarterNote};
        NewUpdateMusicView(kUpdateNow);
    }

    // With times counted from the first of them. Clicks stand first: they have a queue of their own, and a
    // clock thread that comes late empties one queue after the other.
    std::string heard() const {
        std::vector<MIDIPACKET> notes = ear->notes();
        std::ranges::stable_partition(notes,
                                      [](const MIDIPACKET& note) { return note.virtChan == kDrumChannel; });
        const int32_t first = notes.empty() ? 0 : notes[0].time;
        for (MIDIPACKET& note : notes) note.time -= first;
        return support::notes_text(notes);
    }

    const support::PatientClock clock;
    support::Program program;
    Ear* ear = new Ear;
    MIDI_IN_DEV* keyboard;
};

TEST_F(InProgram, MusicSoundsOnTimeBehindItsCountOffAndChangesNothing) {
    write("2/4 |\ntreble: 4c5 4d5~ | 4~d5 4e5", 600);
    gPlaySpecHandler.SetStaffVolLevel(0, 80);
    TamsorUndo();
    SetCurrentOrvenaDocumentDirtyFlag(kDocumentClean);

    const auto began = std::chrono::steady_clock::now();
    EXPECT_TRUE(playback({.clicks = {.countoffMeasures = 1, .countoffPlaying = true, .beatCallback = true}}));
    EXPECT_GE(std::chrono::steady_clock::now() - began, std::chrono::milliseconds(595));
    EXPECT_EQ(heard(), "c#2 0-100 v127 /9, c#2 100-200 v100 /9, c5 200-300, d5 300-500, e5 500-600");
    EXPECT_EQ(ear->most_early, 0);
    EXPECT_EQ(GetCurrentOrvenaDocumentDirtyFlag(), kDocumentClean);
    EXPECT_TRUE(TamsorRedo());
}

// An outside clock that tells its time every ten milliseconds: 24 times to the quarter note.
struct OutsideLeader {
    const char* name;
    PlaySyncMode mode;
    std::function<MIDIPACKET(int step)> message;
    int begins;  // at which step the music does
};

MIDIPACKET piece_of_time_code(int step) {
    MTCFrame frame{.type = kTimeCode25};
    SetFromTime(frame, RTU(3600000 + step / 8 * 80), false);
    const uint8_t figures[] = {frame.frames, frame.seconds, frame.minutes, uint8_t(1 << 5 | frame.hours)};
    const int piece = step % 8;
    return MIDIPACKET::Message(kEveryChannel, kMidiQuarterFrame,
                               uint8_t(piece << 4 | (figures[piece / 2] >> piece % 2 * 4 & 0x0F)));
}

TEST_F(InProgram, MusicFollowsWhoeverLeadsIt) {
    write("2/4 |\ntreble: 4c5 4d5 | 4e5 4r", 250);
    const StValue staff(ExternalSyncTapStaff, kTapsByKey);
    const StValue<int16_t> count_off(ExternalSyncTapCountoffTaps, 0);
    const OutsideLeader leaders[] = {
        {"clock", kSyncToClock,
         [](int step) { return MIDIPACKET::Message(kEveryChannel, step ? kMidiClock : kMidiStart, 0); }, 1},
        {"time code", kSyncToTimeCode, piece_of_time_code, 7},
        {"taps", kSyncToTaps,
         [](int step) { return MIDIPACKET::Message(0, step % 24 ? kMidiNoteOff : kMidiNoteOn, 60, 64); }, 0}};
    for (const OutsideLeader& leader : leaders) {
        const StValue mode(MidiSyncMode, leader.mode);
        constexpr int kLateSteps = 30;  // the music waits
        int step = -kLateSteps, waits = 0;
        std::vector<int> heard_at;
        platform::Timer leads([&] {
            const auto notes = size_t(std::ranges::count_if(ear->notes(), &MIDIPACKET::starts_note));
            if (notes > heard_at.size()) heard_at.resize(notes, step), waits = 0;
            // On a busy machine the music gets its time to follow.
            constexpr int kPatience = 50;
            if (notes < 3 && step >= leader.begins + 24 * int(notes) && ++waits < kPatience) return;
            if (++step >= 0) keyboard->ReceivePacket(leader.message(step));
        });
        leads.repeat(10);
        ear->forget();
        EXPECT_TRUE(playback({})) << leader.name;
        ASSERT_EQ(heard_at.size(), 3u) << leader.name;
        for (int note = 0; note < 3; ++note)
            EXPECT_NEAR(heard_at[size_t(note)], leader.begins + 24 * note, 5) << leader.name;
    }
}

TEST_F(InProgram, AClickStopsItAndEndsItsNotes) {
    write("4/4\ntreble: 1c5+e5", 10);
    platform::Timer person([&] {
        if (!ear->notes().empty()) platform::robot::click(*GetCurrentMusicView(), {200, 200});
    });
    person.repeat(20);
    EXPECT_FALSE(playback({}));
    EXPECT_EQ(std::ranges::count_if(ear->notes(), &MIDIPACKET::ends_note), 2);
    EXPECT_FALSE(GetPlaybackON());
}

TEST_F(InProgram, DenseMusicGoesOnWhileSomethingElseWaitsForEvents) {
    constexpr int kMeasures = 40, kNotes = kMeasures * 8 * 8;
    std::string measures = "1/4", notes;
    for (int i = 0; i < kMeasures * 8; ++i)
        notes += std::string(i && i % 8 == 0 ? " |" : "") + " 32c4+d4+e4+f4+g4+a4+b4+c5";
    for (int i = 1; i < kMeasures; ++i) measures += " |";
    write(measures + "\ntreble:" + notes, 1200);

    // As an open menu does, until all is logged.
    const StValue<bool (*)()> menu(OrvenaCallBacks.stopsPlaying, [] {
        platform::run_until([] { return GetPlaybackWalk().is_over(); });
        return false;
    });
    EXPECT_TRUE(playback({}));
    EXPECT_EQ(std::ranges::count_if(ear->notes(), &MIDIPACKET::starts_note), kNotes);
}

TEST_F(InProgram, WithoutAMidiSystemThePersonIsTold) {
    InstallMIDISystem(nullptr);
    const platform::AlertRecorder alerts;
    EXPECT_FALSE(playback({}));
    EXPECT_EQ(alerts.alerts.size(), 1u);
    EXPECT_FALSE(GetPlaybackON());
    EXPECT_EQ(RoomInQueue(kMusicQueue), 0);
}

TEST_F(InProgram, ANewScorePlaysWhatIsTyped) {
    program.type("C D");
    EXPECT_EQ(support::notes_text(), "c5 0-312, d5 313-624");
}

TEST_F(InProgram, PagesShowTheTimesOfANewTempo) {
    Edit edit(1);
    MeasNumbRegion numbers(0);
    numbers.options |= kNumberIsTime;
    numbers.SaveMeasNumbRegion(0);
    NewUpdateMusicView(kUpdateNow);
    support::add_playing_expression({.type = kPlayTempo, .value = 60}, 1);
    edit.end();
    notices::times_settled(true);
    EXPECT_THAT(MeasNumbRegion(0).BuildNumberText(5, 0), testing::EndsWith(" 0:16"));
    program.picture("measure-times");

    const DialogScripts scripts({[](EDLG) { platform::robot::press_key(platform::kReturnKey); }});
    TestPlaybackRoute();
    EXPECT_EQ(scripts.opened.size(), 1u);
}

}  // namespace
