#pragma once

#include <algorithm>

#include "app/dialogs/display.h"
#include "app/dialogs/focus.h"
#include "app/dialogs/items/item_records.h"
#include "app/dialogs/items/items.h"
#include "app/dialogs/items/typed_items.h"

// A dialog as an object: derive, answer what happens, and read and write the items by their numbers. The same
// object can open its dialog again and again, one at a time.
//
//     class MarginsDialog : public KCTamsorDialog {
//     public:
//         MarginsDialog() : KCTamsorDialog(214) {}
//         bool OnInitDialog() override { return SetDlgItemSignedShort(3, margin), true; }
//         void OnOK() override { margin = GetDlgItemSignedShort(3), KCTamsorDialog::OnOK(); }
//     };
//     if (dialog.DoModal()) ...
class KCMacDialog {
public:
    explicit KCMacDialog(int16_t id) : id_(id) {}
    virtual ~KCMacDialog();  // ends its dialog, if that is still open
    KCMacDialog(const KCMacDialog&) = delete;
    KCMacDialog& operator=(const KCMacDialog&) = delete;

    // Answers what the dialog ended with: 1 after OK, 0 after Cancel, unless told otherwise.
    virtual int DoModal(WindowRef parent = nullptr);
    virtual EDLG DoModeless(WindowRef parent = nullptr);
    virtual void EndModeless();

    // Items 1 and 2. They end the dialog; then it can't be asked any more.
    virtual void OnOK();
    virtual void OnCancel();
    // True gives the keys to the first item that can have them.
    virtual bool OnInitDialog() { return true; }
    // Any other item or a menu command; 0: not handled. `notify` as in messages.h.
    virtual intptr_t OnWM_COMMAND(int /*item*/, int /*notify*/, intptr_t /*wParam*/, intptr_t /*lParam*/) {
        return 0;
    }
    virtual intptr_t OnMacPreDestroy(intptr_t /*lParam*/) { return 0; }
    // All other messages; 0: the layer does what is usual.
    virtual intptr_t OnMSG(unsigned message, intptr_t wParam, intptr_t lParam);
    // For derived classes that move their values both ways in one place.
    virtual void DoDataExchange(void*) {}

    int16_t id() const { return id_; }
    // Null while the dialog isn't open.
    EDLG dialog() const { return dialog_; }

    // The number by which dialog() knows this item; it differs only on a page of a sheet.
    int16_t at(int16_t item) const { return item > 0 ? int16_t(item + first_item_) : item; }

    // ---- items, as in items.h, typed_items.h, focus.h, item_records.h and display.h

    ControlRef GetDlgItem(int16_t item) const { return ::GetDlgItem(dialog_, at(item)); }

    std::string GetDlgItemText(int16_t item) const { return ::GetDlgItemText(dialog_, at(item)); }
    int16_t GetDlgItemText(int16_t item, char* text, int16_t size) const {
        return ::GetDlgItemText(dialog_, at(item), text, size);
    }
    int16_t GetDlgItemTextLength(int16_t item) const { return ::GetDlgItemTextLength(dialog_, at(item)); }
    void SetDlgItemText(int16_t item, std::string_view text) { ::SetDlgItemText(dialog_, at(item), text); }
    void SetDlgItemText(int16_t item, int32_t text_id) { ::SetDlgItemText(dialog_, at(item), text_id); }
    void SetDlgItemBlank(int16_t item) { ::SetDlgItemBlank(dialog_, at(item)); }
    bool IsDlgItemBlank(int16_t item) const { return ::IsDlgItemBlank(dialog_, at(item)); }
    void SetDlgItemTextLimit(int16_t item, int16_t limit) { ::SetDlgItemTextLimit(dialog_, at(item), limit); }

    int16_t GetDlgItemSignedShort(int16_t item) const { return ::GetDlgItemSignedShort(dialog_, at(item)); }
    uint16_t GetDlgItemUnsignedShort(int16_t item) const {
        return ::GetDlgItemUnsignedShort(dialog_, at(item));
    }
    int32_t GetDlgItemSignedLong(int16_t item) const { return ::GetDlgItemSignedLong(dialog_, at(item)); }
    uint32_t GetDlgItemUnsignedLong(int16_t item) const {
        return ::GetDlgItemUnsignedLong(dialog_, at(item));
    }
    double GetDlgItemFloat(int16_t item) const { return ::GetDlgItemFloat(dialog_, at(item)); }
    void SetDlgItemSignedShort(int16_t item, int16_t n) { ::SetDlgItemSignedShort(dialog_, at(item), n); }
    void SetDlgItemUnsignedShort(int16_t item, uint16_t n) {
        ::SetDlgItemUnsignedShort(dialog_, at(item), n);
    }
    void SetDlgItemSignedLong(int16_t item, int32_t n) { ::SetDlgItemSignedLong(dialog_, at(item), n); }
    void SetDlgItemUnsignedLong(int16_t item, uint32_t n) { ::SetDlgItemUnsignedLong(dialog_, at(item), n); }
    void SetDlgItemFloat(int16_t item, double n, int16_t decimals) {
        ::SetDlgItemFloat(dialog_, at(item), n, decimals);
    }

    double GetDlgItemUser(int16_t item, EUNIT unit = kUserUnit) const {
        return ::GetDlgItemUser(dialog_, at(item), unit);
    }
    void SetDlgItemUser(int16_t item, double length, EUNIT unit = kUserUnit) {
        ::SetDlgItemUser(dialog_, at(item), length, unit);
    }
    int16_t GetDlgItemUserShort(int16_t item, EUNIT unit = kUserUnit) const {
        return ::GetDlgItemUserShort(dialog_, at(item), unit);
    }
    void SetDlgItemUserShort(int16_t item, int16_t length, EUNIT unit = kUserUnit) {
        ::SetDlgItemUserShort(dialog_, at(item), length, unit);
    }
    OVPU GetDlgItemUserLong(int16_t item, EUNIT unit = kUserUnit) const {
        return ::GetDlgItemUserLong(dialog_, at(item), unit);
    }
    void SetDlgItemUserLong(int16_t item, OVPU length, EUNIT unit = kUserUnit) {
        ::SetDlgItemUserLong(dialog_, at(item), length, unit);
    }
    OFIX GetDlgItemUserOFIX(int16_t item, EUNIT unit = kUserUnit) const {
        return ::GetDlgItemUserOFIX(dialog_, at(item), unit);
    }
    void SetDlgItemUserOFIX(int16_t item, OFIX length, EUNIT unit = kUserUnit) {
        ::SetDlgItemUserOFIX(dialog_, at(item), length, unit);
    }
    int16_t GetDlgItemUserOSFIX(int16_t item, EUNIT unit = kUserUnit) const {
        return ::GetDlgItemUserOSFIX(dialog_, at(item), unit);
    }
    void SetDlgItemUserOSFIX(int16_t item, int16_t length, EUNIT unit = kUserUnit) {
        ::SetDlgItemUserOSFIX(dialog_, at(item), length, unit);
    }
    int16_t GetDlgItemMeasureNumber(int16_t item) const {
        return ::GetDlgItemMeasureNumber(dialog_, at(item));
    }
    void SetDlgItemMeasureNumber(int16_t item, int16_t measure, EMEASNUM_TYPE type) {
        ::SetDlgItemMeasureNumber(dialog_, at(item), measure, type);
    }

    bool IsCheckboxChecked(int16_t item) const { return ::IsCheckboxChecked(dialog_, at(item)); }
    bool IsRadioButtonChecked(int16_t item) const { return ::IsRadioButtonChecked(dialog_, at(item)); }
    void CheckDlgButton(int16_t item, int16_t state) { ::CheckDlgButton(dialog_, at(item), state); }
    void SetDlgButton(int16_t item) { ::SetDlgButton(dialog_, at(item)); }
    void ResetDlgButton(int16_t item) { ::ResetDlgButton(dialog_, at(item)); }
    TRISTATE GetDlgButton3State(int16_t item) const { return ::GetDlgButton3State(dialog_, at(item)); }
    void SetDlgButton3State(int16_t item, TRISTATE state) { ::SetDlgButton3State(dialog_, at(item), state); }
    void CheckRadioButton(int16_t first, int16_t last, int16_t on) {
        ::CheckRadioButton(dialog_, at(first), at(last), at(on));
    }
    void SetDlgItemRadioGroupNum(int16_t item, uint16_t group) {
        ::SetDlgItemRadioGroupNum(dialog_, at(item), group);
    }
    int16_t WhichRadioIsChecked(int16_t first, int16_t last) const {
        const int16_t on = ::WhichRadioIsChecked(dialog_, at(first), at(last));
        return on ? int16_t(on - first_item_) : int16_t(0);
    }

    void EnableDlgItem(int16_t item, bool enable) { ::EnableDlgItem(dialog_, at(item), enable); }
    void EnableDlgControl(int16_t item) { ::EnableDlgControl(dialog_, at(item)); }
    void DisableDlgControl(int16_t item) { ::DisableDlgControl(dialog_, at(item)); }
    void ShowHideDlgControl(int16_t item, bool show) { ::ShowHideDlgControl(dialog_, at(item), show); }
    void ShowDlgControl(int16_t item) { ::ShowDlgControl(dialog_, at(item)); }
    void HideDlgControl(int16_t item) { ::HideDlgControl(dialog_, at(item)); }
    void DestroyDlgControl(int16_t item) { ::HideDlgControl(dialog_, at(item)); }
    void UpdateDlgControl(int16_t item, bool erase, bool now) {
        ::UpdateDlgControl(dialog_, at(item), erase, now);
    }

    bool SetDlgFocus(int16_t item) { return ::SetDlgFocus(dialog_, at(item)); }
    bool IsDlgItemFocused(int16_t item) const { return ::IsDlgItemFocused(dialog_, at(item)); }

protected:
    // Every message comes here first.
    virtual intptr_t Receive(unsigned message, intptr_t wParam, intptr_t lParam);

    EDLG dialog_;
    int16_t first_item_ = 0;  // pages of a sheet: how many items the sheet has before theirs

private:
    friend intptr_t KCMacDlgProc(EDLG, unsigned, intptr_t, intptr_t, void*);

    int16_t id_;
    EDLG opened_;  // the last one, also while it only waits to go
};

// The procedure of every KCMacDialog; the data is the object.
intptr_t KCMacDlgProc(EDLG dialog, unsigned message, intptr_t wParam, intptr_t lParam, void* object);

// The base of the program's ordinary dialogs.
class KCTamsorDialog : public KCMacDialog {
public:
    using KCMacDialog::KCMacDialog;

    // Margins of systems as they are stored; a person sees distances, the bottom one from the staff's last
    // line.
    void SetDlgLeftSystemMargin(int16_t item, OVPU margin, EUNIT unit = kUserUnit) {
        SetDlgItemUserLong(item, margin, unit);
    }
    OVPU GetDlgLeftSystemMargin(int16_t item, EUNIT unit = kUserUnit) const {
        return GetDlgItemUserLong(item, unit);
    }
    void SetDlgTopSystemMargin(int16_t item, OVPU margin, EUNIT unit = kUserUnit) {
        SetDlgItemUserLong(item, -margin, unit);
    }
    OVPU GetDlgTopSystemMargin(int16_t item, EUNIT unit = kUserUnit) const { return -bounded(item, unit); }
    void SetDlgRightSystemMargin(int16_t item, OVPU margin, EUNIT unit = kUserUnit) {
        SetDlgItemUserLong(item, -margin, unit);
    }
    OVPU GetDlgRightSystemMargin(int16_t item, EUNIT unit = kUserUnit) const { return -bounded(item, unit); }
    void SetDlgDistanceBetweenSystems(int16_t item, OVPU margin, EUNIT unit = kUserUnit) {
        SetDlgItemUserLong(item, -margin, unit);
    }
    OVPU GetDlgDistanceBetweenSystems(int16_t item, EUNIT unit = kUserUnit) const {
        return -bounded(item, unit);
    }
    void SetDlgBottomSystemMargin(int16_t item, OVPU margin, EUNIT unit = kUserUnit) {
        SetDlgItemUserLong(item, -kStaffHeight - margin, unit);
    }
    OVPU GetDlgBottomSystemMargin(int16_t item, EUNIT unit = kUserUnit) const {
        return -kStaffHeight - bounded(item, unit);
    }

private:
    static constexpr OVPU kStaffHeight = 4 * kStaffSpace;
    // So that it can be turned around.
    OVPU bounded(int16_t item, EUNIT unit) const {
        return std::clamp(GetDlgItemUserLong(item, unit), -OVPU::max(), OVPU::max() - kStaffHeight);
    }
};
