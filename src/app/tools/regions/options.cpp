#include "app/tools/regions/options.h"

#include "app/shell/life/preferences.h"
#include "engine/score/asks.h"
#include "engine/store/current_document.h"

namespace {

STYLE_CONFLICT_ACTION StyleConflictAction = kReplaceOldStyle;
bool UpdatePageFormatForScore = true;

const Preferences kStoredOptions{
    Preference(552, ShowRedefinePagesMessage),
    Preference(580, SysEditDlgShowing),
    Preference(582, PageEditDlgShowing),
    Preference(586, ShowStyleConflictWarning),
    Preference(588, StyleConflictAction).within(kReplaceOldStyle, kKeepOldStyle),
    Preference(760, UpdatePageFormatForScore),
};

}  // namespace

STYLE_CONFLICT_ACTION GetStyleConflictAction() { return StyleConflictAction; }

bool GetUpdatePageFormatForScore() {
    return UpdatePageFormatForScore && !CurrOrvenaDocClass::CurrentOrvenaPart;
}
void SetUpdatePageFormatForScore(bool on) { UpdatePageFormatForScore = on; }
