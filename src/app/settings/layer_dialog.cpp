#include "app/settings/layer_dialog.h"

#include <algorithm>

#include "app/dialogs/dialog_class.h"
#include "app/dialogs/items/popups.h"
#include "app/dialogs/messages.h"
#include "app/editing/current_region.h"
#include "app/editing/notes/layer_swap.h"
#include "engine/utility/message_box.h"
#include "platform/windows/alerts.h"
#include "texts/10247-edit-dialogs.h"

namespace {

constexpr int32_t kWritesOverMusicAlert = 1007;

class LayerDialog : public KCTamsorDialog {
public:
    explicit LayerDialog(LayerSwap& result) : KCTamsorDialog(409), result_(result) {}

    bool OnInitDialog() override {
        CheckRadioButton(kMove, kCopy, result_.move ? kMove : kCopy);
        return true;
    }

    // Who chooses where a layer goes wants it to go.
    intptr_t OnWM_COMMAND(int item, int notify, intptr_t, intptr_t) override {
        for (int16_t layer = 0; layer < kLayers; ++layer)
            if (item == target_of(layer) && notify == kItemHit) return SetDlgButton(box_of(layer)), 1;
        return 0;
    }

    void OnOK() override {
        const LayerSwap swap = chosen();
        if (swap.targets == LayerSwap().targets) {
            TmxMessageBox(dialog().window(), kOkBox | kNoteSign, kNoLayerChosen);
            return;
        }
        if (!may_write_over(swap)) return;
        result_ = swap;
        KCTamsorDialog::OnOK();
    }

private:
    enum Item : int16_t { kFirstBox = 6, kMove = 14, kCopy = 15 };
    static int16_t box_of(int16_t layer) { return int16_t(kFirstBox + 2 * layer); }
    static int16_t target_of(int16_t layer) { return int16_t(box_of(layer) + 1); }

    LayerSwap chosen() const {
        LayerSwap swap{.move = IsRadioButtonChecked(kMove)};
        for (int16_t layer = 0; layer < kLayers; ++layer)
            if (IsCheckboxChecked(box_of(layer)))
                swap.targets[size_t(layer)] = int16_t(GetTamsorPopupIndex(dialog(), target_of(layer)) - 1);
        return swap;
    }

    static bool may_write_over(const LayerSwap& swap) {
        const auto loses_music = [&](const TMXREGION& run) { return LayerSwapDeletesMusic(run, swap); };
        return std::ranges::none_of(GetCurrentRegionRuns(), loses_music) ||
               platform::show_alert(platform::alert(kWritesOverMusicAlert)) == kOkAnswer;
    }

    LayerSwap& result_;
};

}  // namespace

bool MMLayerModDlg(LayerSwap& swap) { return LayerDialog(swap).DoModal(); }
