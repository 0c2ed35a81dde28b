#include "engine/store/undo/undo_commands.h"

#include <algorithm>

#include "engine/store/asks.h"
#include "engine/store/notices.h"
#include "engine/store/parts/part_definition.h"
#include "engine/store/undo/undo_change_log.h"
#include "engine/store/undo/undo_info.h"
#include "engine/store/undo/undo_log_file.h"
#include "engine/store/undo/undo_steps.h"
#include "engine/utility/texts/texts.h"
#include "texts/10011-undo-and-redo.h"

namespace {

constexpr size_t kLongestName = 127;  // bytes of a step's name that menus and message bar show

std::string short_name(const std::string& name) {
    return std::string(platform::cut_text(name, kLongestName));
}

void refresh() {
    RefreshAfterCancel();
    const int16_t part = CurrOrvenaDocClass::CurrentOrvenaPart;
    if (part && !KCPartDefinition::Exist(uint16_t(part))) SetCurrentOrvenaPart(0, true);
    notices::steps_played();
}

void undo_one() {
    DOCUNDOINFO step;
    step.GetCurrentUndoInfo(true);
    BuildMessageBarUndoString(step.GetString(), false);
    UndoOrvenaEdit();
    notices::step_undone(step);
}

void redo_one() {
    DOCUNDOINFO step;
    step.GetCurrentRedoInfo(true);
    BuildMessageBarUndoString(step.GetString(), true);
    RedoOrvenaEdit();
    notices::step_redone(step);
}

// Plays steps as long as `goes_on` says so of the current one, and each leads to another.
template <class GoesOn>
void play(void (*one_step)(), GoesOn goes_on) {
    const std::shared_ptr<void> message_bar = KeepMessageBar();
    gUndoRedoChangeLog.Reset();
    uint32_t before, now = GetCurrentOrvenaDocumentTransaction();
    do {
        before = now;
        one_step();
        now = GetCurrentOrvenaDocumentTransaction();
    } while (now != before && goes_on(now));
    refresh();
}

bool item_text(std::string& text, bool has_step, const DOCUNDOINFO& step, int32_t lead, int32_t alone) {
    const std::string name = has_step ? short_name(step.GetString()) : std::string();
    text = name.empty() ? HardGetString(alone) : HardGetString(lead) + name;
    return !name.empty();
}

}  // namespace

bool TamsorUndo(uint32_t step) {
    if (GetCurrentUndoID()) return false;
    const uint32_t current = GetCurrentOrvenaDocumentTransaction();
    if (step == 0) step = current;
    if (step == 0) return false;
    if (current < step) return TamsorRedo(step);
    play(undo_one, [step](uint32_t now) { return now >= step; });
    return true;
}

bool TamsorRedo(uint32_t step) {
    if (GetCurrentUndoID()) return false;
    const uint32_t current = GetCurrentOrvenaDocumentTransaction();
    if (step == 0) {
        step = GetNextTransactionID(current, false);
        if (step == 0) return false;
        ++step;
    }
    if (current >= step) return TamsorUndo(step);
    const uint32_t last = GetPrevTransactionID(step, true);
    if (current >= last) return false;
    play(redo_one, [last](uint32_t now) { return now < last; });
    return true;
}

bool GetUndoString(std::string& text, bool disabled) {
    DOCUNDOINFO step;
    const bool has_step = !disabled && step.GetCurrentUndoInfo(false);
    return item_text(text, has_step, step, kUndoBefore, kUndoAlone);
}
bool GetRedoString(std::string& text, bool disabled) {
    DOCUNDOINFO step;
    const bool has_step = !disabled && step.GetCurrentRedoInfo(false);
    return item_text(text, has_step, step, kRedoBefore, kRedoAlone);
}

void BuildMessageBarUndoString(const std::string& step_name, bool redoing) {
    const std::string text = HardGetString(redoing ? kRedoneBefore : kUndoneBefore) + short_name(step_name);
    ShowInMessageBar(text);
    LogToUndoFile(text);
}

void RefreshAfterCancel() {
    notices::records_restored();
    if (bool route; gUndoRedoChangeLog.NeedTimeChanged(route)) notices::times_changed(route);
    notices::times_settled(false);
}
