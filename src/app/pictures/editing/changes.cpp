#include "app/pictures/editing/changes.h"

#include "app/pictures/attachers.h"
#include "app/pictures/xgraphic.h"
#include "engine/records/tags.h"
#include "engine/score/attached/placed_graphics.h"

namespace {

int16_t move_record(const GraphicID& id, const GraphicID& to) {
    return id.kind == kPageGraphicTag
               ? MoveOnePageGraphicAssign(id.cmper, id.index, to.cmper)
               : MoveOneMeasGraphicAssign(id.cmper, id.measure, id.index, to.cmper, to.measure);
}

}  // namespace

bool ChangeGraphic(GraphicID& id, const TGRAPHIC& record, const GraphicID& to, LINK_ITEMS_TYPE items) {
    TGRAPHIC changed = record;
    changed.savedFlag = 1;
    if (SameIndex(id, to)) return SaveRecord(id, changed, false, items);
    GraphicID moved = to;
    moved.index = id.kind == to.kind ? move_record(id, to) : int16_t(-1);
    if (id.kind == to.kind && moved.index < 0) return false;
    if (!SaveRecord(moved, changed, false, items)) return false;
    if (id.kind != to.kind) DeleteRecord(id);
    id = moved;
    return true;
}

EHRECT GetDeviceRect(const XGraphic& graphic) {
    const std::unique_ptr<Attacher> attacher = MakeAttacher(graphic.id, graphic.record);
    return attacher->RectToDeviceRect(attacher->StoredRect(graphic.record));
}

TGRAPHIC WithDeviceRect(const XGraphic& graphic, const EHRECT& device) {
    const EHRECT before = GetDeviceRect(graphic);
    TGRAPHIC record = graphic.record;
    if (device == before || device.bottom <= device.top || device.right <= device.left) return record;
    const std::unique_ptr<Attacher> attacher = MakeAttacher(graphic.id, record);
    ERECT now = attacher->DeviceRectToRect(device), old = attacher->StoredRect(record);
    attacher->Align(now), attacher->Align(old);
    if (device.bottom == before.bottom) now.bottom = old.bottom;
    if (device.left == before.left) now.left = old.left;
    if (device.top == before.top) now.top = old.top;
    if (device.right == before.right) now.right = old.right;
    if (device.bottom - device.top == before.bottom - before.top) now.top = old.top - old.bottom + now.bottom;
    if (device.right - device.left == before.right - before.left) now.right = old.right - old.left + now.left;
    attacher->UnAlign(now);

    const bool right_page = attacher->IsRightPage();
    (right_page ? record.rightX : record.x) = saturated<int16_t>(now.left.value);
    (right_page ? record.rightY : record.y) = saturated<int16_t>(now.bottom.value);
    record.width = saturated<int16_t>((now.right - now.left).value);
    record.height = saturated<int16_t>((now.top - now.bottom).value);
    return record;
}
