#include <gmock/gmock.h>

#include "engine/playback/midi/queues.h"
#include "engine/playback/run/clicks.h"
#include "engine/playback/run/playback.h"
#include "engine/playback/run/transmitter.h"
#include "engine/playback/settings/play_spec_handler.h"
#include "engine/records/callbacks.h"
#include "engine/records/staff_lists.h"
#include "engine/score/performance/tempo.h"
#include "engine/score/staves/staff_slots.h"
#include "engine/store/open_documents.h"
#include "engine/store/undo/edits.h"
#include "engine/store/undo/undo_commands.h"
#include "engine/utility/scoped_value.h"
#include "support/performance.h"
#include "support/score_text.h"

using testing::ElementsAre;

namespace {

TEST(Runs, CountOffInTheTempoOfTheStart) {
    const support::Score score("2/4 |\ntreble: 2c4 | 4d4 4e4");
    TempoDef half;
    half.position = 1024, half.ratio = 500, half.flags = kTempoIsRelative;
    half.InsertTempoDef(2);
    static std::vector<std::pair<int, int>> beats;
    const StValue<decltype(OrvenaCallBacks.beat)> told(
        OrvenaCallBacks.beat,
        [](int32_t time, int32_t, int16_t number) { return beats.emplace_back(time, number), int16_t(); });
    EXPECT_EQ(
        support::notes_text({.start = {2, 1024}, .clicks = {.countoffMeasures = 1, .countoffPlaying = true}}),
        "e4 0-1249");
    EXPECT_THAT(beats,
                ElementsAre(std::pair(-3750, 1), std::pair(-2500, 2), std::pair(-1250, 1), std::pair(0, 2)));

    EXPECT_EQ(support::notes_text({.end = {2, 0}, .clicks = {.countoffMeasures = 20}}), "c4 0-1249");
    EXPECT_EQ(GetCountoffTimeRTU(), 25000);
}

TEST(Runs, TheMetronomeEndsWithTheCountOff) {
    ResetClickGlobals();
    allocMIDI(kClickQueue, 20);
    Metronome metronome(2, false);
    for (int16_t beat = 1; beat <= 3; ++beat) metronome.beat(beat * 400, 400, beat);
    std::vector<MIDIPACKET> clicks;
    for (MIDIPACKET click; DeQM(kClickQueue, click, false);) clicks.push_back(click);
    EXPECT_EQ(support::notes_text(clicks), "c#2 400-800 v127 /9, c#2 800-1050 v100 /9");
}

TEST(Runs, SendTwentyFourClocksToTheQuarter) {
    const support::Score score("2/4\ntreble: 2c4");
    const StValue sync(MidiSyncMode, kSyncSendsClock);
    std::vector<int> clocks;
    for (const MIDIPACKET& packet : support::performed())
        if (packet.status == kMidiClock) clocks.push_back(packet.time);
    ASSERT_EQ(clocks.size(), 49u);
    EXPECT_EQ(clocks[1], 26);
    EXPECT_EQ(clocks[24], 624);
}

TEST(Runs, CanGoOnWhereTheLastOneEnded) {
    const support::Score score("1/4 |\ntreble: 4c4 | 4d4");
    support::add_playing_expression({.type = PP_TYPE(kTranspositionPacket), .value = 12}, 2);
    support::add_playing_expression({.type = kPlayTempo, .value = 60}, 2);
    const PlayRequest again{.end = {2, 0}, .expressions = kContinueExpressions};
    EXPECT_EQ(support::notes_text(again), "c4 0-624");
    support::performed({.expressions = kContinueExpressions});
    EXPECT_EQ(support::notes_text(again), "c5 0-999");
}

TEST(Runs, ARefusedPacketCountsOnce) {
    const support::Score score("1/4\ntreble: 4c4");
    PlayState.ResetPlaybackState();
    Performance performance(PlayState, RepeatPlayManager, PlayTiming = {});
    performance.loginplay(
        {.time = 0, .layer = 0, .type = kPressurePacket, .data = {5}, .flags = PLAYPACKET::kRelative});
    for (const int16_t slots : {2, 100}) {
        allocMIDI(kMusicQueue, slots);
        EnQM(kMusicQueue, {}, false);
        PlacePacketsOnMIDIQueue(performance, 0);
    }
    EXPECT_EQ(PacketsInQueue(kMusicQueue), 2);
    EXPECT_EQ(PlayState.channels[0].pressure, 5);
    freeMIDI(kMusicQueue);
}

TEST(Runs, AnInstrumentCanSoundOnThreeChannels) {
    const support::Score score("1/4\ntreble: 4c4");
    PlayState.ResetPlaybackState();
    Performance performance(PlayState, RepeatPlayManager, PlayTiming = {});
    PlayTiming.set_tempo(TempoRatios::of_document().RTUtoODU);
    constexpr int16_t kExtra = PLAYPACKET::kExtraChannels, kStays = PLAYPACKET::kChannelStays;
    const std::tuple<ODU, PP_TYPE, std::vector<int16_t>> packets[] = {
        {0, PP_TYPE(kRawPacket), {kExtra, 5, 20}},
        {0, PP_TYPE(kNoteOnPacket), {60}},
        {1024, PP_TYPE(kNoteOffPacket), {60}},
        {1024, PP_TYPE(kRawPacket), {kExtra, -1, kStays}},
        {2048, PP_TYPE(kNoteOnPacket), {62}}};
    for (const auto& [time, type, data] : packets) {
        PLAYPACKET packet{.time = time, .layer = 0, .type = uint8_t(type), .count = int8_t(data.size())};
        std::ranges::copy(data, packet.data);
        performance.loginplay(packet);
    }
    std::deque<MIDIPACKET> sent;
    const StMidiCapture capture(sent);
    PlacePacketsOnMIDIQueue(performance, INT32_MAX);
    EXPECT_EQ(support::notes_text({sent.begin(), sent.end()}),
              "c4 0-625, c4 0-625 /5, c4 0-625 /20, d4 1250-, d4 1250- /20");
}

// ---- Settings

struct OpenScore {
    int16_t document = NewOrvenaDocument();
    support::Score score{"1/4 | |\ntreble: 4c5 | 4d5 | 4e5\nbass: 4c3 | 4d3 | 4e3", document};
    ~OpenScore() { CloseOrvenaDocument(document); }
};

TEST(PlaySpecHandler, ChangesAreHeardWhileTheMusicPlaysAndSoIsTheirUndoing) {
    const OpenScore open;
    static int measure;
    measure = 0;
    const StValue<bool (*)()> meanwhile(OrvenaCallBacks.stopsPlaying, [] {
        if (++measure == 1) gPlaySpecHandler.SetStaffVolLevel(0, 50), gPlaySpecHandler.ToggleStaffMute(1, 0);
        if (measure == 2) TamsorUndo();
        return false;
    });
    const auto packets = support::performed();
    EXPECT_EQ(support::notes_text(packets),
              "c5 0-624, d5 625-1249, d3 625-1249 /1, e5 1250-1874, e3 1250-1874 /1");
    MIDIPACKET softer = MIDIPACKET::Message(0, kMidiController, kVolumeController, 50);
    softer.flags = kChangedSettingFlag;
    EXPECT_THAT(packets, testing::Contains(softer));
}

TEST(PlaySpecHandler, AnAudioTrackAloneSilencesTheStaves) {
    const OpenScore open;
    INSTUSED track;
    track.staff = 9;
    track.SetIUTrackType(kAudioTrack);
    INSTUSED::DuplicateIULISTForStudio(kScoreStaves);
    AppendIU(kStudioStaves, 0, track);
    const int16_t slot = PlaybackSlotOfStaff(track.staff);
    EXPECT_THAT(support::notes_text({.end = {2, 0}}), "c5 0-624, c3 0-624 /1");
    gPlaySpecHandler.ToggleStaffSolo(slot, KC_PlaySpecHandler::kWholeStaff);
    EXPECT_EQ(support::notes_text({.end = {2, 0}}), "");
    gPlaySpecHandler.ToggleStaffSolo(1, KC_PlaySpecHandler::kWholeStaff);
    EXPECT_EQ(support::notes_text({.end = {2, 0}}), "c3 0-624 /1");
}

TEST(PlaySpecHandler, AStaffOfTwoInstrumentsIsMixed) {
    const OpenScore open;
    const auto& handler = gPlaySpecHandler;
    handler.SetStaffInstNum(0, 1, 2);
    EXPECT_EQ(handler.GetStaffInstNum(0), kMixedPlayValue);
    EXPECT_EQ(handler.GetStaffVolLevel(0), kUnityLevel);

    static std::vector<PlaySettingChange> told;
    const Listener listener(notices::play_setting_changed, Turn::kPalettes,
                            [](const PlaySettingChange& c) { told.push_back(c); });
    handler.SetChannelPanLevel(1, 10);
    const auto pan_of = [](int16_t slot, int16_t entry) {
        return PlaySettingChange{PlaySettingChange::kChannelSpec, slot, entry, kPanController};
    };
    EXPECT_THAT(told, ElementsAre(pan_of(0, 2), pan_of(0, -1), pan_of(1, -1)));
    EXPECT_EQ(handler.GetStaffPanLevel(0), kMixedPlayValue);

    handler.SetStaffVolLevel(0, 80);
    EXPECT_EQ(handler.GetStaffVolLevel(1), 80);
    TamsorUndo();
    EXPECT_EQ(handler.GetStaffVolLevel(0), kUnityLevel);
    EXPECT_EQ(told.back(), PlaySettingChange());

    KC_PlaySpecDataSaver saver;
    handler.ToggleStaffSolo(1, 0);
    saver.ReadData();
    EXPECT_EQ(handler.GetGlobalSolo(), kSomeSolo);
    handler.ToggleGlobalSolo();
    EXPECT_FALSE(handler.ScanForSolo());
    saver.RestoreData(false);
    EXPECT_EQ(handler.GetStaffSolo(1, 0), kAllSolo);
}

TEST(PlaySpecHandler, OneStaffRecordsUnlessChannelsDecide) {
    const OpenScore open;
    const auto& handler = gPlaySpecHandler;
    const auto states = [&] {
        return std::vector{handler.DeriveStaffRecordSetting(0), handler.DeriveStaffRecordSetting(1),
                           handler.GetTapTempoStaffRecord()};
    };
    const StValue split(SplitType, kNoSplit);
    handler.SetStaffRecord(0, true);
    handler.ToggleStaffRecord(1, 2);
    EXPECT_THAT(states(), ElementsAre(kButtonOff, kSomeLayerRecords, kButtonOff));

    SplitType = kSplitByChannel;
    handler.ToggleStaffRecord(0, 1), handler.SetStaffRecord(0, true), handler.SetStaffRecord(1, true);
    handler.SetRecordVirtChannel(1, 3, 5);
    EXPECT_EQ(handler.GetRecordVirtChannel(1, -1), kMixedPlayValue);
    handler.SetTapTempoStaffRecord(true);
    EXPECT_THAT(states(), ElementsAre(kButtonOff, kButtonOff, kRecords));
    handler.ToggleStaffRecord(1, -1);  // it did before the taps, so it stays
    EXPECT_THAT(states(), ElementsAre(kRecords, kRecords, kButtonOff));
}

}  // namespace
