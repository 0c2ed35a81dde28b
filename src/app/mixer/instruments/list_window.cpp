#include "app/mixer/instruments/list_window.h"

#include <algorithm>
#include <optional>
#include <utility>

#include "app/dialogs/items/items.h"
#include "app/dialogs/items/popups.h"
#include "app/mixer/instruments/instrument_dialog.h"
#include "app/mixer/instruments/instrument_list.h"
#include "app/mixer/instruments/list_typing.h"
#include "app/mixer/transport/field.h"
#include "app/shell/commands/commands.h"
#include "app/shell/documents/document_window.h"
#include "app/shell/playback_asks.h"
#include "engine/playback/asks.h"
#include "engine/playback/settings/new_instruments.h"
#include "engine/store/current_document.h"
#include "engine/store/undo/edits.h"
#include "engine/utility/texts/texts.h"
#include "platform/controls/form.h"
#include "platform/event.h"
#include "texts/4600-edits.h"

namespace {

enum ListItem : int16_t {
    kSoloAllButton = 3,
    kUnsoloAllButton = 4,
    kEditButton = 5,
    kNewButton = 6,
    kDeleteButton = 7,
    kStavesRadio = 8,
    kInstrumentsRadio = 9,
    kSendPatchesBox = 10,
    kAutoCreateBox = 11,
    kReverbPopup = 13,
    kReverbField = 15,
    kMuteAllButton = 16,
    kUnmuteAllButton = 17,
    kListTable = 19,
};

bool is_picture(ListColumn column) {
    return column == kMuteColumn || column == kSoloColumn || column == kRecordColumn;
}
bool is_words(ListColumn column) {
    return column == kNameColumn || column == kInstrumentColumn || column == kSoundColumn;
}

bool is_view(ListColumn column) { return column >= kVolumeFaderColumn; }

constexpr int kReverbTypes = 6;

}  // namespace

// What is typed out of bounds becomes the nearest bound.
class UInstrumentListWindow::ReverbField : public IntegerTextEdit {
public:
    explicit ReverbField(EDLG dialog)
        : IntegerTextEdit(GetDlgItem(dialog, kReverbField), 0, 0, kHighestMidiValue) {}

    void show(int16_t level) { SetCText(std::to_string(level)); }

private:
    bool IsValid() override { return true; }
    void BecomeCurrentTarget(bool on) override {
        IntegerTextEdit::BecomeCurrentTarget(on);
        if (on) return;
        const int16_t before = gPlaySpecHandler.GetGlobalRevLevel();
        const auto typed = int16_t(std::clamp<int32_t>(GetValue(), 0, kHighestMidiValue));
        if (!text().empty() && typed != before) gPlaySpecHandler.SetGlobalRevLevel(typed);
        show(gPlaySpecHandler.GetGlobalRevLevel());
    }
    bool DoKeyEvent(const platform::Event& key) override {
        if (key.key != platform::kReturnKey && key.key != platform::kEnterKey)
            return IntegerTextEdit::DoKeyEvent(key);
        return transport::leave_fields(), true;
    }
};

UInstrumentListWindow::UInstrumentListWindow(EDLG dialog)
    : dialog_(dialog),
      table_(*item_as<platform::TableControl>(dialog, kListTable)),
      reverb_level_(std::make_unique<ReverbField>(dialog)),
      typing_(this, dialog.window(),
              {.validate = [this] { return end_typing(); }, .take_back = [this] { drop_typing(); }}) {
    using platform::Cell;
    table_.answer_presses([this](Cell cell, const platform::Event& event) { press_cell(cell, event); });
    table_.on_opening = [this](int row) { open_row(row); };
    table_.may_type = [this](Cell cell) {
        return !OptionHeld() && CanTypeInCell(row_of(cell), column_of(cell));
    };
    table_.characters_of = [this](Cell cell) { return CharactersOfCell(row_of(cell), column_of(cell)); };
    table_.may_keep = [this](Cell cell, const std::string& text) {
        return text == CellOfList(row_of(cell), column_of(cell)).text ||
               IsTypedTextValid(row_of(cell), column_of(cell), text);
    };
    table_.on_typed = [this](Cell cell, const std::string& text) {
        const ListRow row = row_of(cell);
        if (text != CellOfList(row, column_of(cell)).text) StoreTypedCell(row, column_of(cell), text);
    };
    table_.on_tab = [this] { type_in_next_cell(); };
    table_.on_typing_begins = [this](Cell) { TargetHandler::SetCurrentTarget(&typing_); };
    table_.on_typing_ends = [this] {
        if (TargetHandler::GetCurrentTarget() == &typing_) TargetHandler::UnTarget();
    };
    for (int type = 0; type < kReverbTypes; ++type)
        TamsorPopupAppendString(dialog, kReverbPopup, platform::text(10258, 11 + type));
    set_columns();
}

UInstrumentListWindow::~UInstrumentListWindow() = default;

// Of the same row; behind the last one the typing ends.
void UInstrumentListWindow::type_in_next_cell() {
    std::optional<platform::Cell> cell = table_.typing();
    if (!cell || !end_typing() || cell->row >= int(rows_.size())) return;
    while (++cell->column < int(columns_.size()))
        if (is_typed(column_of(*cell)) && CanTypeInCell(row_of(*cell), column_of(*cell)))
            return table_.begin_typing(*cell);
}

// ---- rows

std::vector<ListRow> UInstrumentListWindow::top_rows() const {
    std::vector<ListRow> rows;
    if (!document_) return rows;
    if (view_ == kStaves)
        for (int16_t slot = 0; slot < gPlaySpecHandler.CountSlots(); ++slot)
            rows.push_back(ListRow::of_staff(slot));
    else
        for (const INSTRUMENTLIST list; int(rows.size()) < list.GetNumInstruments();) {
            const int16_t instrument = list.GetInstNum(int(rows.size()));
            const std::vector<InstrumentUse> uses = UsesOfInstrument(instrument);
            const InstrumentUse first = uses.empty() ? InstrumentUse{-1, -1} : uses[0];
            rows.push_back({first.slot, first.entry, instrument, true});
        }
    return rows;
}

std::vector<ListRow> UInstrumentListWindow::rows_within(const ListRow& row) const {
    std::vector<ListRow> rows;
    if (row.of_instrument) {
        for (const InstrumentUse& use : UsesOfInstrument(row.instrument))
            rows.push_back({use.slot, use.entry, row.instrument, true, true});
        if (!rows.empty()) rows.erase(rows.begin());
    } else if (!row.is_audio_track()) {
        for (int16_t entry = 0; entry < kPlayEntries; ++entry)
            rows.push_back(ListRow::of_staff(row.slot, entry));
    }
    return rows;
}

void UInstrumentListWindow::insert_row(const ListRow& row, int parent) {
    const bool opens = parent == platform::TableControl::kTop && !rows_within(row).empty();
    table_.insert(int(rows_.size()), parent, opens);
    rows_.push_back(row);
    if (has_more_columns_ && view_ == kStaves) put_faders(int(rows_.size()) - 1);
    show_row(int(rows_.size()) - 1);
}

// What lies in a row is made when it opens for the first time.
void UInstrumentListWindow::open_row(int row) {
    const bool is_new = opened_.insert(row).second;
    if (is_new)
        for (const ListRow& within : rows_within(rows_.at(size_t(row)))) insert_row(within, row);
}

void UInstrumentListWindow::show_row(int at) {
    ListRow& row = rows_.at(size_t(at));
    if (!row.of_instrument) row = ListRow::of_staff(row.slot, row.entry);
    for (auto [fader, end] = faders_.equal_range(at); fader != end; ++fader) fader->second->refresh();
    for (int column = 0; column < int(columns_.size()); ++column) {
        if (is_view(columns_[size_t(column)])) continue;
        const platform::Cell place{at, column};
        const ListCell cell = CellOfList(row, columns_[size_t(column)]);
        if (is_picture(columns_[size_t(column)]))
            table_.set_cell_icon(place, cell.icon, cell.text);
        else
            table_.set_cell_text(place, cell.text);
        if (is_words(columns_[size_t(column)])) table_.set_cell_menu(place, cell.opens_menu);
    }
}

void UInstrumentListWindow::put_faders(int at) {
    const ListRow& row = rows_.at(size_t(at));
    const auto put = [&](std::unique_ptr<LevelView> view, ListColumn column) {
        faders_.emplace(at, view.get());
        table_.put_view({at, int(std::ranges::find(columns_, column) - columns_.begin())}, std::move(view));
    };
    const auto level = [&](PlayController which) { return MixLevel{which, row.slot, row.entry}; };
    put(std::make_unique<SliderView>(level(kVolumeController)), kVolumeFaderColumn);
    put(std::make_unique<TDialView>(level(kPanController)), kPanDialColumn);
    put(std::make_unique<TDialView>(level(kReverbController)), kReverbDialColumn);
}

void UInstrumentListWindow::show_more_columns() {
    has_more_columns_ = true;
    set_columns();
    make_rows(top_rows());
}

void UInstrumentListWindow::make_rows(const std::vector<ListRow>& tops) {
    while (!rows_.empty()) rows_.pop_back(), table_.erase(int(rows_.size()));
    opened_.clear(), faders_.clear();
    for (const ListRow& row : tops) insert_row(row, platform::TableControl::kTop);
}

void UInstrumentListWindow::InitData() {
    drop_typing();
    const DocumentWindow* front = GetSelectedDocumentWindow();
    const int16_t before = std::exchange(document_, front ? front->GetDocumentID() : int16_t(0));
    const size_t staves_before = names_.size();
    names_ = document_ ? NamesOfSlots() : std::vector<std::string>();
    if (view_ == kInstruments || before != document_ || staves_before != names_.size())
        make_rows(top_rows());
    else
        for (int row = 0; row < int(rows_.size()); ++row) show_row(row);
    show_reverb();
    EnableItems();
}

void UInstrumentListWindow::follow_staves() {
    if (document_ == CurrOrvenaDocClass::CurrentOrvenaDocument && names_ != NamesOfSlots()) InitData();
}

void UInstrumentListWindow::UpdateChange(const PlaySettingChange& change) {
    using enum PlaySettingChange::Kind;
    if (change.kind == kEverything) return InitData();
    if (change.kind == kMasterReverb) return show_reverb();
    if (change.kind == kSplitType) return set_columns(), make_rows(top_rows());
    const bool of_instruments = change.kind == kInstPatch || change.kind == kInstVirtChannel;
    for (int row = 0; row < int(rows_.size()); ++row)
        if (of_instruments ? view_ == kInstruments
                           : change.slot >= 0 && rows_[size_t(row)].slot == change.slot)
            show_row(row);
}

void UInstrumentListWindow::SwitchView(View view) {
    if (view_ == view || !end_typing()) return;
    view_ = view;
    CheckRadioButton(dialog_, kStavesRadio, kInstrumentsRadio,
                     view == kStaves ? kStavesRadio : kInstrumentsRadio);
    set_columns();
    make_rows(top_rows());
    EnableItems();
}

// Beside a staff, instruments are chosen.
bool UInstrumentListWindow::is_typed(ListColumn column) const {
    return IsTypedColumn(column) && (column != kInstrumentColumn || view_ == kInstruments);
}

void UInstrumentListWindow::set_columns() {
    if (view_ == kInstruments)
        columns_ = {kInstrumentColumn, kChannelColumn, kBankColumn,
                    kProgramColumn,    kSoundColumn,   kNameColumn};
    else
        columns_ = {kNameColumn,       kMuteColumn,    kSoloColumn, kRecordColumn,  kVolumeColumn, kPanColumn,
                    kInstrumentColumn, kChannelColumn, kBankColumn, kProgramColumn, kSoundColumn};
    if (view_ == kStaves && SplitType == kSplitByChannel)
        columns_.insert(columns_.begin(), kRecordChannelColumn);

    if (view_ == kStaves && has_more_columns_)
        columns_.insert(columns_.end(),
                        {kReverbColumn, kVolumeFaderColumn, kPanDialColumn, kReverbDialColumn});

    constexpr int kAsTitle = 1, kFaderWidth = 90;
    std::vector<platform::TableColumn> look;
    for (const ListColumn column : columns_)
        look.push_back({.title = std::string(platform::text(300, column + 1)),
                        .alignment = is_words(column) ? platform::TableColumn::Alignment::left
                                                      : platform::TableColumn::Alignment::centre,
                        .width = is_words(column)               ? 0
                                 : column == kVolumeFaderColumn ? kFaderWidth
                                                                : kAsTitle,
                        .editable = is_typed(column)});
    table_.set_columns(look);
    table_.set_tree_column(int(std::ranges::find(columns_, kNameColumn) - columns_.begin()));
}

// ---- what a person does

const ListRow* UInstrumentListWindow::selected_row() const {
    const std::vector<int> selected = table_.selection();
    return selected.empty() ? nullptr : &rows_.at(size_t(selected[0]));
}

void UInstrumentListWindow::press_cell(platform::Cell cell, const platform::Event& event) {
    const ListRow row = row_of(cell);
    const ListColumn column = column_of(cell);
    if (column == kMuteColumn) return gPlaySpecHandler.ToggleStaffMute(row.slot, row.entry);
    if (column == kSoloColumn) return gPlaySpecHandler.ToggleStaffSolo(row.slot, row.entry);
    if (column == kRecordColumn)
        return row.can_record() && !GetPlaybackIsActive()
                   ? gPlaySpecHandler.ToggleStaffRecord(row.slot, row.entry)
                   : void();
    if (row.is_audio_track() || row.is_further_use) return;
    const bool edits = column == kBankColumn ||
                       (event.option() && (column == kInstrumentColumn || column == kChannelColumn ||
                                           column == kProgramColumn || column == kSoundColumn));
    if (edits) return edit_instrument(row);
    if (column == kInstrumentColumn && !GetPlaybackIsActive()) choose_instrument(cell);
    if (column == kSoundColumn && row.has_instrument()) choose_sound(cell);
}

// Nothing also when another document has come to the front meanwhile.
Command UInstrumentListWindow::choose_from(platform::Menu& menu, platform::Cell cell) const {
    const int16_t document = document_;
    const platform::Rect place = table_.place_of(cell);
    const Command chosen = platform::choose_from(menu, table_.form(), {place.left, place.bottom});
    return document == document_ ? chosen : 0;
}

void UInstrumentListWindow::choose_instrument(platform::Cell cell) {
    const ListRow row = row_of(cell);
    const INSTRUMENTLIST list;
    platform::Menu menu = *platform::menu(29530);
    menu.find(command("NoIn"))->checked = row.instrument == kNoPlayValue;
    for (int index = 0; index < list.GetNumInstruments(); ++index)
        menu.items.push_back({.code = index + 1,
                              .text = list.GetInstName(index),
                              .checked = list.GetInstNum(index) == row.instrument});
    const Command chosen = choose_from(menu, cell);
    if (!chosen) return;
    Edit edit(kUndoInstrument);
    const int16_t instrument = chosen == command("NoIn")   ? kNoPlayValue
                               : chosen == command("NewI") ? NewInstrumentDialog()
                                                           : list.GetInstNum(chosen - 1);
    if (instrument >= 0 || chosen == command("NoIn"))
        gPlaySpecHandler.SetStaffInstNum(row.slot, instrument, row.entry);
    edit.end();
}

void UInstrumentListWindow::choose_sound(platform::Cell cell) {
    const int16_t instrument = row_of(cell).instrument,
                  channel = gPlaySpecHandler.GetInstVirtChannel(instrument);
    TMX_PATCH patch = gPlaySpecHandler.GetInstPatch(instrument);
    platform::Menu menu = MenuOfSounds(patch.GetPatchPC(), channel);
    const Command chosen = choose_from(menu, cell);
    if (!chosen) return;
    patch.SetPatchPC(uint8_t(chosen - 1));
    gPlaySpecHandler.SetInstPatch(instrument, patch);
}

void UInstrumentListWindow::edit_instrument(const ListRow& row) {
    if (!GetPlaybackIsActive()) EditInstrumentDialog(row.instrument);
}

void UInstrumentListWindow::press_item(int16_t item) {
    if (item == kListTable) return EnableItems();
    if (item == kEditButton || item == kDeleteButton)
        drop_typing();
    else if (!end_typing())
        return;
    const ListRow* selected = selected_row();
    switch (item) {
        case kSoloAllButton:
        case kUnsoloAllButton:
            return gPlaySpecHandler.SetAllStavesSolo(item == kSoloAllButton);
        case kMuteAllButton:
        case kUnmuteAllButton:
            return gPlaySpecHandler.SetAllStavesMute(item == kMuteAllButton);
        case kEditButton:
            return selected ? edit_instrument(*selected) : void();
        case kNewButton:
            return void(NewInstrumentDialog()), InitData();
        case kDeleteButton:
            return selected ? DeleteInstrument(selected->instrument) : void();
        case kStavesRadio:
        case kInstrumentsRadio:
            return SwitchView(item == kStavesRadio ? kStaves : kInstruments);
        case kAutoCreateBox:
            return SetAutoInstCreate(ToggleButton(dialog_, item));
        case kReverbPopup:
            gPlaySpecHandler.SetGlobalRevType(int16_t(GetTamsorPopupIndex(dialog_, item) - 1));
            return void(transport::leave_fields());
        default:
            return;
    }
}

void UInstrumentListWindow::EnableItems() {
    const bool rests = document_ && !GetPlaybackIsActive();
    const ListRow* selected = selected_row();
    const bool has_instrument = rests && selected && selected->has_instrument();
    EnableDlgItem(dialog_, kEditButton, has_instrument);
    EnableDlgItem(dialog_, kDeleteButton, has_instrument && view_ == kInstruments);
    for (const int16_t item : {kNewButton, kAutoCreateBox}) EnableDlgItem(dialog_, item, rests);
    for (const int16_t item : {kReverbPopup, kReverbField})
        EnableDlgItem(dialog_, item, rests && !GetUseVirtualInstruments());
}

void UInstrumentListWindow::show_reverb() {
    if (!document_) return reverb_level_->SetCText("");
    const int16_t type = gPlaySpecHandler.GetGlobalRevType();
    SetTamsorPopupByIndex(dialog_, kReverbPopup, type >= 0 && type < kReverbTypes ? type + 1 : 0);
    reverb_level_->show(gPlaySpecHandler.GetGlobalRevLevel());
}
