#include "app/settings/expressions/playback_data_dialog.h"

#include "app/dialogs/dialog_class.h"
#include "engine/score/marks/expressions.h"

namespace {

class PlaybackDataDialog : public KCTamsorDialog {
public:
    explicit PlaybackDataDialog(const PLAYDUMP& edited) : KCTamsorDialog(29919), data(edited) {}
    PLAYDUMP data;

private:
    static constexpr int16_t kPosition = 5, kFirstByte = 7, kBytes = 3;

    bool OnInitDialog() override {
        SetDlgItemSignedShort(kPosition, data.words[0]);
        for (int16_t i = 0; i < kBytes; ++i)
            SetDlgItemHex(dialog(), int16_t(kFirstByte + i), uint16_t(data.words[1 + i]), 2);
        return true;
    }
    void OnOK() override {
        data.words[0] = int16_t(GetDlgItemUnsignedShort(kPosition));
        for (int16_t i = 0; i < kBytes; ++i)
            data.words[1 + i] = int16_t(GetDlgItemHex(dialog(), int16_t(kFirstByte + i)) & 0xFF);
        KCTamsorDialog::OnOK();
    }
};

}  // namespace

bool PlaybackDataDumpDialog(WindowRef parent, PLAYDUMP& data) {
    PlaybackDataDialog dialog(data);
    if (!dialog.DoModal(parent)) return false;
    data = dialog.data;
    return true;
}
