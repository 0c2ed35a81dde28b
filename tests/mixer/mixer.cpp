// The mixer and the strips beside the staves, which nothing in this edition offers.
#include <gmock/gmock.h>

#include "app/dialogs/items/items.h"
#include "app/mixer/strips/mixer.h"
#include "app/shell/current_view.h"
#include "app/shell/documents/document.h"
#include "app/shell/documents/document_window.h"
#include "app/shell/documents/music_window_content.h"
#include "app/shell/music_view.h"
#include "app/tools/edition.h"
#include "engine/playback/midi/queues.h"
#include "engine/score/staves/staff_slots.h"
#include "engine/store/current_document.h"
#include "engine/store/undo/edits.h"
#include "platform/controls/drawn.h"
#include "platform/event.h"
#include "platform/event_loop.h"
#include "platform/robot.h"
#include "platform/windows/look.h"
#include "platform/windows/windows.h"
#include "support/patient_clock.h"
#include "support/program.h"
#include "support/score_text.h"

namespace {

using platform::command;

class MixerStrips : public testing::Test {
protected:
    MixerStrips() { open(3); }

    static void open(int staves) {
        Document::OpenDocument({}, kNewFromDefaultFile);
        const StUndoOff off;
        std::string text = "4/4 |";
        for (int staff = 0; staff < staves; ++staff) text += "\ntreble: 1c5 | 1c5";
        support::Score(text, CurrOrvenaDocClass::CurrentOrvenaDocument);
        gPlaySpecHandler.Init();
    }

    static void press(const Strip& strip, int16_t item) {
        platform::robot::click(*GetDlgItem(strip.dialog(), item));
        platform::run_waiting();
    }
    static platform::View& view(const Strip& strip, int16_t item) {
        return *item_as<platform::DrawnControl>(strip.dialog(), item)->view();
    }

    const StWholeEdition whole;
    const support::PatientClock clock;
    support::Program program;
};

enum Item : int16_t { kRecord = 2, kMute, kSolo, kFader, kPan, kSound = 13, kOutput = 15 };

TEST_F(MixerStrips, TheMixerShowsAndChangesWhatTheInstrumentListDoes) {
    EXPECT_EQ(program.state_of(command("Mixr")), "hidden");
    Mixer::Show(true);
    platform::run_waiting();
    EXPECT_EQ(program.state_of(command("Mixr")), "checked");
    Mixer& mixer = *Mixer::the();
    ASSERT_EQ(mixer.strips_in_sight(), 3);

    const MixerTrack& second = *mixer.GetMixerTrack(1);
    press(second, kMute), press(second, kSolo), press(second, kRecord);
    EXPECT_EQ(gPlaySpecHandler.GetStaffMute(1), kAllMuted);
    EXPECT_EQ(gPlaySpecHandler.GetStaffSolo(1), kAllSolo);
    EXPECT_EQ(gPlaySpecHandler.DeriveStaffRecordSetting(1), kRecords);
    press(mixer.master(), kMute);
    EXPECT_EQ(gPlaySpecHandler.GetGlobalMute(), kButtonOff);

    platform::View& fader = view(second, kFader);
    platform::robot::drag(fader, {fader.width() / 2, fader.height() * 0.25},
                          {fader.width() / 2, fader.height()});
    platform::run_waiting();
    EXPECT_LT(gPlaySpecHandler.GetStaffVolLevel(1), 30);
    program.picture("mixer");
    platform::set_dark(true);
    program.picture("mixer-dark");
    platform::set_dark(false);
    program.choose(command("undo"));
    EXPECT_EQ(gPlaySpecHandler.GetStaffVolLevel(1), 101);

    TMX_PATCH before, after;
    gPlaySpecHandler.GetStaffPatch(1, before);
    platform::robot::click(*GetDlgItem(second.dialog(), kSound)), platform::robot::choose_command(20);
    platform::run_waiting();
    gPlaySpecHandler.GetStaffPatch(1, after);
    EXPECT_NE(before, after);
    Mixer::Show(false);
    EXPECT_EQ(program.state_of(command("Mixr")), "enabled");
}

TEST_F(MixerStrips, WhileMusicPlaysOutputsAndRecordingRestAndSoundsDoNot) {
    Mixer::Show(true);
    program.choose(command("PlCn"));
    const MixerTrack& first = *Mixer::the()->GetMixerTrack(0);
    const auto works = [&](int16_t item) { return IsDlgItemEnabled(first.dialog(), item); };
    int looks = 0;
    platform::Timer person([&] {
        if (etimeMIDI(kMusicQueue).measure < 1 || ++looks != 5) return;
        EXPECT_TRUE(works(kSound) && works(kMute) && works(kFader));
        EXPECT_FALSE(works(kOutput) || works(kRecord));
        program.picture("mixer-playing");
        platform::robot::press_key(platform::kSpaceKey);
    });
    person.repeat(100);
    program.press(platform::kSpaceKey);
    platform::run_waiting();
    EXPECT_GE(looks, 5);
    EXPECT_TRUE(works(kOutput) && works(kRecord));
}

TEST_F(MixerStrips, OnlyWholeStripsShowAndEachDocumentKeepsItsPlace) {
    open(30);
    Mixer::Show(true);
    platform::run_waiting();
    const int shown = Mixer::the()->strips_in_sight();
    EXPECT_THAT(shown, testing::AllOf(testing::Gt(2), testing::Lt(30)));
    EXPECT_EQ(Mixer::the()->GetMixerTrack(30), nullptr);
    program.picture("mixer-of-thirty-staves");
    Document::CloseAll();
    platform::run_waiting();
    EXPECT_EQ(Mixer::the()->GetMixerTrack(0), nullptr);
}

TEST_F(MixerStrips, InStudioViewEachStandsInTheMiddleOfItsStaff) {
    INSTUSED::DuplicateIULISTForStudio(kScoreStaves);
    SetTmxView(kStudioView);
    MusicView& music = *GetCurrentMusicView();
    const platform::View& around = music.window().window().content();
    for (const int16_t percent : {100, 200}) {
        ScaleMusicView(percent);
        platform::run_waiting();
        INSTUSED third;
        ASSERT_TRUE(GetInstFromIUSlot(kStudioStaves, 4, kStaffTrack, &third));
        const double middle = music.CalcMusicOrigin().v.value + music.dots(OVPU(48) - third.separation);
        constexpr double kMuteButtons = 50;
        platform::robot::click(around, {kMuteButtons, around.from_screen(music.to_screen({0, middle})).y});
        platform::run_waiting();
        EXPECT_EQ(gPlaySpecHandler.GetStaffMute(2), percent == 100 ? kAllMuted : kButtonOff);
        program.picture("strips-at-" + std::to_string(percent));
    }
}

}  // namespace
