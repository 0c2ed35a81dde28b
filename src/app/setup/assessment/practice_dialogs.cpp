#include "app/setup/assessment/practice_dialogs.h"

#include "app/documents/file_dialogs.h"
#include "app/shell/commands/link_item.h"
#include "engine/utility/texts/texts.h"
#include "texts/304-messages.h"
#include "texts/307-assessment.h"

bool BrightplayAccompSplashDialog::OnInitDialog() {
    constexpr int16_t kLink = 4;
    ShowLinkItem(dialog(), kLink, kGetPracticeProgram, HardGetString(kPracticeAddress));
    return true;
}

bool KCSaveAsBPXExercise::OnInitDialog() {
    has_accompaniment = false;
    return true;
}

intptr_t KCSaveAsBPXExercise::OnWM_COMMAND(int item, int notify, intptr_t, intptr_t) {
    constexpr int32_t kOpenMusicFile = 133;
    if (item != kChoose || notify != kItemHit) return 0;
    has_accompaniment = TamsorFileOpenDlg(accompaniment, kOpenMusicFile);
    SetDlgItemText(kAccompaniment, has_accompaniment ? accompaniment.CopyFileName() : std::string());
    return 1;
}
