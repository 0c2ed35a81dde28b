// The strips beside the staves of a studio view.
#include <algorithm>
#include <vector>

#include "app/devices/notices.h"
#include "app/dialogs/items/items.h"
#include "app/mixer/strips/staff_strip.h"
#include "app/mixer/transport/session.h"
#include "app/shell/documents/document_window.h"
#include "app/shell/documents/window_focus.h"
#include "app/shell/music_view.h"
#include "app/shell/playback_asks.h"
#include "app/shell/view/asks.h"
#include "engine/score/staves/staff_slots.h"
#include "engine/store/options/option_variables.h"
#include "engine/text/staff_names.h"
#include "engine/utility/scoped_value.h"
#include "platform/drawing/canvas.h"
#include "platform/event_loop.h"
#include "platform/windows/look.h"
#include "platform/windows/view_parts.h"

namespace {

class TapTempoStrip final : public Strip {
public:
    TapTempoStrip() : Strip(2014) { refresh(); }

    void refresh() override {
        SetDlgItemText(dialog(), kName, GetStaffName(kTapTempoStaff, 0, kStaffTrack));
        show_button(kRecordButton, CellOfButton(kRecordColumn, gPlaySpecHandler.GetTapTempoStaffRecord()));
    }

private:
    enum Item : int16_t { kName = 1, kRecordButton = 2 };
    void press(int16_t item) override {
        if (item == kRecordButton && !GetPlaybackIsActive()) gPlaySpecHandler.ToggleTapTempoStaffRecord();
    }
};

class StripColumn;
std::vector<StripColumn*> columns;

class StripColumn final : public StaffStrips {
public:
    explicit StripColumn(MusicView& music) : music_(music) { columns.push_back(this); }
    ~StripColumn() override { std::erase(columns, this); }

    double wished_width() const override { return tempo_.view().needed_size().x; }
    void follow_view() override { reload(), arrange(); }

    void resized(double, double) override { arrange(); }
    void paint(platform::Canvas& canvas, const platform::Rect& dirty) override {
        canvas.fill_rectangle(dirty, platform::look().panel);
    }

    void reload() {
        if (makes_tracks_) return;
        const StWindowFocus focus(music_.window());
        const size_t staves = size_t(gPlaySpecHandler.CountSlots());
        tempo_.refresh();
        tracks_.resize(std::min(tracks_.size(), staves));
        for (const auto& track : tracks_) track->refresh();
        if (tracks_.size() == staves) return;
        makes_tracks_ = true;
        platform::post([this] {
            if (std::ranges::count(columns, this)) make_tracks();
        });
    }

    // Never within a layout: the names of the sounds may have to be loaded, and a notice of that handles
    // events.
    void make_tracks() {
        makes_tracks_ = false;
        {
            const StValue making(makes_tracks_, true);
            const StWindowFocus focus(music_.window());
            while (std::ssize(tracks_) < gPlaySpecHandler.CountSlots())
                tracks_.push_back(
                    std::make_unique<MixerTrack>(MixerTrack::kBesideStaff, int16_t(tracks_.size())));
        }
        arrange();
    }

    // Each in the middle of its staff; their size stays.
    void arrange() {
        const StWindowFocus focus(music_.window());
        const IULIST staves(studioViewIUCmper);
        for (int i = 0; i < staves.count() && i <= std::ssize(tracks_); ++i) {
            constexpr OVPU kMiddleOfStaff(48);
            Strip& strip = i ? static_cast<Strip&>(*tracks_[size_t(i - 1)]) : tempo_;
            const double height = strip.view().needed_size().y,
                         middle = music_.CalcMusicOrigin().v.value +
                                  music_.dots(kMiddleOfStaff - staves[i].separation);
            const platform::Rect place{0, middle - height / 2, width(), middle + height / 2};
            platform::place_in(*this, strip.view(), place);
            if (i) tracks_[size_t(i - 1)]->follow_playback(place.bottom > 0 && place.top < this->height());
        }
    }

    void refresh_outputs() {
        const StWindowFocus focus(music_.window());
        for (const auto& track : tracks_) track->refresh_outputs();
    }

private:
    MusicView& music_;
    TapTempoStrip tempo_;
    std::vector<std::unique_ptr<MixerTrack>> tracks_;
    bool makes_tracks_ = false;
};

template <void (StripColumn::*act)()>
void tell_columns() {
    for (StripColumn* column : columns) (column->*act)();
}

const Listener kColumnsFollowSettings(notices::play_setting_changed, Turn::kPalettes,
                                      [](const PlaySettingChange&) { tell_columns<&StripColumn::reload>(); });
const Listener kColumnsFollowPlayback(notices::play_session_changed, Turn::kPalettes,
                                      tell_columns<&StripColumn::arrange>);
const Listener kColumnsFollowOutputs(notices::midi_outputs_changed, Turn::kPalettes,
                                     tell_columns<&StripColumn::refresh_outputs>);

}  // namespace

std::unique_ptr<StaffStrips> MakeStaffStrips(MusicView& view) { return std::make_unique<StripColumn>(view); }
