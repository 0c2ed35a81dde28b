#include "app/settings/staves/style_selection_dialog.h"

#include <strings.h>

#include <vector>

#include "app/dialogs/dialog_class.h"
#include "app/dialogs/items/list_boxes.h"
#include "app/shell/per_view.h"
#include "engine/graphics/fonts/typed_text.h"
#include "engine/score/staves/staff_styles.h"

namespace {

PerView<int16_t> LastStyleUsed;

class StyleSelection : public KCTamsorDialog {
public:
    StyleSelection(std::vector<NamedStyle> styles, int16_t proposed, bool for_selection)
        : KCTamsorDialog(187),
          styles_(std::move(styles)),
          proposed_(proposed),
          for_selection_(for_selection) {}

private:
    enum Item : int16_t { kStyles = 5, kAllStyles = 6, kForSelection = 7 };

    bool OnInitDialog() override {
        ShowHideDlgControl(kAllStyles, !for_selection_);
        ShowHideDlgControl(kForSelection, for_selection_);
        list_ = KCListBox(dialog(), kStyles);
        for (const NamedStyle& style : styles_) list_.AddListBoxText(style.name);
        const auto found = std::ranges::find(styles_, proposed_, &NamedStyle::number);
        list_.SetListBoxSelection(found == styles_.end() ? 0 : int32_t(found - styles_.begin()));
        return SetDlgFocus(kStyles), false;
    }

    intptr_t OnWM_COMMAND(int item, int notify, intptr_t, intptr_t) override {
        if (item != kStyles || notify != kDoubleClicked) return 0;
        return OnOK(), 1;
    }

    void OnOK() override {
        const int32_t row = list_.GetListBoxSelection();
        if (row < 0) return;
        LastStyleUsed = styles_[size_t(row)].number;
        KCTamsorDialog::OnOK();
    }

    std::vector<NamedStyle> styles_;
    int16_t proposed_;
    bool for_selection_;
    KCListBox list_;
};

}  // namespace

std::string NameOfStyle(int16_t style) {
    char name[STAFFSTYLE::kNameSize + 1] = {};
    STAFFSTYLE(style).GetStyleName(name, sizeof name);
    return FromDocumentText(name);
}

std::vector<NamedStyle> StylesByName() {
    std::vector<NamedStyle> styles;
    for (int16_t number = 0; STAFFSTYLE::Sweep(number);) styles.push_back({number, NameOfStyle(number)});
    std::ranges::stable_sort(styles, [](const NamedStyle& a, const NamedStyle& b) {
        return strcasecmp(a.name.c_str(), b.name.c_str()) < 0;
    });
    return styles;
}

int16_t SelectStaffStyleDialog(WindowRef parent, int16_t style, bool for_selection) {
    std::vector<NamedStyle> styles = StylesByName();
    if (styles.empty()) return 0;
    StyleSelection dialog(std::move(styles), style ? style : LastStyleUsed, for_selection);
    return dialog.DoModal(parent) ? LastStyleUsed : int16_t(0);
}
