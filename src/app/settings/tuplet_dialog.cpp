#include "app/settings/tuplet_dialog.h"

#include <algorithm>

#include "app/dialogs/items/popups.h"
#include "engine/score/entries/tuplets.h"
#include "engine/utility/texts/texts.h"
#include "platform/texts.h"
#include "platform/windows/alerts.h"
#include "texts/6515-tuplet-dialog.h"

namespace {

constexpr int16_t kTupletTimeItem = 8, kTupletAsDefaultItem = 10;

constexpr int kNumberOutOfRange = 1003;
// Of the popups, the longest first; 0 stands before them.
constexpr int16_t kDurations[] = {0, 4096, 3072, 2048, 1536, 1024, 768, 512, 384, 256, 192, 128, 64};

}  // namespace

bool KCTupletRatioDialog::OnInitDialog() {
    if (!tuplet_) return false;
    Show(notes_item_, tuplet_->symbolicNum, tuplet_->symbolicDur);
    Show(kTupletTimeItem, tuplet_->refNum, tuplet_->refDur);
    return true;
}

void KCTupletRatioDialog::OnOK() {
    if (tuplet_) {
        if (!HoldsCount(notes_item_) || !HoldsCount(kTupletTimeItem)) return;
        Read(notes_item_, tuplet_->symbolicNum, tuplet_->symbolicDur);
        Read(kTupletTimeItem, tuplet_->refNum, tuplet_->refDur);
    }
    KCTamsorDialog::OnOK();
}

std::span<const int16_t> KCTupletRatioDialog::Durations() const {
    return std::span(kDurations).subspan(offers_own_ ? 0 : 1);
}

// A duration that the popup lacks gets an entry at its end.
void KCTupletRatioDialog::Show(int16_t item, uint16_t count, int16_t duration) {
    const auto popup = int16_t(item + 1);
    const auto durations = Durations();
    const auto found = std::ranges::find(durations, duration);
    if (found == durations.end()) TamsorPopupAppendString(dialog(), popup, HardGetString(kTupletAsBefore));
    SetDlgItemUnsignedShort(item, count);
    SetTamsorPopupByIndex(dialog(), popup, int32_t(found - durations.begin()) + 1);
}

void KCTupletRatioDialog::Read(int16_t item, uint16_t& count, int16_t& duration) const {
    count = GetDlgItemUnsignedShort(item);
    const int32_t entry = GetTamsorPopupIndex(dialog(), int16_t(item + 1));
    if (entry >= 1 && entry <= std::ssize(Durations())) duration = Durations()[size_t(entry - 1)];
}

// Tells the person when it doesn't.
bool KCTupletRatioDialog::HoldsCount(int16_t item) {
    const int32_t count = GetDlgItemSignedLong(item);
    if (count >= 1 && count <= INT16_MAX) return true;
    platform::show_alert(platform::alert(kNumberOutOfRange, {1, INT16_MAX}));
    SelectDlgText(dialog(), item, 0, INT16_MAX);
    return false;
}

void KCSimpleTupletDialog::OnOK() {
    save_as_default_ = IsCheckboxChecked(kTupletAsDefaultItem);
    KCTupletRatioDialog::OnOK();
}

int16_t UsualTupletDuration(ODU note) {
    const auto durations = std::span(kDurations).subspan(1);
    const auto found = std::ranges::find_if(durations, [=](int16_t duration) { return duration <= note; });
    return found == durations.end() ? durations.back() : *found;
}

bool TupletDialog(WindowRef parent, TUPLETDEF& tuplet) {
    struct Dialog : KCTupletRatioDialog {
        Dialog() : KCTupletRatioDialog(6512, 5, false) {}
    } dialog;
    dialog.Init(&tuplet);
    return dialog.DoModal(parent);
}
