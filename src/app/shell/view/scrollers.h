#pragma once

#include "app/shell/view/band_button.h"
#include "platform/windows/view_parts.h"

class MusicView;

namespace shell {

// The bar at the right of the music. While it is dragged, the message bar says where it has got to.
class VScrollBar : public platform::ScrollBar {
public:
    explicit VScrollBar(MusicView& view);
    void follow_view();

private:
    void report();

    MusicView& view_;
};

// The band below the music: the layer, the page or the measure, and the bar that scrolls sideways.
class ScrollBand : public platform::View {
public:
    explicit ScrollBand(MusicView& view);
    static double wished_height();

    void follow_view();
    void end_typing() { box_.end_typing(); }

    // For those who work it from outside.
    platform::View& layer_button() { return layer_; }
    platform::View& page_button(BandButton::Kind kind) { return arrows_[kind]; }
    platform::EntryField& box() { return box_; }
    platform::ScrollBar& bar() { return bar_; }

    void paint(platform::Canvas& canvas, const platform::Rect& dirty) override;
    void resized(double, double) override { arrange(); }

private:
    bool shows_pages() const;
    void arrange();
    void choose_layer();
    void go_to(const std::string& typed);
    void scroll(int value, int screenfuls);

    MusicView& view_;
    BandButton layer_;
    BandButton arrows_[4];
    platform::EntryField box_;
    platform::ScrollBar bar_{platform::Axis::across};
    bool arranged_for_pages_ = false;
};

}  // namespace shell
