#pragma once

#include <string>

#include "app/dialogs/dialog_class.h"
#include "app/dialogs/items/popup_classes.h"

// What the dialogs of fretted instruments and of fret styles share: a popup with the names of all, and one of
// them that is being edited. That one is stored when another is chosen, and on OK; each time is an undoable
// step of its own, which Cancel doesn't take back. Names are the document's bytes.
class DefinitionDialog : public KCTamsorDialog {
public:
    // Where the dialog opens, unless there is no such definition: then at the document's standard one. After
    // OK it is the one that was edited.
    uint16_t number = 0;

    void OnOK() override;

protected:
    struct Items {
        int16_t names, name, create, duplicate, remove, make_standard;
    };
    struct Texts {
        int32_t new_name, undo_change, undo_standard;
    };
    DefinitionDialog(int16_t id, const Items& items, const Texts& texts, uint16_t& standard)
        : KCTamsorDialog(id), items_(items), texts_(texts), standard_(standard) {}

    // ---- told by the dialog of a kind

    virtual bool exists(uint16_t of) const = 0;
    virtual bool next(uint16_t& of) const = 0;
    virtual uint16_t free_number() const = 0;
    virtual std::string name_of(uint16_t of) const = 0;
    // The one that is being edited.
    virtual std::string name() const = 0;
    virtual void set_name(const std::string& name) = 0;
    virtual void load(uint16_t of) = 0;  // and shows it; 0: a new one
    virtual void read_fields() {}        // before it is left
    virtual void store(uint16_t as) = 0;
    virtual void remove(uint16_t of) = 0;  // unless the person keeps it

    // ---- for it

    void open();
    // Of the items above. False for all others.
    bool OnDefinitionCommand(int item);

private:
    void build_names();
    void edit(uint16_t of);
    void add_unsaved(const std::string& name);
    void save();

    void OnSelchangeName();
    void OnEditchangeName();
    void OnNew();
    void OnDuplicate();
    void OnDelete();
    void OnSetAsDefault();
    void set_standard(uint16_t to) const;

    const Items items_;
    const Texts texts_;
    uint16_t& standard_;
    UPopupEditMenu names_;
};
