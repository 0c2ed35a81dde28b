#include <vector>

#include "app/dialogs/dialog_class.h"
#include "app/settings/parts_table.h"
#include "app/setup/parts/part_spacing.h"
#include "app/shell/commands/commands.h"
#include "app/shell/current_view.h"
#include "engine/layout/update.h"
#include "engine/records/staff_lists.h"
#include "engine/score/pages/parts.h"
#include "engine/store/parts/part_definition.h"
#include "engine/store/undo/edits.h"
#include "engine/utility/texts/texts.h"
#include "texts/2200-region-edits.h"

namespace {

class KCMusicSpacingPartsDlg : public KCTamsorDialog {
public:
    KCMusicSpacingPartsDlg() : KCTamsorDialog(11709) {}

    bool OnInitDialog() override {
        parts_.OnInitDialog(dialog(), kTable);
        parts_.BuildPartsList();
        CheckRadioButton(kByBeats, kByTime, item_of(SpaceRadioSel));
        return true;
    }

    intptr_t OnWM_COMMAND(int item, int notify, intptr_t, intptr_t) override {
        if (notify != kItemHit) return 0;
        if (item == kAll) parts_.CheckAll();
        if (item == kNone) parts_.CheckNone();
        if (item == kOnlyParts) parts_.CheckOnlyParts();
        return 0;
    }

    void OnOK() override {
        parts_.OnOKDialog();
        for (const MusicSpacingOptions how : {kSpacedByNotes, kSpacedByBeats, kSpacedByTime})
            if (IsRadioButtonChecked(item_of(how))) SpaceRadioSel = how;
        KCTamsorDialog::OnOK();
    }

    inline static MusicSpacingOptions SpaceRadioSel = kSpacedByNotes;

private:
    enum Item : int16_t { kTable = 3, kAll, kNone, kOnlyParts, kByBeats, kByNotes, kByTime };
    static int16_t item_of(MusicSpacingOptions how) {
        return how == kSpacedByNotes ? kByNotes : how == kSpacedByBeats ? kByBeats : kByTime;
    }

    KCPartsTable parts_{KCPartsTable::kSpacing};
};

void space_parts() {
    Edit edit(kUndoSpaceParts);
    if (!KCMusicSpacingPartsDlg().DoModal()) return;
    std::vector<int16_t> chosen = ScoreAndParts();
    std::erase_if(chosen, [](int16_t part) {
        KCPartDefinition definition;
        return !definition.LoadPartDefinition(uint16_t(part)) || !(definition.flags & kPartIsSpaced);
    });
    if (chosen.empty()) return;
    for (const int16_t part : chosen) {
        const StPartAtWork at_work(part);
        SpaceWholePart(KCMusicSpacingPartsDlg::SpaceRadioSel);
        recalc(kScoreStaves);
    }
    edit.end();
    SetTamsorScrollRange();
    NewUpdateMusicView(kUpdateSoon);
}

const Commands kSpacingCommands{{.code = command("MSpS"), .run = space_parts, .enabled = DocumentInFront}};

}  // namespace
