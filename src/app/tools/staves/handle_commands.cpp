#include "app/tools/staves/handle_commands.h"

#include <algorithm>

#include "app/editing/current_region.h"
#include "app/settings/staves/group_dialog.h"
#include "app/settings/staves/style_selection_dialog.h"
#include "app/shell/commands/commands.h"
#include "app/shell/current_view.h"
#include "app/shell/tool_messages.h"
#include "app/tools/music_menu.h"
#include "app/tools/selection_table.h"
#include "app/tools/staves/staff_edits.h"
#include "app/tools/staves/staff_moves.h"
#include "app/tools/staves/style_bars.h"
#include "engine/score/staves/staff_slots.h"
#include "engine/store/current_document.h"
#include "platform/texts.h"
#include "texts/1000-staff-edits.h"

namespace {

constexpr int16_t kStaffMenu = 18003, kGroupNameMenu = 18004, kBracketMenu = 18005, kStaffNameMenu = 18006,
                  kStyleBarMenu = 18030, kRegionMenu = 18031;

int16_t menu_for(StaffItem::Kind kind) {
    switch (kind) {
        case StaffItem::kStaffName:
            return kStaffNameMenu;
        case StaffItem::kGroupName:
            return kGroupNameMenu;
        case StaffItem::kBracketTop:
        case StaffItem::kBracketBottom:
            return kBracketMenu;
        default:
            return kStaffMenu;
    }
}

std::vector<ListedStaff> selected_staves() {
    std::vector<ListedStaff> staves;
    for (const StaffItem& item : SelectedStaffItems())
        if (item.is_staff()) staves.push_back({item.number, item.list});
    return staves;
}

bool delete_groups(bool only_brackets) {
    Edit edit(only_brackets ? kUndoRemoveBracket : kUndoDeleteStaffGroup);
    for (const StaffItem& item : SelectedStaffItems()) {
        NEWGROUP group;
        if (!item.is_group() || !group.LoadNewGroup(item.list, item.number)) continue;
        if (only_brackets)
            group.bracketKind = kNoBracket, group.SaveNewGroup(item.list, item.number);
        else
            NEWGROUP::DeleteGroup(item.list, item.number);
    }
    if (!edit.end()) return false;
    NewUpdateMusicView(kUpdateSoon);
    return true;
}

bool delete_style_bars() {
    Edit edit(kUndoClearStaffStyles);
    StyleBarsOnPage().DeleteSelected();
    if (!edit.end()) return false;
    NewUpdateMusicView(kUpdateSoon);
    return true;
}

}  // namespace

bool EditStaffItem(const StaffItem& item) {
    if (!item.is_group())
        return DoStaffAttrDlg(item.list, GetIUSlotFromInst(item.list, item.number, kStaffTrack));
    if (!EditGroupDialog(item.list, item.number)) return false;
    NewUpdateMusicView(kUpdateSoon);
    return true;
}

bool DoStaffDelete(bool close_gap) {
    const std::vector<ListedStaff> staves = selected_staves();
    Edit edit(!staves.empty()                ? kUndoDeleteStaves
              : SelectedStaffItems().empty() ? kUndoClearStaffStyles
                                             : kUndoDeleteStaffGroup);
    delete_groups(false);
    delete_style_bars();
    if (!staves.empty()) DeleteStaves(staves, close_gap);
    return edit.end();
}

bool DoStaffClear() {
    Edit edit(SelectedStaffItems().empty() ? kUndoClearStaffStyles : kUndoResetStaffPlaces);
    ResetSelectedPlaces();
    delete_style_bars();
    if (!IsCurrentRegionEmpty()) DoStaffStyleClear();
    return edit.end();
}

int16_t GetInsertSlot() {
    const std::vector<ListedStaff> staves = selected_staves();
    return staves.empty() ? int16_t(0) : GetIUSlotFromInst(kScoreStaves, staves.front().staff, kStaffTrack);
}

platform::Command ChooseForStaffItem(const StaffItem& item, EHPOINT place) {
    return OpenMenuOverMusic(place, menu_for(item.kind), [](UTamsorContextMenu& menu) {
        if (CurrOrvenaDocClass::CurrentOrvenaPart)
            menu.DeleteItem(command("xStx")), menu.DeleteItem(command("xStX"));
    });
}

bool DoStaffItemCommand(const StaffItem& item, platform::Command chosen) {
    if (chosen == command("xStA") || chosen == command("xGPe")) return EditStaffItem(item), true;
    if (chosen == command("xStx") || chosen == command("xStX"))
        return DeleteStaves(selected_staves(), chosen == command("xStX")), true;
    if (chosen == command("xGPx") || chosen == command("xGBx"))
        return delete_groups(chosen == command("xGBx")), true;
    return false;
}

void ChooseForStyleBar(EHPOINT place) {
    const StyleBars::Bar* bar = StyleBarsOnPage().At(place);
    if (!bar) return;
    const Command chosen = OpenMenuOverMusic(place, kStyleBarMenu, [bar](UTamsorContextMenu& menu) {
        menu.SetItemString(command("xSyX"), menu.GetItemString(command("xSyX")) + " “" +
                                                NameOfStyle(bar->record.assignment.style) + "”");
    });
    if (chosen == command("xSyX")) delete_style_bars();
}

void ChooseForStyledRegion(EHPOINT place) {
    constexpr Command kFirstStyle = command("xSyS");
    std::vector<NamedStyle> styles = StylesByName();
    std::erase_if(styles, [](const NamedStyle& style) {
        return style.name.empty() || !(STAFFSTYLE(style.number).styleFlags & kStyleInMenu);
    });
    const Command chosen = OpenMenuOverMusic(place, kRegionMenu, [&styles](UTamsorContextMenu& menu) {
        if (styles.empty())
            menu.DisableItem(command("xSyA")), menu.DisableItem(command("xSyC"));
        else
            menu.AppendLine();
        for (size_t i = 0; i < styles.size(); ++i)
            menu.AppendString(kFirstStyle + Command(i), styles[i].name);
    });
    if (const Command i = chosen - kFirstStyle; i >= 0 && i < std::ssize(styles))
        DoStaffStyleApply(styles[size_t(i)].number);
    else if (chosen > 0)
        DoMenuCommand(chosen);
}
