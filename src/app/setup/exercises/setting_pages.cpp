#include "app/setup/exercises/setting_pages.h"

#include "app/settings/config_file.h"
#include "app/setup/wizard/metre_tiles.h"
#include "engine/utility/texts/texts.h"
#include "platform/drawing/canvas.h"
#include "platform/drawing/fonts.h"
#include "texts/10108-fonts-of-new-documents.h"
#include "texts/10201-program.h"

// ---- key

void WizardKeyPage::ShowKey(uint16_t key) {
    shown_.key = key;
    shown_.Init(dialog(), at(picture_), at(int16_t(picture_ + 1)), at(int16_t(picture_ + 2)));
    KeyChosen(shown_.key);
}

intptr_t WizardKeyPage::OnWM_COMMAND(int item, int notify, intptr_t, intptr_t) {
    if (item == picture_ + 2 && notify == kItemHit) shown_.DoKeySystemPopup(), KeyChosen(shown_.key);
    return 0;
}

intptr_t WizardKeyPage::OnMSG(unsigned message, intptr_t wParam, intptr_t lParam) {
    if (message != WM_VSCROLL || !shown_.DoKeyFrameScroll(wParam, lParam)) return 0;
    return KeyChosen(shown_.key), 1;
}

// ---- time and key

bool WizardTimeAndKeySigPage::OnInitDialog() {
    metre.type = metre.type.value_or(kMetreCommon);
    ShowMetreTiles(dialog(), at(kMetres), *metre.type,
                   [this](StdTimeSigType chosen) { metre.type = chosen; });
    ShowKey(key.key.value_or(0));
    return true;
}

// ---- pickup

bool WizardPickupMeasurePage::OnInitDialog() {
    pickup_.Show(*this, kHasPickup, pickup, measure(), PickupRange());
    return true;
}

intptr_t WizardPickupMeasurePage::OnWM_COMMAND(int item, int notify, intptr_t, intptr_t) {
    if (item == kHasPickup && notify == kItemHit) pickup_.OfferForMeasure(measure());
    return 0;
}

bool WizardPickupMeasurePage::OnKillActive() {
    pickup = pickup_.Get();
    return true;
}

// ---- pickup, tempo and music font

namespace {

bool can_be_handwritten() {
    return platform::has_font_family(HardGetString(kHandwrittenFont)) &&
           GetComponentHFile(HardGetString(kHandwrittenFile)).FileExists();
}

void paint_sample(platform::Canvas& canvas, const EHRECT& rect, const std::string& family) {
    const double width(rect.right), height(rect.bottom), space = height / 9;
    const platform::Font music(family, 4 * space);
    canvas.set_smooth(true);
    canvas.fill_rectangle({0, 0, width, height}, platform::kWhite);
    const double bottom_line = 6.5 * space;
    for (int line = 0; line < 5; ++line)
        canvas.line({space, bottom_line - line * space}, {width - space, bottom_line - line * space}, {});
    constexpr struct {
        char32_t sign;
        double x, height;  // in spaces
    } kSigns[] = {{'&', 1.5, 1}, {'#', 5, 4}, {'q', 7.5, 1}, {'q', 11, 1.5}, {'h', 14.5, 0.5}};
    for (const auto& [sign, x, height] : kSigns)
        canvas.glyph(music, music.glyph(platform::kMusicPage + sign),
                     {x * space, bottom_line - height * space});
}

}  // namespace

bool WizardPickupTempoFontPage::OnInitDialog() {
    tempo_.Show(*this, kHasTempo, tempo);
    const bool printed = platform::has_font_family(HardGetString(kPrintedFont)),
               written = can_be_handwritten();
    EnableDlgItem(kPrinted, printed);
    EnableDlgItem(kHandwritten, written);
    handwritten = written && (handwritten || !printed);
    CheckRadioButton(kPrinted, kHandwritten, handwritten ? kHandwritten : kPrinted);
    SetDialogUserItemProc(dialog(), at(kFontPicture), [this](platform::Canvas& canvas, const EHRECT& rect) {
        paint_sample(canvas, rect, HardGetString(handwritten ? kHandwrittenFont : kPrintedFont));
    });
    return WizardPickupMeasurePage::OnInitDialog();
}

intptr_t WizardPickupTempoFontPage::OnWM_COMMAND(int item, int notify, intptr_t wParam, intptr_t lParam) {
    if (notify == kItemHit) tempo_.Touched(item);
    if (item == kPrinted || item == kHandwritten) {
        handwritten = item == kHandwritten;
        UpdateDlgControl(kFontPicture, true, false);
    }
    return WizardPickupMeasurePage::OnWM_COMMAND(item, notify, wParam, lParam);
}

bool WizardPickupTempoFontPage::OnKillActive() {
    tempo = tempo_.Get();
    return WizardPickupMeasurePage::OnKillActive();
}
