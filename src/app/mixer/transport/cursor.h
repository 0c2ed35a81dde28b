#pragma once

#include <cstdint>
#include <optional>

#include "app/editing/current_region.h"
#include "app/shell/current_tool.h"
#include "engine/graphics/display/overlay.h"
#include "engine/score/time/time_range.h"
#include "platform/event_loop.h"

class DocumentWindow;

// The line that follows the music through the current window, which scrolls and turns its pages for it. It
// goes by the markers that leave the music queue, so it jumps when a jump sounds. Tool and selection are out
// of the way while it lives.
class KC_NewPlaybackCursor {
public:
    explicit KC_NewPlaybackCursor(MEASPOINT start);
    ~KC_NewPlaybackCursor();

    // To where the music is now.
    void UpdateCursor();
    // Nothing shows behind the last measure.
    void show_at(MEASPOINT point);

    const std::vector<OverlayItem>& shown() const { return items_.items(); }

private:
    struct Column;
    void bring_into_sight(const Column& column);

    DocumentWindow* const window_;
    const MEASPOINT start_;
    const StSuspendTool no_tool_;
    const TMXEDITREGION selection_ = SaveCurrentRegion();
    OverlayItems items_;
    struct Spot {
        int16_t measure = 0, system = 0;
        bool operator==(const Spot&) const = default;
    } in_sight_;
    platform::Timer frames_{[this] { UpdateCursor(); }};
};

// During a run that is heard, unless scrolling playback is off.
inline std::optional<KC_NewPlaybackCursor> gPlaybackCursor;
