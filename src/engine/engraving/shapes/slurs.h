#pragma once

#include <algorithm>

#include "engine/engraving/shapes/draw_context.h"
#include "engine/engraving/shapes/slur_connections.h"
#include "engine/engraving/shapes/slur_shaping.h"

class EGraphicsPath;

// A slur. Its control points are places, as its ends are.
class SSDRAWCONTEXT_SLUR : public SSDRAWCONTEXT {
public:
    using SSDRAWCONTEXT::SSDRAWCONTEXT;

    void draw() const override;
    // The middle of the ends, the end, the second control point, the middle of both, the first, the start.
    std::vector<EPOINT> handles() const override;

    // The control points that the document gives a slur between these ends, as an adjustment to begin with:
    // insets in 1/2048 of the slur's length, heights in OVPU.
    SSCTLPTADJ GetSlurControlAdj() const;

protected:
    bool look_at_music() override;
    SSENTCNCTSTYLE connection(ShapeSide side) const override;
    std::optional<EPOINT> anchor_on_entry(ShapeSide side) const override;
    bool place_end(ShapeSide side) override;
    bool place_at_break(ShapeSide side, const IMTRACKER& cell, EPOINT& point) const override;
    void place_controls() override;

private:
    bool walk(ShapeSide from, ShapeSide to, CALCSLURSTATE& state);
    void note_tuplets(const ENTREPORT& entry);
    void note_inner_slurs();
    bool stands_between_near_stems() const;
    bool has_mark_over_stem(ShapeSide side) const;
    EBOUNDRECT marks_at(ShapeSide side) const;  // those that the slur goes around
    bool gives_way() const;
    bool give_way(FBezier& curve);
    OVPU outermost(OVPU a, OVPU b) const {
        return direction == kShapeBelow ? std::min(a, b) : std::max(a, b);
    }
    double free_height(ShapeSide side, double y) const;
    double off_staff_lines(ShapeSide side, double y) const;
    FBezier curve_with(const SSCTLPTADJ& controls) const;

    SlurConnections rows_;
    SlurObstacles obstacles_;
    std::vector<ERECT> tuplet_numbers_;
    std::vector<int32_t> passed_;        // entries, from end to end
    std::optional<OVPU> inner_ends_[2];  // of slurs that begin or end with this one
};

// A slur as a path to be drawn at its start. The control points count from their ends, along and across the
// line between them; or else level and upright, on top of that line.
EGraphicsPath BuildSlur(EPOINT start, EPOINT end, EPOINT control1, EPOINT control2, bool along_chord,
                        bool dashed);
