#include <algorithm>

#include "engine/engraving/shapes/kinds.h"
#include "engine/engraving/shapes/styled_lines.h"
#include "engine/graphics/paths/shape_path.h"
#include "engine/store/options/option_variables.h"

namespace engraving {
namespace {

constexpr OVPU kBehindSystemStart = 12;

// A line from one note to another, in its style.
class Glissando : public SSDRAWCONTEXT {
public:
    using SSDRAWCONTEXT::SSDRAWCONTEXT;

    void draw() const override {
        BuildSmartLine(start(), level_end(), segment_.type, aspect, line_style_or_solid(shape_.lineStyle))
            .ProcessPath(start().x, start().y, true);
    }

protected:
    bool look_at_music() override { return find_entries(); }
    SSENTCNCTSTYLE connection(ShapeSide side) const override { return GlissandoConnectStyles[side]; }

    // The last piece keeps off clef and signatures. It is often too short to show the whole interval again.
    bool place_at_break(ShapeSide side, const IMTRACKER& cell, EPOINT& point) const override {
        SSDRAWCONTEXT::place_at_break(side, cell, point);
        if (segment_.type != kLastSegment || !shape_.is_on_entries()) return true;
        point.x = std::min(point.x + kBehindSystemStart, end().x);
        const OVPU steepest = std::max(end().x - point.x, kStaffSpace);
        point.y = std::clamp(point.y, end().y - steepest, end().y + steepest);
        return true;
    }
};

// Between fret numbers on one string it slopes the way the pitch goes.
class TabSlide : public Glissando {
public:
    using Glissando::Glissando;

private:
    // In TabSlideConnectStyles: pairs of start and end, for notes on a line and then for those in a space.
    enum Rows { kRising = 0, kFalling = 4, kRisingOnString = 8, kFallingOnString = 12, kLevel = 16 };
    static constexpr int kInSpace = 2;

    bool look_at_music() override {
        if (!find_entries()) return false;
        const OVPU rise = height(kShapeEnd) - height(kShapeStart);
        const int interval = segment_.entry(kShapeEnd).GetPitch() - segment_.entry(kShapeStart).GetPitch();
        rows_ = rise != 0  ? (rise > 0 ? kRising : kFalling)
                : interval ? (interval > 0 ? kRisingOnString : kFallingOnString)
                           : kLevel;
        return true;
    }

    SSENTCNCTSTYLE connection(ShapeSide side) const override {
        const NOTEREPORT* note = entries_[side].report.notes.GetItemPtr(note_index(side));
        const bool in_space = rows_ != kLevel && note && !note->IsOnLine();
        return TabSlideConnectStyles[int(rows_) + (in_space ? kInSpace : 0) + int(side)];
    }

    int16_t note_index(ShapeSide side) const {
        return entries_[side].report.GetNoteOffset(segment_.entry(side).note);
    }
    // Over its top line: the ends may lie in different systems.
    OVPU height(ShapeSide side) const {
        return entries_[side].report.GetHVal(note_index(side)) - entries_[side].report.staffY;
    }

    Rows rows_ = kLevel;
};

}  // namespace

std::unique_ptr<SSDRAWCONTEXT> new_glissando(const ShapeSegment& segment) {
    return std::make_unique<Glissando>(segment);
}
std::unique_ptr<SSDRAWCONTEXT> new_tab_slide(const ShapeSegment& segment) {
    return std::make_unique<TabSlide>(segment);
}

}  // namespace engraving
