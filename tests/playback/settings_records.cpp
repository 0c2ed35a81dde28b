#include <gmock/gmock.h>

#include "engine/playback/packets/patches.h"
#include "engine/playback/run/play_state.h"
#include "engine/playback/settings/play_defaults.h"
#include "engine/playback/settings/play_spec_handler.h"
#include "engine/playback/settings/record_settings.h"
#include "engine/records/playback_tags.h"
#include "engine/store/tables/others.h"
#include "support/score_text.h"

namespace {

constexpr char kThreeStaves[] = "4/4\ntreble: 1c5\ntreble: 1e5\nbass: 1c3";

TEST(PlaySettings, StavesKeepTheStoredOrderOfTheirEntries) {
    const support::Score score(kThreeStaves);
    KC_StaffPlaySpec spec;
    for (int16_t entry = 0; entry < kPlayEntries; ++entry) spec.SetOutputRoute(entry, int16_t(10 + entry));
    spec.SetSolo(kChordsEntry, true), spec.SetPlay(0, true), spec.SetVelocity(kChordsEntry, 80);
    spec.Save(2);
    EXPECT_EQ(KC_StaffPlaySpec::of_staff(2), spec);
    OTHERBLOCK first;
    LoadOther(kStaffPlaybackTag, 2, 0, &first);
    EXPECT_THAT(first.words, testing::ElementsAre(14, 80, 0x21, 2, 15, 101));

    EXPECT_EQ(GetVirtualChannel(3, 0), 2);
    EXPECT_EQ(GetVirtualChannel(2, 0), -1);  // there is no instrument 10
    STAFFSPEC_BASE::DeleteStaffSpecAndCompanionRecords(2);
    EXPECT_FALSE(spec.Load(2));
}

TEST(PlaySettings, InstrumentsOfStavesComeBeforeUnusedOnes) {
    const support::Score score(kThreeStaves);
    const TMX_PATCH flute(kProgramOnly, 73), oboe(kProgramOnly, 68), horn(kProgramOnly, 60);
    InstrumentRecords::StoreInstSettings(1, 9, flute);
    InstrumentRecords::CreateInst(4, 9, oboe, "A name that is far too long to be kept");
    InstrumentRecords::CreateInst(5, 7, horn, "");
    EXPECT_EQ(OutputChannel::NextAvailableVirtChannel(true), 25);
    EXPECT_EQ(OutputChannel::NextAvailableVirtChannel(false), 1);
    EXPECT_EQ(OutputChannel::LoadChannelPatch(9), flute);
    EXPECT_EQ(OutputChannel::FindByPatch(oboe), -1);  // its channel is taken
    EXPECT_EQ(OutputChannel::FindByPatch(horn), 6);
    EXPECT_EQ(OutputChannel::GetNextAvailOutputChannel(), 4);
    EXPECT_EQ(InstrumentRecords::LoadNumInstruments(), 5);
    EXPECT_EQ(InstrumentRecords::LoadName(4), "A name that is far too ");
    EXPECT_EQ(InstrumentRecords::LoadName(5), "Instrument 6");
}

TEST(PlaySettings, VolumesAreScaledByChannelAndMaster) {
    const struct {
        int16_t channel, master;  // below 0: off
        uint8_t music, sent;
    } cases[] = {
        {101, 101, 100, 100}, {50, 101, 100, 49}, {127, 127, 127, 127}, {-1, 50, 100, 49}, {-1, -1, 33, 33}};
    for (const auto& test : cases) {
        KC_ChannelPlaySpec channel;
        KC_GlobalPlaySpec master;
        channel.volume = {test.channel, test.channel >= 0, false};
        master.volume = {test.master, test.master >= 0, false};
        MIDIPACKET message = MIDIPACKET::Message(0, kMidiController, kVolumeController, test.music);
        EXPECT_TRUE(channel.ProcessMIDICntrlMessage(message, &master));
        EXPECT_EQ(message.data2, test.sent) << &test - cases;
    }
}

TEST(PlaySettings, PatchesAsTextAndAsMessages) {
    const struct {
        TMX_PATCH patch;
        const char* text;
        std::vector<int> bytes;
    } cases[] = {{{kBothBankBytes, 0, 1, 2}, "C0 1, C32 2, PC 1", {0xB0, 0, 1, 0xB0, 32, 2, 0xC0, 0, 0}},
                 {{kBankLSBOnly, 5, 0, 9}, "C32 9, PC 6", {0xB0, 32, 9, 0xC0, 5, 0}},
                 {{kTwoPrograms, 5, 0, 9}, "PC 9, PC 6", {0xC0, 9, 0, 0xC0, 5, 0}},
                 {{PATCH_TYPE(7), 5, 1, 1}, "???", {0xC0, 5, 0}}};
    for (const auto& test : cases) {
        EXPECT_EQ(GetTmxPatchText(test.patch), test.text);
        std::vector<int> bytes;
        for (const MIDIPACKET& m : PatchMessages(test.patch, {}))
            bytes.insert(bytes.end(), {m.status, m.data1, m.data2});
        EXPECT_EQ(bytes, test.bytes);
    }
}

TEST(PlaySettings, DefaultsAndTheRecordTargetOfADocumentWithoutThem) {
    const support::Score score(kThreeStaves);
    PLAYDEFS defaults = LoadPlayDefs();
    EXPECT_EQ(defaults.flags, 0x0EB3);
    TogglePlaybackOptions(defaults);
    EXPECT_EQ(LoadPlayDefs().flags, 0x0E10);

    EXPECT_EQ(LoadRecordSpec_NonMultiTrackData(), RecordTarget());
    SetTapTempoSaveSplitType(kSplitByChannel);
    SaveRecordSpec_NonMultiTrackData(12, 2);
    EXPECT_EQ(LoadRecordSpec_NonMultiTrackData(), (RecordTarget{12, 2}));
    EXPECT_EQ(gPlaySpecHandler.DeriveStaffRecordSetting(0), kRecords);  // in place of a staff that is gone
    EXPECT_EQ(GetTapTempoSaveSplitType(), kSplitByChannel);
}

}  // namespace
