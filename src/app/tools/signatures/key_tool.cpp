// The tool for keys, and the commands of its menu, which the menus of regions and measures offer too.

#include <algorithm>

#include "app/editing/current_region.h"
#include "app/editing/mass_edit.h"
#include "app/editing/measures/signatures.h"
#include "app/editing/region_highlight.h"
#include "app/settings/signatures/key_dialog.h"
#include "app/shell/commands/commands.h"
#include "app/tools/signatures/signature_tool.h"
#include "engine/score/measures/measure.h"
#include "engine/score/pitch/key.h"
#include "engine/utility/texts/texts.h"
#include "texts/1400-key-edits.h"

namespace {

constexpr int16_t kKeyMenu = 18037;

constexpr struct MenuKey {
    Command code;
    uint16_t key;
} kMenuKeys[] = {
    {command("xKCM"), linear_key(kMajor, 0)},  {command("xKam"), linear_key(kMinor, 0)},
    {command("xKGM"), linear_key(kMajor, 1)},  {command("xKem"), linear_key(kMinor, 1)},
    {command("xKDM"), linear_key(kMajor, 2)},  {command("xKbm"), linear_key(kMinor, 2)},
    {command("xKAM"), linear_key(kMajor, 3)},  {command("xKf#"), linear_key(kMinor, 3)},
    {command("xKEM"), linear_key(kMajor, 4)},  {command("xKc#"), linear_key(kMinor, 4)},
    {command("xKFM"), linear_key(kMajor, -1)}, {command("xKdm"), linear_key(kMinor, -1)},
    {command("xKBb"), linear_key(kMajor, -2)}, {command("xKgm"), linear_key(kMinor, -2)},
    {command("xKEb"), linear_key(kMajor, -3)}, {command("xKcm"), linear_key(kMinor, -3)},
    {command("xKAb"), linear_key(kMajor, -4)}, {command("xKfm"), linear_key(kMinor, -4)},
};

void change_key(uint16_t key, int16_t first, int16_t last, const KeySetting& how) {
    Edit edit(kUndoChangeKey);
    SetKeySignature(key, first, last, how);
    FinishSignatureEdit(edit, first, last);
}

// It sets the whole piece, which is selected meanwhile to show that.
void DoKeySigDialog(SignaturePlace place) {
    const TMXREGION selected = GetCurrentRegion(false);
    SetCurrentRegionToEntireDocument(false);
    mass_update_current();
    uint16_t key = GetKeySig(place.staff, place.measure);
    KeySetting how{.staff = place.staff};
    const bool accepted = KeySignatureDialog(nullptr, key, &how.mode);
    SelectRegion(selected);
    if (accepted) change_key(key, 1, CountMeasures(), how);
}

// Over the selected measures; from one alone up to the next change.
void take_key_from_menu(uint16_t key, SignaturePlace clicked) {
    const SignaturePlace from = SignaturePlace::selected(kStaffHasOwnKey).value_or(clicked);
    const int16_t last = GetCurrentRegion(false).end.measure;
    change_key(key, from.measure, last > from.measure ? last : LastMeasureInKey(from.staff, from.measure),
               {.staff = from.staff});
}

bool DoKe_ContextMenuCommand(Command code, SignaturePlace place) {
    if (code == command("xKed") || code == command("xMsK")) return DoKeySigDialog(place), true;
    const MenuKey* chosen = std::ranges::find(kMenuKeys, code, &MenuKey::code);
    if (chosen == std::end(kMenuKeys)) return false;
    return take_key_from_menu(chosen->key, place), true;
}

class KeySignatureTool : public SignatureTool {
public:
    KeySignatureTool() : SignatureTool(TTID_KeySignature, kStaffHasOwnKey, kKeyMenu) {}

private:
    void OpenDialog(SignaturePlace place) override { DoKeySigDialog(place); }
    bool DoCommand(Command code, SignaturePlace place) override {
        return DoKe_ContextMenuCommand(code, place);
    }

    bool DoPaletteClickHandler(const TM_PALETTE_DATA&) override {
        if (!std::exchange(item_comes_, false)) DoKeySigDialog({.measure = 1});
        return true;
    }

    // The selection tool hands a signature over: the dialog opens for that, and only once.
    bool DoSelectToolSwitchHandler(const HitList_Item&) override { return item_comes_ = true; }
    bool item_comes_ = false;
};

const RegisteredTool<KeySignatureTool> kKeyTool;

CommandRule key_command(Command code) {
    return {.code = code,
            .run =
                [code] {
                    if (const auto place = SignaturePlace::selected(kStaffHasOwnKey))
                        DoKe_ContextMenuCommand(code, *place);
                },
            .enabled = DocumentInFront};
}

const Commands kKeyCommands([] {
    std::vector rules{key_command(command("xKed")), key_command(command("xMsK"))};
    for (const MenuKey& item : kMenuKeys)
        rules.emplace_back(key_command(item.code)).checked = [key = item.key] {
            const auto place = SignaturePlace::selected(kStaffHasOwnKey);
            return place && GetKeySig(place->staff, place->measure) == key;
        };
    return rules;
}());

}  // namespace
