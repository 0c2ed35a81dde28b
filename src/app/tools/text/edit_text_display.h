#pragma once

#include <optional>

#include "app/dialogs/caret.h"
#include "app/tools/text/edit_text_block.h"
#include "engine/graphics/display/overlay.h"
#include "platform/windows/text_input.h"

// All that is seen of an editor.
class EDIT_TEXT_BLOCK::Display final : CaretPoser {
public:
    explicit Display(EDIT_TEXT_BLOCK& editor);
    ~Display();

    void Show();
    void ShowHalo(const EHRECT& halo) { set(halo_, halo_items(halo)); }
    void FinishComposition();

private:
    void PoseCaretOn() override { caret_.set(caret_line_); }
    void PoseCaretOff() override { caret_.clear(); }

    void show_text();
    std::vector<OverlayItem> halo_items(const EHRECT& halo) const;
    std::vector<OverlayItem> selection_items() const;
    void show_caret();
    void drop_caret();
    void listen();
    // From the units of the text to those of the overlay.
    std::vector<OverlayItem> scaled(std::vector<OverlayItem> items) const;
    void set(OverlayItems& owner, std::vector<OverlayItem> items) { owner.set(scaled(std::move(items))); }

    static inline Display* with_caret = nullptr;

    EDIT_TEXT_BLOCK& editor_;
    OverlayItems selection_, text_, halo_, composition_, caret_;
    std::vector<OverlayItem> caret_line_;
    std::optional<platform::TextInput> input_;
};
