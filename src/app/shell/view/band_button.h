#pragma once

#include <functional>
#include <string>

#include "platform/event_loop.h"
#include "platform/windows/spoken.h"
#include "platform/windows/view.h"

namespace shell {

// A flat button in the band below the music.
class BandButton : public platform::View, public platform::Spoken {
public:
    // The arrows act when pressed, and again while they are held; first and last when released; the one with
    // a title opens a menu.
    enum Kind { kFirst, kPrevious, kNext, kLast, kMenu };
    BandButton(Kind kind, std::string hint, std::function<void()> act);

    void set_title(const std::string& title);
    void set_enabled(bool enabled);
    double wished_width() const;

    void paint(platform::Canvas& canvas, const platform::Rect& dirty) override;
    void mouse(const platform::Event& event) override;
    platform::SpokenRole spoken_role() const override { return platform::SpokenRole::button; }
    std::string hint(platform::Point) override { return hint_; }

private:
    void press();
    void repeat();

    Kind kind_;
    std::string hint_, title_;
    std::function<void()> act_;
    platform::Timer again_;
    bool enabled_ = true, under_mouse_ = false, held_ = false;
};

}  // namespace shell
