#pragma once

#include <functional>

#include "engine/graphics/fonts/font_annotation.h"
#include "engine/records/fonts.h"
#include "platform/windows/view.h"

class CFontMetrics;

// Shows one character of a music font, large, with its annotation: a red box and two green guide lines. They
// are dragged with the mouse; with Ctrl+Alt it moves the paper, with Ctrl+Shift and Ctrl+Alt+Shift it zooms.
class CharacterBoxView : public platform::View {
public:
    static constexpr int kLeastPercent = 100, kMostPercent = 3200;

    struct Shown {
        ORVENAFONT font{kMusicFontID, kAnnotatedPoints, 0};
        uint8_t character = 38;  // the treble clef
        CharAnnotation annotation;
        int percent = kLeastPercent;
        bool cell = true, box = true, guides = true;
    };

    // `changed`: the mouse has changed the annotation or the zoom.
    explicit CharacterBoxView(std::function<void()> changed);

    const Shown& shown() const { return shown_; }
    void show(const Shown& shown);
    void centre();  // moves the paper back

private:
    // The parts of an annotation that can be dragged along one axis.
    enum class Line : uint8_t { kNone, kGuide, kLeftOrTop, kRightOrBottom };
    struct Grip {
        Line across = Line::kNone, down = Line::kNone;
        bool holds() const { return across != Line::kNone || down != Line::kNone; }
    };

    void paint(platform::Canvas& canvas, const platform::Rect& dirty) override;
    void mouse(const platform::Event& event) override;

    const CFontMetrics& metrics() const;
    float dots(OFIX length) const;
    float size() const;              // of the font, in dots
    platform::Point origin() const;  // of the character
    platform::Rect place(const CharAnnotation& annotation) const;
    platform::Point guides() const;

    Grip grip_at(platform::Point at) const;
    int16_t cursor_for(const platform::Event& event) const;
    void drag(Grip grip, platform::Point from);
    void drag_paper(platform::Point from);
    void zoom(bool in);

    std::function<void()> changed_;
    Shown shown_;
    platform::Point moved_;  // how far the paper was dragged, at 100 %
};
