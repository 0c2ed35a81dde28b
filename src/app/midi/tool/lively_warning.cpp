#include "app/midi/tool/lively_warning.h"

#include <utility>

#include "app/dialogs/dialog_class.h"
#include "app/mixer/transport/lively.h"
#include "app/shell/life/preferences.h"

namespace {

bool not_considered = true, warns = true;
const Preferences kStoredWarning{Preference(772, warns)};

class LPWarningMessage : public KCTamsorDialog {
public:
    LPWarningMessage() : KCTamsorDialog(10200) {}

private:
    void OnOK() override {
        constexpr int16_t kNeverAgain = 3;
        warns = !IsCheckboxChecked(kNeverAgain);
        KCTamsorDialog::OnOK();
    }
};

}  // namespace

void WarnOfLivelyPlayback() {
    if (!LivelyPlaybackPlugin || !std::exchange(not_considered, false) || !warns) return;
    const std::optional<LP_OPTIONS> options = LP_OPTIONS::stored();
    if (!options || options->style != kNoStyle) LPWarningMessage().DoModal();
}
