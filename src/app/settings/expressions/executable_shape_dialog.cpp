#include "app/settings/expressions/executable_shape_dialog.h"

#include <algorithm>

#include "app/dialogs/dialog.h"
#include "app/dialogs/dialog_class.h"
#include "app/settings/array_dialog.h"
#include "app/settings/choosers/selection_dialog.h"
#include "engine/records/bits.h"
#include "engine/records/tags.h"
#include "engine/score/performance/exec_shape.h"
#include "engine/utility/texts/texts.h"
#include "texts/10200-selections.h"

namespace {

class ExecutableShapeDialog : public KCTamsorDialog {
public:
    ExecutableShapeDialog(int16_t number, const EXECSHAPE& edited)
        : KCTamsorDialog(6163), shape(edited), number_(number) {
        if (shape.has(kHasSampleList)) std::ranges::copy(strip_sample(number), samples_.samples);
    }

    EXECSHAPE shape;

private:
    enum Item : int16_t {
        kChooseShape = 4,
        kShape = 5,
        kTimes = 7,
        kTimesOver = 9,
        kValues = 11,
        kValuesOver = 13,
        kStep = 15,
        kSamples = 16,  // ticked while there are some; it opens their list
        kRepeats = 18,
        kEveryStep = 19,
        kStopsAfter = 20,
    };

    bool has_samples() const { return samples_.samples[0] != 0; }

    bool OnInitDialog() override {
        SetDlgItemAutoCheck(dialog(), kSamples, false);
        SetDlgItemSignedShort(kShape, shape.shape);
        show_ratio(kTimes, kTimesOver, shape.timeScale);
        show_ratio(kValues, kValuesOver, shape.valueScale);
        SetDlgItemSignedShort(kStep, shape.step);
        SetDlgItemSignedShort(kRepeats, shape.repeats);
        CheckDlgButton(kEveryStep, shape.has(kSendsEveryStep));
        CheckDlgButton(kStopsAfter, shape.has(kStopsAfterSamples));
        CheckDlgButton(kSamples, has_samples());
        return true;
    }

    intptr_t OnWM_COMMAND(int item, int notify, intptr_t, intptr_t) override {
        if (notify != kItemHit) return 0;
        if (item == kChooseShape) choose_shape();
        if (item == kSamples) {
            ArrayDialog(GetDialogWindow(dialog()), samples_.samples, kStepsOfExecutableShape, number_);
            CheckDlgButton(kSamples, has_samples());
        }
        return 1;
    }

    void OnOK() override {
        shape.shape = number_in(kShape), shape.step = number_in(kStep), shape.repeats = number_in(kRepeats);
        shape.timeScale = ratio_in(kTimes, kTimesOver), shape.valueScale = ratio_in(kValues, kValuesOver);
        set_bits(shape.flags, kSendsEveryStep, IsCheckboxChecked(kEveryStep));
        set_bits(shape.flags, kStopsAfterSamples, IsCheckboxChecked(kStopsAfter));
        set_bits(shape.flags, kHasSampleList, has_samples());
        samples_.SaveExecList(number_);
        KCTamsorDialog::OnOK();
    }

    void choose_shape() {
        int16_t chosen = number_in(kShape);
        if (EditShapeDirect(GetDialogWindow(dialog()), chosen, kExecutableShape)) return;
        if (SelectionDialog(GetDialogWindow(dialog()), kShapeSelectionTitle, nullptr, kShapeTag,
                            kExecutableShape, CreateEditShapeCallback, &chosen))
            SetDlgItemSignedShort(kShape, chosen);
    }

    int16_t number_in(Item item) const { return int16_t(GetDlgItemUnsignedShort(item)); }
    void show_ratio(Item top, Item bottom, uint16_t ratio) {
        SetDlgItemSignedShort(top, get_field<8, 8>(ratio)),
            SetDlgItemSignedShort(bottom, get_field<0, 8>(ratio));
    }
    uint16_t ratio_in(Item top, Item bottom) const {
        return uint16_t((number_in(top) & 0xFF) << 8 | (number_in(bottom) & 0xFF));
    }

    const int16_t number_;
    EXECLIST samples_;
};

}  // namespace

bool ExecutableShapeDesignerDialog(WindowRef parent, int16_t number, EXECSHAPE& shape) {
    ExecutableShapeDialog dialog(number, shape);
    if (!dialog.DoModal(parent)) return false;
    shape = dialog.shape;
    return true;
}
