#pragma once

#include <optional>
#include <vector>

#include "app/tools/text/edit_text_block.h"

// An editor whose changes can be undone. Each has a step in the document's history, which gives the Undo
// command its name; the text itself comes back from snapshots. The owner stores the text with FoldSteps.
class EDIT_TEXT_BLOCK_SESSION : public EDIT_TEXT_BLOCK {
public:
    using EDIT_TEXT_BLOCK::EDIT_TEXT_BLOCK;

    // One step, unless `change` answers false. Typing joins the typing before it.
    bool Change(int32_t undo_name, const std::function<bool()>& change);

    // False for keys that aren't the editor's.
    bool DoKey(const platform::Event& key);
    // False outside of the frame. A click with Control opens the menu of texts.
    bool DoClick(const platform::Event& press);
    // UTF-8; the person is told of what can't be stored.
    void DoType(std::string_view text);
    bool DoCut();
    bool DoPaste();
    void DoPasteSpecial(std::string_view text, bool has_caret_commands);

    // ---- undo

    bool UndoIsAvailable() const { return done_ > 0; }
    bool RedoIsAvailable() const;
    // The steps that undo and redo would play; 0: none.
    uint32_t GetLastTransaction() const { return done_ ? steps_[done_ - 1].id : 0; }
    uint32_t GetNextTransaction() const { return RedoIsAvailable() ? steps_[done_].id : 0; }
    // Text and document go back to before this step, or on to behind it. False when the editor has none.
    bool UndoEdit(uint32_t step);
    bool RedoEdit(uint32_t step);

    // What `store` writes joins the last step.
    void StoreInLastStep(const std::function<void()>& store);
    // The editor's steps, or all from `first` on, and what `store` writes become one step of the document;
    // none when that changes nothing. The editor has none afterwards.
    void FoldSteps(int32_t undo_name, const std::function<void()>& store, uint32_t first = 0);

private:
    struct EDUNDOINFO {
        uint32_t id;
        Snapshot before, after;
    };

    bool take_typed(int32_t undo_name, const std::function<bool(std::string& missing)>& type);
    void resize(const platform::Event& press, TB_CURS_RGN edges);
    void context_menu(const platform::Event& press);

    std::vector<EDUNDOINFO> steps_;
    size_t done_ = 0;
    bool typing_ = false;  // the last step takes more
};

// UTF-8; empty for a key that types nothing.
std::string TextTypedBy(const platform::Event& key);
