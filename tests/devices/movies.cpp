// The film of a score: its picture, its sound, and its way with the music.
#include <gmock/gmock.h>

#include <cmath>
#include <complex>
#include <cstdlib>
#include <filesystem>
#include <functional>
#include <numbers>

#include "app/devices/asks.h"
#include "app/devices/movie/movie_records.h"
#include "app/devices/movie/movie_window.h"
#include "app/dialogs/answers.h"
#include "app/dialogs/dialog.h"
#include "app/dialogs/items/items.h"
#include "app/mixer/transport/controls.h"
#include "app/shell/documents/document.h"
#include "engine/files/file_kind.h"
#include "engine/playback/midi/asks.h"
#include "engine/playback/run/playback.h"
#include "engine/store/current_document.h"
#include "engine/store/options/option_variables.h"
#include "engine/store/undo/edits.h"
#include "engine/utility/files/file_object.h"
#include "platform/clock_thread.h"
#include "platform/controls/drawn.h"
#include "platform/controls/form.h"
#include "platform/drawing/images.h"
#include "platform/event.h"
#include "platform/event_loop.h"
#include "platform/robot.h"
#include "platform/windows/alerts.h"
#include "platform/windows/menus.h"
#include "platform/windows/view.h"
#include "support/program.h"
#include "support/score_text.h"
#include "support/sound_server.h"
#include "support/support.h"

namespace {

// Ten pictures a second for four seconds, each a little brighter than the one before. A tone of 440 Hz begins
// after one second.
void make_film(const FSSpec& path) {
    const std::string command =
        "ffmpeg -v quiet -y -f lavfi -i color=black:s=160x120:r=10:d=4,format=gray,geq=lum=20+5*N -f lavfi "
        "-i \"aevalsrc='if(gte(t,1),0.4*sin(2*PI*440*t),0)':d=4:s=44100\" -pix_fmt yuv420p -qp 0 -g 25 \"" +
        path.string() + "\"";
    ASSERT_EQ(std::system(command.c_str()), 0);
}

class Movies : public testing::Test {
protected:
    Movies() {
        Document::OpenDocument({}, kNewFromDefaultFile);
        make_film(film);
        ShowMovieWindow(true);
        SetMovieFile(film);
        SetMovieSync(true);
    }

    // The number of the picture that the window shows; below 0: it is black.
    static int shown() {
        auto* screen = static_cast<platform::DrawnControl*>(GetDlgItem(GetMovieEDLG(), 3));
        const platform::Color dot = screen->view()->picture().dot(80, 60);
        return int(std::lround((dot.green - 19.5) / 5));
    }
    static int soon_shown(int expected) {
        platform::Timer looks([] {});
        looks.repeat(5);
        const int64_t end = platform::monotonic_ms() + 10000;
        platform::run_until([&] { return shown() == expected || platform::monotonic_ms() > end; });
        return shown();
    }

    support::SoundServer server;
    platform::AlertRecorder alerts;
    support::Program program;
    const FSSpec film = program.home() / "a 'film'.mp4";
};

TEST_F(Movies, ShowThePictureOfEachMomentOfTheMusic) {
    MovieGoToTime(1250);
    EXPECT_EQ(soon_shown(12), 12);
    GetMovieEDLG().form()->picture().save(support::picture_path("movie"));

    gMovieStartInDocument = 10000, gMovieStartInMovie = 2000;
    for (const auto& [music, picture] : {std::pair(9000, 20), {10700, 27}, {20000, 39}}) {
        MovieGoToTime(music);
        EXPECT_EQ(soon_shown(picture), picture) << music;
    }
    gMovieStartInDocument = gMovieStartInMovie = 0;
}

// When a tone of 440 Hz begins, in ms.
int begin_of_tone(std::span<const float> samples) {
    constexpr size_t kWindow = support::kRecordingRate / 100;
    for (size_t first = 0; first + kWindow <= samples.size(); first += kWindow) {
        std::complex<double> strength;
        for (size_t i = 0; i < kWindow; ++i)
            strength += double(samples[first + i]) *
                        std::polar(1.0, 2 * std::numbers::pi * 440 * double(i) / support::kRecordingRate);
        if (std::abs(strength) > 0.08 * kWindow) return int(first * 1000 / support::kRecordingRate);
    }
    return -1;
}

// By how much the film was ahead of the music, as a person sees and hears it; and how long that person was
// kept waiting by a busy machine.
struct Lead {
    double pictures = 0;
    int ms_of_sound = 0, ms_of_waiting = 0;
    bool sounds = false;
};

Lead lead_in_one_run(const std::function<int()>& shown) {
    constexpr int kPeriod = 50;
    Lead lead;
    std::vector<double> leads;
    int64_t last_look = platform::monotonic_ms();
    platform::Timer person([&] {
        const int time = timeMIDI(false);
        const int64_t now = platform::monotonic_ms();
        if (time > 0) lead.ms_of_waiting = std::max(lead.ms_of_waiting, int(now - last_look) - kPeriod);
        last_look = now;
        if (time > 500 && time < 2900) leads.push_back(shown() - (time / 100.0 - 0.5));
    });
    person.repeat(kPeriod);
    support::Recording recording;
    EXPECT_TRUE(AllocInternalSound());
    EXPECT_TRUE(playback({.end = {1, 3072}}));
    FreeInternalSound();
    std::ranges::sort(leads);
    lead.pictures = leads.empty() ? -99 : leads[leads.size() / 2];
    const int tone = begin_of_tone(recording.next_sound(1500).samples);
    lead.ms_of_sound = 1000 - tone;
    lead.sounds = tone >= 0;
    return lead;
}

TEST_F(Movies, PlayInStepWithTheMusic) {
    {
        const StUndoOff off;
        support::Score("4/4 |\ntreble: 8c6 8r 4r 2r | 1r", CurrOrvenaDocClass::CurrentOrvenaDocument);
        uDefTempo = {60, kQuarterNote};
    }
    constexpr int kMostTries = 3, kMostWithoutTone = 10, kTolerance = 30;
    Lead lead = lead_in_one_run(shown);
    // A very busy machine keeps the player waiting until the tone is over: such a run says nothing.
    for (int tries = 1;
         tries < (lead.sounds ? kMostTries : kMostWithoutTone) && std::abs(lead.ms_of_sound) > kTolerance;
         ++tries) {
        const Lead next = lead_in_one_run(shown);
        if (std::abs(next.ms_of_sound) < std::abs(lead.ms_of_sound)) lead = next;
    }
    ASSERT_TRUE(lead.sounds);
    EXPECT_NEAR(lead.ms_of_sound, 0, kTolerance + 2 * lead.ms_of_waiting);
    EXPECT_NEAR(lead.pictures, 0, 1 + lead.ms_of_waiting / 50.0);
    bool playing = true;
    EXPECT_GE(GetMovieTime(playing), 2900);
    EXPECT_FALSE(playing);
}

TEST_F(Movies, MoveTheMusicThatTheyGoWith) {
    program.choose(platform::command("PlCn"));
    GetDlgItem(GetMovieEDLG(), 14)->take_focus();
    program.press(platform::kEndKey);
    bool playing;
    EXPECT_EQ(GetMovieTime(playing), 4000);
    EXPECT_EQ(soon_shown(39), 39);
    PlaybackControls& controls = *GetPlaybackControls();
    EXPECT_EQ(controls.range.current.place().point.measure, 2);
    controls.RewindToBeginning();
    EXPECT_EQ(GetMovieTime(playing), 0);
}

TEST_F(Movies, ThatAreGoneOrBrokenLeaveTheirReference) {
    std::string whole;
    platform::read_file(film, whole);
    std::filesystem::remove(film);
    const auto reopen = [] { ShowMovieWindow(false), ShowMovieWindow(true); };
    reopen();
    EXPECT_EQ(alerts.alerts.size(), 1u);
    for (const std::string& bytes :
         {std::string(), whole.substr(0, whole.size() / 2), std::string("#!/bin/sh"),
          "#EXTM3U\n#EXTINF:1,\nfile:///etc/passwd\n" + std::string(2000, '\n')}) {
        platform::replace_file(film, bytes);
        reopen();
    }
    EXPECT_EQ(alerts.alerts.size(), 5u);
    EXPECT_EQ(FindMovieOfDocument().name, film.filename());

    platform::replace_file(film, whole);
    reopen();
    EXPECT_EQ(alerts.alerts.size(), 5u);
    ORVENAFILE file(film);
    EXPECT_EQ(VerifyOrvenaFile(file, kMovieFile), 0);
    const std::string path = std::getenv("PATH");
    setenv("PATH", "/nowhere", 1);
    EXPECT_NE(VerifyOrvenaFile(file, kMovieFile), 0);
    setenv("PATH", path.c_str(), 1);
}

}  // namespace
