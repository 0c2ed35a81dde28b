#include "app/settings/choosers/selection_dialog.h"

#include <memory>
#include <ranges>

#include "app/dialogs/dialog.h"
#include "app/dialogs/dialog_class.h"
#include "app/settings/choosers/asks.h"
#include "app/settings/choosers/selection_list.h"
#include "app/settings/expressions/executable_shape_dialog.h"
#include "engine/engraving/asks.h"
#include "engine/engraving/items/chord_text.h"
#include "engine/graphics/fonts/character_set.h"
#include "engine/graphics/fonts/document_fonts.h"
#include "engine/graphics/fonts/typed_text.h"
#include "engine/graphics/paths/shape_records.h"
#include "engine/layout/asks.h"
#include "engine/records/tags.h"
#include "engine/score/chords/fret_group.h"
#include "engine/score/performance/exec_shape.h"
#include "engine/score/pitch/key.h"
#include "engine/store/notices.h"
#include "engine/store/undo/edits.h"
#include "engine/utility/message_box.h"
#include "engine/utility/texts/texts.h"
#include "engine/utility/texts/unicode.h"
#include "platform/event.h"
#include "platform/windows/busy_cursor.h"
#include "texts/10007-expressions.h"
#include "texts/10200-selections.h"
#include "texts/10213-stem-connections.h"
#include "texts/10245-fretted-instruments.h"
#include "texts/2500-expression-edits.h"
#include "texts/304-messages.h"
#include "texts/4600-edits.h"

namespace {

class SHAPESELREC : public KCTamsorDialog {
public:
    SHAPESELREC(SelectionList list, int32_t title, int16_t number, bool select_only)
        : KCTamsorDialog(8001),
          number(number),
          list_(std::move(list)),
          title_(title),
          select_only_(select_only) {}

    int16_t number;
    bool edited = false;

private:
    enum Item : int16_t {
        kOk = 1,
        kCancel,
        kGrid,
        kScroller,
        kCreate,
        kEdit,
        kDuplicate,
        kMoveEarlier,
        kMoveLater,
        kCharacterLabel,
        kCharacter,
        kFontName,
        kFretboards,
        kCopyFretboards,
    };

    bool OnInitDialog() override;
    intptr_t OnWM_COMMAND(int item, int notify, intptr_t, intptr_t) override;
    intptr_t OnMSG(unsigned message, intptr_t wParam, intptr_t lParam) override;

    const ORVENAFONT* font() const { return std::get_if<ORVENAFONT>(&list_.data); }
    const CreateEditFretboardCallbackData* chord() const {
        return std::get_if<CreateEditFretboardCallbackData>(&list_.data);
    }
    void make_grid();
    void show_items_of_kind();
    void list_anew(int current, const std::vector<int16_t>& selected = {});
    void SelectionChanged();
    void CheckDependencies();
    bool DoCharSelect(char32_t typed);

    void create_or_edit(bool create);
    void HandleDuplicate();
    bool can_move(int step) const;
    void HandleMoveItem(int step);
    void show_fretboards();
    void copy_fretboards();

    SelectionList list_;
    const int32_t title_;
    const bool select_only_;
    SelectionGrid* grid_ = nullptr;
};

bool SHAPESELREC::OnInitDialog() {
    std::string title = HardGetString(title_);
    if (std::string name; list_.kind == kFretGroupTag && chord() &&
                          ChordToChordString(chord()->chord, name, false, EKeySig(chord()->key)))
        title += " " + FromDocumentText(name);
    SetWindowText(dialog(), title);
    show_items_of_kind();
    make_grid();
    list_anew(number);
    SetDlgFocus(font() ? kCharacter : kGrid);
    return false;
}

void SHAPESELREC::make_grid() {
    using enum SelectionGrid::Choice;
    const bool several = !select_only_ && list_.kind > kSelectStemConnection;
    auto grid = std::make_unique<SelectionGrid>(GetDlgItem(kScroller), title_ == kShowFretboardsTitle ? kNone
                                                                       : several ? kSeveral
                                                                                 : kOne);
    grid->size_for = std::bind_front(&SelectionList::GridFor, &list_);
    grid->paint_cell = std::bind_front(&SelectionList::Draw, &list_);
    grid->on_select = [this] { SelectionChanged(); };
    grid->on_double_click = [this] { SendDlgMessage(dialog(), WM_COMMAND, kOk, 0); };
    grid_ = grid.get();
    SetDlgItemView(dialog(), kGrid, std::move(grid), true);
}

// Only the list of text expressions can be changed here.
void SHAPESELREC::show_items_of_kind() {
    const bool changes = list_.kind == kTextExpressionTag && !select_only_;
    for (const Item item : {kCreate, kEdit})
        ShowHideDlgControl(item, changes && std::holds_alternative<CreateEditExprData*>(list_.data));
    for (const Item item : {kDuplicate, kMoveEarlier, kMoveLater}) ShowHideDlgControl(item, changes);
    for (const Item item : {kCharacterLabel, kCharacter, kFontName}) ShowHideDlgControl(item, font());
    if (font()) SetDlgItemText(kFontName, GetOrvenaFontName(font()->id));

    ShowHideDlgControl(kFretboards, title_ == kCopyFretboardsTitle && chord());
    ShowHideDlgControl(kCopyFretboards, title_ == kChooseFretboardTitle && chord() && !select_only_);
    ShowHideDlgControl(kCancel, title_ != kShowFretboardsTitle);
    if (title_ == kShowFretboardsTitle) SetDlgItemText(kOk, kFretboardsDoneButton);
    if (list_.kind == kSelectStemConnection) SetDlgItemText(kOk, kConnectionsDoneButton);
}

void SHAPESELREC::list_anew(int current, const std::vector<int16_t>& selected) {
    list_.CreateCmperList();
    std::set<int> indexes;
    for (const int16_t one : selected) indexes.insert(list_.CMPERToIndex(one));
    indexes.erase(-1);
    grid_->Show(list_.CountObjects(), list_.CMPERToIndex(current), indexes);
    SelectionChanged();
}

void SHAPESELREC::SelectionChanged() {
    if (grid_->count() > 0) number = int16_t(list_.IndexToCMPER(grid_->current()));
    if (font()) {
        const CharacterSet& set = CharacterSetOf(font()->id);
        const char16_t shown =
            (set.names_glyphs() ? CharacterSet::of(kMacCharacterSets) : set).to_unicode(number);
        SetDlgItemText(kCharacter, number < ' ' ? "" : to_utf8({&shown, 1}));
    }
    CheckDependencies();
}

void SHAPESELREC::CheckDependencies() {
    const size_t selected = grid_->selected().size();
    EnableDlgItem(kOk, list_.kind == kTextExpressionTag
                           ? selected == 1
                           : grid_->count() > 0 || title_ == kShowFretboardsTitle);
    EnableDlgItem(kEdit, selected == 1);
    EnableDlgItem(kDuplicate, selected > 0);
    EnableDlgItem(kFretboards, selected > 0);
    EnableDlgItem(kMoveEarlier, can_move(-1));
    EnableDlgItem(kMoveLater, can_move(1));
}

// The keys of a music font are those of the Roman letters with the same codes.
bool SHAPESELREC::DoCharSelect(char32_t typed) {
    if (!font() || !IsDlgItemFocused(kCharacter) || typed < ' ') return false;
    const CharacterSet& set = CharacterSetOf(font()->id);
    const std::optional<std::string> code = (set.names_glyphs() ? CharacterSet::of(kMacCharacterSets) : set)
                                                .from_unicode(std::u16string{char16_t(typed)});
    if (typed <= 0xFFFF && code && code->size() == 1) grid_->Select(uint8_t(code->front()));
    return true;
}

intptr_t SHAPESELREC::OnMSG(unsigned message, intptr_t wParam, intptr_t lParam) {
    switch (message) {
        case WM_KEYDOWN:
            return grid_->MoveByKey(uint16_t(wParam));
        case WM_CHAR:
            return DoCharSelect(char32_t(wParam));
        case WM_VSCROLL:
            return grid_->HandleScrollBar(wParam, low_word(lParam)), 1;
        default:
            return 0;
    }
}

intptr_t SHAPESELREC::OnWM_COMMAND(int item, int notify, intptr_t, intptr_t) {
    if (notify != kItemHit) return 0;
    if (item == kCreate || item == kEdit) create_or_edit(item == kCreate);
    if (item == kDuplicate) HandleDuplicate();
    if (item == kMoveEarlier || item == kMoveLater) HandleMoveItem(item == kMoveLater ? 1 : -1);
    if (item == kFretboards) show_fretboards();
    if (item == kCopyFretboards) copy_fretboards();
    if (item == kCreate || item == kEdit || item == kDuplicate)
        SetDlgFocus(IsDlgItemEnabled(dialog(), kOk) ? kOk : kCancel);
    return 1;
}

void SHAPESELREC::create_or_edit(bool create) {
    int16_t made = create ? int16_t(0) : number;
    if (!list_.CreateOrEdit(GetDialogWindow(dialog()), made, create)) return;  // a step of its own
    edited |= !create;
    list_anew(made);
}

void SHAPESELREC::HandleDuplicate() {
    std::vector<int16_t> copies;
    Edit edit(kUndoDuplicateDefinition);
    for (const int index : grid_->selected()) {
        SpinCursor();
        auto copy = int16_t(list_.IndexToCMPER(index));
        if (list_.Duplicate(GetDialogWindow(dialog()), copy)) copies.push_back(copy);
    }
    edit.end();
    if (!copies.empty()) list_anew(copies.back(), copies);
}

bool SHAPESELREC::can_move(int step) const {
    return !grid_->selected().empty() && !grid_->selected().contains(step < 0 ? 0 : grid_->count() - 1);
}

// The one in front goes first, so that a run stays in its order.
void SHAPESELREC::HandleMoveItem(int step) {
    if (!can_move(step)) return;
    std::vector<int> order(grid_->selected().begin(), grid_->selected().end());
    if (step > 0) std::ranges::reverse(order);
    std::set<int> moved;
    Edit edit(kUndoMoveDefinition);
    for (const int index : order) {
        list_.Swap(GetDialogWindow(dialog()), index, step);
        moved.insert(index + step);
    }
    edit.end();
    grid_->Show(grid_->count(), grid_->current() + step, moved);
    SelectionChanged();
}

void SHAPESELREC::show_fretboards() {
    CreateEditFretboardCallbackData shown = *chord();
    const auto groups = uint16_t(number);
    const bool plain = groups == kMajorFretGroups || groups == kMinorFretGroups;
    shown.chord.suffix = plain ? uint16_t(0) : groups;
    if (plain) set_bits(shown.chord.rootWord, kChordRootLowercase, groups == kMinorFretGroups);
    int16_t first = 1;
    SelectionDialog(GetDialogWindow(dialog()), kShowFretboardsTitle, nullptr, kFretGroupTag, kAnyShape,
                    nullptr, &first, shown, nullptr, true);
}

void SHAPESELREC::copy_fretboards() {
    int16_t suffix = 0;
    if (!SelectionDialog(GetDialogWindow(dialog()), kCopyFretboardsTitle, nullptr, kChordSuffixTag, kAnyShape,
                         nullptr, &suffix, list_.data, nullptr, true))
        return;
    KCFretGroup::DuplicateAll(chord()->chord, uint16_t(suffix));
    list_anew(number);
}

}  // namespace

bool SelectionDialog(WindowRef parent, int32_t title, bool* text_mode, int16_t kind, SHAPE_TYPE type,
                     CreateEditCallback edit, int16_t* number, const SHAPE_USERDATA& data, bool* edited,
                     bool select_only) {
    if (auto* const* expression = std::get_if<CreateEditExprData*>(&data))
        (*expression)->noteAttached = kind == kNoteExpressionTag && IsExprNoteAttached();
    if (kind == kNoteExpressionTag) kind = kShapeExpressionTag;
    if (kind == kShapeExpressionTag && text_mode && *text_mode) kind = kTextExpressionTag;
    const int16_t first = kind == kSelectArrowhead;  // the caller counts them from 1

    SHAPESELREC dialog({kind, type, edit, data, title == kCopyFretboardsTitle}, title,
                       int16_t(*number - first), select_only);
    const bool chosen = dialog.DoModal(parent);
    if (edited) *edited = dialog.edited;
    if (!chosen) return false;
    if (text_mode) *text_mode = kind == kTextExpressionTag;
    *number = int16_t(dialog.number + first);
    return true;
}

// Nothing here makes or edits a definition.
bool ArticulationSelectionDialog(WindowRef parent, int16_t* number, bool* edited, bool select_only) {
    const CreateEditCallback CreateEditArticulationCallback = [](WindowRef, int16_t*, SHAPE_TYPE,
                                                                 const SHAPE_USERDATA&) { return false; };
    return SelectionDialog(parent, kArticulationSelectionTitle, nullptr, kArticulationTag, kAnyShape,
                           CreateEditArticulationCallback, number, {}, edited, select_only);
}

uint16_t ChooseChordSuffix(platform::Window* over) {
    int16_t suffix = 0;
    SelectionDialog(over, kSuffixSelectionTitle, nullptr, kChordSuffixTag, kAnyShape, nullptr, &suffix, {},
                    nullptr, true);
    return uint16_t(suffix);
}

uint16_t ChooseOtherChordSuffix(platform::Window* over, const std::string& typed) {
    const bool wanted =
        TmxMessageBox(over, kYesNoBox | kCautionSign, kAskForAnotherSuffix, typed) == kYesAnswer;
    return wanted ? ChooseChordSuffix(over) : uint16_t(0);
}

int16_t SelectStaffExpression(WindowRef parent, int16_t number, bool& text_mode) {
    bool edited = false;
    Edit edit(kUndoSelectExpression);
    SelectionDialog(parent, kExpressionSelectionTitle, &text_mode, kShapeExpressionTag, kAnyShape,
                    CreateEditShapeExpressionCallback, &number, {}, &edited);
    edit.end();
    if (edited) {
        notices::times_settled(false);
        NewUpdateMusicView(kUpdateNow);
    }
    return number;
}

bool CreateEditShapeCallback(WindowRef parent, int16_t* shape, SHAPE_TYPE type, const SHAPE_USERDATA&) {
    const bool create = *shape == 0;
    if (create) *shape = SHAPEDEF::GetNewShapeID();
    int16_t designed = *shape;
    return ShapeDesignerDialog(parent, designed, create, type);
}

bool CreateEditExecutableShapeCallback(WindowRef parent, int16_t* number, SHAPE_TYPE, const SHAPE_USERDATA&) {
    EXECSHAPE shape;
    if (*number == 0) *number = EXECSHAPE::GetNewExecShapeCmper();
    if (!shape.LoadExecShape(*number)) shape = EXECSHAPE();
    if (*number == 0 || !ExecutableShapeDesignerDialog(parent, *number, shape)) return false;
    shape.SaveExecShape(*number);
    return true;
}

bool EditShapeDirect(WindowRef parent, int16_t shape, SHAPE_TYPE type) {
    return shape != 0 && SHAPEDEF::Exist(shape) && ShapeDesignerDialog(parent, shape, false, type);
}
