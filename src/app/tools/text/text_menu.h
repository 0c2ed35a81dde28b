#pragma once

#include <cstdint>

#include "app/dialogs/handle.h"
#include "engine/records/fonts.h"
#include "engine/text/style_mask.h"
#include "platform/windows/menus.h"

class EDIT_TEXT_BLOCK_SESSION;

// The Text menu. Its commands act on an editor, or else on the selected blocks, or else on what new blocks
// get.

inline constexpr int16_t kTextMenu = 500, kDialogTextMenu = 501;

// False for what is none of them. `slot` is the default font.
bool DoTextMenuCommand(WindowRef parent, platform::Command code, EDIT_TEXT_BLOCK_SESSION* editor,
                       EFONTIDX slot = kFontTextBlocks);

// The style that they would change, and what of it is the same all over.
struct TargetStyle {
    TEXTSTYLE style;
    TEXT_STYLE_MASK same;
};
TargetStyle GetTargetStyle(const EDIT_TEXT_BLOCK_SESSION* editor, EFONTIDX slot = kFontTextBlocks);

// A setting: whether a double click in page view makes a text of a measure.
bool GetAssignNewTextBlockToMeasure();
void SetAssignNewTextBlockToMeasure(bool on);

// ---- states of the items, in a menu and its submenus (text_menu_states.cpp)

// Of the tool's menu, and of the Edit menu.
void AdjustTextMenu(const EDIT_TEXT_BLOCK_SESSION* editor, platform::Menu& menu);
void AdjustContextMenuTextMenu(const EDIT_TEXT_BLOCK_SESSION& editor, platform::Menu& menu);

// What a field of a dialog allows.
enum TextMenuFeature : uint32_t {
    kAllowBaselineShift = 1 << 1,
    kAllowTracking = 1 << 2,
    kAllowSuperscript = 1 << 3,
    kAllowInserts = 1 << 4,
    kAllowLineSpacing = 1 << 5,
    kAllowWordWrap = 1 << 6,
    kAllowPageOffset = 1 << 7,
    kAllowValueInserts = 1 << 8,  // in the place of the page number
};
void AdjustScrollerTextMenu(const EDIT_TEXT_BLOCK_SESSION& editor, uint32_t features, platform::Menu& menu);
