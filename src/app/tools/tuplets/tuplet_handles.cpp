#include "app/tools/tuplets/tuplet_handles.h"

#include "app/tools/note_parts/switches.h"
#include "app/tools/selection_table.h"
#include "engine/engraving/part_listener.h"
#include "engine/records/tags.h"
#include "engine/reports/asks.h"
#include "engine/score/frames/frame.h"

namespace {

SelectionKey tuplet_handle_key(int32_t entry, int16_t index, TupletHandle handle) {
    return {uint16_t(entry >> 16), uint16_t(entry), kTupletTag, index, handle};
}

class TupletHandleMaker : public PartListener {
public:
    TupletHandleMaker(int32_t entry, bool hidden) : entry_(entry), hidden_(hidden) {}

    void tuplet(const DrawnTuplet& drawn) override {
        if (drawn.entry != entry_) return;
        const DUNIT width = GetSelectionHandleWidth(), height = GetSelectionHandleHeight();
        const OVPU middle = drawn.hasBracket ? (drawn.innerLeft.x + drawn.innerRight.x) / 2 : drawn.number.x;
        add(drawn, kWholeTupletHandle, {middle, drawn.number.y}, 0, height * 3 / 2);
        if (!drawn.hasBracket) return;
        const TupletNumber number = drawn.tuplet.definition.number_style();
        if (number >= kTupletNumber && number <= kTupletRatioAndNotes) {
            add(drawn, kTupletNumberHandle, drawn.number, 0, height / 2);
            add(drawn, kTupletBracketHandle, drawn.innerLeft, width, 0);
        }
        add(drawn, kTupletSlopeHandle, drawn.innerRight, -width, 0);
        add(drawn, kTupletLeftEndHandle, drawn.left, 0, 0);
        add(drawn, kTupletRightEndHandle, drawn.right, 0, 0);
    }

private:
    void add(const DrawnTuplet& drawn, TupletHandle kind, EPOINT place, DUNIT right, DUNIT down) const {
        const int16_t index = drawn.tuplet.inci;
        SELECTIONS& handle = SelectTable().AddSelect(tuplet_handle_key(entry_, index, kind));
        handle.SetEPoint(place.x, place.y, right, down);
        handle.shape = hidden_                      ? kInvisibleHandle
                       : kind == kWholeTupletHandle ? kHollowHandle
                                                    : kDiamondHandle;
        handle.aux = TupSelection{entry_, index, drawn.staff, drawn.measure, kind, drawn.above, drawn.pushed};
    }

    const int32_t entry_;
    const bool hidden_;
};

}  // namespace

void BuildTupletHandles(int32_t entry, bool hidden) {
    TupletHandleMaker maker(entry, hidden);
    SelectTable().Rebuild([&](SELTABLE&) {
        if (entry) TellOfPartsInSight(maker);
    });
}

const SELECTIONS* SelectTupletHandle(int32_t entry, int16_t index, TupletHandle kind) {
    const SelectionKey key = tuplet_handle_key(entry, index, kind);
    SELECTIONS* handle = SelectTable().Find({key.cmper1, key.cmper2, key.tag, key.inci, key.data0});
    SelectTable().deselect();
    if (handle) handle->selected = true;
    SelectTable().sel_update();
    return handle;
}
