#include "app/mixer/strips/mixer.h"

#include <algorithm>
#include <utility>

#include "app/devices/notices.h"
#include "app/mixer/transport/session.h"
#include "app/shell/commands/commands.h"
#include "app/shell/documents/document_window.h"
#include "app/shell/life/start_up.h"
#include "app/shell/notices.h"
#include "engine/store/current_document.h"
#include "engine/store/notices.h"
#include "platform/drawing/canvas.h"
#include "platform/windows/look.h"

using platform::Rect;

// What the window holds.
class Mixer::Desk final : public platform::View {
public:
    explicit Desk(Mixer& mixer) : mixer_(mixer) {}
    void paint(platform::Canvas& canvas, const Rect& dirty) override {
        canvas.fill_rectangle(dirty, platform::look().panel);
    }
    void resized(double, double) override { mixer_.arrange(); }

private:
    Mixer& mixer_;
};

namespace {

std::unique_ptr<Mixer> the_mixer;

double width_of(const Strip& strip) { return strip.view().needed_size().x; }

}  // namespace

Mixer::Mixer()
    : master_(std::make_unique<MasterTrack>()),
      scroll_bar_(std::make_unique<platform::ScrollBar>(platform::Axis::across)) {
    constexpr int16_t kMixerWindow = 18;
    auto desk = std::make_unique<Desk>(*this);
    desk_ = desk.get();
    window_ = std::make_unique<platform::Window>(kMixerWindow, std::move(desk));
    window_->set_title(platform::title_of_dialog(2011));
    window_->set_home(platform::Edge::bottom);
    window_->on_close = [] { return Show(false), true; };
    scroll_bar_->on_scroll = [this](int first, int) { first_shown_[document_] = first, arrange(); };
}

Mixer* Mixer::the() { return the_mixer.get(); }
bool Mixer::IsVisible() { return the_mixer && the_mixer->window_->visible(); }
void Mixer::Destroy() { the_mixer.reset(); }

void Mixer::Show(bool show) {
    if (!the_mixer && show) the_mixer.reset(new Mixer);
    if (show == IsVisible()) return;
    if (!show) return the_mixer->window_->hide();
    the_mixer->window_->show();
    the_mixer->InitData();
}

// ---- strips

void Mixer::InitData() {
    const DocumentWindow* front = GetSelectedDocumentWindow();
    document_ = front ? front->GetDocumentID() : int16_t();
    names_ = front ? NamesOfSlots() : std::vector<std::string>();
    master_->refresh();
    tracks_.resize(std::min(tracks_.size(), names_.size()));
    for (const auto& track : tracks_) track->refresh();
    while (tracks_.size() < names_.size())
        tracks_.push_back(std::make_unique<MixerTrack>(MixerTrack::kInMixer, int16_t(tracks_.size())));
    desk_->set_wished_size(ideal_size().x, ideal_size().y);
    arrange();
}

MixerTrack* Mixer::GetMixerTrack(int16_t slot) const {
    return slot >= 0 && size_t(slot) < tracks_.size() ? tracks_[size_t(slot)].get() : nullptr;
}

void Mixer::follow(const PlaySettingChange& change) {
    using enum PlaySettingChange::Kind;
    if (change.kind == kEverything || change.kind == kSplitType) return InitData();
    if (change.kind <= kMasterMute) return master_->refresh();
    if (MixerTrack* track = GetMixerTrack(change.slot)) track->refresh();
}

void Mixer::follow_staves() {
    if (document_ == CurrOrvenaDocClass::CurrentOrvenaDocument && names_ != NamesOfSlots()) InitData();
}

void Mixer::refresh_outputs() {
    if (!IsVisible()) return tracks_.clear();
    for (const auto& track : tracks_) track->refresh_outputs();
}

// ---- places

platform::Point Mixer::ideal_size() const {
    double width = width_of(*master_), height = master_->view().needed_size().y;
    for (const auto& track : tracks_) {
        width += width_of(*track);
        height = std::max(height, track->view().needed_size().y);
    }
    return {width, height + platform::ScrollBar::thickness()};
}

int Mixer::strips_in_sight() const {
    if (tracks_.empty()) return 0;
    const double room = desk_->width() - width_of(*master_);
    return std::clamp(int(room / width_of(*tracks_[0])), 0, int(tracks_.size()));
}

void Mixer::arrange() {
    const int shown = strips_in_sight(), last_first = int(tracks_.size()) - shown;
    int& first = first_shown_[document_];
    first = std::clamp(first, 0, last_first);
    const bool scrolls = shown && last_first;
    const double bottom = desk_->height() - (scrolls ? platform::ScrollBar::thickness() : 0);
    double x = 0;
    for (int i = 0; i < int(tracks_.size()); ++i) {
        const bool in_sight = i >= first && i < first + shown;
        const double width = in_sight ? width_of(*tracks_[size_t(i)]) : 0;
        platform::place_in(*desk_, tracks_[size_t(i)]->view(), {x, 0, x + width, bottom});
        x += width;
    }
    platform::place_in(*desk_, *scroll_bar_, {0, bottom, x, desk_->height()});
    scroll_bar_->set({0, last_first, std::max(shown, 1), 1, first});
    platform::place_in(*desk_, master_->view(), {x, 0, x + width_of(*master_), desk_->height()});
    follow_playback();
}

void Mixer::follow_playback() {
    const int first = first_shown_[document_], end = first + strips_in_sight();
    for (int i = 0; i < int(tracks_.size()); ++i) tracks_[size_t(i)]->follow_playback(i >= first && i < end);
}

// ---- what it follows while it is shown

namespace {

const Commands kMixerCommand{{.code = command("Mixr"),
                              .run = [] { Mixer::Show(!Mixer::IsVisible()); },
                              .checked = Mixer::IsVisible,
                              .offered = [] { return Mixer::the() != nullptr; },
                              .during_playback = true}};

const StartUpStep kMixerGoes(Stage::kPalettes, {}, Mixer::Destroy);

template <void (Mixer::*act)()>
void tell_shown_mixer() {
    if (Mixer::IsVisible()) (Mixer::the()->*act)();
}

const Listener kMixerFollowsWindow(notices::window_selected, Turn::kPalettes,
                                   tell_shown_mixer<&Mixer::InitData>);
const Listener kMixerFollowsStaves(notices::edit_ends, Turn::kPalettes,
                                   tell_shown_mixer<&Mixer::follow_staves>);
const Listener kMixerFollowsPlayback(notices::play_session_changed, Turn::kPalettes,
                                     tell_shown_mixer<&Mixer::follow_playback>);
const Listener kMixerFollowsOutputs(notices::midi_outputs_changed, Turn::kPalettes, [] {
    if (Mixer* mixer = Mixer::the()) mixer->refresh_outputs();
});
const Listener kMixerFollowsSettings(notices::play_setting_changed, Turn::kPalettes,
                                     [](const PlaySettingChange& change) {
                                         if (Mixer::IsVisible()) Mixer::the()->follow(change);
                                     });
const Listener kMixerForgets(notices::document_closes, Turn::kPalettes, [](int16_t document) {
    if (Mixer* mixer = Mixer::the()) mixer->forget_document(document);
});

}  // namespace
