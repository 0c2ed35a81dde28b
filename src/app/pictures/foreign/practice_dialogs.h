#pragma once

#include <string>
#include <vector>

#include "app/dialogs/items/list_boxes.h"
#include "app/dialogs/items/popup_classes.h"
#include "app/dialogs/notice.h"
#include "app/pictures/foreign/practice_options.h"
#include "app/settings/config_file.h"
#include "engine/utility/files/file_object.h"

// Asks how a score is to be used by a practice program. The instruments that can play the solo come from a
// data file: sections named by a number, with a Name and BPXDisp=1.
class BrightplayExportDialog : public KCTamsorDialog {
public:
    explicit BrightplayExportDialog(std::string_view instruments_file)
        : KCTamsorDialog(29741), instruments_(instruments_file) {}

    BPX_OPTIONS options;
    ORVENAFILE musicFile;  // to be included, if the options say so

private:
    bool OnInitDialog() override;
    void OnOK() override;
    intptr_t OnWM_COMMAND(int item, int notify, intptr_t, intptr_t) override;

    void InitializeSoloInstPopup();
    void ListStaves();
    void AddListBoxItem(const std::string& name, std::vector<int16_t> staves);
    void choose_mode(bool solo);
    void OnBpsIncludeMusFile();
    void SetupListData();

    TmxConfigFile instruments_;
    KCListBox list_;
    std::vector<std::vector<int16_t>> listed_;  // the staves of each line
    UPopupValueMenu solo_staff_, solo_instrument_;
};

// Tells what an export does, until the person has had enough of it.
class BrightplayExportDocs : public KCNoticeWithEnd {
public:
    BrightplayExportDocs() : KCNoticeWithEnd(10221, showDialog) {}
    static bool showDialog;
};
