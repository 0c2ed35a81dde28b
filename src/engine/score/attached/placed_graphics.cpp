#include "engine/score/attached/placed_graphics.h"

#include "engine/records/tags.h"
#include "engine/score/attached/by_distance.h"
#include "engine/store/current_document.h"
#include "engine/store/parts/linked_fields.h"
#include "engine/store/tables/arrays.h"
#include "engine/store/tables/details.h"
#include "engine/store/tables/others.h"
#include "engine/utility/files/byte_order.h"

namespace {

constexpr LinkedFields kGraphicFields[] = {
    {offsetof(TGRAPHIC, x), offsetof(TGRAPHIC, y), 1},
    {offsetof(TGRAPHIC, displayType), offsetof(TGRAPHIC, displayType), 2, kLinkHiddenFlags, kGraphicHidden},
    {offsetof(TGRAPHIC, width), offsetof(TGRAPHIC, height), 3},
    {offsetof(TGRAPHIC, rightX), offsetof(TGRAPHIC, rightY), 4},
};
// In a measure, a part that changes the size changes it for the score, too.
constexpr auto kOwnInMeasures = std::span(kGraphicFields).first(2);

// Where the pictures of a page or of a shape lie, and those of a cell: so that all below is written once.
struct GraphicsInOthers {
    static constexpr int kIncis = 3;
    static constexpr size_t kBytes = kIncis * kOtherSize;
    int16_t tag, cmper;

    eOtherKey key(int index) const { return {tag, uint16_t(cmper), int16_t(index * kIncis)}; }
    int incis() const { return CountOtherIncis(tag, uint16_t(cmper)); }
    void read(int index, TGRAPHIC& to) const {
        LoadArrayFromOthers(tag, uint16_t(cmper), key(index).inci, &to, kBytes);
    }
    void write(int index, const TGRAPHIC& from) const {
        SaveArrayToOthers(tag, uint16_t(cmper), key(index).inci, &from, kBytes, false);
    }
    void erase_inci(int index) const { DeleteOther(tag, uint16_t(cmper), key(index).inci); }
    void move_inci(int index, const GraphicsInOthers& to) const {
        MoveOther(tag, uint16_t(cmper), key(index).inci, uint16_t(to.cmper));
    }
    bool operator==(const GraphicsInOthers&) const = default;
};
struct GraphicsInCell {
    static constexpr int kIncis = 4;
    int16_t staff, measure;

    eDetailKey key(int index) const {
        return {kMeasureGraphicTag, uint16_t(staff), uint16_t(measure), int16_t(index * kIncis)};
    }
    int incis() const { return CountDetailIncis(kMeasureGraphicTag, uint16_t(staff), uint16_t(measure)); }
    void read(int index, TGRAPHIC& to) const {
        const eDetailKey k = key(index);
        LoadArrayFromDetails(k.tag, k.cmper1, k.cmper2, k.inci, &to, sizeof to);
    }
    void write(int index, const TGRAPHIC& from) const {
        const eDetailKey k = key(index);
        SaveArrayToDetails(k.tag, k.cmper1, k.cmper2, k.inci, &from, sizeof from, false);
    }
    void erase_inci(int index) const {
        const eDetailKey k = key(index);
        DeleteDetail(k.tag, k.cmper1, k.cmper2, k.inci);
    }
    void move_inci(int index, const GraphicsInCell& to) const {
        const eDetailKey k = key(index);
        MoveDetailInci(k.tag, k.cmper1, k.cmper2, k.inci, uint16_t(to.staff), uint16_t(to.measure));
    }
    bool operator==(const GraphicsInCell&) const = default;
};

template <class Graphics>
bool holds_graphic(const Graphics& all, int index) {
    return index >= 0 && index < all.incis() / Graphics::kIncis;
}
template <class Graphics>
bool has_room_for(int index) {
    return (index + 1) * Graphics::kIncis <= kMaxIncis;
}

template <class Graphics>
bool load_graphic(const Graphics& all, int index, TGRAPHIC& graphic) {
    graphic = {};
    if (!holds_graphic(all, index)) return false;
    all.read(index, graphic);
    return true;
}

// A new one is written whole or not at all: a piece of one would shift all later ones.
template <class Graphics>
int16_t save_graphic(const Graphics& all, int index, const TGRAPHIC& graphic) {
    if (index < 0) index = all.incis() / Graphics::kIncis;
    if (!has_room_for<Graphics>(index)) return -1;
    all.write(index, graphic);
    return holds_graphic(all, index) ? int16_t(index) : int16_t(-1);
}

template <class Graphics>
void erase_graphic(const Graphics& all, int index) {
    if (!holds_graphic(all, index)) return;
    for (int i = 0; i < Graphics::kIncis; ++i) all.erase_inci(index);
}

// Inci by inci, so that what linked parts have for themselves goes along.
template <class Graphics>
int16_t move_graphic(const Graphics& from, int index, const Graphics& to) {
    if (!holds_graphic(from, index)) return -1;
    if (from == to) return int16_t(index);
    const int arrives = to.incis() / Graphics::kIncis;
    if (!has_room_for<Graphics>(arrives)) return -1;
    for (int i = to.incis() % Graphics::kIncis; i > 0; --i) to.erase_inci(arrives);
    for (int i = 0; i < Graphics::kIncis; ++i) from.move_inci(index, to);
    return int16_t(arrives);
}

template <class Graphics>
auto last_inci_of(const Graphics& all, int index) {
    auto key = all.key(index);
    key.inci = saturated<int16_t>(index * Graphics::kIncis + Graphics::kIncis - 1);
    return key;
}

GraphicsInOthers graphics_on_page(int16_t page) { return {kPageGraphicTag, page}; }
GraphicsInOthers graphics_in_shape(int16_t shape) { return {kShapeGraphicTag, shape}; }

}  // namespace

bool LoadPageGraphic(TGRAPHIC& graphic, int16_t page, int16_t index) {
    return load_graphic(graphics_on_page(page), index, graphic);
}
bool LoadShapeGraphic(TGRAPHIC& graphic, int16_t shape, int16_t index) {
    return load_graphic(graphics_in_shape(shape), index, graphic);
}
bool LoadMeasGraphic(TGRAPHIC& graphic, int16_t staff, int16_t measure, int16_t index) {
    return load_graphic(GraphicsInCell{staff, measure}, index, graphic);
}

int16_t SavePageGraphic(const TGRAPHIC& graphic, int16_t page, int16_t index, bool force,
                        LINK_ITEMS_TYPE items) {
    const GraphicsInOthers all = graphics_on_page(page);
    if (holds_graphic(all, index))
        UnlinkChangedFields(all.key(index), &graphic, kGraphicFields, force, items);
    return save_graphic(all, index, graphic);
}
int16_t SaveShapeGraphic(const TGRAPHIC& graphic, int16_t shape, int16_t index) {
    return save_graphic(graphics_in_shape(shape), index, graphic);
}
int16_t SaveMeasGraphic(const TGRAPHIC& graphic, int16_t staff, int16_t measure, int16_t index, bool force,
                        LINK_ITEMS_TYPE items) {
    const GraphicsInCell all{staff, measure};
    const std::span<const LinkedFields> fields =
        force ? std::span<const LinkedFields>(kGraphicFields) : kOwnInMeasures;
    if (holds_graphic(all, index)) UnlinkChangedFields(all.key(index), &graphic, fields, force, items);
    return save_graphic(all, index, graphic);
}
int16_t GetNewShapeGraphicCmper() {
    return int16_t(GetNewOthersCmper(kShapeGraphicTag, 1, INT16_MAX, false));
}

void DeletePageGraphicAssign(int16_t page, int16_t index) { erase_graphic(graphics_on_page(page), index); }
void DeleteShapeGraphicAssign(int16_t shape, int16_t index) {
    erase_graphic(graphics_in_shape(shape), index);
}
void DeleteMeasGraphicAssign(int16_t staff, int16_t measure, int16_t index) {
    erase_graphic(GraphicsInCell{staff, measure}, index);
}
void DeleteMeasGraphicAssign(int16_t staff, int16_t measure, ODU start, ODU end) {
    DeleteByDistance(kMeasureGraphicTag, staff, measure, start, end);
}

void MoveMeasGraphicAssignReplace(int16_t staff, int16_t measure, int16_t to_staff, int16_t to_measure) {
    MoveDetailsReplace(kMeasureGraphicTag, uint16_t(staff), uint16_t(measure), uint16_t(to_staff),
                       uint16_t(to_measure));
}
void CopyMeasGraphicAssignReplace(int16_t staff, int16_t measure, int16_t to_staff, int16_t to_measure) {
    CopyDetailsReplace(kMeasureGraphicTag, uint16_t(staff), uint16_t(measure), uint16_t(to_staff),
                       uint16_t(to_measure));
}
int16_t MoveOnePageGraphicAssign(int16_t page, int16_t index, int16_t to_page) {
    return move_graphic(graphics_on_page(page), index, graphics_on_page(to_page));
}
int16_t MoveOneMeasGraphicAssign(int16_t staff, int16_t measure, int16_t index, int16_t to_staff,
                                 int16_t to_measure) {
    return move_graphic(GraphicsInCell{staff, measure}, index, GraphicsInCell{to_staff, to_measure});
}

bool SweepPageGraphicAssign(int16_t& page, int16_t& index) {
    eOtherKey key = last_inci_of(graphics_on_page(page), index);
    if (!key.SweepOthers(kPageGraphicTag)) return false;
    page = int16_t(key.cmper), index = int16_t(key.inci / GraphicsInOthers::kIncis);
    return true;
}
bool SweepMeasGraphicAssign(int16_t& staff, int16_t& measure, int16_t& index) {
    eDetailKey key = last_inci_of(GraphicsInCell{staff, measure}, index);
    if (!key.SweepDetails(kMeasureGraphicTag)) return false;
    staff = int16_t(key.cmper1), measure = int16_t(key.cmper2);
    index = int16_t(key.inci / GraphicsInCell::kIncis);
    return true;
}

LINK_STATE GetPageBasedLinkState(int16_t page, int16_t index) {
    return GetFieldsLinkState(graphics_on_page(page).key(index), kGraphicFields);
}
LINK_STATE GetMeasBasedLinkState(int16_t staff, int16_t measure, int16_t index) {
    return GetFieldsLinkState(GraphicsInCell{staff, measure}.key(index), kGraphicFields);
}
void SetPageBasedLinkState(LINK_STATE state, int16_t page, int16_t index, LINK_ITEMS_TYPE items) {
    SetFieldsLinkState(state, graphics_on_page(page).key(index), kGraphicFields, items);
}
void SetMeasBasedLinkState(LINK_STATE state, int16_t staff, int16_t measure, int16_t index,
                           LINK_ITEMS_TYPE items) {
    SetFieldsLinkState(state, GraphicsInCell{staff, measure}.key(index), kGraphicFields, items);
}

void SetDisplayType(TGRAPHIC& graphic, uint16_t pages) {
    graphic.displayType = uint16_t((graphic.displayType & ~kGraphicPagesMask) | (pages & kGraphicPagesMask));
}
void ReverseBytes(TGRAPHIC& graphic) { reverse_words(graphic); }

// ---- by key

GraphicID MakeGraphicID(int16_t kind, int16_t cmper, int16_t measure, int16_t index) {
    return {CurrOrvenaDocClass::CurrentOrvenaDocument, kind, cmper, measure, index};
}

bool LoadRecord(const GraphicID& id, TGRAPHIC& graphic) {
    switch (id.kind) {
        case kPageGraphicTag:
            return LoadPageGraphic(graphic, id.cmper, id.index);
        case kShapeGraphicTag:
            return LoadShapeGraphic(graphic, id.cmper, id.index);
        case kMeasureGraphicTag:
            return LoadMeasGraphic(graphic, id.cmper, id.measure, id.index);
        default:
            return id.kind == 0;
    }
}

bool CreateRecord(GraphicID& id, const TGRAPHIC& graphic) { return SaveRecord(id, graphic); }

bool SaveRecord(GraphicID& id, const TGRAPHIC& graphic, bool force, LINK_ITEMS_TYPE items) {
    switch (id.kind) {
        case kPageGraphicTag:
            id.index = SavePageGraphic(graphic, id.cmper, id.index, force, items);
            break;
        case kShapeGraphicTag:
            if (id.cmper == -1) id.cmper = GetNewShapeGraphicCmper();
            id.index = id.cmper > 0 ? SaveShapeGraphic(graphic, id.cmper, id.index) : int16_t(-1);
            break;
        case kMeasureGraphicTag:
            id.index = SaveMeasGraphic(graphic, id.cmper, id.measure, id.index, force, items);
            break;
        default:
            return id.kind == 0;
    }
    return id.index >= 0;
}

void DeleteRecord(const GraphicID& id) {
    if (id.kind == kPageGraphicTag) DeletePageGraphicAssign(id.cmper, id.index);
    if (id.kind == kShapeGraphicTag) DeleteShapeGraphicAssign(id.cmper, id.index);
    if (id.kind == kMeasureGraphicTag) DeleteMeasGraphicAssign(id.cmper, id.measure, id.index);
}

bool SameIndex(const GraphicID& a, const GraphicID& b) {
    return a.document == b.document && a.kind == b.kind && a.cmper == b.cmper && a.measure == b.measure;
}
