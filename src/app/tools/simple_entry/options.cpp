#include "app/tools/simple_entry/options.h"

#include "app/shell/commands/commands.h"
#include "app/shell/current_tool.h"
#include "app/shell/life/preferences.h"
#include "app/tools/simple_entry/caret.h"
#include "app/tools/simple_entry/midi_entry.h"
#include "app/tools/simple_entry/options_dialog.h"
#include "engine/score/asks.h"
#include "engine/score/entries/durations.h"
#include "engine/store/options/option_variables.h"

namespace {

uint16_t gSimpleTupSymNum = 3, gSimpleTupRefNum = 2;
int16_t gSimpleTupSymDur = 0, gSimpleTupRefDur = 0;

const Preferences kStored{
    Preference(322, sECheckExtraNotes),
    Preference(496, playNoteOnEntry),
    Preference(648, gSimpleFillWithRests),
    Preference(650, gSimpleSelectOnEntry),
    Preference(652, gSimpleTupSymNum).within(1, INT16_MAX),
    Preference(654, gSimpleTupSymDur).within(0, kLongestNote.value),
    Preference(656, gSimpleTupRefNum).within(1, INT16_MAX),
    Preference(658, gSimpleTupRefDur).within(0, kLongestNote.value),
    Preference(708, gSimpleSelectTabOnEntry),
    Preference(754, gUseSimpleEntryCarat),
    Preference(756, gSimpleUseMIDI),
    Preference(758, gSimpleLaunchLayerMidMeas),
    Preference(764, gSimpleAutoAddMeasures),
};

CommandRule Switch(Command code, bool& option, std::function<bool()> enabled = {}) {
    return {.code = code,
            .run = [&option] { option = !option; },
            .enabled = std::move(enabled),
            .checked = [&option] { return option; }};
}

void FollowCaretOption() {
    if (gUseSimpleEntryCarat)
        gSimpleEntryCursor.TurnCaretOn();
    else
        gSimpleEntryCursor.TurnCaretOff();
}

void SwitchCaret() {
    gUseSimpleEntryCarat = !gUseSimpleEntryCarat;
    FollowCaretOption();
}

void AskForOptions() {
    const bool had_caret = gUseSimpleEntryCarat;
    CurrentTool().DoDeactivateApp();  // a keyboard that is played meanwhile writes nothing
    if (KCSimpleOptionsDialog().DoModal() && had_caret != gUseSimpleEntryCarat) FollowCaretOption();
    CurrentTool().DoActivateApp();
}

void SwitchMidiEntry() {
    gSimpleUseMIDI = !gSimpleUseMIDI;
    UpdateMidiEntry();
}

const Commands kSwitches{
    {.code = command("SOpt"), .run = AskForOptions},
    Switch(command("SChX"), sECheckExtraNotes),
    Switch(command("SClP"), playNoteOnEntry),
    Switch(command("SCrM"), gSimpleAutoAddMeasures),
    Switch(command("SFlR"), gSimpleFillWithRests),
    Switch(command("SLnL"), gSimpleLaunchLayerMidMeas),
    {.code = command("SMid"), .run = SwitchMidiEntry, .checked = [] { return gSimpleUseMIDI; }},
    Switch(command("SSel"), gSimpleSelectOnEntry, [] { return !gUseSimpleEntryCarat; }),
    {.code = command("SUsC"), .run = SwitchCaret, .checked = [] { return gUseSimpleEntryCarat; }},
};

}  // namespace

TUPLETDEF GetDefaultSimpleTuplet() {
    TUPLETDEF tuplet(DefaultTuplet);
    tuplet.symbolicNum = gSimpleTupSymNum;
    tuplet.symbolicDur = gSimpleTupSymDur;
    tuplet.refNum = gSimpleTupRefNum;
    tuplet.refDur = gSimpleTupRefDur;
    return tuplet;
}

void SetDefaultSimpleTuplet(const TUPLETDEF& tuplet) {
    gSimpleTupSymNum = tuplet.symbolicNum;
    gSimpleTupSymDur = tuplet.symbolicDur;
    gSimpleTupRefNum = tuplet.refNum;
    gSimpleTupRefDur = tuplet.refDur;
}

// Nothing switches it on in this edition.
bool GetShowHiddenEntries() { return false; }
