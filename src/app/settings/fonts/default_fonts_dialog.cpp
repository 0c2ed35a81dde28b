// Document > Default Music Font.

#include <vector>

#include "app/dialogs/dialog.h"
#include "app/dialogs/dialog_class.h"
#include "app/dialogs/items/popups.h"
#include "app/editing/mass_edit.h"
#include "app/settings/choosers/font_dialog.h"
#include "app/settings/fonts/annotation_dialog.h"
#include "app/settings/fonts/default_fonts.h"
#include "app/shell/commands/commands.h"
#include "app/shell/current_view.h"
#include "engine/graphics/fonts/default_font_data.h"
#include "engine/graphics/fonts/document_fonts.h"
#include "engine/store/options/option_variables.h"
#include "engine/text/font_descriptions.h"
#include "texts/4600-edits.h"

namespace {

constexpr int16_t kFontRestCounts = 12, kFontMetrePlus = 26, kFontOtherSigns = 27, kFontMetrePlusInParts = 44;

// Fonts that are chosen together. The popup shows them one by one, and has an entry for each; the first one's
// font is proposed to all.
struct FontGroup {
    int16_t popup, button, description;
    std::vector<int16_t> slots;
};
const FontGroup kFontGroups[] = {
    {6, 7, 8, {kFontVerses, kFontChoruses, kFontSections}},
    {10, 11, 12, {kFontTextBlocks}},
    {14,
     15,
     16,
     {kFontNoteheads, kFontDots, kFontAccidentals, kFontFlags, kFontRests, kFontClefs, kFontKeySignatures,
      kFontTimeSignatures, kFontTimeSignaturesInParts, kFontMetrePlus, kFontMetrePlusInParts, kFontBarRepeats,
      kFontBarRepeatNumbers, kFontRepeatDots, kFontRestCounts, kFontTuplets, kFontTablature,
      kFontOtherSigns}},
    {18, 19, 20, {kFontChords, kFontChordSuffixes}},
};

DEFAULT_FONT_DATA fonts_of_document() {
    DEFAULT_FONT_DATA fonts;
    fonts.LoadDefaultFontData();
    return fonts;
}

class DefaultFonts : public KCTamsorDialog {
public:
    DefaultFonts() : KCTamsorDialog(443) {}

private:
    enum Item : int16_t {
        kSharpLift = 22,
        kFlatLift = 24,
        kNaturalLift = 26,
        kMusicButton = 28,
        kMusicDescription = 29,
        kShapesButton = 30,
    };

    bool OnInitDialog() override {
        SetDlgItemUserLong(kSharpLift, CSHARPLIFT);
        SetDlgItemUserLong(kFlatLift, CFLATLIFT);
        SetDlgItemUserLong(kNaturalLift, CNATURALLIFT);
        UpdateFontDescriptions();
        return true;
    }

    intptr_t OnWM_COMMAND(int item, int notify, intptr_t, intptr_t) override {
        if (notify != kItemHit) return 0;
        if (item == kMusicButton) return ChooseMusicFont(), 1;
        if (item == kShapesButton) return FontAnnotationDialog(window()), 1;
        for (const FontGroup& group : kFontGroups)
            if (item == group.button)
                ChooseFont(group);
            else if (item == group.popup)
                Describe(group);
        return 1;
    }

    void OnOK() override {
        ApplyDefaultFonts(fonts_);
        KCTamsorDialog::OnOK();
    }

    WindowRef window() const { return GetDialogWindow(dialog()); }
    ORVENAFONT& font(int16_t slot) { return fonts_.fonts[size_t(slot)]; }

    void Describe(const FontGroup& group) {
        const auto shown = size_t(std::max(GetTamsorPopupIndex(dialog(), group.popup), 1) - 1);
        SetDlgItemEFontDescription(dialog(), group.description, font(group.slots[shown]));
    }
    void UpdateFontDescriptions() {
        for (const FontGroup& group : kFontGroups) Describe(group);
        SetDlgItemEFontDescription(dialog(), kMusicDescription, font(kFontMusic));
    }

    void ChooseFont(const FontGroup& group) {
        ORVENAFONT chosen = font(group.slots[0]);
        if (!FontDialog(window(), &chosen)) return;
        // Numbers that new documents have in a font of letters would become those of metres.
        const int16_t usual = StdOrvenaFonts[group.slots[0]].id;
        for (const int16_t slot : group.slots)
            if (chosen.id != kMusicFontID || font(slot).id == kMusicFontID || StdOrvenaFonts[slot].id == usual)
                font(slot) = chosen;
        Describe(group);
    }

    void ChooseMusicFont() {
        ORVENAFONT chosen = font(kFontMusic);
        if (!FontDialog(window(), &chosen, GetOrvenaFontName(kMusicFontID))) return;
        fonts_.SetDefaultMusicFont(chosen);
        // The document's own may have been refined since it took this font.
        if (GetOrvenaFontName(kMusicFontID) == first_name_)
            fonts_.clefs = first_fonts_.clefs, fonts_.metrics = first_fonts_.metrics;
        UpdateFontDescriptions();
    }

    const DEFAULT_FONT_DATA first_fonts_ = fonts_of_document();
    DEFAULT_FONT_DATA fonts_ = first_fonts_;
    const std::string first_name_ = GetOrvenaFontName(kMusicFontID);
};

void SelectDefaultFontsDialog() {
    CancellableEdit edit(kUndoDefaultFonts);
    if (DefaultFonts().DoModal() && edit.end()) NewUpdateMusicView(kUpdateSoon);
}

const Commands kDefaultFontsCommand{
    {.code = command("DMuF"), .run = SelectDefaultFontsDialog, .enabled = DocumentInFront},
};

}  // namespace
