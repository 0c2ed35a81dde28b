#pragma once

#include <cstdint>

#include "app/tools/chords/diagram_pane.h"
#include "engine/engraving/staff_frames.h"

// The entries of one frame on a staff, in a drawn item of a dialog.
class FramePane : public DiagramPane {
public:
    static constexpr int32_t kPercent = 125;

    // An ordinary frame or a mirror, without what the mirror changes; 0: an empty staff.
    void Show(int16_t staff, int16_t measure, uint16_t frame);
    const TGRAF& music() const { return drawn_.frames[0]; }

protected:
    static constexpr OVPU kRight = 560, kLeft = -kRight, kTopLine = -96;

    void draw() override;
    bool press(FPOINT place) override = 0;

    // Of an entry in the middle of its notehead; the index behind the last one stands for the frame's end.
    float x_of(int16_t entry) const;
    FPOINT place_of(int16_t entry, int16_t note) const;
    // A square like those of the tools, filled while it is on.
    static void draw_handle(FPOINT place, bool on);
    static bool is_at_handle(FPOINT place, FPOINT handle);

private:
    STGRAF drawn_;
};
