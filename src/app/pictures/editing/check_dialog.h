#pragma once

#include <vector>

#include "app/dialogs/dialog_class.h"
#include "app/dialogs/items/table.h"
#include "engine/records/graphic_id.h"

class CheckGraphicsDlgTable : public UDlgTable {
    int InitialColumnCount() const override { return 2; }
    bool ColumnIsHierarchical(int) const override { return false; }
    void SetInitialOptions() override;
};

// Lists the pictures of the document with their files, those that are missing first, and finds, links and
// embeds them. Each change is one step of undo.
class KCCheckGraphicsDlg : public KCTamsorDialog {
public:
    KCCheckGraphicsDlg() : KCTamsorDialog(29740) {}

private:
    bool OnInitDialog() override;
    intptr_t OnWM_COMMAND(int item, int notify, intptr_t, intptr_t) override;

    void Fill(const GraphicID& selected);
    void UpdateControls();
    void OnAttributes(GraphicID id);
    void OnSelectGraphic(const GraphicID& id);
    void OnLinkToFile(const GraphicID& id);
    void OnEmbedAll();

    CheckGraphicsDlgTable table_;
    std::vector<GraphicID> graphics_;  // by row
};
