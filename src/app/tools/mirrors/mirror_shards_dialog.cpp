#include "app/tools/mirrors/mirror_shards_dialog.h"

#include <algorithm>
#include <cmath>

#include "app/dialogs/dialog_class.h"
#include "app/dialogs/items/popups.h"
#include "app/tools/mirrors/frame_pane.h"
#include "engine/graphics/contexts/context.h"
#include "engine/graphics/contexts/gstate.h"
#include "engine/score/entries/entry_chain.h"
#include "engine/score/frames/cells.h"
#include "engine/score/marks/smart_shape.h"
#include "engine/score/measures/measure.h"
#include "engine/score/staves/staff_slots.h"
#include "engine/text/staff_names.h"

namespace {

struct SourceCell {
    int16_t staff, measure, layer;
};

// The ordinary frame that holds an entry; `otherwise` when there is none.
SourceCell cell_of_entry(int32_t entry, SourceCell otherwise) {
    for (int16_t staff = 0, measure = 0; GFHOLD::SweepGFHOLD(staff, measure);)
        if (int16_t layer, voice; GetEndPointLayer({staff, measure, entry}, layer, voice))
            return {staff, measure, layer};
    return otherwise;
}

// The music of the source, with a handle on each side of the piece that is taken from it.
class SourcePane : public FramePane {
public:
    int16_t first = 0, end = 0;  // entries; the end is the one behind the piece

private:
    static constexpr float kTopOfLines = EFLOAT(kTopLine + 84), kBottomOfLines = EFLOAT(kTopLine - 180);

    float x_of_edge(int16_t edge) const { return x_of(edge) - 30; }

    void draw() override {
        FramePane::draw();
        if (!music().CountEntries()) return;
        for (const int16_t edge : {first, end}) {
            const float x = x_of_edge(edge);
            GetGraphicsContext().EGC_Line(x, kTopOfLines, x, kBottomOfLines);
            draw_handle({x, kTopOfLines}, edge == first);
        }
    }

    bool press(FPOINT place) override {
        held_ = nullptr;
        for (int16_t* edge : {&first, &end})
            if (music().CountEntries() && is_at_handle(place, {x_of_edge(*edge), kTopOfLines})) held_ = edge;
        return true;
    }

    // To the nearest gap between two entries; one of them always lies between the handles.
    void drag(FPOINT place) override {
        if (!held_) return;
        const int16_t least = held_ == &first ? int16_t(0) : int16_t(first + 1);
        const int16_t most = held_ == &first ? int16_t(end - 1) : music().CountEntries();
        int16_t nearest = least;
        for (int16_t edge = least; edge <= most; ++edge) {
            const TENTRY* behind = music().entry(edge);
            if (behind && behind->IsVoice2()) continue;  // it stays with the entry that launches it
            if (std::abs(x_of_edge(edge) - place.x) < std::abs(x_of_edge(nearest) - place.x)) nearest = edge;
        }
        *held_ = nearest;
        Redraw();
    }

    int16_t* held_ = nullptr;
};

class ShardsDialog : public KCTamsorDialog {
public:
    ShardsDialog(const MirrorShards& shards, int16_t staff, int16_t measure)
        : KCTamsorDialog(8021), shards(shards), mirror_{staff, measure, GetCurrentLayer()} {}

    MirrorShards shards;

private:
    enum Item : int16_t {
        kPrevious = 3,
        kNext = 4,
        kDelete = 5,
        kStaffAbove = 7,
        kStaffBelow = 8,
        kMeasureBefore = 9,
        kMeasureBehind = 10,
        kPreview = 11,
        kInsert = 12,
        kNumber = 13,
        kLayer = 14,
        kStaffName = 15,
        kMeasureNumber = 16,
    };

    bool OnInitDialog() override {
        pane_.Init(dialog(), kPreview, FramePane::kPercent);
        Turn(0);
        return true;
    }

    intptr_t OnWM_COMMAND(int item, int notify, intptr_t, intptr_t) override {
        if (notify != kItemHit) return 0;
        switch (item) {
            case kPrevious:
                return Store(), Turn(shown_ - 1), 1;
            case kNext:
                return Store(), Turn(shown_ + 1), 1;
            case kDelete:
                std::shift_left(shards.begin() + shown_, shards.end(), 1);
                shards.back() = {};
                return TurnAfterDeleting(), 1;
            case kInsert:
                Store();
                std::shift_right(shards.begin() + shown_, shards.end(), 1);
                shards[size_t(shown_)] = {};
                return Turn(shown_), 1;
            case kStaffAbove:
            case kStaffBelow:
                return GoToStaff(item == kStaffAbove ? -1 : 1), 1;
            case kMeasureBefore:
            case kMeasureBehind:
                return GoToMeasure(item == kMeasureBefore ? -1 : 1), 1;
            case kLayer:
                source_.layer = int16_t(GetTamsorPopupIndex(dialog(), kLayer) - 1);
                return TakeWholeSource(), 1;
        }
        return 0;
    }

    void OnOK() override {
        Store();
        KCTamsorDialog::OnOK();
    }

    // Never to a place without a piece, since what is shown there would be taken. Without any piece left
    // the mirror's own cell is shown, which has no music to take.
    void TurnAfterDeleting() {
        if (!shards.front().firstEntry) source_ = mirror_;
        Turn(shards[size_t(shown_)].firstEntry ? shown_ : shown_ - 1);
    }

    // Another piece, where it comes from.
    void Turn(int index) {
        shown_ = std::clamp(index, 0, int(shards.size()) - 1);
        const FRAMESPEC& shard = shards[size_t(shown_)];
        if (shard.firstEntry) source_ = cell_of_entry(shard.firstEntry, source_);
        ShowSource();
        if (const int16_t first = pane_.music().SearchTGF(shard.firstEntry); shard.firstEntry && first >= 0) {
            pane_.first = first;
            const int16_t last = pane_.music().SearchTGF(shard.lastEntry);
            if (last >= first) pane_.end = int16_t(last + 1);
        }
    }

    void ShowSource() {
        SetDlgItemText(kNumber, std::to_string(shown_ + 1));
        SetDlgItemText(kStaffName, GetStaffName(source_.staff, 0, kStaffTrack));
        SetDlgItemMeasureNumber(kMeasureNumber, source_.measure, kSingleMeasureField);
        SetTamsorPopupByIndex(dialog(), kLayer, source_.layer + 1);
        EnableDlgItem(kPrevious, shown_ > 0);
        EnableDlgItem(kNext, shown_ + 1 < int(shards.size()));
        EnableDlgItem(kInsert, !shards.back().firstEntry);
        pane_.Show(source_.staff, source_.measure,
                   fetch_CURFRAME(source_.staff, source_.measure, false, source_.layer));
        pane_.first = 0, pane_.end = pane_.music().CountEntries();
    }

    void TakeWholeSource() {
        shards[size_t(shown_)] = {};
        ShowSource();
        Store();
    }

    void GoToStaff(int by) {
        const IULIST staves(kScoreStaves);
        const int16_t slot = staves.GetIUSlotFromInst(source_.staff, kStaffTrack);
        const int16_t staff = staves.GetInstFromIUSlot(int16_t(slot + by), kStaffTrack);
        if (staff) source_.staff = staff, TakeWholeSource();
    }

    void GoToMeasure(int by) {
        const int16_t measure = int16_t(source_.measure + by);
        if (measure > 0 && MSPEC::Exist(measure)) source_.measure = measure, TakeWholeSource();
    }

    void Store() {
        const TGRAF& music = pane_.music();
        FRAMESPEC& shard = shards[size_t(shown_)];
        if (!music.CountEntries()) return void(shard = {});
        shard.firstEntry = music.entry(pane_.first)->entnum;
        shard.lastEntry = music.entry(int16_t(pane_.end - 1))->entnum;
    }

    int shown_ = 0;
    const SourceCell mirror_;
    SourceCell source_ = mirror_;
    SourcePane pane_;
};

}  // namespace

bool MirrorShardsDialog(MirrorShards& shards, int16_t staff, int16_t measure) {
    ShardsDialog dialog(shards, staff, measure);
    if (!dialog.DoModal()) return false;
    shards = dialog.shards;
    return true;
}
