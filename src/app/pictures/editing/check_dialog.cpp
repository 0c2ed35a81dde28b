#include "app/pictures/editing/check_dialog.h"

#include <algorithm>

#include "app/pictures/editing/all_pictures.h"
#include "app/pictures/editing/attributes_dialog.h"
#include "app/pictures/editing/picture_names.h"
#include "app/pictures/picture_file.h"
#include "app/shell/current_view.h"
#include "engine/files/references/xfile.h"
#include "engine/records/tags.h"
#include "engine/score/attached/placed_graphics.h"
#include "engine/store/undo/edits.h"
#include "engine/utility/texts/texts.h"
#include "texts/10229-placed-pictures.h"
#include "texts/10259-pictures-of-a-score.h"
#include "texts/4700-picture-edits.h"

namespace {

enum CheckItem : int16_t {
    kAttributes = 3,
    kTable = 4,
    kChoose = 7,
    kEmbedAll = 8,
    kLinkedToFile = 9,
    kOpen = 10,  // has no action
};

// "Page 4", "Measure 12": for a person.
std::string place_of(const GraphicID& id) {
    const int16_t number = id.measure > 0 ? id.measure : id.cmper;
    if (number <= 0) return HardGetString(kPictureOnPages);
    const int32_t label = id.kind == kPageGraphicTag      ? kPictureOnPage
                          : id.kind == kMeasureGraphicTag ? kPictureInMeasure
                                                          : kPictureInShape;
    return HardGetString(label) + " " + std::to_string(number);
}

bool set_embedded(GraphicID id, bool embed) {
    TGRAPHIC record;
    const auto file = LoadRecord(id, record) ? FileOfPicture(record) : nullptr;
    if (!file || (file->embedded() != 0) == embed) return false;
    record.embedNumber = file->SetEmbedded(embed);
    return (record.embedNumber != 0) == embed && SaveRecord(id, record);
}

}  // namespace

void CheckGraphicsDlgTable::SetInitialOptions() {
    SetInitialColumn(0, HardGetString(kPictureFileColumn), kJustifyLeft, 420);
    SetInitialColumn(1, HardGetString(kPicturePlaceColumn), kJustifyLeft, 140);
}

bool KCCheckGraphicsDlg::OnInitDialog() {
    table_.OnInitDialog(dialog(), kTable);
    Fill({});
    return true;
}

void KCCheckGraphicsDlg::Fill(const GraphicID& selected) {
    struct Row {
        GraphicID id;
        std::string path;
        bool missing;
    };
    std::vector<Row> rows;
    ForEachGraphic([&](const GraphicID& id, const TGRAPHIC& record) {
        const auto file = FileOfPicture(record);
        const bool missing = !file || file->IsMissing();
        rows.push_back({id, file ? PathOfPicture(*file) : std::string(), missing});
    });
    std::ranges::stable_partition(rows, &Row::missing);

    table_.DeleteAllRows();
    graphics_.clear();
    for (const Row& row : rows) {
        const int at = table_.AppendRow();
        table_.SetCellText({at, 0}, row.path);
        table_.SetCellText({at, 1}, place_of(row.id));
        graphics_.push_back(row.id);
    }
    const auto found = std::ranges::find(graphics_, selected);
    if (!rows.empty()) table_.SetSelection(found == graphics_.end() ? 0 : int(found - graphics_.begin()));
    UpdateControls();
}

void KCCheckGraphicsDlg::UpdateControls() {
    const int row = table_.GetSelection();
    TGRAPHIC record;
    const auto file =
        row >= 0 && LoadRecord(graphics_[size_t(row)], record) ? FileOfPicture(record) : nullptr;
    const bool linked = file && !file->embedded(), found = file && !file->IsMissing();
    EnableDlgItem(kEmbedAll, !graphics_.empty());
    EnableDlgItem(kAttributes, row >= 0 && graphics_[size_t(row)].kind != kShapeGraphicTag);
    CheckDlgButton(kLinkedToFile, linked);
    EnableDlgItem(kLinkedToFile, found);
    EnableDlgItem(kChoose, linked);
    EnableDlgItem(kOpen, linked && found);
}

intptr_t KCCheckGraphicsDlg::OnWM_COMMAND(int item, int, intptr_t, intptr_t) {
    if (item == kTable) return UpdateControls(), 1;
    if (item == kEmbedAll) return OnEmbedAll(), 1;
    const int row = table_.GetSelection();
    if (row < 0) return 0;
    const GraphicID id = graphics_[size_t(row)];
    if (item == kAttributes) return OnAttributes(id), 1;
    if (item == kChoose) return OnSelectGraphic(id), 1;
    if (item == kLinkedToFile) return OnLinkToFile(id), 1;
    return 0;
}

// A picture that comes to hang elsewhere renumbers others.
void KCCheckGraphicsDlg::OnAttributes(GraphicID id) {
    Edit edit(kUndoPictureAttributes);
    if (!GraphicAttribDlg(dialog().window(), id)) return;
    edit.end();
    NewUpdateMusicView(0);
    Fill(id);
}

void KCCheckGraphicsDlg::OnSelectGraphic(const GraphicID& id) {
    TGRAPHIC record;
    const auto file = LoadRecord(id, record) ? FileOfPicture(record) : nullptr;
    if (!file) return;
    Edit edit(kUndoPictureAttributes);
    if (!file->ChooseFile(true)) return;
    file->SaveRecord(true, true);
    record.embedNumber = file->embedded();
    GraphicID same = id;
    SaveRecord(same, record);
    edit.end();
    NewUpdateMusicView(0);
    Fill(id);
}

void KCCheckGraphicsDlg::OnLinkToFile(const GraphicID& id) {
    Edit edit(kUndoPictureAttributes);
    if (set_embedded(id, !IsCheckboxChecked(kLinkedToFile))) edit.end(), NewUpdateMusicView(0);
    Fill(id);
}

void KCCheckGraphicsDlg::OnEmbedAll() {
    Edit edit(kUndoPictureAttributes);
    for (const GraphicID& id : graphics_) set_embedded(id, true);
    edit.end();
    NewUpdateMusicView(0);
    const int row = table_.GetSelection();
    Fill(row >= 0 ? graphics_[size_t(row)] : GraphicID());
}
