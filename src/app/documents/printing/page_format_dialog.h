#pragma once

#include "app/dialogs/dialog_class.h"
#include "app/dialogs/items/popup_classes.h"
#include "app/settings/page_size_items.h"
#include "engine/records/page_format.h"

struct EXTRACTPARTSINFO;

// Edits what new pages and systems of the current document look like. OK makes one step of undo.
class KCPageFormat : public KCTamsorDialog {
protected:
    KCPageFormat(PAGEFORMAT& format, int32_t undo_name);

private:
    bool OnInitDialog() override;
    void OnOK() override;
    intptr_t OnWM_COMMAND(int item, int notify, intptr_t, intptr_t) override;

    void show_staff_size();
    void enable_items();
    void show_lengths(const PAGEFORMAT& format);
    PAGEFORMAT gather() const;

    PAGEFORMAT& format_;
    int32_t undo_name_;
    PageSizeItems page_size_;
    EUNIT unit_ = kUnitInches;
    UPopupMenu unit_popup_;
};

struct KCPageFormatForParts : KCPageFormat {
    KCPageFormatForParts();
};
struct KCPageFormatForScore : KCPageFormat {
    KCPageFormatForScore();
};

// The first page and first system of printed parts. Cancel changes nothing.
bool FormatPartsDialog(WindowRef parent, EXTRACTPARTSINFO& info);
