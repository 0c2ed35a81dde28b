#pragma once

#include <optional>
#include <vector>

#include "app/shell/track_mouse.h"
#include "app/tools/page_overlay.h"

// Drags in the current view of the music. Who overrides one of their steps calls it too.

// A rubber band.
class TmxDragRect : public TmxTrackMouse {
public:
    // Between the start and the mouse, whichever way that went.
    EHRECT rect() const;

protected:
    bool TrackCallBack() override;
    bool EndDrag() override;

private:
    PageOverlay band_;
};

// Answers the band when the button is released. `moved` sees it on its way.
EHRECT drag_rect(EHPOINT start, const std::function<void(const EHRECT&)>& moved = {});

// Drawn objects and the selected handles follow the mouse, with crosshairs. A tool stores drag().total when
// the drag is over, and the page is drawn anew then. Or it changes its records at each step, within one Edit:
// from then on the page shows what they say.
class TmxObjectDragger : public TmxTrackMouse {
public:
    // The objects of the selected handles, or these of the page's display list.
    TmxObjectDragger();
    explicit TmxObjectDragger(std::vector<uint32_t> objects) : objects_(std::move(objects)) {}
    ~TmxObjectDragger() override;

protected:
    bool StartDrag() override;
    bool TrackCallBack() override;
    bool EndDrag() override;

private:
    void MoveObjects();

    std::vector<uint32_t> objects_;
    EHPOINT shown_at_ = {};                   // how far they have been moved
    std::optional<uint32_t> changes_before_;  // of the document, before the first step
};
