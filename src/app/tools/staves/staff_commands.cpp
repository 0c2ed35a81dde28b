// The submenu Staff of the selected music, and the audio track of the MIDI menu.

#include "app/shell/commands/commands.h"
#include "app/shell/current_view.h"
#include "app/tools/regions/edit_select_tool.h"
#include "app/tools/staves/staff_edits.h"
#include "engine/score/staves/staff_slots.h"
#include "engine/store/current_document.h"
#include "engine/utility/texts/texts.h"
#include "texts/400-menu-items.h"

namespace {

bool score_shown() { return DocumentInFront() && !CurrOrvenaDocClass::CurrentOrvenaPart; }
bool part_shown() { return DocumentInFront() && CurrOrvenaDocClass::CurrentOrvenaPart; }

void edit_attributes() {
    DoStaffAttrDlg(kScoreStaves, GetIUSlotFromInst(kScoreStaves, GetClickedStaff(), kStaffTrack));
}

bool staff_can_go() { return IsRegionSelected() && CountInstruments(kScoreStaves, kStaffTrack) > 1; }

const Commands kStaffCommands{
    {.code = command("xStA"), .run = edit_attributes, .enabled = IsRegionSelected},
    {.code = command("xSyA"), .run = [] { DoStaffStyleApply(0); }, .enabled = CanStyleRegion},
    {.code = command("xSyC"), .run = DoStaffStyleClear, .enabled = CanStyleRegion},
    {.code = command("xSyR"), .run = DoStaffStyleReset, .enabled = IsRegionSelected, .offered = part_shown},
    {.code = command("xStX"),
     .run = [] { DeleteStaves({{GetClickedStaff()}}); },
     .enabled = staff_can_go,
     .offered = score_shown},
    {.code = command("AuAD"),
     .run = [] { AddRemoveAudioTrack(true); },
     .enabled = score_shown,
     .text = [] { return HardGetString(HasAudioTrack() ? kRemoveAudioTrackItem : kAddAudioTrackItem); }},
};

}  // namespace
