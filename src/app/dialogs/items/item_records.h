#pragma once

#include <cstdint>

#include "app/dialogs/handle.h"

struct TMXDLGSTUFF;

// Groups above this are handed out by the layer, downwards; below it they are the dialog's own.
inline constexpr uint16_t kLastOwnGroup = 32766;
inline constexpr uint16_t kFirstAutomaticGroup = 0xFFFF;

// How an item behaves in the layer.
class DlgItem {
public:
    virtual ~DlgItem() = default;

    virtual bool GetWantsFocus(EDLG dialog) const;
    // True: the hit is handled, and nothing else is told about it.
    virtual bool ProcessDlgItemHit(TMXDLGSTUFF&, int16_t /*item*/) { return false; }
    // What the dialog left of a message for an item.
    virtual intptr_t DlgItemProc(EDLG, unsigned /*message*/, intptr_t /*wParam*/, intptr_t /*lParam*/) {
        return 0;
    }

    int16_t item = 0;
};

class DlgStaticItem : public DlgItem {};
class DlgUserItem : public DlgItem {};

class DlgEditItem : public DlgItem {
public:
    int16_t measure_type = -1;  // an EMEASNUM_TYPE
};

class DlgPopupItem : public DlgItem {
public:
    bool ProcessDlgItemHit(TMXDLGSTUFF& dialog, int16_t item) override;
    int16_t text_item = 0;  // gets the text of the chosen entry
};

class DlgListItem : public DlgItem {
public:
    bool sorted = false;
};

class DlgCBItem : public DlgItem {
public:
    bool ProcessDlgItemHit(TMXDLGSTUFF& dialog, int16_t item) override;
    bool toggles_itself = true;
};

class DlgRadioItem : public DlgItem {
public:
    bool ProcessDlgItemHit(TMXDLGSTUFF& dialog, int16_t item) override;
    bool checks_itself = true;
    uint16_t group = 0;  // 0: none
    int16_t page = 0;    // each page of a sheet has its groups for itself

    bool goes_with(const DlgRadioItem& other) const {
        return group && group == other.group && page == other.page;
    }
};

// An item that the program paints, with a procedure of its own.
class DlgMSWindowsItem : public DlgItem {
public:
    bool GetWantsFocus(EDLG dialog) const override;
    intptr_t DlgItemProc(EDLG dialog, unsigned message, intptr_t wParam, intptr_t lParam) override;
};

// The check box or radio button turns itself on or off when it is pressed; so they do unless told otherwise.
void SetDlgItemAutoCheck(EDLG dialog, int16_t item, bool automatic);
// Radio buttons that follow each other are a group; this puts one into a group of the dialog's own.
void SetDlgItemRadioGroupNum(EDLG dialog, int16_t item, uint16_t group);
uint16_t GetDlgItemRadioGroupNum(EDLG dialog, int16_t item);
// How many characters a person can type there; 0: as many as they like.
void SetDlgItemTextLimit(EDLG dialog, int16_t item, int16_t limit);
bool GetDlgItemWantsFocus(EDLG dialog, int16_t item);

// What follows when an item is hit: boxes and radio buttons change, and the dialog gets its WM_COMMAND.
bool ProcessDlgItemHit(TMXDLGSTUFF& dialog, int16_t item);
bool ProcessDlgSelect(WindowRef window, int16_t item);
