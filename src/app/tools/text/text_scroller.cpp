#include "app/tools/text/text_scroller.h"

#include "app/dialogs/dialog.h"
#include "app/dialogs/focus.h"
#include "app/dialogs/items/items.h"
#include "app/dialogs/items/typed_items.h"
#include "app/dialogs/record.h"
#include "app/tools/text/text_menu.h"
#include "engine/graphics/contexts/gstate.h"
#include "engine/graphics/contexts/paint.h"
#include "engine/graphics/fonts/default_fonts.h"
#include "engine/graphics/fonts/typed_text.h"
#include "engine/store/options/option_variables.h"
#include "engine/store/tables/raw_texts.h"
#include "engine/store/undo/undo_commands.h"
#include "engine/text/caret_text.h"
#include "engine/utility/scoped_value.h"
#include "platform/controls/drawn.h"
#include "platform/drawing/canvas.h"
#include "platform/event.h"
#include "platform/windows/look.h"
#include "platform/windows/view.h"
#include "texts/3700-text-edits.h"

namespace {

using platform::command;

constexpr DUNIT kFieldMargin = 8;
constexpr OVPU kFieldTextHeight = 13824;

EFONTIDX font_of_field(TEXT_BLOCK_TYPE type, int16_t kind) {
    constexpr auto kFontGroupNames = EFONTIDX(33), kFontShortGroupNames = EFONTIDX(39);
    switch (type) {
        case kUnknownBlock:
        case kNameBlock:
        case kStaffNameBlock:
            return kFontStaffNames;
        case kShortStaffNameBlock:
            return kFontShortStaffNames;
        case kGroupNameBlock:
            return kFontGroupNames;
        case kShortGroupNameBlock:
            return kFontShortGroupNames;
        case kLyricBlock:
            return kind == kChorusText ? kFontChoruses : kind == kSectionText ? kFontSections : kFontVerses;
        case kExpressionBlock:
            return kFontExpressions;
        default:
            return kFontTextBlocks;
    }
}

int32_t command_of_field_key(const platform::Event& key) {
    if (!key.command()) return 0;
    return key.key == 'A'   ? command("sall")
           : key.key == 'C' ? command("copy")
           : key.key == 'V' ? command("past")
           : key.key == 'X' ? command("cut ")
                            : 0;
}

}  // namespace

EDIT_TEXT_SCROLLER::EDIT_TEXT_SCROLLER()
    : overlay_([this](const EFRECT&, float) {
          InvalidateCntlRect(GetDlgItem(dialog_, setup_.text), nullptr, false);
      }) {}

EDIT_TEXT_SCROLLER::~EDIT_TEXT_SCROLLER() { drop_editor(); }

void EDIT_TEXT_SCROLLER::IEDIT_TEXT_SCROLLER(EDLG dialog, const Setup& setup) {
    dialog_ = dialog;
    setup_ = setup;
    CreateDlgDisplayWnd(dialog, setup.text, EditTextFrameProc, this);
    if (TMXDLGSTUFF* record = FindTmxDlgStuff(dialog)) record->wanted |= MC_MS_DEAD_CMD_KEYS;
}

// ---- where it shows

platform::View& EDIT_TEXT_SCROLLER::view() {
    return *item_as<platform::DrawnControl>(dialog_, setup_.text)->view();
}

void EDIT_TEXT_SCROLLER::at_text(platform::Canvas& canvas, const std::function<void()>& work) {
    const StValue<GState> state(GState::CurGState, GState());
    const PaintScope paint(canvas, setup_.percent);
    GState::CurGState.view_scaling = setup_.percent;
    GState::CurGState.SetDeviceUpperLeft(kFieldMargin, -scroll_pos_);
    work();
}

void EDIT_TEXT_SCROLLER::AtText(const std::function<void()>& work) {
    platform::Canvas no_ink;
    at_text(no_ink, work);
}

void EDIT_TEXT_SCROLLER::Draw(platform::Canvas& canvas) {
    at_text(canvas, [this] { overlay_.paint_below_music(), overlay_.paint_above_music(); });
    if (active_ && setup_.focus_frame)
        canvas.stroke_rectangle(view().bounds(), {.color = platform::look().accent, .width = 2});
}

OVPU EDIT_TEXT_SCROLLER::frame_width() const {
    EHRECT client;
    GetCntlClientRect(GetDlgItem(dialog_, setup_.text), client);
    return std::max(GState::CurGState.HUNITtoOVPU_X(client.right - 2 * kFieldMargin), OVPU(1));
}

void EDIT_TEXT_SCROLLER::resized() {
    if (!editor_) return;
    AtText([this] {
        editor_->m_TextBlock.width = saturated<int16_t>(frame_width().value);
        editor_->Format();
        editor_->Show();
        ScaleScrollBar();
    });
}

void EDIT_TEXT_SCROLLER::Activate(bool on) {
    active_ = on && setup_.can_activate;
    if (editor_) AtText([this] { editor_->FinishComposition(), editor_->SetActiveStatus(active_); });
}

void EDIT_TEXT_SCROLLER::UpdateFontDescription() {
    if (!setup_.font_description) return;
    const auto [style, same] = GetTargetStyle(editor_.get());
    SetDlgItemEFontDescription(dialog_, setup_.font_description, style.font, same);
}

// ---- its text

// The steps of what wasn't saved undo nothing any more.
void EDIT_TEXT_SCROLLER::drop_editor() {
    if (editor_) editor_->FoldSteps(kUndoSaveText, [] {});
    editor_.reset();
}

void EDIT_TEXT_SCROLLER::load(std::string_view text, const ORVENAFONT& font,
                              const TEXT_BLOCK_ENVIRON& environ, EDIT_TEXT_BLOCK::Frame frame) {
    const std::string kept(text);  // dropping the editor touches the store
    drop_editor();
    scroll_pos_ = 0;
    editor_ = std::make_unique<EDIT_TEXT_BLOCK_SESSION>(static_cast<TextEditorHost&>(*this));
    editor_->m_Environ = environ;
    act([&] {
        frame.width = frame_width(), frame.height = kFieldTextHeight;
        editor_->LoadEditRawTextBlock(kept, font, frame);
        editor_->SetActiveStatus(active_);
        return true;
    });
}

void EDIT_TEXT_SCROLLER::SetupScrollerTextBlock(std::string_view text) {
    const ORVENAFONT font{DefaultFont_Dialog_Small(), 9, 0};
    kind_ = 0, number_ = 0, slot_ = kFontTextBlocks;
    load(MakeCaretText(FitText(text, font.id), font.id), font, {});
}

void EDIT_TEXT_SCROLLER::LoadScrollerTextBlock(std::string_view text, int16_t kind, TEXT_BLOCK_TYPE type,
                                               const TEXT_BLOCK_ENVIRON& environ) {
    kind_ = kind, number_ = 0, slot_ = font_of_field(type, kind);
    load(text, OrvenaFonts[slot_], environ);
}

void EDIT_TEXT_SCROLLER::LoadScrollerTextBlock(uint16_t number, int16_t kind, TEXT_BLOCK_TYPE type,
                                               const TEXT_BLOCK_ENVIRON& environ) {
    LoadScrollerTextBlock(get_text(kind, number), kind, type, environ);
    number_ = number;
}

void EDIT_TEXT_SCROLLER::LoadScrollerTextBlock(const FORMATTED_TEXT_BLOCK& text, TEXT_BLOCK_TYPE type,
                                               const TEXT_BLOCK_ENVIRON& environ) {
    const NEWTEXTBLOCK& layout = text.m_TextBlock;
    kind_ = type == kExpressionBlock ? kExpressionText : kBlockText;
    number_ = 0, slot_ = font_of_field(type, kind_);
    load(text.GetText(), OrvenaFonts[slot_], environ,
         {{}, {}, layout.lineSpacing, layout.GetLineSpacingIsPercent(), true});
}

void EDIT_TEXT_SCROLLER::LoadScrollerTextBlock(const NEWTEXTBLOCK& block, TEXT_BLOCK_TYPE type,
                                               const TEXT_BLOCK_ENVIRON& environ) {
    kind_ = type == kExpressionBlock ? kExpressionText : kBlockText;
    number_ = block.rawText;
    slot_ = type <= kNameBlock || type == kLyricBlock ? kFontTextBlocks : font_of_field(type, kind_);
    load(get_text(kind_, number_), OrvenaFonts[slot_], environ,
         {{}, {}, block.lineSpacing, block.GetLineSpacingIsPercent(), block.GetWordWrap()});
}

uint16_t EDIT_TEXT_SCROLLER::SaveScrollerTextBlock() {
    if (!editor_ || !kind_) return number_;
    AtText([this] { editor_->FinishComposition(); });
    if (!number_) number_ = GetNewTextBlockNumber(kind_);
    editor_->FoldSteps(setup_.undo_name ? setup_.undo_name : kUndoSaveText,
                       [this] { editor_->SaveRawTextBlock(kind_, number_); });
    return number_;
}

// ---- what a person does

bool EDIT_TEXT_SCROLLER::act(const std::function<bool()>& action, bool show_start) {
    if (!editor_) return false;
    bool done = false;
    AtText([&] { done = action(); });
    if (done)
        AtText([&] {
            ScaleScrollBar();
            const auto lines = editor_->GetSelCoords();
            AutoScrollLine(show_start ? lines.start : lines.end);
        });
    UpdateFontDescription();
    return done;
}

void EDIT_TEXT_SCROLLER::TextCommitted(const std::string& text) {
    act([&] { return setup_.editable && (editor_->DoType(text), true); });
}

bool EDIT_TEXT_SCROLLER::DoKey(const platform::Event& key) {
    if (key.key == platform::kEnterKey) return PostDlgMessage(dialog_, WM_COMMAND, 1, 0), true;
    if (key.key == platform::kPageUpKey || key.key == platform::kPageDownKey)
        return HandleScrollBar(key.key == platform::kPageUpKey ? kPageUp : kPageDown, 0), true;
    if (const int32_t code = command_of_field_key(key)) return DoMenuCommand(code), true;
    const bool grows = key.shift() && (key.key == platform::kRightKey || key.key == platform::kDownKey ||
                                       key.key == platform::kEndKey);
    return act(
        [&] { return setup_.editable && !key.command() ? editor_->DoKey(key) : editor_->MoveCaret(key); },
        !grows);
}

bool EDIT_TEXT_SCROLLER::run_command(int32_t code) {
    if (code == command("copy")) return editor_->DoCopy(), true;
    if (code == command("sall")) return editor_->DoSelectAll(), true;
    if (!setup_.editable) return false;
    editor_->FinishComposition();
    if (code == command("cut ")) return editor_->DoCut(), true;
    if (code == command("past")) return editor_->DoPaste(), true;
    if (code == command("undo")) return editor_->UndoEdit(editor_->GetLastTransaction()), resized(), true;
    if (code == command("redo")) return editor_->RedoEdit(editor_->GetNextTransaction()), resized(), true;
    return DoTextMenuCommand(GetCntlParentEWND(GetDlgItem(dialog_, setup_.text)), code, editor_.get(), slot_);
}

bool EDIT_TEXT_SCROLLER::DoMenuCommand(int32_t code) {
    return act([&] { return run_command(code); });
}

void EDIT_TEXT_SCROLLER::AdjustMenus(platform::Menu& menu) {
    if (!editor_) return;
    AdjustScrollerTextMenu(*editor_, setup_.features, menu);
    const auto enable = [&](int32_t code, bool on) {
        platform::MenuItem* item = menu.find(code);
        if (item) item->enabled = on;
        return item;
    };
    const bool selected = !editor_->selection().empty();
    enable(command("cut "), selected && setup_.editable);
    enable(command("copy"), selected);
    enable(command("past"), setup_.editable && editor_->CouldPaste());
    if (platform::MenuItem* item = enable(command("undo"), editor_->UndoIsAvailable()))
        GetUndoString(item->text, !item->enabled);
    if (platform::MenuItem* item = enable(command("redo"), editor_->RedoIsAvailable()))
        GetRedoString(item->text, !item->enabled);
}

bool EDIT_TEXT_SCROLLER::TakeDialogMessage(unsigned message, intptr_t wParam, intptr_t lParam) {
    if (message == MAC_SPECIFIC && wParam == MC_ADJUSTMENUS)
        return AdjustMenus(*reinterpret_cast<platform::Menu*>(lParam)), true;
    if (message == WM_COMMAND && is_menu_command(lParam))
        return IsDlgItemFocused(dialog_, setup_.text) && DoMenuCommand(int32_t(wParam));
    const int16_t item = high_word(lParam);
    if (message != WM_VSCROLL || !item || (item != setup_.text && item != setup_.scroll_bar)) return false;
    HandleScrollBar(ScrollCode(wParam), low_word(lParam));
    return true;
}

intptr_t EditTextFrameProc(ControlRef control, unsigned message, intptr_t wParam, intptr_t lParam,
                           void* scroller) {
    EDIT_TEXT_SCROLLER& field = *static_cast<EDIT_TEXT_SCROLLER*>(scroller);
    switch (message) {
        case WM_GETDLGCODE:
            return kWantsAllKeys;
        case WM_SIZE:
            return field.resized(), 0;
        case WM_PAINT:
            return field.Draw(paint_canvas(lParam)), 0;
        case WM_SETFOCUS:
        case WM_KILLFOCUS:
            return field.Activate(message == WM_SETFOCUS), 0;
        case WM_SETCURSOR: {
            EHPOINT place;
            GET_WM_MOUSE_PNT(wParam, lParam, &place);
            bool set = false;
            if (field.editor_) field.AtText([&] { set = field.editor_->AdjustCursor(place); });
            return set;
        }
        case WM_KEYDOWN:
            return field.DoKey(*reinterpret_cast<const platform::Event*>(lParam));
        case WM_LBUTTONDOWN:
        case WM_LBUTTONDBLCLK: {
            platform::Event press = *reinterpret_cast<const platform::Event*>(wParam);
            if (!field.setup_.editable)
                press.modifiers &= uint16_t(~platform::kControl);  // its menu changes text
            return field.act([&] { return field.editor_->DoClick(press) && press.control(); }), 0;
        }
        case WM_DESTROY:
            if (field.editor_) field.AtText([&] { field.editor_->SetActiveStatus(field.active_ = false); });
            return 0;
        default:
            return DefCntlProc(control, message, wParam, lParam);
    }
}
