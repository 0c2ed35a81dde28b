#include "engine/store/undo/undo_history.h"

#include <algorithm>
#include <utility>

#include "engine/store/document_store.h"
#include "engine/store/options/options.h"
#include "engine/store/tags.h"
#include "engine/store/undo/undo_change_log.h"
#include "engine/store/undo/undo_memory.h"

namespace {

int32_t max_levels = 0;

// The last few steps stay, whatever they take.
size_t max_bytes = 250'000'000;
constexpr int kStepsThatStay = 5;

constexpr uint32_t kNeverSaved = kLastTransaction;

bool undo_is_on() { return UndoSettings::undoEnabled == UndoSettings::kOn; }

}  // namespace

int32_t SetMaxUndoLevels(int32_t levels) { return std::exchange(max_levels, levels); }
int32_t GetMaxUndoLevels() { return max_levels; }
size_t SetMaxUndoBytes(size_t bytes) { return std::exchange(max_bytes, bytes); }

uint32_t UndoTransactionList::StartEdit(int32_t name_id, TMXTOOLID tool, std::vector<uint8_t> tool_data,
                                        std::string name) {
    if (!undo_is_on()) return 0;
    if (open_) EndEdit(false);
    open_.emplace();
    open_->info = {last_id_ + 1, tool, name_id, std::move(name), std::move(tool_data)};
    open_->dirty_before = GetCurrentOrvenaDocumentDirtyFlag();
    return open_->info.id;
}

bool UndoTransactionList::EndEdit(bool keep_when_empty) {
    if (!open_) return false;
    UndoTransaction step = std::move(*open_);
    open_.reset();
    const bool is_layout = step.info.name_id == kUndoNameLayout;
    const bool joins_layout = !step.changes.empty() && !passing_layout_.changes.empty();
    step.changes.finish();
    if (joins_layout) {
        passing_layout_.changes.merge(step.changes);
        std::ranges::move(step.kept, std::back_inserter(passing_layout_.kept));
        step.changes = std::exchange(passing_layout_.changes, {});
        step.kept = std::exchange(passing_layout_.kept, {});
    }
    const bool empty = step.changes.empty();
    if (empty || is_layout) SetCurrentOrvenaDocumentDirtyFlag(step.dirty_before);
    if (empty && !keep_when_empty) return false;
    // Layout follows from the other records: bringing it up to date after an undo costs no redo.
    if (is_layout && cursor_ < static_cast<int>(steps_.size())) {
        passing_layout_ = std::move(step);
        return false;
    }

    // It was imported, or changed while undo was off: no undo leads back to what a file holds.
    if (step.dirty_before != kDocumentClean && is_saved_state()) saved_ = kNeverSaved;
    last_id_ = step.info.id;
    erase_steps(cursor_, int(steps_.size()));
    bytes_ += step.changes.bytes();
    steps_.push_back(std::move(step));
    ++cursor_;
    if (const int excess = count_excess()) drop_oldest(excess);
    return true;
}

void UndoTransactionList::CancelEdit() {
    if (!open_) return;
    UndoTransaction step = std::move(*open_);
    open_.reset();
    step.changes.finish();
    play(step, false);
    SetCurrentOrvenaDocumentDirtyFlag(step.dirty_before);
}

uint32_t UndoTransactionList::UndoEdit() {
    if (open_ || cursor_ == 0) return 0;
    take_back_layout();
    const UndoTransaction& step = steps_[--cursor_];
    play(step, false);
    SetCurrentOrvenaDocumentDirtyFlag(is_saved_state() ? kDocumentClean : kDocumentChanged);
    return step.info.id;
}

uint32_t UndoTransactionList::RedoEdit() {
    if (open_ || cursor_ == static_cast<int>(steps_.size())) return 0;
    take_back_layout();
    const UndoTransaction& step = steps_[cursor_++];
    play(step, true);
    SetCurrentOrvenaDocumentDirtyFlag(is_saved_state() ? kDocumentClean : kDocumentChanged);
    return step.info.id;
}

void UndoTransactionList::play(const EditChanges& changes, bool forward) {
    changes.play(
        forward,
        [&](const RecordAddress& record, RecordImage before, RecordImage after) {
            document_.restore(record, forward ? after : before);
            gUndoRedoChangeLog.note(record, before, after);
        },
        [&](MeasureMove move) {
            document_.renumber(move);
            gUndoRedoChangeLog.note(kSpecialTimeRoute | kSpecialAudioTracks);
        });
}

void UndoTransactionList::play(const UndoTransaction& step, bool forward) {
    play(step.changes, forward);
    gUndoRedoChangeLog.note(step.specials);
    if (step.specials & kSpecialOptions) UnpackGlobals();
}

void UndoTransactionList::take_back_layout() { play(std::exchange(passing_layout_, {}).changes, false); }

void UndoTransactionList::log(const RecordAddress& record, RecordImage before, RecordImage after) {
    if (open_ && undo_is_on() && !IsWorkingTag(record.tag)) open_->changes.note(record, before, after);
}

void UndoTransactionList::log(MeasureMove move) {
    if (open_ && undo_is_on()) open_->changes.note(move);
}

void UndoTransactionList::log_special(SpecialEdit special) {
    if (open_ && undo_is_on()) open_->specials |= special;
}

void UndoTransactionList::keep(std::shared_ptr<const void> object) {
    if (open_) open_->kept.push_back(std::move(object));
}

void UndoTransactionList::SetSaved() { saved_ = cursor_ ? current_id() : base_; }

// Layout that was brought up to date since doesn't count.
bool UndoTransactionList::is_saved_state() const {
    const auto after = [this](int step) { return step ? steps_[step - 1].info.id : base_; };
    const auto is_layout = [this](int step) { return steps_[step].info.name_id == kUndoNameLayout; };
    int back = cursor_;
    while (back > 0 && after(back) != saved_ && is_layout(back - 1)) --back;
    int ahead = cursor_;
    while (ahead < static_cast<int>(steps_.size()) && after(ahead) != saved_ && is_layout(ahead)) ++ahead;
    return after(back) == saved_ || after(ahead) == saved_;
}

int UndoTransactionList::place(uint32_t id) const {
    const auto below = [](const UndoTransaction& step, uint32_t id) { return step.info.id < id; };
    return static_cast<int>(std::lower_bound(steps_.begin(), steps_.end(), id, below) - steps_.begin());
}

uint32_t UndoTransactionList::GetNextTransactionID(uint32_t id, bool with_system) const {
    for (auto step = steps_.begin() + place(id); step != steps_.end(); ++step)
        if (step->info.id != id && (with_system || !step->info.IsSystemTransaction())) return step->info.id;
    return 0;
}

uint32_t UndoTransactionList::GetPrevTransactionID(uint32_t id, bool with_system) const {
    for (int step = place(id); step-- > 0;)
        if (with_system || !steps_[step].info.IsSystemTransaction()) return steps_[step].info.id;
    return 0;
}

int UndoTransactionList::CountUndoTransactions(uint32_t up_to) const {
    return up_to == kLastTransaction ? static_cast<int>(steps_.size()) : place(up_to + 1);
}

const DOCUNDOINFO* UndoTransactionList::find(uint32_t id) const {
    const size_t step = place(id);
    return id && step < steps_.size() && steps_[step].info.id == id ? &steps_[step].info : nullptr;
}

void UndoTransactionList::set_tool_data(uint32_t id, std::vector<uint8_t> data) {
    if (find(id)) steps_[place(id)].info.tool_data = std::move(data);
}

bool UndoTransactionList::IsUndoTransactionEmpty(uint32_t id) const {
    if (open_ && open_->info.id == id) return open_->changes.empty();
    return !find(id) || steps_[place(id)].changes.empty();
}

void UndoTransactionList::MergeUndoTransactions(uint32_t first, uint32_t last, int32_t name_id) {
    if (!find(first)) return;
    const int into = place(first);
    const int end = std::max(CountUndoTransactions(last), into + 1);
    if (end == into + 1) return;
    // Steps to be redone can't be folded into one that is applied.
    if (cursor_ > into && cursor_ < end) return;

    const bool saved_inside = saved_ >= first && saved_ <= last;
    const bool saved_at_end =
        saved_inside &&
        std::all_of(steps_.begin() + place(saved_ + 1), steps_.begin() + end,
                    [](const UndoTransaction& step) { return step.info.name_id == kUndoNameLayout; });
    UndoTransaction& merged = steps_[into];
    bytes_ -= bytes_of(into, end);
    for (int step = into + 1; step < end; ++step) {
        merged.changes.merge(steps_[step].changes);
        merged.specials |= steps_[step].specials;
        std::ranges::move(steps_[step].kept, std::back_inserter(merged.kept));
    }
    merged.info.name_id = name_id;
    bytes_ += merged.changes.bytes();
    const bool empty = merged.changes.empty();
    steps_.erase(steps_.begin() + into + 1, steps_.begin() + end);
    if (cursor_ >= end) cursor_ -= end - into - 1;
    if (saved_inside) saved_ = saved_at_end ? first : kNeverSaved;
    if (!empty) return;
    if (saved_ == first) saved_ = into ? steps_[into - 1].info.id : base_;
    erase_steps(into, into + 1);
    if (cursor_ > into) --cursor_;
}

bool UndoTransactionList::DeleteUndoTransactions(uint32_t first, uint32_t last) {
    const int begin = place(first);
    const int end = CountUndoTransactions(last);
    if (begin >= end) return false;
    if (begin == 0) {
        drop_oldest(end);
        return true;
    }
    erase_steps(begin, end);
    if (end <= cursor_)
        cursor_ -= end - begin;
    else
        cursor_ = std::min(cursor_, begin);
    return true;
}

size_t UndoTransactionList::bytes_of(int begin, int end) const {
    size_t bytes = 0;
    for (int step = begin; step < end; ++step) bytes += steps_[step].changes.bytes();
    return bytes;
}

void UndoTransactionList::erase_steps(int begin, int end) {
    bytes_ -= bytes_of(begin, end);
    steps_.erase(steps_.begin() + begin, steps_.begin() + end);
}

int UndoTransactionList::count_excess() const {
    const int count = int(steps_.size());
    int excess = max_levels > 0 ? std::max(count - max_levels, 0) : 0;
    size_t left = bytes_ - bytes_of(0, excess);
    while (left > max_bytes && count - excess > kStepsThatStay) left -= steps_[excess++].changes.bytes();
    return excess;
}

void UndoTransactionList::drop_oldest(int count) {
    if (cursor_) base_ = steps_[std::min(cursor_, count) - 1].info.id;
    erase_steps(0, count);
    cursor_ = std::max(cursor_ - count, 0);
}

void UndoTransactionList::DeleteAll() {
    open_.reset();
    passing_layout_ = {};
    steps_.clear();
    bytes_ = 0;
    cursor_ = 0;
    last_id_ = base_ = saved_ = 0;
}

StoreFigures UndoTransactionList::figures() const {
    StoreFigures figures{.bytes = steps_.size() * sizeof(UndoTransaction)};
    figures += passing_layout_.changes.figures();
    for (const UndoTransaction& step : steps_) figures += step.changes.figures();
    return figures;
}

LoggedChange::LoggedChange(UndoTransactionList& history)
    : history_(history), own_(!history.open_id() && history.StartEdit(kUndoNameSystem)) {}

LoggedChange::~LoggedChange() {
    if (own_) history_.EndEdit(false);
}
