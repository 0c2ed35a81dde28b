#pragma once

#include <optional>

#include "app/mixer/views/mix_level.h"
#include "engine/store/undo/edits.h"
#include "platform/windows/view.h"

// The base of fader and dial. Each change is heard at once, and undone as one step: a whole drag, a key, or a
// notch of the wheel. A right click offers to leave the setting out of what is sent.
class LevelView : public platform::View {
public:
    explicit LevelView(MixLevel level);

    const MixLevel level;
    // Shows the setting as it is now.
    void refresh();

    void mouse(const platform::Event& event) override;
    bool key(const platform::Event& key) override;
    bool wheel(const platform::Event& turn) override;
    void focus_changed(bool) override { invalidate(); }
    std::string hint(platform::Point) override { return level.words_for(std::max(value_, 0)); }

protected:
    // A press at this place: whether a drag begins there. It may move the value.
    virtual bool begin_drag(platform::Point place) = 0;
    virtual int value_at(platform::Point place) const = 0;  // while it is dragged there

    void move_to(int value);
    int value() const { return value_; }  // the last one that wasn't mixed
    bool is_mixed() const { return on_ == kMixedPlayValue; }
    bool applies() const { return on_ != kNoPlayValue; }
    bool is_dragged() const { return drag_.has_value(); }
    // Faint when the setting isn't sent.
    platform::Color shade(platform::Color color) const;

private:
    void choose_whether_sent(platform::Point place);

    int value_ = 0;
    int16_t on_ = 0;
    std::optional<Edit> drag_;
};

// A volume fader, level or upright as its place is.
class SliderView final : public LevelView {
public:
    using LevelView::LevelView;
    void paint(platform::Canvas& canvas, const platform::Rect&) override;

private:
    bool begin_drag(platform::Point place) override;
    int value_at(platform::Point place) const override;

    bool is_level() const { return width() > height(); }
    double along(platform::Point place) const { return is_level() ? place.x : height() - place.y; }
    double track() const;
    double thumb() const;  // its middle, along the track

    double grip_ = 0;  // from there to where it was grabbed
};

// A dial for pan and reverb: its lowest value points to the lower left, its highest to the lower right.
class TDialView final : public LevelView {
public:
    explicit TDialView(MixLevel level, int tick_marks = 0) : LevelView(level), tick_marks_(tick_marks) {}
    void paint(platform::Canvas& canvas, const platform::Rect&) override;

private:
    bool begin_drag(platform::Point place) override;
    int value_at(platform::Point place) const override;

    platform::Point middle() const { return {width() / 2, height() / 2}; }
    double radius() const;
    double angle_of(int value) const;  // degrees, clockwise from straight up

    const int tick_marks_;
};
