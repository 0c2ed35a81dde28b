#include "app/settings/array_dialog.h"

#include <algorithm>
#include <vector>

#include "app/dialogs/dialog.h"
#include "app/dialogs/dialog_class.h"
#include "engine/utility/texts/texts.h"

namespace {

class ValuesDialog : public KCTamsorDialog {
public:
    ValuesDialog(std::span<const int16_t> start, std::string title)
        : KCTamsorDialog(15563), values(start.begin(), start.end()), title_(std::move(title)) {}

    std::vector<int16_t> values;

private:
    enum Item : int16_t { kClear = 3, kFirstValue, kUp = 8, kDown, kFirstLabel = 12 };
    static constexpr int16_t kRows = 4;

    int rows() const { return std::min<int>(kRows, int(values.size())); }

    bool OnInitDialog() override {
        SetWindowText(dialog(), title_);
        std::fill(std::ranges::find(values, 0), values.end(), int16_t(0));
        for (int row = rows(); row < kRows; ++row)
            HideDlgControl(int16_t(kFirstValue + row)), HideDlgControl(int16_t(kFirstLabel + row));
        SetDlgItemsArray();
        SelectDlgText(dialog(), kFirstValue, 0, INT16_MAX);
        return false;
    }

    void SetDlgItemsArray() {
        for (int row = 0; row < rows(); ++row) {
            SetDlgItemSignedShort(int16_t(kFirstValue + row), values[size_t(first_ + row)]);
            SetDlgItemText(int16_t(kFirstLabel + row), std::to_string(first_ + row + 1));
        }
        EnableDlgItem(kUp, first_ > 0);
        EnableDlgItem(kDown, first_ + kRows < std::ssize(values));
    }
    void GetDlgItemsArray() {
        for (int row = 0; row < rows(); ++row)
            values[size_t(first_ + row)] = GetDlgItemSignedShort(int16_t(kFirstValue + row));
    }

    intptr_t OnWM_COMMAND(int item, int, intptr_t, intptr_t) override {
        if (item == kClear) {
            std::ranges::fill(values, int16_t(0));
        } else if (item == kUp || item == kDown) {
            GetDlgItemsArray();
            first_ = std::clamp(first_ + (item == kUp ? -1 : 1), 0, int(values.size()) - rows());
        } else {
            return 0;
        }
        return SetDlgItemsArray(), 1;
    }

    void OnOK() override { GetDlgItemsArray(), KCTamsorDialog::OnOK(); }

    const std::string title_;
    int first_ = 0;
};

}  // namespace

bool ArrayDialog(WindowRef parent, std::span<int16_t> values, int32_t title, int16_t title_number) {
    ValuesDialog dialog(values, platform::fill_text(HardGetString(title), {title_number}));
    if (!dialog.DoModal(parent)) return false;
    std::ranges::copy(dialog.values, values.begin());
    return true;
}
