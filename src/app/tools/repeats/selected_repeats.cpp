#include "app/tools/repeats/selected_repeats.h"

#include <algorithm>

#include "app/shell/current_view.h"
#include "app/tools/nudges.h"
#include "app/tools/repeats/repeat_commands.h"
#include "app/tools/selection_table.h"
#include "engine/graphics/contexts/scaling.h"
#include "engine/score/marks/separates.h"
#include "engine/score/measures/measure.h"
#include "engine/score/measures/text_repeats.h"
#include "engine/utility/texts/texts.h"
#include "texts/3400-repeat-edits.h"

namespace {

// Each once, the last first: the text repeats of a measure move down when one goes.
std::vector<RepeatSelection> selected_elements() {
    std::vector<RepeatSelection> elements = SelectedRepeats();
    const auto key = [](const RepeatSelection& r) { return std::tuple(r.measure, r.element, r.index); };
    std::ranges::sort(elements, std::greater(), key);
    elements.erase(std::ranges::unique(elements, {}, key).begin(), elements.end());
    return elements;
}

void delete_element(const RepeatSelection& repeat) {
    const int16_t measure = repeat.measure;
    MSPEC record(measure);
    switch (repeat.element) {
        case kForwardBarElement:
            record.SetHasForwardRepeatBar(false);
            break;
        case kBackwardBarElement:
            record.SetHasBackwardRepeatBar(false);
            RepeatBack::Delete(measure);
            if (!RepeatEndingStart::Exist(measure)) set_bits(record.flags2, kHasEnding, false);
            break;
        case kEndingElement:
            return DeleteEnding(measure);
        case kTextRepeatElement:
            TextRepeatAssign::Delete(measure, repeat.index);
            set_bits(record.flags2, kHasTextRepeats, TextRepeatAssign::Exist(measure));
    }
    record.SaveMSPEC();
}

// ---- moving

void add_to_offset(int16_t& offset, OVPU by) { offset = saturated<int16_t>(int64_t(offset) + by.value); }
void add_to_offsets(int16_t& horz, int16_t& vert, EPOINT by) {
    add_to_offset(horz, by.x), add_to_offset(vert, by.y);
}

// A pair of offsets of the place on the handle's staff: 0 is the first pair, 1 the second.
template <class Place>
void move_on_staff(const RepeatSelection& repeat, int pair, EPOINT by, bool linked) {
    Place place;
    const int16_t inci = place.FindSEPARATES(
        repeat.measure, repeat.staff, repeat.element == kTextRepeatElement ? repeat.index : int16_t(-1));
    add_to_offsets(place.words[2 + 2 * pair], place.words[3 + 2 * pair], by);
    place.SaveSEPARATES(repeat.measure, inci, linked, false, kLinkPositions);
}

void move_closing_bracket(const RepeatSelection& repeat, EPOINT by) {
    const bool hook = repeat.part == kClosingBracketHook;
    if (repeat.individual)
        return move_on_staff<SEPARATES_RepeatBack>(repeat, hook ? 0 : 1, by,
                                                   RepeatBack::IsIndividualPositioningLinked(repeat.measure));
    RepeatBack bar(repeat.measure);
    hook ? add_to_offsets(bar.hookHorz, bar.hookVert, by) : add_to_offsets(bar.openHorz, bar.openVert, by);
    bar.SaveRepeatBack(repeat.measure, false, kLinkPositions);
}

// The number counts from the start hook, and stays where it is when that moves.
void move_ending(const RepeatSelection& repeat, EPOINT by) {
    EPOINT start, open, number, last_hook;
    if (repeat.part == kEndingStartHook) start = by, number = {-by.x, -by.y};
    if (repeat.part == kEndingOpenEnd) open = by;
    if (repeat.part == kEndingNumber) number = by;
    if (repeat.part == kEndingLastHook) open.x = by.x, last_hook.y = by.y;
    if (repeat.individual) {
        const bool linked = RepeatEndingStart::IsIndividualPositioningLinked(repeat.measure);
        move_on_staff<SEPARATES_RepeatEndingLine>(repeat, 0, start, linked);
        move_on_staff<SEPARATES_RepeatEndingLine>(repeat, 1, open, linked);
        move_on_staff<SEPARATES_RepeatEndingText>(repeat, 0, number, linked);
        return move_on_staff<SEPARATES_RepeatEndingText>(repeat, 1, last_hook, linked);
    }
    RepeatEndingStart ending(repeat.measure);
    add_to_offsets(ending.startHorz, ending.startVert, start);
    add_to_offsets(ending.openHorz, ending.openVert, open);
    add_to_offsets(ending.textHorz, ending.textVert, number);
    add_to_offset(ending.closeVert, last_hook.y);
    ending.SaveRepeatEndingStart(repeat.measure, false, kLinkPositions);
}

void move_text_repeat(const RepeatSelection& repeat, EPOINT by) {
    if (repeat.individual)
        return move_on_staff<SEPARATES_TextRepeat>(
            repeat, 0, by, TextRepeatAssign::IsIndividualPositioningLinked(repeat.measure, repeat.index));
    TextRepeatAssign text(repeat.measure, repeat.index);
    add_to_offsets(text.horzOffset, text.vertOffset, by);
    text.SaveTextRepeatAssign(repeat.measure, repeat.index, false, kLinkPositions);
}

// As it is stored.
EPOINT offset_for_dots(const RepeatSelection& repeat, EHPOINT dots) {
    const ESCALING scaling(float(repeat.scale) / 100);
    EPOINT by;
    SetHardwareNudgeX(dots.h, by.x), SetHardwareNudgeY(dots.v, by.y);
    if (repeat.stretch > 0) by.x = scaled(by.x, 10000, repeat.stretch);
    return by;
}

}  // namespace

void DeleteSelectedRepeats() {
    const std::vector<RepeatSelection> elements = selected_elements();
    if (elements.empty()) return;
    SelectTable().deselect();
    Edit edit(kUndoDeleteRepeats);
    std::ranges::for_each(elements, delete_element);
    FinishRepeatEdit(edit, elements.back().measure, elements.front().measure);
}

void ResetSelectedBrackets() {
    Edit edit(kUndoResetBrackets);
    for (const RepeatSelection& repeat : selected_elements()) {
        if (repeat.element == kBackwardBarElement) {
            ResetBackwardBracket(repeat.measure);
            SEPARATES_RepeatBack::Delete(repeat.measure);
        } else if (repeat.element == kEndingElement) {
            ResetEndingBracket(repeat.measure);
            SEPARATES_RepeatEndingLine::Delete(repeat.measure);
            SEPARATES_RepeatEndingText::Delete(repeat.measure);
        }
    }
    if (edit.end()) NewUpdateMusicView(kUpdateSoon);
}

void SetSelectedRepeatsIndividual(bool on) {
    Edit edit(kUndoPlaceRepeatsOnEachStaff);
    for (const RepeatSelection& repeat : selected_elements()) {
        const int16_t measure = repeat.measure;
        if (repeat.individual == on) continue;
        if (RepeatBack bar; repeat.element == kBackwardBarElement && bar.LoadRepeatBack(measure)) {
            bar.SetIndividualPositioning(on, measure);
            bar.SaveRepeatBack(measure, false, kLinkPositions);
        } else if (repeat.element == kEndingElement) {
            RepeatEndingStart ending(measure);
            ending.SetIndividualPositioning(on, measure);
            ending.SaveRepeatEndingStart(measure, false, kLinkPositions);
        } else if (repeat.element == kTextRepeatElement) {
            TextRepeatAssign text(measure, repeat.index);
            text.SetIndividualPositioning(on, measure, repeat.index);
            text.SaveTextRepeatAssign(measure, repeat.index, false, kLinkPositions);
        }
    }
    if (edit.end()) NewUpdateMusicView(kUpdateSoon);
}

// They are those of one staff: the others share its records, or stay.
RepeatDragHelper::RepeatDragHelper() {
    const std::vector<RepeatSelection> selected = SelectedRepeats();
    const bool with_open_end = std::ranges::count(selected, kEndingOpenEnd, &RepeatSelection::part);
    for (const RepeatSelection& repeat : selected)
        moved_.push_back({repeat, !(repeat.part == kEndingLastHook && with_open_end)});
}

bool RepeatDragHelper::StartDrag(EHPOINT) { return edit_.emplace(kUndoMoveRepeat), true; }

void RepeatDragHelper::Ralter_select(EHPOINT dots) {
    for (Moved& moved : moved_) {
        EPOINT total = offset_for_dots(moved.repeat, dots);
        if (!moved.sideways) total.x = 0;
        const EPOINT by{total.x - moved.so_far.x, total.y - moved.so_far.y};
        moved.so_far = total;
        if (moved.repeat.element == kBackwardBarElement) move_closing_bracket(moved.repeat, by);
        if (moved.repeat.element == kEndingElement) move_ending(moved.repeat, by);
        if (moved.repeat.element == kTextRepeatElement) move_text_repeat(moved.repeat, by);
    }
    NewUpdateMusicView(kUpdateNow | kUpdateCurrentWindow);
}

bool RepeatDragHelper::EndDrag(EHPOINT, EHPOINT, bool) {
    if (edit_ && edit_->end()) NewUpdateMusicView(kUpdateSoon);
    return true;
}
