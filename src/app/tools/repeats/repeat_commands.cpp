#include "app/tools/repeats/repeat_commands.h"

#include <algorithm>

#include "app/dialogs/dialog_class.h"
#include "app/editing/current_region.h"
#include "app/shell/commands/commands.h"
#include "app/shell/current_view.h"
#include "app/tools/signatures/signature_tool.h"
#include "engine/layout/pages/marks_over_music.h"
#include "engine/playback/time/repeat_order.h"
#include "engine/score/measures/measure.h"
#include "engine/score/measures/text_repeats.h"
#include "engine/score/pages/systems.h"
#include "engine/score/time/regions.h"
#include "engine/store/notices.h"
#include "engine/store/options/option_variables.h"
#include "engine/store/undo/edits.h"
#include "engine/utility/texts/texts.h"
#include "texts/3400-repeat-edits.h"

namespace {

constexpr uint16_t kAnyRepeat = kForwardRepeat | kBackwardRepeat | kHasEnding | kHasTextRepeats;
constexpr int16_t kEndingTextPlace = 24;  // each way, where nobody has moved it

// ---- records

void change_measure(int16_t measure, auto change) {
    MSPEC record(measure);
    change(record);
    record.SaveMSPEC();
}

void put_forward_bar(int16_t measure) {
    change_measure(measure, [](MSPEC& record) { record.SetHasForwardRepeatBar(true); });
}

void show_on_usual_staves(auto& repeat) {
    repeat.SetTopStaffOnly(uRepeatTopStaffOnly);
    repeat.staffList = uRepeatTopStaffOnly ? int16_t(0) : uRepeatStaffListNum;
}

void repeat_once(RepeatBack& repeat) {
    repeat.SetActuate(2);
    repeat.SetRepeatTrigger(kRepeatUntilPass);
}

RepeatBack usual_backward_repeat() {
    RepeatBack repeat;
    repeat_once(repeat);
    show_on_usual_staves(repeat);
    return repeat;
}

// Under an ending it closes the bracket, at that one's height.
void put_backward_bar(int16_t measure, RepeatBack repeat = usual_backward_repeat()) {
    if (RepeatEndingStart ending; ending.LoadRepeatEndingStart(measure))
        repeat.hookVert = repeat.openVert = ending.openVert;
    change_measure(measure, [](MSPEC& record) { record.SetHasBackwardRepeatBar(true); });
    repeat.SaveRepeatBack(measure);
}

void put_ending(int16_t measure, int16_t pass, int16_t next, RepeatAction action, int16_t raise) {
    RepeatEndingStart ending{};
    ending.nextEnd = next;
    ending.SetRepeatAction(action);
    ending.textHorz = ending.textVert = kEndingTextPlace;
    ending.startVert = ending.openVert = ending.closeVert = raise;
    show_on_usual_staves(ending);
    change_measure(measure, [](MSPEC& record) { record.flags2 |= kHasEnding; });
    RepeatEndingStart::Delete(measure);
    ending.SaveRepeatEndingStart(measure);
    RepeatEndingStart::SavePasses(measure, {pass});
}

void DeleteRepeatRange(int16_t first, int16_t last) {
    for (int measure = first; measure <= last; ++measure) {
        DeleteEnding(int16_t(measure));
        change_measure(int16_t(measure), [](MSPEC& record) {
            record.SetHasForwardRepeatBar(false), record.SetHasBackwardRepeatBar(false);
            set_bits(record.flags2, kHasEnding | kHasTextRepeats, false);
        });
        RepeatBack::Delete(int16_t(measure));
        TextRepeatAssign::Delete(int16_t(measure));
    }
}

void CreateSimpleRepeat(int16_t first, int16_t last) {
    DeleteRepeatRange(first, last);
    put_forward_bar(first), put_backward_bar(last);
}

// The measures are the first ending; the second begins behind them. On one line both have one height.
void CreateEndings(int16_t first, int16_t last) {
    DeleteRepeatRange(first, last);
    const bool has_second = last < CountMeasures();
    const auto second = int16_t(last + has_second);
    const bool one_line = FindSystem(last) == FindSystem(second);
    const int16_t raise = RaiseOfEnding(first, one_line ? second : last, uRepeatTopStaffOnly);
    // Without a second one the piece ends before it the second time, until measures are added.
    put_ending(first, 1, has_second ? second : int16_t(), kRepeatAutomatic, raise);
    RepeatBack closing = usual_backward_repeat();
    closing.hookVert = closing.openVert = raise;
    put_backward_bar(last, closing);
    change_measure(last, [](MSPEC& record) { record.flags2 |= kHasEnding; });
    if (has_second)
        put_ending(second, 2, 0, kRepeatDoesNothing,
                   one_line ? raise : RaiseOfEnding(second, second, uRepeatTopStaffOnly));
}

// All take the hook and the height of the first bracket, and endings the text's place of the first ending.
void AlignRepeatsRange(int16_t first, int16_t last) {
    std::optional<std::tuple<int16_t, int16_t, int16_t>> line, text;
    const auto align = [](auto& reference, auto values) {
        if (!reference) reference = values;
        values = *reference;
    };
    for (int number = first; number <= last; ++number) {
        const auto measure = int16_t(number);
        const MSPEC record(measure);
        if (RepeatEndingStart ending; record.flags2 & kHasEnding && ending.LoadRepeatEndingStart(measure)) {
            align(line, std::tie(ending.startHorz, ending.startVert, ending.openVert));
            align(text, std::tie(ending.textHorz, ending.textVert, ending.closeVert));
            ending.SaveRepeatEndingStart(measure, false, kLinkPositions);
        }
        if (RepeatBack closing; record.HasBackwardRepeatBar() && closing.LoadRepeatBack(measure)) {
            align(line, std::tie(closing.hookHorz, closing.hookVert, closing.openVert));
            closing.SaveRepeatBack(measure, false, kLinkPositions);
        }
    }
}

void ResetBracketsRange(int16_t first, int16_t last) {
    for (int measure = first; measure <= last; ++measure)
        ResetBackwardBracket(int16_t(measure)), ResetEndingBracket(int16_t(measure));
}

// ---- one bar, from the dialog

// The backward repeat that follows now leads here.
void new_forward_bar(int16_t start) {
    if (MSPEC(start).HasForwardRepeatBar()) return;
    put_forward_bar(start);
    for (MSPEC record(start); record.measure; record = MSPEC(int16_t(record.measure + 1))) {
        if (record.measure > start && record.HasForwardRepeatBar()) return;
        if (!record.HasBackwardRepeatBar()) continue;
        RepeatBack repeat;
        if (!repeat.LoadRepeatBack(record.measure) || repeat.GetRepeatAction() == kRepeatStops) return;
        const bool relative = repeat.GetRepeatAction() == kRepeatByMeasures;
        repeat.SetTarget(int16_t(start - (relative ? record.measure : 0)), true);
        return repeat.SaveRepeatBack(record.measure);
    }
}

// A bar that is there already loses its bracket.
void new_backward_bar(int16_t end) {
    if (MSPEC(end).HasBackwardRepeatBar()) {
        if (!RepeatEndingStart::Exist(end))
            change_measure(end, [](MSPEC& record) { set_bits(record.flags2, kHasEnding, false); });
        return;
    }
    RepeatBack repeat = usual_backward_repeat();
    for (repeat.target = end; repeat.target > 1 && !MSPEC(repeat.target).HasForwardRepeatBar();)
        --repeat.target;
    put_backward_bar(end, repeat);
}

class RepeatDialog : public KCTamsorDialog {
public:
    RepeatDialog() : KCTamsorDialog(448) {}
    bool forward = true;

private:
    enum Item : int16_t { kForward = 9, kBackward };

    bool OnInitDialog() override { return CheckRadioButton(kForward, kBackward, kForward), true; }
    intptr_t OnWM_COMMAND(int item, int notify, intptr_t, intptr_t) override {
        if ((item == kForward || item == kBackward) && notify == kButtonClickedAgain) OnOK();
        return 0;
    }
    void OnOK() override { forward = IsRadioButtonChecked(kForward), KCTamsorDialog::OnOK(); }
};

// ---- commands

std::pair<int16_t, int16_t> selected_measure_range() {
    const TMXREGION region = GetCurrentRegion(false);
    return {region.start.measure, std::min(region.end.measure, CountMeasures())};
}

bool region_has_repeats() {
    return IsRegionSelected() && std::ranges::any_of(RegionMeasures(GetCurrentRegion(false)), [](int16_t m) {
               return (MSPEC(m).flags2 & kAnyRepeat) != 0;
           });
}

const struct RepeatCommand {
    Command codes[2];  // in the context menu, and the tool's own
    int32_t undo_name;
    void (*change)(int16_t first, int16_t last);
    bool (*enabled)();
    bool only_moves = false;
} kRepeatEdits[] = {
    {{command("xRcs"), command("rpCS")}, kUndoCreateRepeat, CreateSimpleRepeat, IsRegionSelected},
    {{command("xRc1"), command("rp12")}, kUndoCreateEndings, CreateEndings, IsRegionSelected},
    {{command("xRfr"), command("rpFR")},
     kUndoCreateForwardRepeat,
     [](int16_t first, int16_t) { put_forward_bar(first); },
     IsRegionSelected},
    {{command("xRbr"), command("rpBR")},
     kUndoCreateBackwardRepeat,
     [](int16_t, int16_t last) { put_backward_bar(last); },
     IsRegionSelected},
    {{command("xRda"), command("rpDe")}, kUndoDeleteRepeats, DeleteRepeatRange, region_has_repeats},
    {{command("xRab"), command("rpAB")}, kUndoAlignBrackets, AlignRepeatsRange, IsRegionSelected, true},
    {{command("xRrb"), command("rpRB")}, kUndoResetBrackets, ResetBracketsRange, IsRegionSelected, true},
};

void run_on_selected_measures(const RepeatCommand& what) {
    const auto [first, last] = selected_measure_range();
    if (!MSPEC::Exist(first)) return;
    Edit edit(what.undo_name);
    what.change(first, last);
    if (!what.only_moves) return FinishRepeatEdit(edit, first, last);
    if (edit.end()) NewUpdateMusicView(kUpdateSoon);
}

const Commands kRepeatCommands([] {
    std::vector<CommandRule> rules{
        {.code = command("xMsR"), .run = CreateRepeatWithDialogForCurrentRegion, .enabled = IsRegionSelected},
        {.code = command("rpCh"), .run = TestPlaybackRoute, .enabled = DocumentInFront},
        // These make nothing in this edition.
        {.code = command("xRce"), .enabled = IsRegionSelected},
        {.code = command("rpEn"), .enabled = IsRegionSelected},
        {.code = command("rpOp")},
    };
    for (const RepeatCommand& what : kRepeatEdits)
        for (const Command code : what.codes)
            rules.push_back(
                {.code = code, .run = [&what] { run_on_selected_measures(what); }, .enabled = what.enabled});
    return rules;
}());

}  // namespace

void NewRepeat(int16_t first, int16_t last) {
    RepeatDialog dialog;
    if (!MSPEC::Exist(first) || !MSPEC::Exist(last) || !dialog.DoModal()) return;
    const int16_t measure = dialog.forward ? first : last;
    Edit edit(kUndoCreateRepeatBar);
    dialog.forward ? new_forward_bar(measure) : new_backward_bar(measure);
    FinishRepeatEdit(edit, measure, measure);
}

void CreateRepeatWithDialogForCurrentRegion() {
    const auto [first, last] = selected_measure_range();
    NewRepeat(first, last);
}

void ResetBackwardBracket(int16_t measure) {
    RepeatBack repeat;
    if (!repeat.LoadRepeatBack(measure)) return;
    repeat.hookHorz = repeat.hookVert = repeat.openHorz = repeat.openVert = 0;
    repeat.SaveRepeatBack(measure, false, kLinkPositions);
}

void ResetEndingBracket(int16_t measure) {
    RepeatEndingStart ending;
    if (!ending.LoadRepeatEndingStart(measure)) return;
    ending.textHorz = ending.textVert = kEndingTextPlace;
    ending.startHorz = ending.startVert = ending.openHorz = ending.openVert = ending.closeVert = 0;
    ending.SaveRepeatEndingStart(measure, false, kLinkPositions);
}

void DeleteEnding(int16_t measure) {
    if (!RepeatEndingStart::Exist(measure)) return;
    const int16_t last = RepeatEndingStart::GetEndingLastMeasure(measure);
    RepeatEndingStart::Delete(measure);
    // The repeat bar that closed it drew the end of its bracket.
    for (const int16_t edge : {measure, last})
        change_measure(edge, [](MSPEC& record) { set_bits(record.flags2, kHasEnding, false); });
    RepeatBack closing;
    if (!closing.LoadRepeatBack(last) || closing.GetRepeatTrigger() != kRepeatEveryTime) return;
    repeat_once(closing);
    closing.SaveRepeatBack(last);
}

void FinishRepeatEdit(Edit& edit, int16_t first, int16_t last) {
    notices::times_changed(true);
    FinishSignatureEdit(edit, first, last);
}
