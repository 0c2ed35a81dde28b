#include "app/settings/fret_style_popup.h"

#include "app/dialogs/items/popup_classes.h"
#include "engine/graphics/fonts/typed_text.h"
#include "engine/score/chords/fret_style.h"

void BuildStylePopup(UPopupValueMenu& popup, uint16_t chosen) {
    popup.Clear();
    for (uint16_t number = 0; KCFretStyle::Sweep(number);)
        popup.Add(FromDocumentText(KCFretStyle(number).GetName()), number);
    popup.Sort(1, UPopupValueMenu::kByText);
    popup.SetByValue(chosen);
}
