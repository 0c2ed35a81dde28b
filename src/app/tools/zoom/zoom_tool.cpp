// The tool that zooms: a click by one step, a drag to its rectangle. With Option it zooms out.

#include <algorithm>
#include <cstdlib>

#include "app/shell/current_view.h"
#include "app/shell/track_mouse.h"
#include "app/shell/view_positions.h"
#include "app/tools/page_overlay.h"
#include "app/tools/tool.h"
#include "platform/windows/cursors.h"

namespace {

// A rubber band in the shape of the view, never so narrow that it would ask for more than can be zoomed.
class ZoomBand : public TmxTrackMouse {
public:
    explicit ZoomBand(bool out) : out_(out) {}

    // None when the drag counts as a click.
    const std::optional<EHRECT>& box() const { return box_; }

    int32_t percent() const {
        const int32_t width = (box_->right - box_->left).value;
        return out_ ? percent_ * width / view_width_ : percent_ * view_width_ / width;
    }

private:
    static constexpr int32_t kSlack = 2;  // dots

    bool TrackCallBack() override {
        box_ = box_between(drag().start, drag().current);
        box_ ? band_.Show(RubberBand(*box_)) : band_.Hide();
        return true;
    }

    bool EndDrag() override { return band_.Hide(), true; }

    std::optional<EHRECT> box_between(EHPOINT start, EHPOINT mouse) const {
        const int32_t across = (mouse.h - start.h).value, down = (mouse.v - start.v).value;
        if (!HitTestMusicView(mouse) || std::abs(across) <= kSlack || std::abs(down) <= kSlack) return {};
        const int32_t least =
            out_ ? view_width_ * kLeastViewPercent / percent_ : view_width_ * percent_ / kMostViewPercent;
        const DUNIT width(std::max(std::abs(across), least));
        const DUNIT height(width.value * (view_.bottom - view_.top).value / view_width_);
        const DUNIT left = across < 0 ? start.h - width : start.h,
                    top = down < 0 ? start.v - height : start.v;
        return EHRECT{top, left, top + height, left + width};
    }

    const bool out_;
    const EHRECT view_ = GetMusicRect();
    const int32_t view_width_ = std::max<int32_t>((view_.right - view_.left).value, 1);
    const int32_t percent_ = GetViewPercent();
    std::optional<EHRECT> box_;
    PageOverlay band_;
};

class ZoomTool : public TamsorTool {
public:
    ZoomTool() : TamsorTool({.id = TTID_Zoom}) {}

private:
    static constexpr int16_t kNoZoomCursor = 139, kZoomOutCursor = 140, kZoomInCursor = 141;

    bool DoSetCursorHandler(EHPOINT mouse) override {
        if (!HitTestMusicView(mouse)) return false;
        if (platform::held_modifiers() & platform::kOption)
            SetMacCursor(GetViewPercent() <= kLeastViewPercent ? kNoZoomCursor : kZoomOutCursor);
        else
            SetMacCursor(GetViewPercent() >= kMostViewPercent ? kNoZoomCursor : kZoomInCursor);
        return true;
    }

    bool DoMouseClickHandler(const TM_MOUSECLICK_DATA& click) override {
        ZoomBand band(click.option);
        if (GetTmxView() == kPageView) band.TrackMouse(click.point);
        EHPOINT centre = click.point;
        int32_t percent =
            (click.option ? GetNextLowerViewPercent : GetNextHigherViewPercent)(GetViewPercent());
        if (const auto& box = band.box()) {
            centre.h = DUNIT((box->left + box->right).value / 2);
            centre.v = DUNIT((box->top + box->bottom).value / 2);
            percent = band.percent();
        }
        ZoomMusicView(int16_t(std::clamp<int32_t>(percent, kLeastViewPercent, kMostViewPercent)), centre);
        return false;
    }
};

const RegisteredTool<ZoomTool> kZoomTool;

}  // namespace
