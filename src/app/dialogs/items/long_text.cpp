#include "app/dialogs/items/long_text.h"

#include "app/dialogs/dialog.h"
#include "engine/playback/asks.h"

KCScrollingTextDialog::KCScrollingTextDialog(std::string title, std::string text)
    : KCTamsorDialog(5067), title_(std::move(title)), text_(std::move(text)) {}

bool KCScrollingTextDialog::OnInitDialog() {
    constexpr int16_t kText = 4;
    SetWindowText(dialog(), title_);
    SetDlgItemText(kText, text_);
    return true;
}

void ShowLongText(const std::string& title, const std::string& text) {
    KCScrollingTextDialog(title, text).RunDialog();
}
