#include "app/shell/palettes/dialog_palette.h"

#include <utility>

#include "app/dialogs/dialog.h"
#include "app/dialogs/display.h"
#include "app/dialogs/items/items.h"
#include "app/shell/palettes/palette_view.h"
#include "platform/controls/drawn.h"

namespace {

class DialogPalette : public PaletteView {
public:
    DialogPalette(EDLG dialog, int16_t item, int16_t palette, TMXTOOLID tool, DialogPaletteOptions options)
        : PaletteView(Palette::Load(palette), 1),
          chosen(tool),
          dialog_(dialog),
          item_(item),
          options_(options) {
        Refresh();
    }

    TMXTOOLID chosen;

private:
    bool Shows(TMXTOOLID) const override { return true; }
    bool IsOn(TMXTOOLID tool) const override { return tool == chosen; }
    void LeaveKeysToDocument() override {}

    void Choose(TMXTOOLID tool, uint16_t, bool double_click) override {
        constexpr int kOk = 1;
        const bool changed = std::exchange(chosen, tool) != tool;
        const bool accepts = double_click && !changed && options_.double_click_is_ok;
        const EDLG dialog = dialog_;  // we may go with a command
        invalidate();
        if (options_.sends_tools || changed)
            SendDlgMessage(dialog, WM_COMMAND, options_.sends_tools ? intptr_t(tool) : item_, 0);
        if (accepts) SendDlgMessage(dialog, WM_COMMAND, kOk, 0);
    }

    EDLG dialog_;
    int16_t item_;
    DialogPaletteOptions options_;
};

}  // namespace

void InitDlgToolPalette(EDLG dialog, int16_t item, int16_t palette, TMXTOOLID chosen,
                        DialogPaletteOptions options) {
    SetDlgItemView(dialog, item, std::make_unique<DialogPalette>(dialog, item, palette, chosen, options),
                   true);
}

TMXTOOLID GetDlgPaletteTool(EDLG dialog, int16_t item) {
    const auto* drawn = item_as<platform::DrawnControl>(dialog, item);
    const auto* palette = drawn ? dynamic_cast<DialogPalette*>(drawn->view()) : nullptr;
    return palette ? palette->chosen : TTID_None;
}
