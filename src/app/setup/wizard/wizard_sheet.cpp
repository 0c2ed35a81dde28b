#include "app/setup/wizard/wizard_sheet.h"

#include "engine/utility/texts/texts.h"
#include "engine/utility/texts/unicode.h"
#include "platform/controls/form.h"
#include "platform/drawing/canvas.h"
#include "platform/drawing/fonts.h"
#include "platform/windows/look.h"

namespace {

enum WizardSheetItem : int16_t { kWizardBand = 5, kWizardPageTitle };

constexpr platform::Color kBandTop{0x1C, 0x2F, 0x5E}, kBandFoot{0x2F, 0x6B, 0xD8};

constexpr platform::Color chalk(uint8_t alpha) { return {255, 255, 255, alpha}; }

void paint_band_ground(platform::Canvas& canvas, const platform::Rect& band) {
    constexpr double kStripe = 2;
    for (double y = 0; y < band.height(); y += kStripe) {
        const auto mixed = [&](int top, int foot) { return uint8_t(top + (foot - top) * y / band.height()); };
        canvas.fill_rectangle({0, y, band.right, y + kStripe + 1},
                              {mixed(kBandTop.red, kBandFoot.red), mixed(kBandTop.green, kBandFoot.green),
                               mixed(kBandTop.blue, kBandFoot.blue)});
    }
}

// A staff that rises across the foot of the band, with a clef and a few notes.
void paint_band_music(platform::Canvas& canvas, const platform::Rect& band) {
    constexpr double kSpace = 15, kRise = -12;  // dots, degrees
    const platform::Canvas::Scope scope(canvas);
    canvas.translate(0, band.bottom - 4 * kSpace);
    canvas.rotate(kRise);
    for (int line = 0; line < 5; ++line)
        canvas.line({-3 * kSpace, -line * kSpace}, {2 * band.right, -line * kSpace}, {.color = chalk(70)});
    const platform::Font music(platform::kMusicFamily, 4 * kSpace);
    constexpr struct {
        char32_t sign;
        double x, height;  // in spaces
    } kSigns[] = {{'&', 1.4, 1}, {'q', 5.8, 0.5}, {'q', 8.6, 1.5}, {'h', 11.4, 1}};
    for (const auto& [sign, x, height] : kSigns)
        canvas.glyph(music, music.glyph(platform::kMusicPage + sign), {x * kSpace, -height * kSpace},
                     {0xC9, 0xDA, 0xFA});
}

}  // namespace

KCWizardSheet::KCWizardSheet(int32_t heading) : KCTmxPropertySheet(10820), heading_(heading) {
    SetWizardMode();
}

std::string KCWizardSheet::title_of_page(int index) const {
    return platform::title_of_dialog(GetPage(index)->id());
}

void KCWizardSheet::LeadOnTo(std::initializer_list<KCTmxPropertyPage*> pages) {
    while (GetPageCount() > GetActiveIndex() + 1) RemovePage(GetPageCount() - 1);
    for (KCTmxPropertyPage* page : pages) AddPage(page);
    ShowStep();
}

// The first page has given the keys to one of its items.
bool KCWizardSheet::OnInitDialog() {
    constexpr int16_t kHeadingStyle = 150;
    GetDlgItem(kWizardPageTitle)->set_font(platform::text_style(kHeadingStyle));
    SetDialogUserItemProc(dialog(), kWizardBand,
                          [this](platform::Canvas& canvas, const EHRECT& rect) { paint_band(canvas, rect); });
    return false;
}

void KCWizardSheet::ShowStep() {
    const int index = GetActiveIndex();
    SetWizardButtons((index > 0 ? kWizardBack : 0) |
                     (index + 1 < GetPageCount() ? kWizardNext : kWizardFinish));
    SetDlgItemText(kWizardPageTitle, title_of_page(index));
    UpdateDlgControl(kWizardBand, true, false);
}

void KCWizardSheet::paint_band(platform::Canvas& canvas, const EHRECT& rect) const {
    const platform::Rect band{0, 0, double(rect.right), double(rect.bottom)};
    const platform::Font plain = platform::text_style();
    const double em = plain.size(), left = 1.5 * em;
    canvas.set_smooth(true);
    paint_band_ground(canvas, band);
    paint_band_music(canvas, band);
    canvas.text(platform::Font(platform::kSerifFamily, 2.3 * em), to_utf16(HardGetString(heading_)),
                {left, 3.6 * em}, platform::kWhite);
    for (int index = 0; index < GetPageCount(); ++index) {
        const bool current = index == GetActiveIndex();
        const double middle = (6.8 + 2.8 * index) * em, radius = 0.9 * em, baseline = middle + 0.36 * em;
        const platform::Rect disc{left, middle - radius, left + 2 * radius, middle + radius};
        const platform::Color ink = chalk(current ? 255 : 170);
        current ? canvas.fill_ellipse(disc, ink) : canvas.stroke_ellipse(disc, {.color = ink});
        const std::u16string number = to_utf16(std::to_string(index + 1));
        canvas.text(plain, number, {left + radius - plain.width(number) / 2, baseline},
                    current ? kBandTop : ink);
        canvas.text(plain, to_utf16(title_of_page(index)), {disc.right + 0.7 * em, baseline}, ink);
    }
}

bool KCWizardPage::OnSetActive() {
    if (KCWizardSheet* sheet = wizard()) sheet->ShowStep();
    SetDlgFocus(FirstItem());
    return true;
}
