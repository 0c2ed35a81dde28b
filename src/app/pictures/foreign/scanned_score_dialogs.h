#pragma once

#include <optional>
#include <vector>

#include "app/dialogs/dialog_class.h"
#include "app/dialogs/items/list_boxes.h"
#include "app/settings/page_size_items.h"
#include "engine/utility/files/file_object.h"

// Questions before a score is read from scanned pages.

// How large its pages are to be, which the document remembers, and whether the person orders the files.
class KCImportScoreFileOptions : public KCTamsorDialog {
public:
    explicit KCImportScoreFileOptions(bool offers_order)
        : KCTamsorDialog(29742),
          offers_order_(offers_order),
          size_(*this, {.popup = 5, .width = 7, .height = 9, .portrait = 10, .landscape = 11}) {}

    bool fileOrderDefault = false;  // the files are taken as they come
    OVPU pageWidth, pageHeight;

private:
    bool OnInitDialog() override;
    void OnOK() override;
    intptr_t OnWM_COMMAND(int item, int notify, intptr_t, intptr_t) override;

    const bool offers_order_;
    PageSizeItems size_;
};

// Which files belong to which page. The list shows a mark for each page, and its files below it.
class KCImportScoreFileOrder : public KCTamsorDialog {
public:
    explicit KCImportScoreFileOrder(const std::vector<ORVENAFILE>& files);

    struct TPage {
        int32_t number, markerLine;
        std::vector<ORVENAFILE> files;  // the lowest first
    };
    std::vector<TPage> pages() const;

private:
    using Line = std::optional<ORVENAFILE>;  // without a file it is the mark of a page

    bool OnInitDialog() override;
    void OnOK() override;
    intptr_t OnWM_COMMAND(int item, int notify, intptr_t, intptr_t) override;

    void show(const std::vector<int>& chosen);  // the list, with these lines selected
    void OnImportScoreFilelist();
    void OnImportScoreAddpage();
    void OnImportScoreRemovepage();
    void move_selected(int step);
    bool HaveEmptyPages() const;

    std::vector<Line> lines_;  // the first one is the mark of page 1, and stays
    KCListBox list_;
};
