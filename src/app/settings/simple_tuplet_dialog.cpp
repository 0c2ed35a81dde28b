#include "app/settings/simple_tuplet_dialog.h"

#include "app/dialogs/items/popups.h"
#include "engine/score/entries/tuplets.h"
#include "engine/utility/texts/texts.h"
#include "platform/texts.h"
#include "platform/windows/alerts.h"

namespace {

enum Item : int16_t { kNotes = 6, kNotesDuration = 7, kTime = 8, kTimeDuration = 9, kAsDefault = 10 };

constexpr int kNumberOutOfRange = 1003;
constexpr int32_t kAsBefore = platform::text_id(6515, 1);
constexpr int16_t kDurations[] = {0, 2048, 1536, 1024, 768, 512, 384, 256, 192, 128, 64};  // of the popups

// Entries count from 1. 0 for a duration that the popups lack.
int32_t DurToOffset(int16_t duration) {
    const auto found = std::ranges::find(kDurations, duration);
    return found == std::end(kDurations) ? 0 : int32_t(found - kDurations) + 1;
}

}  // namespace

bool KCSimpleTupletDialog::OnInitDialog() {
    if (!tuplet_) return false;
    SetDlgItemUnsignedShort(kNotes, tuplet_->symbolicNum);
    SetDlgItemUnsignedShort(kTime, tuplet_->refNum);
    ShowDuration(kNotesDuration, tuplet_->symbolicDur);
    ShowDuration(kTimeDuration, tuplet_->refDur);
    return true;
}

void KCSimpleTupletDialog::OnOK() {
    if (tuplet_) {
        if (!HoldsCount(kNotes) || !HoldsCount(kTime)) return;
        tuplet_->SetSymbolicNumber(GetDlgItemSignedShort(kNotes));
        tuplet_->refNum = GetDlgItemUnsignedShort(kTime);
        tuplet_->symbolicDur = ChosenDuration(kNotesDuration, tuplet_->symbolicDur);
        tuplet_->refDur = ChosenDuration(kTimeDuration, tuplet_->refDur);
        save_as_default_ = IsCheckboxChecked(kAsDefault);
    }
    KCTamsorDialog::OnOK();
}

// A duration that the popup lacks gets an entry at its end.
void KCSimpleTupletDialog::ShowDuration(int16_t item, int16_t duration) {
    int32_t entry = DurToOffset(duration);
    if (!entry) entry = TamsorPopupAppendString(dialog(), item, HardGetString(kAsBefore));
    SetTamsorPopupByIndex(dialog(), item, entry);
}

int16_t KCSimpleTupletDialog::ChosenDuration(int16_t item, int16_t before) const {
    const int32_t entry = GetTamsorPopupIndex(dialog(), item);
    return entry >= 1 && entry <= std::ssize(kDurations) ? kDurations[entry - 1] : before;
}

// Tells the person when it doesn't.
bool KCSimpleTupletDialog::HoldsCount(int16_t item) {
    const int32_t count = GetDlgItemSignedLong(item);
    if (count >= 1 && count <= INT16_MAX) return true;
    platform::show_alert(platform::alert(kNumberOutOfRange, {1, INT16_MAX}));
    SetDlgFocus(item);
    return false;
}
