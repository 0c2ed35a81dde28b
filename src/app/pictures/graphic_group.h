#pragma once

#include <map>

#include "app/pictures/xgraphic.h"
#include "engine/reports/hit_list.h"

class EPage;

// The placed pictures of a drawn page. Their files are shared by all pages (picture_file.h).
class GraphicGroup {
public:
    explicit GraphicGroup(EPage& page) : page_(page) {}

    // Draws all that are counted together with the key, whose index stands before the first. A page other
    // than 0 leaves out those that don't show on it.
    void DrawSet(GraphicID id, int16_t page);
    // One whose place is known; nothing when it has no record.
    void Draw(const GraphicID& id, const EFRECT& place);

    // What the page shows; null when it doesn't show it.
    XGraphic* Locate(const GraphicID& id);
    // Hit is what holds the whole rectangle. The uppermost one comes first.
    bool HitTest(const ERECT& hit, HitList& hits);

private:
    bool is_drawn(const XGraphic& graphic) const;

    EPage& page_;
    std::map<GraphicID, XGraphic> graphics_;
};

GraphicGroup& CurrentGraphicGroup();
