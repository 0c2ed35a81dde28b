#include "app/pictures/graphic_group.h"

#include <ranges>

#include "app/pictures/attachers.h"
#include "engine/graphics/asks.h"
#include "engine/graphics/contexts/bounds.h"
#include "engine/graphics/display/display_list.h"
#include "engine/layout/asks.h"
#include "engine/records/tags.h"
#include "engine/reports/asks.h"
#include "engine/reports/page.h"
#include "engine/score/attached/placed_graphics.h"

GraphicGroup& CurrentGraphicGroup() { return GetCurrentEPagePtr()->GetGraphicGroup(); }

void GraphicGroup::DrawSet(GraphicID id, int16_t page) {
    TGRAPHIC record;
    while (++id.index, LoadRecord(id, record)) {
        if (page && !MakeAttacher(id, record)->OnPage(page)) continue;
        graphics_.insert_or_assign(id, XGraphic(id, record)).first->second.Draw();
    }
}

void GraphicGroup::Draw(const GraphicID& id, const EFRECT& place) {
    TGRAPHIC record;
    if (!LoadRecord(id, record)) return;
    auto found = graphics_.find(id);
    const bool is_drawn_anew = DISPLIST::recording();
    if (found == graphics_.end() || is_drawn_anew || !found->second.Shows(record))
        found = graphics_.insert_or_assign(id, XGraphic(id, record)).first;
    found->second.DrawGraphic(place);
}

bool GraphicGroup::is_drawn(const XGraphic& graphic) const {
    ObjInfo object;
    return graphic.objectID && page_.list().GetObjectInfo(graphic.objectID, object);
}

XGraphic* GraphicGroup::Locate(const GraphicID& id) {
    const auto found = graphics_.find(id);
    if (found == graphics_.end() || !is_drawn(found->second)) return nullptr;
    found->second.bounds = found->second.PlacedBounds();
    return &found->second;
}

bool GraphicGroup::HitTest(const ERECT& hit, HitList& hits) {
    const int32_t before = hits.count();
    for (const GraphicID& id : graphics_ | std::views::keys | std::views::reverse) {
        const XGraphic* shown = Locate(id);
        if (!shown) continue;
        const ERECT area = GetRectOVPU(shown->GetBoundRect(true));
        if (area.left <= hit.left && hit.right <= area.right && area.bottom <= hit.bottom &&
            hit.top <= area.top)
            hits.AddItem(HitList_Item(*shown));
    }
    return hits.count() > before;
}

// ---- what rooms below ask

GraphicGroup* NewGraphicGroup(EPage& page) { return new GraphicGroup(page); }
void DeleteGraphicGroup(GraphicGroup* group) { delete group; }
bool HitTestGraphics(GraphicGroup& group, const ERECT& hit, HitList& hits) {
    return group.HitTest(hit, hits);
}
Report_Object* FindGraphic(GraphicGroup& group, const Report_Object& probe) {
    const auto* graphic = dynamic_cast<const XGraphic*>(&probe);
    return graphic ? group.Locate(graphic->id) : nullptr;
}

void draw_graphic(const GraphicID& id, OVPU x, OVPU y, OVPU width, OVPU height) {
    CurrentGraphicGroup().Draw(id, ERECT{x, y + height, x + width, y});
}

// Those of the page itself first, then those that show on several.
void DrawPageGraphics(const EPage& page) {
    const int16_t number = PAGESPEC::AdjustPageNumForCoverPages(page.number, false, false);
    CurrentGraphicGroup().DrawSet(MakeGraphicID(kPageGraphicTag, number, -2, -1), 0);
    CurrentGraphicGroup().DrawSet(MakeGraphicID(kPageGraphicTag, 0, -2, -1), number);
}
void DrawMeasureBasedGraphics(int16_t staff, int16_t measure) {
    CurrentGraphicGroup().DrawSet(MakeGraphicID(kMeasureGraphicTag, staff, measure, -1), 0);
}
