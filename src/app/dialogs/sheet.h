#pragma once

#include <optional>
#include <vector>

#include "app/dialogs/dialog_class.h"

class KCTmxPropertySheet;

// One page of a sheet, written like a dialog of its own: its file gives its title and its items, and its
// members take their numbers as they stand there. Other calls take dialog() and at(item).
//
// Each time it comes to the front its items are made anew, and OnInitDialog and OnSetActive fill them. Behind
// another page they keep their values.
class KCTmxPropertyPage : public KCTamsorDialog {
public:
    static constexpr int kNeighbourPage = 0, kStayOnPage = -1;
    using KCTamsorDialog::KCTamsorDialog;

    virtual bool OnSetActive() { return true; }
    // Before it goes behind another page, and before OK and Apply. False refuses OK.
    virtual bool OnKillActive() { return true; }
    // For every page, also those never shown: see WasShown.
    void OnOK() override {}
    virtual bool OnApply() { return OnOK(), true; }
    // For the page in front. False keeps the sheet open.
    virtual bool OnQueryCancel() { return true; }
    void OnCancel() override {}
    virtual void OnReset() {}

    // Answer where a wizard goes: one of the two above, or the index of a page.
    virtual int OnWizardBack() { return kNeighbourPage; }
    virtual int OnWizardNext() { return kNeighbourPage; }
    virtual bool OnWizardFinish() { return true; }

    // A modified page enables Apply.
    void SetModified(bool modified = true);
    bool IsModified() const { return modified_; }
    // Since the sheet opened. Until then its items hold nothing of a person's.
    bool WasShown() const { return shown_; }
    KCTmxPropertySheet* sheet() const { return sheet_; }

private:
    friend class KCTmxPropertySheet;
    KCTmxPropertySheet* sheet_ = nullptr;
    int16_t last_item_ = 0;  // as the sheet numbers it
    bool modified_ = false;
    bool shown_ = false;
};

// A dialog that shows one of several pages, where its file says `pages`. Item 3 chooses the page: tabs, a
// list, or in a wizard the button Back, with item 1 as Next and Finish. Item 4 is Apply, except in a wizard.
class KCTmxPropertySheet : public KCTamsorDialog {
public:
    enum WizardButtons { kWizardBack = 1, kWizardNext = 2, kWizardFinish = 4, kWizardDisabledFinish = 8 };
    using KCTamsorDialog::KCTamsorDialog;

    // While it isn't open. A list shows no page until one is chosen or set active.
    void SetWizardMode(bool numbers_in_title = false);
    void SetListMode();

    // The pages stay the caller's, and live as long as the sheet is open.
    void AddPage(KCTmxPropertyPage* page);
    void RemovePage(int index);
    int GetPageCount() const { return int(pages_.size()); }
    KCTmxPropertyPage* GetPage(int index) const { return pages_[size_t(index)]; }

    KCTmxPropertyPage* GetActivePage() const { return active_; }
    int GetActiveIndex() const { return index_of(active_); }  // -1: none
    // From 0; a negative one is a page's id. Before the sheet opens: the page that it will open on.
    void SetActivePage(int index);
    void SetActivePage(const KCTmxPropertyPage* page) { SetActivePage(page ? -page->id() : 0); }

    void OnOK() override;  // of every page, then the end
    void OnApply();
    void EndDialog(int result);
    void EnableApplyButton();
    void SetWizardButtons(int buttons);
    void OnHelpButton();

protected:
    // After a person has chosen a page from the list.
    virtual void UpdateDialogTitle() {}

private:
    enum class Mode { tabs, wizard, list };

    intptr_t Receive(unsigned message, intptr_t wParam, intptr_t lParam) override;
    bool set_up();
    void fill_selector();
    void show_choice();
    bool put(KCTmxPropertyPage& page);
    void leave_page();
    int index_of(const KCTmxPropertyPage* page) const;

    intptr_t command(intptr_t item, intptr_t lParam);
    void choose_page();
    void turn(int answer, int neighbour);
    void accept();
    void cancel();

    std::vector<KCTmxPropertyPage*> pages_;
    KCTmxPropertyPage* active_ = nullptr;
    int initial_ = 0;
    Mode mode_ = Mode::tabs;
    bool finish_ = false;
    bool numbers_in_title_ = false;
    int16_t own_items_ = 0;
    int16_t last_item_ = 0;  // of the pages that have been put into the dialog
};
