#include "app/setup/exercises/exercise_page.h"

#include "app/setup/exercises/score_preview.h"
#include "engine/utility/texts/texts.h"
#include "engine/utility/texts/unicode.h"
#include "platform/drawing/canvas.h"
#include "platform/drawing/fonts.h"
#include "platform/windows/look.h"
#include "texts/308-sheets.h"

namespace {

constexpr float kPreviewPercent = 72;
constexpr int16_t kNextButton = 1;  // of the sheet

}  // namespace

WizardSelectExercise::WizardSelectExercise(int16_t id, platform::FilePath folder)
    : KCWizardPage(id), folder_(std::move(folder)) {
    library_.Load(folder_);
}

bool WizardSelectExercise::OnInitDialog() {
    tree_.OnInitDialog(dialog(), at(kTree));
    library_.InitializeTreeCtrl(tree_);
    SetDialogUserItemProc(dialog(), at(kPreview), [this](platform::Canvas& canvas, const EHRECT& rect) {
        paint_preview(canvas, rect);
    });
    return true;
}

bool WizardSelectExercise::OnSetActive() {
    KCWizardPage::OnSetActive();
    for (int row = 0; row < tree_.GetRowCount(); ++row)
        if (selected_ && tree_.GetItemData(tree_.ItemAt(row)) == intptr_t(selected_))
            tree_.SetSelection(row, false, true);
    select(selected_);
    return true;
}

bool WizardSelectExercise::OnKillActive() {
    preview_.reset();
    return true;
}

intptr_t WizardSelectExercise::OnWM_COMMAND(int item, int notify, intptr_t, intptr_t) {
    if (item != kTree || notify != kItemHit) return 0;
    const auto row = tree_.GetSelectedItem();
    select(row ? reinterpret_cast<const KCExerciseTreeItem*>(tree_.GetItemData(*row).value_or(0)) : nullptr);
    return 1;
}

// Groups have no score, and what only describes can't be played.
void WizardSelectExercise::select(const KCExerciseTreeItem* item) {
    selected_ = item;
    const ORVENAFILE file(item ? FileOfExercise(folder_, item->name) : platform::FilePath());
    preview_ = file.OrvenaFileExists() ? PictureOfFirstPage(file, kPreviewPercent) : std::nullopt;
    ::EnableDlgItem(dialog(), kNextButton, item && !item->name.empty() && !item->description);
    UpdateDlgControl(kPreview, true, false);
}

void WizardSelectExercise::paint_preview(platform::Canvas& canvas, const EHRECT& rect) const {
    if (preview_) {
        canvas.image(*preview_, {0, 0, double(preview_->width()), double(preview_->height())});
        return;
    }
    const platform::Font font = platform::text_style();
    const bool chosen = selected_ && !selected_->name.empty();
    const std::u16string text = to_utf16(HardGetString(chosen ? kNoPreview : kChooseExercise));
    const double width(rect.right), height(rect.bottom);
    canvas.text(font, text, {(width - font.width(text)) / 2, height / 2}, platform::look().text);
}
