// The tool for metres, and the commands of its menu. This edition refuses the tool: a person finds the
// commands in the menus of regions and measures.

#include <algorithm>

#include "app/editing/current_region.h"
#include "app/editing/measures/rebar.h"
#include "app/editing/measures/signatures.h"
#include "app/settings/signatures/metre_dialog.h"
#include "app/shell/commands/commands.h"
#include "app/tools/signatures/signature_tool.h"
#include "engine/score/measures/measure.h"
#include "engine/score/time/time_signature.h"
#include "engine/store/undo/undo_info.h"
#include "engine/store/undo/undo_steps.h"
#include "engine/utility/texts/texts.h"
#include "texts/1500-metre-edits.h"

namespace {

constexpr int16_t kMetreMenu = 18036;

constexpr struct MenuMetre {
    Command code;
    StdTimeSigType kind;
} kMenuMetres[] = {
    {command("xT22"), kMetre2_2},
    {command("xT23"), kMetre4_4ShownAs2_2},
    {command("xT24"), kMetre2_4},
    {command("xT25"), kMetre4_4ShownAsCut},
    {command("xT34"), kMetre3_4},
    {command("xT38"), kMetre3_8},
    {command("xT44"), kMetre4_4},
    {command("xT54"), kMetre5_4},
    {command("xT58"), kMetre5_8As2And3},
    {command("xT59"), kMetre5_8As3And2},
    {command("xT68"), kMetre6_8},
    {command("xT78"), kMetre7_8As2And2And3},
    {command("xT79"), kMetre7_8As3And2And2},
    {command("xT98"), kMetre9_8},
    {command("x128"), kMetre12_8},
};

// The selected measures, or else that of the place; on its staff, or on all.
TMXREGION measures_for_metre(SignaturePlace place) {
    const TMXREGION selected = GetCurrentRegion(false);
    const bool alone = selected.IsOrvenaRegionEmpty();
    const int16_t first = alone ? place.measure : selected.start.measure;
    const int16_t last = std::min(alone ? place.measure : selected.end.measure, CountMeasures());
    const uint16_t list = GetViewStaffList();
    return place.staff ? MakeRegion(list, place.staff, first, 0, place.staff, last, kMeasureEnd)
                       : MakeStackRegion(list, first, last);
}

// In a new metre the same music has another last measure, and stays selected.
struct LastMeasure {
    int16_t before, after;
};

void select_up_to(int16_t now, int16_t wanted) {
    TMXREGION selected = GetCurrentRegion(false);
    if (selected.IsOrvenaRegionEmpty() || selected.end.measure != now) return;
    selected.end.measure = wanted;
    SetCurrentRegion(selected);
}

void change_metre(Edit& edit, TIMESIG& real, TIMESIG& shown, const TMXREGION& region) {
    const int16_t before = CountMeasures();
    if (!SetTimeSignature(real, shown, region)) return;
    const bool ends_with_region = RebarStopFlags & kStopAtRegionEnd;
    const LastMeasure last{region.end.measure, int16_t(region.end.measure + CountMeasures() - before)};
    if (ends_with_region) select_up_to(last.before, last.after);
    FinishSignatureEdit(edit, region.start.measure, ends_with_region ? last.after : CountMeasures());
    if (ends_with_region && last.after != last.before)
        SetUndoToolData(GetLastTransactionID(), &last, sizeof last);
}

void DoTimeSigDialog(SignaturePlace place) {
    const TMXREGION region = measures_for_metre(place);
    CancellableEdit edit(kUndoMetre, TTID_TimeSignature);
    TIMESIG real, shown;
    real.DeepCopyTimeSig(TIMESIG(place.staff, place.measure));
    shown.DeepCopyTimeSig(GetShownTimeSig(place.staff, place.measure));
    if (TimeSignatureDialog(nullptr, 0, real, &shown, &region)) change_metre(edit, real, shown, region);
}

// Over the selected measures; from one alone up to the next change.
void take_metre_from_menu(StdTimeSigType kind, SignaturePlace clicked) {
    TMXREGION region = measures_for_metre(SignaturePlace::selected(kStaffHasOwnMetre).value_or(clicked));
    if (region.start.measure == region.end.measure) SetRegionToNextTimeSig(region);
    CancellableEdit edit(kUndoMetre, TTID_TimeSignature);
    TIMESIG real(kind), shown;
    shown.SetDispTimeSig(kind);
    real.SetAbbrv();  // so that numbers show as in the menu, also where the document prefers signs
    change_metre(edit, real, shown, region);
}

bool DoTi_ContextMenuCommand(Command code, SignaturePlace place) {
    if (code == command("xTed") || code == command("xMsT")) return DoTimeSigDialog(place), true;
    const MenuMetre* chosen = std::ranges::find(kMenuMetres, code, &MenuMetre::code);
    if (chosen == std::end(kMenuMetres)) return false;
    return take_metre_from_menu(chosen->kind, place), true;
}

class TimeSignatureTool : public SignatureTool {
public:
    TimeSignatureTool() : SignatureTool(TTID_TimeSignature, kStaffHasOwnMetre, kMetreMenu) {}

private:
    void OpenDialog(SignaturePlace place) override { DoTimeSigDialog(place); }
    bool DoCommand(Command code, SignaturePlace place) override {
        return DoTi_ContextMenuCommand(code, place);
    }
    bool DoUndoneHandler(const DOCUNDOINFO& step) override {
        if (const auto last = step.ToolDataAs<LastMeasure>()) select_up_to(last->after, last->before);
        return true;
    }
    bool DoRedoneHandler(const DOCUNDOINFO& step) override {
        if (const auto last = step.ToolDataAs<LastMeasure>()) select_up_to(last->before, last->after);
        return true;
    }
};

const RegisteredTool<TimeSignatureTool> kMetreTool;

CommandRule metre_command(Command code) {
    return {.code = code,
            .run =
                [code] {
                    if (const auto place = SignaturePlace::selected(kStaffHasOwnMetre))
                        DoTi_ContextMenuCommand(code, *place);
                },
            .enabled = DocumentInFront};
}

const Commands kMetreCommands([] {
    std::vector rules{metre_command(command("xTed")), metre_command(command("xMsT"))};
    for (const MenuMetre& item : kMenuMetres) rules.push_back(metre_command(item.code));
    return rules;
}());

}  // namespace
