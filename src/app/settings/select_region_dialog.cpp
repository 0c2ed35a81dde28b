#include "app/settings/select_region_dialog.h"

#include "app/dialogs/dialog_class.h"
#include "app/dialogs/items/popup_classes.h"
#include "engine/score/measures/measure.h"
#include "engine/score/time/regions.h"
#include "engine/score/time/time_signature.h"

namespace {

enum PositionUnit { kInBeats = 1, kInODU = 2 };  // entries of the popups

// One end of the region, with its items. The start lies at the beginning of its beat, the end at the last
// moment of its own.
class SETSEL_POINT {
public:
    struct Items {
        int16_t staff, measure, inside, unit, position;
    };
    SETSEL_POINT(Items items, bool is_end) : items_(items), is_end_(is_end) {}

    void Init(EDLG dialog, const TMXMUSICPOINT& point, bool positions_allowed) {
        dialog_ = dialog;
        staves_.Init(dialog, items_.staff, point.list, false);
        if (!staves_.SetValue(GetInst(point))) staves_.SetIndex(1);
        SetDlgItemMeasureNumber(dialog, items_.measure, point.measure,
                                is_end_ ? kLastMeasureField : kFirstMeasureField);
        unit_ = ToODU(ToBeat(point.odu)) == fenced(point.odu) ? kInBeats : kInODU;
        SetTamsorPopupByIndex(dialog, items_.unit, unit_);
        put_aside_ = point.odu;
        EnableDlgItem(dialog, items_.inside, positions_allowed);
        CheckDlgButton(dialog, items_.inside, positions_allowed && fenced(point.odu) != edge());
        show(point.odu);
    }

    void OnItem(int item) {
        if (item == items_.inside) {
            if (!is_inside()) put_aside_ = typed();
            show(put_aside_);
        } else if (item == items_.unit) {
            const ODU position = typed();
            unit_ = PositionUnit(GetTamsorPopupIndex(dialog_, items_.unit));
            show(position);
            SelectDlgText(dialog_, items_.position, 0, INT16_MAX);
        }
    }

    int16_t staff() const { return int16_t(staves_.GetValue()); }
    // 0 stands for the last one.
    int16_t measure() const {
        const int16_t typed = GetDlgItemMeasureNumber(dialog_, items_.measure);
        return typed > 0 ? std::min(typed, CountMeasures()) : CountMeasures();
    }
    void set_measure(int16_t measure) {
        SetDlgItemMeasureNumber(dialog_, items_.measure, measure,
                                is_end_ ? kLastMeasureField : kFirstMeasureField);
    }
    ODU position() const { return is_inside() ? typed() : edge(); }

private:
    bool is_inside() const { return IsCheckboxChecked(dialog_, items_.inside); }
    ODU edge() const { return is_end_ ? kMeasureEnd : ODU(0); }
    TIMESIG metre() const { return TIMESIG(staff(), measure()); }
    ODU last_moment() const { return metre().CalcTotalDuration() - 1; }
    ODU fenced(ODU position) const {
        return position >= last_moment() ? kMeasureEnd : std::max(position, ODU(0));
    }

    // Beats count from 1.
    ODU ToODU(int32_t beat) const {
        const auto number = int16_t(std::clamp<int32_t>(beat, 0, metre().CountBeats() + 1));
        if (is_end_) return fenced(metre().GetBeatStart(number) - 1);
        return fenced(metre().GetBeatStart(int16_t(std::max(number - 1, 0))));
    }
    int32_t ToBeat(ODU position) const {
        if (!is_end_) return metre().FindBeat(std::min(position, last_moment())) + 1;
        return position >= last_moment() ? metre().CountBeats() : metre().FindBeat(position + 1);
    }

    ODU typed() const {
        const int32_t number = GetDlgItemSignedLong(dialog_, items_.position);
        return unit_ == kInBeats ? ToODU(number) : fenced(ODU(number));
    }
    void show(ODU position) {
        EnableDlgItem(dialog_, items_.unit, is_inside()),
            EnableDlgItem(dialog_, items_.position, is_inside());
        if (!is_inside()) return SetDlgItemBlank(dialog_, items_.position);
        SetDlgItemSignedLong(dialog_, items_.position,
                             unit_ == kInBeats ? ToBeat(position) : std::min(position, last_moment()).value);
    }

    const Items items_;
    const bool is_end_;
    EDLG dialog_;
    UStaffPopupMenu staves_;
    PositionUnit unit_ = kInBeats;
    ODU put_aside_;  // while the whole measure is meant
};

class SelectRegionDialog : public KCTamsorDialog {
public:
    SelectRegionDialog(TMXREGION& region, bool positions_allowed)
        : KCTamsorDialog(401), region_(region), positions_allowed_(positions_allowed) {}

private:
    bool OnInitDialog() override {
        const uint16_t list = region_.start.list;
        const bool empty = region_.start.measure < 1;
        start_.Init(dialog(), empty ? TMXMUSICPOINT{list, 1, 1, 0} : region_.start, positions_allowed_);
        end_.Init(dialog(), empty ? TMXMUSICPOINT{list, 1, 1, kMeasureEnd} : region_.end, positions_allowed_);
        return true;
    }

    intptr_t OnWM_COMMAND(int item, int notify, intptr_t, intptr_t) override {
        if (notify == kItemHit) start_.OnItem(item), end_.OnItem(item);
        return 0;
    }

    void OnOK() override {
        if (!start_.staff() || !end_.staff()) return;
        const auto [first, last] = std::minmax({start_.measure(), end_.measure()});
        start_.set_measure(first), end_.set_measure(last);  // beats count by their metres
        const ODU to = end_.position();
        const ODU from = first == last ? std::min(start_.position(), to) : start_.position();
        region_ = MakeRegion(region_.start.list, start_.staff(), first, from, end_.staff(), last, to);
        if (region_.start.slot > region_.end.slot) std::swap(region_.start.slot, region_.end.slot);
        KCTamsorDialog::OnOK();
    }

    TMXREGION& region_;
    const bool positions_allowed_;
    SETSEL_POINT start_{{.staff = 6, .measure = 8, .inside = 9, .unit = 10, .position = 11}, false};
    SETSEL_POINT end_{{.staff = 15, .measure = 17, .inside = 18, .unit = 19, .position = 20}, true};
};

}  // namespace

bool SetSelectDialog(TMXREGION& region, bool whole_measures) {
    return SelectRegionDialog(region, !whole_measures).DoModal();
}
