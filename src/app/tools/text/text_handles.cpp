#include "app/tools/text/text_handles.h"

#include <algorithm>

#include "app/shell/current_view.h"
#include "app/tools/draggers.h"
#include "app/tools/nudges.h"
#include "app/tools/selection_table.h"
#include "app/tools/text/open_text.h"
#include "engine/graphics/contexts/gstate.h"
#include "engine/graphics/contexts/scaling.h"
#include "engine/layout/passes/attached_texts.h"
#include "engine/records/tags.h"
#include "engine/reports/page.h"
#include "engine/store/undo/edits.h"
#include "texts/3700-text-edits.h"

namespace {

void add_text_handle(SELTABLE& table, const TextAssignment& text, bool hidden) {
    const auto anchor = text.anchor();
    if (!anchor) return;
    SELECTIONS& handle = table.AddSelect(text.key());
    const ESCALING scaling(GetViewPercent() * anchor->scale);
    handle.SetEPoint(anchor->at.x, anchor->at.y);
    handle.objectID = text.object();
    handle.shape = hidden || IsTextBeingEdited(text.key()) ? kInvisibleHandle : kHollowHandle;
}

// So that none changes the number of another one when it leaves its measure.
std::vector<TextAssignment> LastFirst(std::vector<TextAssignment> texts) {
    std::ranges::sort(texts, std::greater(), [](const TextAssignment& text) { return text.key().inci; });
    return texts;
}

// `distance` is asked at the scaling of each text.
void move_selected_texts(int32_t undo_name, const std::function<EPOINT()>& distance) {
    std::vector<TextAssignment> texts = LastFirst(SelectedTexts());
    bool handles_change = false;
    Edit edit(undo_name);
    for (TextAssignment& text : texts) {
        const auto anchor = text.anchor();
        if (!anchor) continue;
        const ESCALING scaling(GetViewPercent() * anchor->scale);
        text.Move(distance());
        text.Save(kLinkPositions);
        handles_change |= text.ChangeMeasure();
    }
    edit.end();
    NewUpdateMusicView(kUpdateNow);
    if (!handles_change) return;
    for (SELECTIONS& handle : SelectTable().active())
        handle.selected = std::ranges::count(texts, TextAssignment(handle).block(), &TextAssignment::block);
    SelectTable().sel_update();
}

}  // namespace

void BuildTextBlockHandles(bool hidden) {
    SelectTable().Rebuild([hidden](SELTABLE& table) {
        const EPage& page = *GetCurrentEPagePtr();
        if (page.number > 0)
            ForEachPageText(page.number, [&](const PageTextAssign&, uint16_t record, int16_t index) {
                add_text_handle(table, TextAssignment(SelectionKey{record, 0, kPageTextTag, index}), hidden);
            });
        for (const IMTREPORT& report : page.cells) {
            SelectionKey key{uint16_t(report.cell.staff), uint16_t(report.cell.measure), kMeasureTextTag};
            for (; MeasTextAssign().LoadMeasTextAssign(report.cell.staff, report.cell.measure, key.inci);
                 ++key.inci)
                if (!FindTextHandle(key))
                    add_text_handle(table, TextAssignment(key), hidden);  // a split measure has two cells
        }
    });
}

SELECTIONS* FindTextHandle(const SelectionKey& key) {
    return SelectTable().Find({.cmper1 = key.cmper1, .cmper2 = key.cmper2, .tag = key.tag, .inci = key.inci});
}

void SelectTextHandle(const SelectionKey& key) {
    SelectTable().deselect();
    if (SELECTIONS* handle = FindTextHandle(key)) handle->selected = true;
    SelectTable().sel_update();
}

std::vector<TextAssignment> SelectedTexts() {
    std::vector<TextAssignment> texts;
    for (const SELECTIONS& handle : SelectTable().selected())
        if (handle.tag == kPageTextTag || handle.tag == kMeasureTextTag) texts.emplace_back(handle);
    std::erase_if(texts, [](const TextAssignment& text) { return !text.block(); });
    return texts;
}

bool TextBlockDragHelper::EndDrag(EHPOINT, EHPOINT, bool moved) {
    if (!moved || total_ == EHPOINT()) return true;
    move_selected_texts(kUndoDragText, [this] {
        return EPOINT{GState::CurGState.HUNITtoOVPU_X(total_.h), GState::CurGState.HUNITtoOVPU_Y(-total_.v)};
    });
    return true;
}

void DragSelectedTextBlocks(EHPOINT start) {
    TmxObjectDragger dragger;
    const bool moved = dragger.TrackMouse(start, kConstrainByShift);
    TextBlockDragHelper helper;
    helper.TrackCallBack(dragger.drag().total.dots);
    helper.EndDrag(start, dragger.drag().current, moved);
}

void NudgeSelectedTextBlocks(int32_t arrow) {
    if (KEYNUDGE::IsNudgeKey(arrow) && !SelectedTexts().empty())
        move_selected_texts(kUndoNudgeText, [arrow] { return KEYNUDGE(arrow).ToOVPU(); });
}

void DeleteSelectedTextBlocks() {
    const std::vector<TextAssignment> texts = LastFirst(SelectedTexts());
    if (texts.empty()) return;
    Edit edit(kUndoDeleteText);
    for (const TextAssignment& text : texts) text.Delete();
    edit.end();
    SelectTable().deselect();
    NewUpdateMusicView(kUpdateNow);
}
