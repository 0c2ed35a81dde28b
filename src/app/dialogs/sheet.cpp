#include "app/dialogs/sheet.h"

#include <algorithm>

#include "app/dialogs/items/list_boxes.h"
#include "app/dialogs/record.h"
#include "engine/layout/asks.h"
#include "engine/utility/texts/texts.h"
#include "platform/controls/form.h"
#include "platform/controls/tabs.h"
#include "platform/windows/windows.h"
#include "texts/308-sheets.h"

namespace {

enum SheetItem : int16_t { kOk = 1, kCancel, kSelector, kApply };

}  // namespace

void KCTmxPropertyPage::SetModified(bool modified) {
    modified_ = modified;
    if (modified && sheet_) sheet_->EnableApplyButton();
}

void KCTmxPropertySheet::SetWizardMode(bool numbers_in_title) {
    if (!dialog()) mode_ = Mode::wizard, numbers_in_title_ = numbers_in_title;
}

void KCTmxPropertySheet::SetListMode() {
    if (!dialog()) mode_ = Mode::list;
}

int KCTmxPropertySheet::index_of(const KCTmxPropertyPage* page) const {
    const auto found = std::ranges::find(pages_, page);
    return found == pages_.end() ? -1 : int(found - pages_.begin());
}

void KCTmxPropertySheet::AddPage(KCTmxPropertyPage* page) {
    if (!page) return;
    page->sheet_ = this;
    pages_.push_back(page);
    if (dialog()) fill_selector();
}

void KCTmxPropertySheet::RemovePage(int index) {
    if (index < 0 || index >= GetPageCount()) return;
    KCTmxPropertyPage* page = pages_[index];
    if (dialog() && page == active_ && GetPageCount() > 1)
        SetActivePage(index + 1 < GetPageCount() ? index + 1 : index - 1);
    if (page == active_) active_ = nullptr;
    std::erase(pages_, page);
    end_displays(page->dialog(), page->first_item_, page->last_item_);
    page->dialog_ = kNullEDLG;
    page->shown_ = false;
    if (dialog()) fill_selector();
}

intptr_t KCTmxPropertySheet::Receive(unsigned message, intptr_t wParam, intptr_t lParam) {
    if (message == WM_INITDIALOG) return set_up();
    if (message == WM_COMMAND) return command(wParam, lParam);
    const intptr_t answer = active_ && active_->dialog() ? active_->OnMSG(message, wParam, lParam) : 0;
    return answer ? answer : OnMSG(message, wParam, lParam);
}

bool KCTmxPropertySheet::set_up() {
    active_ = nullptr;
    finish_ = false;
    own_items_ = last_item_ = GetNumDlgItems(dialog());
    for (KCTmxPropertyPage* page : pages_) page->dialog_ = kNullEDLG, page->shown_ = page->modified_ = false;
    fill_selector();
    if (mode_ == Mode::list) {
        DisableDlgControl(kApply);
    } else {
        // The window is as large as the largest page from the start. A list may have too many for that.
        for (KCTmxPropertyPage* page : pages_) put(*page);
        SetActivePage(std::min(initial_, GetPageCount() - 1));
    }
    return OnInitDialog();
}

void KCTmxPropertySheet::fill_selector() {
    std::vector<std::string> titles;
    for (const KCTmxPropertyPage* page : pages_) titles.push_back(platform::title_of_dialog(page->id()));
    if (auto* tabs = item_as<platform::TabsControl>(dialog(), kSelector)) tabs->set_titles(titles);
    ResetListBox(dialog(), kSelector);
    for (const std::string& title : titles) AddListBoxText(dialog(), kSelector, title);
    if (active_) show_choice();
}

void KCTmxPropertySheet::show_choice() {
    const int index = GetActiveIndex();
    if (mode_ == Mode::tabs) SetDlgControlValue(dialog(), kSelector, int16_t(index + 1));
    if (mode_ == Mode::list) SetListBoxSelection(dialog(), kSelector, index);
    if (mode_ != Mode::wizard) return;
    const std::string title = platform::title_of_dialog(active_->id());
    const std::string numbers = platform::fill_text(HardGetString(kPageOfSheet), {index + 1, GetPageCount()});
    if (!title.empty()) dialog().window()->set_title(numbers_in_title_ ? title + numbers : title);
}

// Makes the page's items anew, under the numbers that they had; false when it has no file.
bool KCTmxPropertySheet::put(KCTmxPropertyPage& page) {
    // One number is left out before each page, so that no two begin at the same one.
    const int16_t after = page.dialog() ? page.first_item_ : int16_t(last_item_ + 1);
    end_displays(page.dialog(), page.first_item_, page.last_item_);
    const std::optional<int16_t> count = dialog().form()->put_page(page.id(), after);
    if (!count) return false;
    page.dialog_ = dialog();
    page.first_item_ = after;
    page.last_item_ = int16_t(after + *count);
    last_item_ = std::max(last_item_, page.last_item_);
    FindTmxDlgStuff(dialog())->MakeDlgItems(after, page.last_item_, after);
    return true;
}

void KCTmxPropertySheet::leave_page() {
    active_->OnKillActive();
    active_->OnMSG(MAC_SPECIFIC, MC_PRE_DESTROY, 0);
    if (GetFocusItem(dialog()) > own_items_) KillFocus(dialog());
}

void KCTmxPropertySheet::SetActivePage(int index) {
    if (index < 0) index = int(std::ranges::find(pages_, -index, &KCTmxPropertyPage::id) - pages_.begin());
    if (index >= GetPageCount()) return;
    if (!dialog()) return void(initial_ = index);
    KCTmxPropertyPage& page = *pages_[index];
    if (&page == active_) return;
    const bool turned = active_ != nullptr;
    if (turned) leave_page();
    if (!dialog() || ((page.shown_ || !page.dialog()) && !put(page))) return;

    active_ = &page;
    page.shown_ = true;
    dialog().form()->show_page(page.first_item_);
    show_choice();
    page.OnInitDialog();
    page.OnSetActive();
    if (turned && !GetFocusItem(dialog())) SetDlgFocus(FindFocusableItemNext(dialog(), 0));
}

intptr_t KCTmxPropertySheet::command(intptr_t item, intptr_t lParam) {
    const bool from_menu = is_menu_command(lParam);
    const int notify = command_notify(lParam);
    if (item == kSelector && !from_menu) return choose_page(), 1;
    // A page hears of the sheet's own items under numbers below 1.
    if (active_) {
        const intptr_t own =
            from_menu ? item : item - (item > own_items_ ? active_->first_item_ : own_items_);
        if (const intptr_t answer = active_->OnWM_COMMAND(int(own), notify, item, lParam)) return answer;
    }
    if (const intptr_t answer = OnWM_COMMAND(int(item), notify, item, lParam)) return answer;
    if (item == kOk) {
        accept();
    } else if (item == kCancel) {
        cancel();
    } else if (item == kApply && mode_ != Mode::wizard) {
        if (active_) active_->OnKillActive();
        OnApply();
        if (active_) active_->OnSetActive();
    }
    return 0;
}

void KCTmxPropertySheet::choose_page() {
    if (mode_ == Mode::wizard) {
        if (active_) turn(active_->OnWizardBack(), -1);
    } else if (mode_ == Mode::tabs) {
        SetActivePage(GetDlgControlValue(dialog(), kSelector) - 1);
    } else if (const int row = GetListBoxSelection(dialog(), kSelector); row >= 0) {
        SetActivePage(row);
        UpdateDialogTitle();
    }
}

void KCTmxPropertySheet::turn(int answer, int neighbour) {
    const int index = answer == KCTmxPropertyPage::kNeighbourPage ? GetActiveIndex() + neighbour : answer;
    if (index >= 0) SetActivePage(index);
}

void KCTmxPropertySheet::accept() {
    const bool wizard = mode_ == Mode::wizard;
    if (active_ && wizard && !finish_) return turn(active_->OnWizardNext(), 1);
    if (active_ && !(wizard ? active_->OnWizardFinish() : active_->OnKillActive())) return;
    OnOK();
    EndDialog(1);
}

void KCTmxPropertySheet::cancel() {
    if (active_) {
        if (!active_->OnQueryCancel()) return;
        active_->OnKillActive();
        active_->OnCancel();
        active_->OnReset();
    }
    OnCancel();
    EndDialog(0);
}

void KCTmxPropertySheet::OnOK() {
    for (KCTmxPropertyPage* page : pages_) page->OnOK();
    KCTamsorDialog::OnOK();
}

void KCTmxPropertySheet::OnApply() {
    for (KCTmxPropertyPage* page : pages_) page->OnApply();
    DisableDlgControl(kApply);
    NewUpdateMusicView(0);
}

void KCTmxPropertySheet::EndDialog(int result) { TamsorEndDialogInt(dialog(), result); }

void KCTmxPropertySheet::EnableApplyButton() {
    if (mode_ != Mode::wizard) EnableDlgControl(kApply);
}

void KCTmxPropertySheet::SetWizardButtons(int buttons) {
    if (mode_ != Mode::wizard) return;
    finish_ = buttons & (kWizardFinish | kWizardDisabledFinish);
    EnableDlgItem(kSelector, buttons & kWizardBack);
    SetDlgItemText(kOk, finish_ ? kFinishButtonTitle : kNextButtonTitle);
    EnableDlgItem(kOk, !(buttons & kWizardDisabledFinish));
}

void KCTmxPropertySheet::OnHelpButton() {
    if (const platform::Form* form = dialog().form()) form->show_help();
}
