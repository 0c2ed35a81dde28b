#include "app/settings/choosers/font_dialog.h"

#include <optional>

#include "app/dialogs/dialog_class.h"
#include "app/settings/choosers/selection_dialog.h"
#include "app/settings/choosers/title_box.h"
#include "engine/graphics/contexts/canvas_context.h"
#include "engine/graphics/fonts/character_set.h"
#include "engine/graphics/fonts/document_fonts.h"
#include "engine/graphics/fonts/font_metrics.h"
#include "engine/graphics/fonts/typed_text.h"
#include "engine/records/tags.h"
#include "engine/store/options/option_variables.h"
#include "engine/text/style_mask.h"
#include "engine/utility/texts/unicode.h"
#include "platform/event.h"
#include "texts/10200-selections.h"

namespace {

enum FontLayout : int16_t { kSimpleFontLayout = 447, kMixedFontLayout = 174, kFullFontLayout = 484 };

// What is asked, and on OK the answer.
struct TEXT_BOX_DATA {
    FontLayout layout;
    TEXTSTYLE style;
    std::string sample;
    TEXT_STYLE_MASK same, chosen;
    bool size_editable, effects_editable, keep_mixed, with_spacing;
};

// Letters that follow one another quickly are the start of one name.
class TypeAhead {
public:
    bool under_way(uint32_t time) const { return !typed_.empty() && time - last_time_ <= kPause; }
    std::string add(char16_t letter, uint32_t time) {
        if (!under_way(time)) typed_.clear();
        if (typed_.size() < kLongest) typed_ += letter;
        last_time_ = time;
        return to_utf8(typed_);
    }

private:
    static constexpr uint32_t kPause = 90;  // ticks
    static constexpr size_t kLongest = 31;
    std::u16string typed_;
    uint32_t last_time_ = 0;
};

class FontChooser : public KCTamsorDialog {
public:
    explicit FontChooser(TEXT_BOX_DATA& data) : KCTamsorDialog(data.layout), data_(data) {}

private:
    enum Item : int16_t {
        kList = 3,
        kSize,
        kFixedSize,
        kBold,
        kItalic,
        kUnderline,
        kHidden,
        kPreview,
        kTracking,
        kShift,
        kSuperscript,
        kSpacingEnd = kSuperscript + 4  // their labels follow
    };
    struct Effect {
        Item item;
        FontEffect effect;
        TextStyleBit bit;
    };
    static constexpr Effect kEffects[] = {{kFixedSize, kFontAbsolute, kStyleAbsolute},
                                          {kBold, kFontBold, kStyleBold},
                                          {kItalic, kFontItalic, kStyleItalic},
                                          {kUnderline, kFontUnderline, kStyleUnderline},
                                          {kHidden, kFontHidden, kStyleHidden}};
    static constexpr int16_t kUsualSize = 12, kLargestSize = 255;

    bool OnInitDialog() override;
    intptr_t OnWM_COMMAND(int item, int notify, intptr_t, intptr_t) override;
    intptr_t OnMSG(unsigned message, intptr_t wParam, intptr_t lParam) override;
    void OnOK() override;

    bool mixed() const { return data_.layout == kMixedFontLayout; }
    ORVENAFONT& font() const { return data_.style.font; }
    void read_size();
    void read_effect(const Effect& box);
    void read_spacing();
    bool click_on_selected_font(const platform::Event& click);
    bool key(const platform::Event& key);
    bool is_for_the_item(const platform::Event& key) const;
    bool sample_is_known() const;
    void paint_sample(platform::Canvas& canvas, const EHRECT& box) const;
    void show_sample() { UpdateDlgControl(kPreview, true, false); }

    TEXT_BOX_DATA& data_;
    std::optional<TitleBox> fonts_;
    TypeAhead search_;
};

bool FontChooser::OnInitDialog() {
    const TEXT_STYLE_MASK& same = data_.same;
    if (font().size == 0) font().size = font().id == kMusicFontID ? OrvenaFonts[kFontMusic].size : kUsualSize;
    fonts_.emplace(dialog(), kList, kFontTag, same[kStyleFont] ? font().id : TitleBox::kNone);

    if (same[kStyleSize]) SetDlgItemSignedShort(kSize, font().size);
    if (same[kStyleTracking]) SetDlgItemSignedLong(kTracking, data_.style.tracking);
    if (same[kStyleBaselineShift]) SetDlgItemUserLong(kShift, data_.style.baselineShift);
    if (same[kStyleSuperscript]) SetDlgItemUserLong(kSuperscript, data_.style.superscript);
    for (const Effect& box : kEffects) {
        SetCheckBoxIs3State(dialog(), box.item, mixed());
        SetDlgButton3State(box.item,
                           !same[box.bit] ? kStateMixed : TRISTATE((font().effects & box.effect) != 0));
        EnableDlgItem(box.item, mixed() || data_.effects_editable);
    }
    if (!data_.with_spacing)
        for (int16_t item = kTracking; item < kSpacingEnd; ++item) HideDlgControl(item);
    SetDialogUserItemProc(dialog(), kPreview, std::bind_front(&FontChooser::paint_sample, this));

    EnableDlgItem(kSize, mixed() || data_.size_editable);
    if (!IsDlgItemEnabled(dialog(), kSize)) return true;
    SelectDlgText(dialog(), kSize, 0, INT16_MAX);
    return false;
}

void FontChooser::read_size() {
    data_.chosen[kStyleSize] = !mixed() || !IsDlgItemBlank(kSize);
    if (!data_.chosen[kStyleSize]) return;
    const int16_t size = GetDlgItemSignedShort(kSize);
    font().size = size <= 0 ? kUsualSize : std::min(size, kLargestSize);
}

void FontChooser::read_effect(const Effect& box) {
    TRISTATE state = GetDlgButton3State(box.item);
    if (state == kStateMixed && !data_.keep_mixed && data_.same[box.bit]) {
        state = box.item == kFixedSize ? kStateOn : kStateOff;
        if (state == kStateOff) SetDlgButton3State(box.item, kStateOff);
    }
    data_.chosen[box.bit] = state != kStateMixed;
    if (state != kStateMixed) set_bits(font().effects, box.effect, state == kStateOn);
}

// The simple layout has none of these fields.
void FontChooser::read_spacing() {
    const auto filled = [&](Item item, TextStyleBit bit) {
        if (!GetDlgItem(item) || IsDlgItemBlank(item)) return false;
        data_.chosen.set(bit);
        return true;
    };
    if (filled(kTracking, kStyleTracking)) data_.style.tracking = GetDlgItemSignedShort(kTracking);
    if (filled(kShift, kStyleBaselineShift)) data_.style.baselineShift = OVPU(GetDlgItemUserShort(kShift));
    if (filled(kSuperscript, kStyleSuperscript))
        data_.style.superscript = OVPU(GetDlgItemUserShort(kSuperscript));
}

intptr_t FontChooser::OnWM_COMMAND(int item, int notify, intptr_t, intptr_t) {
    if (notify != kItemHit) return 0;
    if (item == kSize || item == kList) read_size();
    for (const Effect& box : kEffects)
        if (item == box.item) read_effect(box);
    show_sample();
    return 1;
}

intptr_t FontChooser::OnMSG(unsigned message, intptr_t wParam, intptr_t lParam) {
    if (message == MAC_SPECIFIC && wParam == MC_MESSAGES_WANTED && mixed()) {
        *reinterpret_cast<uint32_t*>(lParam) |= MC_MS_ALL_CLICKS;
        return 1;
    }
    const bool taken = message == WM_KEYDOWN
                           ? key(*reinterpret_cast<const platform::Event*>(lParam))
                           : message == WM_LBUTTONDOWN && mixed() &&
                                 click_on_selected_font(*reinterpret_cast<const platform::Event*>(wParam));
    if (taken) show_sample();
    return taken;
}

// So each text keeps its own.
bool FontChooser::click_on_selected_font(const platform::Event& click) {
    const int index = fonts_->IndexAt(click.point);
    if (index < 0 || index != fonts_->CmperToIndex(fonts_->selected())) return false;
    fonts_->SelectNone();
    return true;
}

bool FontChooser::is_for_the_item(const platform::Event& key) const {
    const char32_t c = key.character;
    if (c < ' ' || c == platform::kDeleteKey || c > 0xFFFF || key.option() || key.command()) return true;
    if (c >= '0' && c <= '9') return true;
    if (c == ' ') return !search_.under_way(key.time);
    if (IsDlgItemFocused(kTracking)) return c == '-';
    return (IsDlgItemFocused(kShift) || IsDlgItemFocused(kSuperscript)) &&
           std::u32string_view(U"\"-icmpesICMPES.,").find(c) != std::u32string_view::npos;
}

bool FontChooser::key(const platform::Event& key) {
    if (key.key == platform::kUpKey || key.key == platform::kDownKey) {
        fonts_->TitleSelectIndex(fonts_->CmperToIndex(fonts_->selected()) +
                                 (key.key == platform::kUpKey ? -1 : 1));
        return true;
    }
    if (is_for_the_item(key)) return false;
    fonts_->SearchSelect(search_.add(char16_t(key.character), key.time),
                         1);  // the music font is out of order
    return true;
}

bool FontChooser::sample_is_known() const {
    if (fonts_->selected() == TitleBox::kNone || (mixed() && IsDlgItemBlank(kSize))) return false;
    return std::ranges::none_of(kEffects, [&](const Effect& box) {
        return box.item != kFixedSize && GetDlgButton3State(box.item) == kStateMixed;
    });
}

void FontChooser::paint_sample(platform::Canvas& canvas, const EHRECT& box) const {
    constexpr double kMargin = 6, kPointsPerInch = 72;
    canvas.fill_rectangle({0, 0, double(box.right), double(box.bottom)}, platform::kWhite);
    if (!dialog() || !sample_is_known()) return;

    const int32_t number = fonts_->selected();
    const std::string name = fonts_->GetTitleString(number);
    const CharacterSet& set = number < TitleBox::kFirstMachineFont
                                  ? CharacterSetOf(int16_t(number))
                                  : CharacterSet::of(EFONTINFO::GetOSFontInfo(name).character_set, name);
    const double size = font().size * HardContext().dots_per_inch_y / kPointsPerInch;
    const platform::Font letters = CFontMetrics::of(name, set, font().effects).font().with_size(size);
    const std::u16string text =
        set.names_glyphs() ? set.to_unicode(ToDocumentText(data_.sample)) : to_utf16(data_.sample);

    const double baseline = double(box.bottom) / 2 + std::min(size / 3, double(box.bottom) / 3);
    const double width = canvas.text(letters, text, {kMargin, baseline});
    if (!(font().effects & kFontUnderline)) return;
    const double y = baseline + size / 8;
    canvas.line({kMargin, y}, {kMargin + width, y}, {.width = std::max(size / 16, 1.)});
}

void FontChooser::OnOK() {
    read_size();
    read_spacing();
    const int32_t number = fonts_->selected();
    const int16_t id = number == TitleBox::kNone ? int16_t(-1) : fonts_->AddFontName(number);
    data_.chosen[kStyleFont] = id >= 0;
    if (id >= 0) font().id = id;
    KCTamsorDialog::OnOK();
}

}  // namespace

bool CommonFontDialog(WindowRef parent, TEXTSTYLE* style, std::string_view sample,
                      const TEXT_STYLE_MASK* same, TEXT_STYLE_MASK* chosen, bool full_style,
                      bool size_editable, bool effects_editable, bool keep_mixed, bool with_spacing) {
    const FontLayout layout = full_style       ? kFullFontLayout
                              : same || chosen ? kMixedFontLayout
                                               : kSimpleFontLayout;
    TEXT_BOX_DATA data{layout,
                       *style,
                       sample.empty() ? HardGetString(kFontSample) : std::string(sample),
                       same && layout == kMixedFontLayout ? *same : TEXT_STYLE_MASK(true),
                       chosen ? *chosen : TEXT_STYLE_MASK(),
                       size_editable,
                       effects_editable,
                       keep_mixed,
                       with_spacing};
    if (!FontChooser(data).DoModal(parent)) return false;
    *style = data.style;
    if (chosen) *chosen = data.chosen;
    return true;
}

bool MultipleFontDialog(WindowRef parent, ORVENAFONT* font, std::string_view sample,
                        const TEXT_STYLE_MASK* same, TEXT_STYLE_MASK* chosen, bool keep_mixed,
                        bool size_editable, bool effects_editable) {
    TEXTSTYLE style{.font = *font};
    const bool ok = CommonFontDialog(parent, &style, sample, same, chosen, false, size_editable,
                                     effects_editable, keep_mixed, false);
    *font = style.font;
    return ok;
}

bool FontDialog(WindowRef parent, ORVENAFONT* font, std::string_view sample, bool size_editable,
                bool effects_editable) {
    return MultipleFontDialog(parent, font, sample, nullptr, nullptr, false, size_editable, effects_editable);
}

bool FontDialog(WindowRef parent, int16_t* id, int16_t* size, uint16_t* effects, std::string_view sample,
                bool size_editable, bool effects_editable) {
    ORVENAFONT font{*id, *size, *effects};
    const bool ok = FontDialog(parent, &font, sample, size_editable, effects_editable);
    *id = font.id, *size = font.size, *effects = font.effects;
    return ok;
}

bool SYMBOL_dialog(WindowRef parent, uint8_t* character, const ORVENAFONT& font) {
    int16_t code = *character;
    const bool ok = SelectionDialog(parent, kSymbolSelectionTitle, nullptr, kSelectCharacter, kAnyShape,
                                    nullptr, &code, font);
    *character = uint8_t(code);
    return ok;
}

bool SYMBOL_dialog(WindowRef parent, uint8_t* character, int16_t font, int16_t size, uint16_t effects) {
    return SYMBOL_dialog(parent, character, {font, size, effects});
}

bool DoesFontExist(std::string_view name) { return platform::has_font_family(name); }
bool DoesFontExist(int16_t font) { return DoesFontExist(GetOrvenaFontName(font)); }
