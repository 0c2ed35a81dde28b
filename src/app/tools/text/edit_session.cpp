#include "app/tools/text/edit_session.h"

#include "app/dialogs/context_menu.h"
#include "app/shell/tool_messages.h"
#include "app/tools/text/text_menu.h"
#include "engine/graphics/fonts/missing_characters.h"
#include "engine/store/current_document.h"
#include "engine/store/undo/undo_commands.h"
#include "engine/store/undo/undo_info.h"
#include "engine/store/undo/undo_steps.h"
#include "engine/utility/message_box.h"
#include "engine/utility/texts/unicode.h"
#include "platform/windows/alerts.h"
#include "texts/3700-text-edits.h"

namespace {

bool is_in_history(uint32_t step) { return DOCUNDOINFO().GetUndoInfo(step); }

}  // namespace

std::string TextTypedBy(const platform::Event& key) {
    if (key.option() || key.control()) return {};
    if (key.key == platform::kKeypadPointKey) return ".";
    const char32_t character = key.character;
    const bool spaces = key.key == platform::kTabKey || key.key == platform::kReturnKey;
    if (character < U' ' && !spaces) return {};
    if (character <= 0xFFFF) return to_utf8(std::u16string(1, char16_t(character)));
    return to_utf8(
        std::u16string{char16_t(0xD7C0 + (character >> 10)), char16_t(0xDC00 | (character & 0x3FF))});
}

bool EDIT_TEXT_BLOCK_SESSION::Change(int32_t undo_name, const std::function<bool()>& change) {
    if (undo_name == kUndoTyping && typing_ &&
        GetLastTransaction() == GetCurrentOrvenaDocumentTransaction()) {
        bool changed = false;
        StoreInLastStep([&] { changed = change(); });  // a foreign letter may bring a font
        typing_ = true;
        return changed;
    }
    Snapshot before = snapshot();
    Edit edit(undo_name);
    const uint32_t id = GetCurrentUndoID();
    if (!change()) return edit.end(), false;
    edit.end(true);
    steps_.erase(steps_.begin() + std::ptrdiff_t(done_), steps_.end());
    steps_.push_back({id, std::move(before), snapshot()});
    ++done_;
    typing_ = undo_name == kUndoTyping;
    return true;
}

// ---- keys, mouse and clipboard

bool EDIT_TEXT_BLOCK_SESSION::DoKey(const platform::Event& key) {
    if (MoveCaret(key)) return true;
    if (key.command()) {
        if (key.character) platform::beep();
        return true;
    }
    const int32_t from = selection().start(), to = selection().end();
    const int32_t one = selection().empty();
    // Shift+Backspace comes as the Clear key.
    if (key.character == platform::kBackspaceKey)
        Change(kUndoTyping, [&] { return DeleteRange(from - one, to); });
    else if (key.key == platform::kDeleteKey)
        Change(kUndoClearText, [&] { return DeleteRange(from, to + one); });
    else if (key.key == platform::kKeypadClearKey)
        Change(kUndoClearText, [&] { return DeleteRange(from, to); });
    else if (const std::string text = TextTypedBy(key); !text.empty())
        DoType(text);
    else
        return false;
    return true;
}

bool EDIT_TEXT_BLOCK_SESSION::take_typed(int32_t undo_name, const std::function<bool(std::string&)>& type) {
    std::string missing;
    const bool taken = Change(undo_name, [&] { return type(missing); });
    if (!missing.empty())
        TmxMessageBox(nullptr, kOkBox | kCautionSign, AboutMissingCharacter(missing), missing);
    return taken;
}

void EDIT_TEXT_BLOCK_SESSION::DoType(std::string_view text) {
    take_typed(kUndoTyping, [&](std::string& missing) { return TypeText(text, missing); });
}

bool EDIT_TEXT_BLOCK_SESSION::DoCut() {
    return Change(kUndoCutText,
                  [this] { return DoCopy() && DeleteRange(selection().start(), selection().end()); });
}

bool EDIT_TEXT_BLOCK_SESSION::DoPaste() {
    return take_typed(kUndoPasteText, [this](std::string& missing) { return PasteText(missing); });
}

void EDIT_TEXT_BLOCK_SESSION::DoPasteSpecial(std::string_view text, bool has_caret_commands) {
    Change(kUndoPasteText, [&] { return ReplaceSelection(text, has_caret_commands); });
}

bool EDIT_TEXT_BLOCK_SESSION::DoClick(const platform::Event& press) {
    const TB_CURS_RGN region = GetCursorRegion(ToEHPOINT(press.point));
    if (region == kOutsideText) return false;
    FinishComposition();
    if (press.control())
        context_menu(press);
    else if (region == kInsideText)
        TrackSelection(press);
    else
        resize(press, region);
    return true;
}

void EDIT_TEXT_BLOCK_SESSION::resize(const platform::Event& press, TB_CURS_RGN edges) {
    const EHRECT halo = TrackResize(ToEHPOINT(press.point), edges, press.shift());
    host_.AtText([&] {
        Change(kUndoEditText, [&] {
            const EPOINT before = m_Origin;
            if (!Resize(halo)) return false;
            host_.FrameResized({m_Origin.x - before.x, m_Origin.y - before.y});
            return true;
        });
    });
}

void EDIT_TEXT_BLOCK_SESSION::context_menu(const platform::Event& press) {
    constexpr int16_t kEditorContextMenu = 18501;
    UTamsorContextMenu menu;
    if (!menu.ITamsorContextMenu(host_.view(), press.point, kEditorContextMenu)) return;
    AdjustContextMenuTextMenu(*this, *menu.GetPopupMenu());
    if (const platform::Command chosen = menu.DoTamsorContextMenu(0))
        host_.AtText([&] { DoTextMenuCommand(nullptr, chosen, this); });
}

// ---- undo

// Any new step of the document has dropped those that were undone.
bool EDIT_TEXT_BLOCK_SESSION::RedoIsAvailable() const {
    return done_ < steps_.size() && is_in_history(steps_[done_].id);
}

bool EDIT_TEXT_BLOCK_SESSION::UndoEdit(uint32_t step) {
    if (!UndoIsAvailable()) return false;
    typing_ = false;
    const size_t before = done_;
    while (done_ > 0 && steps_[done_ - 1].id >= step) --done_;
    TamsorUndo(step);
    if (done_ != before) host_.AtText([this] { CopyEditTextBlock(steps_[done_].before); });
    return true;
}

bool EDIT_TEXT_BLOCK_SESSION::RedoEdit(uint32_t step) {
    if (!RedoIsAvailable()) return false;
    typing_ = false;
    const size_t before = done_;
    while (done_ < steps_.size() && steps_[done_].id <= step) ++done_;
    TamsorRedo(step + 1);
    if (done_ != before) host_.AtText([this] { CopyEditTextBlock(steps_[done_ - 1].after); });
    return true;
}

void EDIT_TEXT_BLOCK_SESSION::StoreInLastStep(const std::function<void()>& store) {
    Edit edit(kUndoNameSystem);
    store();
    edit.end();
    typing_ = false;
    if (done_) steps_[done_ - 1].after = snapshot();
}

void EDIT_TEXT_BLOCK_SESSION::FoldSteps(int32_t undo_name, const std::function<void()>& store,
                                        uint32_t first) {
    if (RedoIsAvailable())
        DeleteUndoTransactions(CurrOrvenaDocClass::CurrentOrvenaDocument, steps_[done_].id, kLastTransaction);
    if (!first && done_) first = steps_.front().id;
    steps_.clear();
    done_ = 0;
    typing_ = false;

    // Kept though empty: only folding drops the empty ones before it.
    Edit edit(undo_name);
    store();
    edit.end(first != 0);
    if (!first) return;
    if (!is_in_history(first)) first = GetNextTransactionID(first, true);  // the history is only so long
    MergeUndoTransactions(first, kLastTransaction, undo_name);
}
