#include "app/midi/recording/last_tempo.h"

#include "app/dialogs/dialog_class.h"
#include "engine/records/bits.h"
#include "engine/score/performance/tempo.h"
#include "engine/score/time/time_signature.h"

namespace {

class KCFlowLastTempoDlg : public KCTamsorDialog {
public:
    explicit KCFlowLastTempoDlg(int32_t hundredths) : KCTamsorDialog(14643), hundredths(hundredths) {}

    int32_t hundredths;  // of a beat a minute

private:
    static constexpr int16_t kTempo = 5;

    bool OnInitDialog() override { return SetDlgItemBPMValue(dialog(), kTempo, hundredths), true; }
    void OnOK() override {
        hundredths = GetDlgItemBPMValue(dialog(), kTempo);
        KCTamsorDialog::OnOK();
    }
};

}  // namespace

void OfferLastTempo(int16_t measure) {
    const auto last = int16_t(TempoDef::Count(measure) - 1);
    TempoDef tempo;
    if (last < 0 || !tempo.LoadTempoDef(measure, last)) return;
    const TIMESIG metre(0, measure);
    const int32_t recorded = metre.RTURatioToBPMValue(tempo.GetRatio(uSECS));
    KCFlowLastTempoDlg dialog(recorded);
    if (!dialog.DoModal() || dialog.hundredths == recorded || dialog.hundredths <= 0) return;
    tempo.ratio = metre.BPMValueToRTURatio(dialog.hundredths);
    tempo.timeUnits = uSECS;
    set_bits(tempo.flags, kTempoIsRelative, false);
    tempo.SaveTempoDef(measure, last);
}
