#include "app/settings/duration_palette.h"

#include <algorithm>

#include "app/dialogs/dialog.h"
#include "app/dialogs/dialog_class.h"
#include "app/shell/palettes/palette_view.h"
#include "platform/controls/drawn.h"

namespace {

constexpr int16_t kDurationsPalette = 438;
constexpr int kFirstButton = 43801;  // a double whole note
constexpr int kNoteValues = 8;       // each half of the one before; then the same with dots
constexpr auto kDotButton = TMXTOOLID(kFirstButton + 2 * kNoteValues);

bool IsDotted(TMXTOOLID button) { return button >= kFirstButton + kNoteValues && button != kDotButton; }
ODU WithDot(ODU value) { return value + value / 2; }
ODU PlainValueOf(TMXTOOLID button) {
    return ODU(2 * kWholeNote.value >> (button - kFirstButton) % kNoteValues);
}
ODU PaletteToODU(TMXTOOLID button) {
    return IsDotted(button) ? WithDot(PlainValueOf(button)) : PlainValueOf(button);
}

// The plain values first.
Palette ButtonsWithin(DurationRange range) {
    Palette palette = Palette::Load(kDurationsPalette);
    std::erase_if(palette.buttons, [range](const ToolButton& button) {
        const ODU value = PlainValueOf(button.tool);
        return button.tool != kDotButton && (value > range.longest || value < range.shortest);
    });
    return palette;
}

}  // namespace

class UDurationPalette::Buttons : public PaletteView {
public:
    Buttons(const UDurationPalette& owner, const Palette& palette, const DurationPaletteOptions& options)
        : PaletteView(palette, int(palette.buttons.size()) / 2 + options.one_row),
          owner_(owner),
          options_(options) {
        Refresh();
        const platform::Rect last = CellOf(options.one_row ? kDotButton : palette.buttons.end()[-2].tool);
        const double width = last.right + CellOf(palette.buttons.front().tool).left;
        set_wished_size(width, last.bottom);
        set_smallest_size(width, last.bottom);
    }

    ODU duration() const { return chosen_ == TTID_None ? ODU(0) : PaletteToODU(chosen_); }
    void show(ODU duration) { chosen_ = ODUToPalette(duration), invalidate(); }
    void enable(bool on, ODU limit) { enabled_ = on, limit_ = limit, invalidate(); }

private:
    // Of two that are as near, the plain one.
    TMXTOOLID ODUToPalette(ODU duration) const {
        const auto distance = [duration](const ToolButton& button) {
            return button.tool == kDotButton
                       ? INT64_MAX
                       : std::abs(int64_t(PaletteToODU(button.tool).value) - duration.value);
        };
        const ToolButton& nearest = *std::ranges::min_element(palette().buttons, {}, distance);
        return duration > 0 && (options_.nearest || distance(nearest) == 0) ? nearest.tool : TTID_None;
    }

    // What would be chosen after a click on a button.
    TMXTOOLID After(TMXTOOLID button) const {
        if (!options_.one_row) return button;
        if (button != kDotButton) return TMXTOOLID(button + (IsDotted(chosen_) ? kNoteValues : 0));
        if (chosen_ == TTID_None) return TTID_None;
        return TMXTOOLID(chosen_ + (IsDotted(chosen_) ? -kNoteValues : kNoteValues));
    }

    bool Shows(TMXTOOLID button) const override {
        return options_.one_row ? !IsDotted(button) : button != kDotButton;
    }
    bool Allows(TMXTOOLID button) const override {
        const TMXTOOLID then = After(button);
        return enabled_ && then != TTID_None && (limit_ == 0 || PaletteToODU(then) < limit_);
    }
    bool IsOn(TMXTOOLID button) const override {
        return button == kDotButton ? IsDotted(chosen_) : After(button) == chosen_;
    }
    void Choose(TMXTOOLID button, uint16_t, bool) override {
        if (!Allows(button)) return;
        chosen_ = After(button);
        invalidate();
        SetDlgItemSignedLong(owner_.dialog_, owner_.field_, duration().value);
        SendDlgMessage(owner_.dialog_, WM_COMMAND, owner_.item_, 0);
    }
    void LeaveKeysToDocument() override {}
    void resized(double, double) override {}

    const UDurationPalette owner_;
    const DurationPaletteOptions options_;
    TMXTOOLID chosen_ = TTID_None;
    bool enabled_ = true;
    ODU limit_;
};

void UDurationPalette::Init(EDLG dialog, int16_t item, const DurationPaletteOptions& options) {
    dialog_ = dialog, item_ = item, field_ = options.field;
    SetDlgItemView(dialog, item, std::make_unique<Buttons>(*this, ButtonsWithin(options.range), options),
                   true);
}

UDurationPalette::Buttons* UDurationPalette::buttons() const {
    const auto* drawn = item_as<platform::DrawnControl>(dialog_, item_);
    return drawn ? dynamic_cast<Buttons*>(drawn->view()) : nullptr;
}

void UDurationPalette::SetOdus(ODU duration) {
    SetDlgItemSignedLong(dialog_, field_, duration.value);
    if (Buttons* shown = buttons()) shown->show(duration);
}

ODU UDurationPalette::GetOdus() const {
    if (field_) return ODU(std::max(GetDlgItemSignedLong(dialog_, field_), 0));
    return buttons() ? buttons()->duration() : ODU(0);
}

void UDurationPalette::OnEditFieldWM_COMMAND() {
    if (Buttons* shown = buttons()) shown->show(GetOdus());
}

void UDurationPalette::EnableOrDisable(bool enable, ODU limit) {
    EnableDlgItem(dialog_, field_, enable);
    EnableDlgItem(dialog_, item_, enable);
    if (Buttons* shown = buttons()) shown->enable(enable, limit);
}

// ---- the dialog that only asks for one

ODU SetDurationDialog(WindowRef parent, ODU duration) {
    constexpr int16_t kDialog = 438, kPalette = 3;
    struct Dialog : KCTamsorDialog {
        explicit Dialog(ODU duration) : KCTamsorDialog(kDialog), duration(duration) {}
        bool OnInitDialog() override {
            palette.Init(dialog(), kPalette, {.nearest = true});
            palette.SetOdus(duration);
            return true;
        }
        void OnOK() override { duration = palette.GetOdus(), KCTamsorDialog::OnOK(); }

        ODU duration;
        UDurationPalette palette;
    } dialog(duration);
    return dialog.DoModal(parent) ? dialog.duration : ODU(0);
}
