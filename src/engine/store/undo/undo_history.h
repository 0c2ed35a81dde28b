#pragma once

#include <cstdint>
#include <deque>
#include <memory>
#include <optional>
#include <vector>

#include "engine/store/current_document.h"
#include "engine/store/undo/edit_changes.h"
#include "engine/store/undo/undo_info.h"
#include "engine/store/undo/undo_steps.h"

class eDocRec;

struct UndoTransaction {
    DOCUNDOINFO info;
    EditChanges changes;
    uint8_t specials = 0;
    // Objects outside of the records that undo or redo need again, files of graphics for example.
    std::vector<std::shared_ptr<const void>> kept;
    EDIRTYFLAG dirty_before = kDocumentClean;
};

// The steps of one document that can be undone and redone, and the one that is being recorded.
//
// Step ids rise and are never used twice. The document's current transaction is the step that undo would
// revert next; the saved one was current when the document was saved.
class UndoTransactionList {
public:
    explicit UndoTransactionList(eDocRec& document) : document_(document) {}

    // Opens a transaction and answers its id; 0 while recording is off. One that is open is ended first.
    uint32_t StartEdit(int32_t name_id, TMXTOOLID tool = kNoTool, std::vector<uint8_t> tool_data = {},
                       std::string name = {});
    // Answers whether the open transaction was kept. It takes the place of all steps that could be redone.
    bool EndEdit(bool keep_when_empty);
    // Takes back what was changed since the transaction was opened.
    void CancelEdit();
    // Ends the open transaction without keeping a step: its changes stay for good.
    void DropEdit() { open_.reset(); }
    uint32_t open_id() const { return open_ ? open_->info.id : 0; }
    const EditChanges* open_changes() const { return open_ ? &open_->changes : nullptr; }

    // The id of the step undone or redone; 0 when there is none, or while a transaction is open.
    uint32_t UndoEdit();
    uint32_t RedoEdit();

    // The record managers tell of each record they change, with its bytes before and after; RecordImage{}
    // stands for "no record". They tell within a LoggedChange.
    void log(const RecordAddress& record, RecordImage before, RecordImage after);
    void log(MeasureMove move);
    void log_special(SpecialEdit special);
    // Keeps an object alive as long as the step that is being recorded can be undone or redone.
    void keep(std::shared_ptr<const void> object);

    uint32_t current_id() const { return cursor_ ? steps_[cursor_ - 1].info.id : 0; }
    // The document was written as it stands.
    void SetSaved();
    // Whether the records are those that were saved last.
    bool is_saved_state() const;

    uint32_t GetLastTransactionID() const { return steps_.empty() ? 0 : steps_.back().info.id; }
    // The nearest step after or before an id; steps that belong to the one before them count if asked for.
    uint32_t GetNextTransactionID(uint32_t id, bool with_system) const;
    uint32_t GetPrevTransactionID(uint32_t id, bool with_system) const;
    int CountUndoTransactions(uint32_t up_to) const;
    bool IsUndoTransactionEmpty(uint32_t id) const;
    const DOCUNDOINFO* find(uint32_t id) const;
    void set_tool_data(uint32_t id, std::vector<uint8_t> data);

    // Folds the steps after `first`, up to `last`, into `first`.
    void MergeUndoTransactions(uint32_t first, uint32_t last, int32_t name_id);
    bool DeleteUndoTransactions(uint32_t first, uint32_t last);
    void DeleteAll();

    StoreFigures figures() const;

private:
    int place(uint32_t id) const;  // the first step with this id or a higher one
    void play(const UndoTransaction& step, bool forward);
    void play(const EditChanges& changes, bool forward);
    void take_back_layout();
    size_t bytes_of(int begin, int end) const;
    void erase_steps(int begin, int end);
    int count_excess() const;  // the oldest steps that are over the limits
    void drop_oldest(int count);

    eDocRec& document_;
    std::deque<UndoTransaction> steps_;
    size_t bytes_ = 0;  // of their changes
    int cursor_ = 0;  // so many steps are applied; those after it can be redone
    std::optional<UndoTransaction> open_;
    // Made after an undo, and taken back before the next undo or redo: steps are played on the records that
    // they were made on.
    UndoTransaction passing_layout_;
    uint32_t last_id_ = 0;
    uint32_t base_ = 0;   // the step that led to where undo ends; 0: the document's start
    uint32_t saved_ = 0;  // the step that led to what was saved
};

// All records that one call of the store changes: one step of their own unless an edit is open.
class LoggedChange {
public:
    explicit LoggedChange(UndoTransactionList& history);
    ~LoggedChange();
    LoggedChange(const LoggedChange&) = delete;
    LoggedChange& operator=(const LoggedChange&) = delete;

private:
    UndoTransactionList& history_;
    bool own_;
};
