#include "app/devices/movie/movie_window.h"

#include <algorithm>
#include <cmath>
#include <memory>
#include <utility>

#include "app/devices/asks.h"
#include "app/devices/movie/movie_player.h"
#include "app/devices/movie/movie_records.h"
#include "app/dialogs/dialog_class.h"
#include "app/dialogs/items/popups.h"
#include "app/dialogs/messages.h"
#include "app/shell/life/start_up.h"
#include "app/shell/life/stored_places.h"
#include "app/shell/notices.h"
#include "engine/files/asks.h"
#include "engine/playback/asks.h"
#include "engine/playback/midi/asks.h"
#include "engine/playback/notices.h"
#include "engine/playback/run/playback.h"
#include "engine/store/current_document.h"
#include "engine/store/options/option_variables.h"
#include "engine/utility/files/file_object.h"
#include "engine/utility/message_box.h"
#include "engine/utility/scoped_value.h"
#include "engine/utility/texts/texts.h"
#include "platform/clock_thread.h"
#include "platform/controls/drawn.h"
#include "platform/controls/form.h"
#include "platform/drawing/canvas.h"
#include "platform/event_loop.h"
#include "platform/windows/screens.h"
#include "platform/windows/view.h"
#include "platform/windows/windows.h"
#include "texts/10261-movies.h"

namespace {

class Screen : public platform::View {
public:
    explicit Screen(const MoviePlayer& player) : player_(player) {}

private:
    void paint(platform::Canvas& canvas, const platform::Rect&) override {
        canvas.fill_rectangle(bounds(), {0, 0, 0, 255});
        if (!player_.picture().empty()) canvas.image(player_.picture(), bounds());
    }
    const MoviePlayer& player_;
};

class MovieWindow : public KCTamsorDialog {
public:
    MovieWindow() : KCTamsorDialog(29520) {}
    ~MovieWindow() override {
        if (platform::Window* window = dialog().window()) SaveWinPos(kMovieWindow, window->frame());
        EndModeless();
    }

    // Shows the current document's film, unless it does so already.
    void FollowDocument() {
        const int16_t current = CurrOrvenaDocClass::CurrentOrvenaDocument;
        if (std::exchange(document_, current) != current) ReloadFile();
    }

    void ReloadFile() {
        const MovieReference movie = FindMovieOfDocument();
        const bool is_shown = !movie.path.empty() && player_.Load(movie.path);
        if (!is_shown) player_.Empty();
        SetDlgItemText(kPath, is_shown ? movie.path.string() : HardGetString(kNoMovie));
        ShowState();
        if (!is_shown && !movie.name.empty())
            TmxMessageBox(dialog().window(), kCautionSign, kMovieNotPlayed, movie.name);
    }

    bool synced() const { return synced_; }
    bool plays_in_step() const { return synced_ && player_.file(); }
    std::optional<RTU> end_in_music() const {
        if (!plays_in_step()) return {};
        return RTU(gMovieStartInDocument) + (RTU(player_.file()->length) - RTU(gMovieStartInMovie));
    }

    bool SetSync(bool on) {
        const bool before = std::exchange(synced_, on);
        CheckDlgButton(kSync, on);
        return before;
    }

    void FollowMusicTo(int32_t time) {
        const int64_t in_movie = int64_t(time) + gMovieStartInMovie - gMovieStartInDocument;
        const int32_t place = int32_t(std::clamp<int64_t>(in_movie, gMovieStartInMovie, INT32_MAX));
        if (player_.IsPlaying() || player_.time() != std::min(place, player_.file()->length)) GoTo(place);
    }

    void Play(int64_t since) { player_.Play(since), Tick(); }
    void Stop() { player_.Stop(), Tick(); }

    const MoviePlayer& player() const { return player_; }

private:
    enum Item : int16_t {
        kScreen = 3,
        kPath = 5,
        kTime = 9,
        kSync = 11,
        kSize = 12,
        kPlay = 13,
        kPlace = 14,
        kVolume = 15,
    };
    static constexpr int kPlaces = 1000;  // of the slider
    static constexpr int kSoundWidth = 320;

    bool OnInitDialog() override {
        auto screen = std::make_unique<Screen>(player_);
        screen_ = screen.get();
        SetDlgItemView(dialog(), kScreen, std::move(screen), false);
        if (platform::Rect frame; LoadWinPos(kMovieWindow, frame)) dialog().window()->set_frame(frame);
        return true;
    }

    intptr_t OnMSG(unsigned message, intptr_t wParam, intptr_t lParam) override {
        if (message != WM_CLOSE) return KCTamsorDialog::OnMSG(message, wParam, lParam);
        platform::post([] { ShowMovieWindow(false); });
        return 1;
    }

    intptr_t OnWM_COMMAND(int item, int notify, intptr_t, intptr_t) override {
        if (notify != kItemHit) return 0;
        switch (item) {
            case kPlay:
                return PlayOrPause(), 1;
            case kPlace:
                return ChoosePlace(), 1;
            case kVolume:
                player_.SetVolume(GetDlgControlValue(dialog(), kVolume));
                SaveMovieVolume(player_.volume());
                return 1;
            case kSync:
                synced_ = IsCheckboxChecked(kSync);
                MovieWindowResync();
                return SaveState(), 1;
            case kSize:
                FitToMovie();
                return SaveState(), 1;
            default:
                return 0;
        }
    }

    void ShowState() {
        const MoviePlayerState state = LoadMovieState();
        SetTamsorPopupByIndex(dialog(), kSize, state.size);
        SetSync(state.synced);
        player_.SetVolume(LoadMovieVolume());
        SetDlgControlValue(dialog(), kVolume, player_.volume());
        for (const int16_t item : {kPlay, kPlace, kVolume}) EnableDlgItem(item, player_.file().has_value());
        FitToMovie();
        Tick();
        MovieWindowResync();
    }
    void SaveState() {
        SaveMovieState(
            {.synced = synced_, .size = int16_t(GetTamsorPopupIndex(dialog(), kSize)), .visible = true});
    }

    // As large as wished, but all of the window stays on the screen.
    void FitToMovie() {
        constexpr double kBesidePicture = 40, kBelowPicture = 180;
        const platform::MovieFile shown = player_.file().value_or(platform::MovieFile());
        platform::Window& window = *dialog().window();
        const platform::Rect room = platform::screen_of(window.frame()).usable;
        const double scale =
            std::min({std::exp2(GetTamsorPopupIndex(dialog(), kSize) - MoviePlayerState::kNormal),
                      (room.width() - kBesidePicture) / std::max(shown.width, 1),
                      (room.height() - kBelowPicture) / std::max(shown.height, 1)});
        EnableDlgItem(kSize, shown.width > 0);
        static_cast<platform::DrawnControl*>(GetDlgItem(kScreen))
            ->set_size(shown.width ? int(shown.width * scale) : kSoundWidth, int(shown.height * scale));
        dialog().form()->fit_window();
        const platform::Rect frame = window.frame();
        window.move_to({std::max(std::min(frame.left, room.right - frame.width()), room.left),
                        std::max(std::min(frame.top, room.bottom - frame.height()), room.top)});
    }

    // With the music, the controls decide.
    void PlayOrPause() {
        if (synced_ && PlayOrPauseMusic()) return;
        if (player_.IsPlaying()) return Stop();
        if (player_.time() == player_.file()->length) GoTo(0);
        Play(platform::monotonic_ms());
    }

    void ChoosePlace() {
        if (shows_place_ || !player_.file()) return;
        GoTo(int32_t(int64_t(player_.file()->length) * GetDlgControlValue(dialog(), kPlace) / kPlaces));
        if (synced_)
            GoToMusicAt(std::max(
                saturated<int32_t>(int64_t(gMovieStartInDocument) + player_.time() - gMovieStartInMovie), 0));
    }

    void GoTo(int32_t time) { player_.GoTo(time), Tick(); }

    // Shows how far it is, and goes on doing so while that changes.
    void Tick() {
        constexpr int kPeriod = 15;
        const bool was_playing = shows_pause_;
        if (player_.Refresh()) screen_->invalidate();
        SetDlgItemTime(dialog(), kTime, player_.time(), kHoursToMilliseconds);
        const int32_t length = player_.file() ? player_.file()->length : 0;
        const StValue showing(shows_place_, true);
        SetDlgControlValue(dialog(), kPlace,
                           length ? int16_t(int64_t(player_.time()) * kPlaces / length) : int16_t());
        shows_pause_ = player_.IsPlaying();
        if (was_playing != shows_pause_) SetDlgItemText(kPlay, shows_pause_ ? kPauseMovie : kPlayMovie);
        if (!player_.IsPlaying() && !player_.AwaitsPicture())
            clock_.stop();
        else if (!clock_.running())
            clock_.repeat(kPeriod);
    }

    MoviePlayer player_;
    Screen* screen_ = nullptr;
    int16_t document_ = 0;
    bool synced_ = false, shows_place_ = false, shows_pause_ = false;
    platform::Timer clock_{[this] { Tick(); }};
};

std::unique_ptr<MovieWindow> the_window;

const StartUpStep kMovieStep(Stage::kPalettes, {}, [] { the_window.reset(); });
const Listener kFollowsFrontWindow(notices::window_selected, Turn::kPalettes, [] {
    if (the_window) the_window->FollowDocument();
});
const Listener kStartsWithMusic(notices::playback_starts, Turn::kPalettes,
                                [](MEASPOINT, int16_t, ODU) { MovieGoToTime(ElapsedTimeToStart.value); });
const Listener kStopsWithMusic(notices::playback_ends, Turn::kPalettes, [] {
    if (DoSync()) the_window->Stop();
});

}  // namespace

void ShowMovieWindow(bool show) {
    if (show == IsMovieWindowVisible()) return;
    if (!show) return the_window.reset();
    the_window = std::make_unique<MovieWindow>();
    the_window->DoModeless();
    the_window->FollowDocument();
}

bool IsMovieWindowVisible() { return the_window && the_window->dialog(); }
EDLG GetMovieEDLG() { return the_window ? the_window->dialog() : kNullEDLG; }

void SetMovieFile(const FSSpec& path) {
    SaveMovieReference(path);
    if (the_window) the_window->ReloadFile();
}

bool GetMovieSync() { return the_window && the_window->synced(); }
bool SetMovieSync(bool on) { return the_window && the_window->SetSync(on); }
bool DoSync() { return the_window && the_window->plays_in_step(); }

void MovieGoToTime(int32_t time) {
    if (DoSync()) the_window->FollowMusicTo(time);
}

int32_t GetMovieTime(bool& playing) {
    playing = the_window && the_window->player().IsPlaying();
    return the_window ? the_window->player().time() : 0;
}

// ---- what playback and files ask for

std::optional<RTU> GetSyncedMovieEnd() { return DoSync() ? the_window->end_in_music() : std::nullopt; }

void StartMovieWithMusic(int32_t) {
    platform::post([now = platform::monotonic_ms()] {
        if (DoSync()) the_window->Play(now);
    });
}

bool CanOpenMovie(const ORVENAFILE& file) {
    return platform::MovieFile::open(file.GetFullPath()).has_value();
}
