#include "app/dialogs/items/typed_items.h"

#include <algorithm>
#include <charconv>
#include <cstdio>

#include "app/dialogs/asks.h"
#include "app/dialogs/items/items.h"
#include "app/dialogs/items/user_units.h"
#include "app/dialogs/record.h"
#include "engine/graphics/fonts/typed_text.h"
#include "engine/score/measures/measure_numbers.h"
#include "engine/store/options/option_variables.h"
#include "engine/text/font_descriptions.h"
#include "engine/utility/texts/key_names.h"
#include "engine/utility/texts/local_forms.h"
#include "engine/utility/texts/time_code.h"
#include "platform/controls/edit.h"
#include "platform/windows/alerts.h"

namespace {

constexpr int kLastMidiValue = 127;
constexpr int kWheelMiddle = 8192;
constexpr double kOfixPerOvpu = OFIX(OVPU(1)).value;

std::string with_decimal_point(EDLG dialog, int16_t item) {
    std::string text = GetDlgItemText(dialog, item);
    return LocalToDecimal(text);
}

uint8_t midi_value(int value) { return uint8_t(std::clamp(value, 0, kLastMidiValue)); }

std::string_view first_word(std::string_view text) {
    text.remove_prefix(std::min(text.find_first_not_of(' '), text.size()));
    return text.substr(0, text.find(' '));
}

// Clamped to what 32 bits hold, with a sign or without; `whole` tells whether all of the word was a number.
int64_t integer_in(std::string_view word, int base, bool& whole) {
    int64_t number = 0;
    const auto [end, error] = std::from_chars(word.data(), word.data() + word.size(), number, base);
    whole = end == word.data() + word.size();
    if (error == std::errc::result_out_of_range) number = word[0] == '-' ? INT64_MIN : INT64_MAX;
    return std::clamp<int64_t>(number, INT32_MIN, UINT32_MAX);
}

// A range ends before the bookmark.
std::vector<platform::EditControl::Offer> bookmarks_for(EMEASNUM_TYPE type, bool translate) {
    std::vector<platform::EditControl::Offer> offers;
    for (const auto& [measure, name] : MeasureBookmarks()) {
        const int16_t entered = type == kLastMeasureField ? int16_t(std::max(measure - 1, 1)) : measure;
        offers.push_back({MeasureNumberToMeasureStr(measure) + " : " + name,
                          MeasureNumberToMeasureStr(entered, translate)});
    }
    return offers;
}

}  // namespace

void SetDlgItemUser(EDLG dialog, int16_t item, double ovpus, EUNIT unit) {
    std::string text = OVPUsToUserUnits(ovpus, unit);
    SetDlgItemText(dialog, item, DecimalToLocal(text));
}
void SetDlgItemUserShort(EDLG dialog, int16_t item, int16_t ovpus, EUNIT unit) {
    SetDlgItemUser(dialog, item, ovpus, unit);
}
void SetDlgItemUserLong(EDLG dialog, int16_t item, OVPU length, EUNIT unit) {
    SetDlgItemUser(dialog, item, length.value, unit);
}
void SetDlgItemUserOFIX(EDLG dialog, int16_t item, OFIX length, EUNIT unit) {
    SetDlgItemUser(dialog, item, length.value / kOfixPerOvpu, unit);
}
void SetDlgItemUserOSFIX(EDLG dialog, int16_t item, int16_t ofix, EUNIT unit) {
    SetDlgItemUserOFIX(dialog, item, OFIX(ofix), unit);
}

double GetDlgItemUser(EDLG dialog, int16_t item, EUNIT unit) {
    return UserUnitsToOVPUs(with_decimal_point(dialog, item), unit);
}
int16_t GetDlgItemUserShort(EDLG dialog, int16_t item, EUNIT unit) {
    return saturated<int16_t>(GetDlgItemUserLong(dialog, item, unit).value);
}
OVPU GetDlgItemUserLong(EDLG dialog, int16_t item, EUNIT unit) {
    return UserUnitsToOVPUsLong(with_decimal_point(dialog, item), unit);
}
OFIX GetDlgItemUserOFIX(EDLG dialog, int16_t item, EUNIT unit) {
    constexpr double kLongest = INT32_MAX / int(kOfixPerOvpu);
    return OFIX(std::min(GetDlgItemUser(dialog, item, unit), kLongest) * kOfixPerOvpu);
}
int16_t GetDlgItemUserOSFIX(EDLG dialog, int16_t item, EUNIT unit) {
    return saturated<int16_t>(GetDlgItemUserOFIX(dialog, item, unit).value);
}

void SetDlgItemMeasureNumber(EDLG dialog, int16_t item, int16_t measure, EMEASNUM_TYPE type) {
    SetDlgItemMeasureNumber(dialog, item, measure, type, GetTranslateMeasureNumbers());
}

void SetDlgItemMeasureNumber(EDLG dialog, int16_t item, int16_t measure, EMEASNUM_TYPE type, bool translate) {
    SetDlgItemText(dialog, item, MeasureNumberToMeasureStr(measure, translate));
    if (auto* record = record_of<DlgEditItem>(dialog, item)) record->measure_type = type;
    if (auto* field = item_as<platform::EditControl>(dialog, item))
        field->offers = [type, translate] { return bookmarks_for(type, translate); };
}

int16_t GetDlgItemMeasureNumber(EDLG dialog, int16_t item) {
    return GetDlgItemMeasureNumber(dialog, item, GetTranslateMeasureNumbers());
}
int16_t GetDlgItemMeasureNumber(EDLG dialog, int16_t item, bool translate) {
    return MeasureStrToMeasureNumber(GetDlgItemText(dialog, item), translate);
}

EMEASNUM_TYPE GetDlgItemMeasureNumberType(EDLG dialog, int16_t item) {
    const auto* record = record_of<DlgEditItem>(dialog, item);
    return record ? EMEASNUM_TYPE(record->measure_type) : kNoMeasureField;
}

void SetDlgItemMidiNote(EDLG dialog, int16_t item, int16_t key) {
    SetDlgItemText(dialog, item, MidiNoteNumToMidiNoteStr(key, GetMIDIPitchRepType()));
}
int16_t GetDlgItemMidiNote(EDLG dialog, int16_t item) {
    return midi_value(MidiNoteStrToMidiNoteNum(GetDlgItemText(dialog, item)));
}

void SetDlgItemMidiPatch(EDLG dialog, int16_t item, uint8_t program) {
    SetDlgItemSignedLong(dialog, item, program + 1);
}
uint8_t GetDlgItemMidiPatch(EDLG dialog, int16_t item) {
    return midi_value(GetDlgItemSignedShort(dialog, item) - 1);
}

void SetDlgItemMidiController(EDLG dialog, int16_t item, uint8_t controller) {
    SetDlgItemSignedLong(dialog, item, controller);
}
uint8_t GetDlgItemMidiController(EDLG dialog, int16_t item) {
    return midi_value(GetDlgItemSignedShort(dialog, item));
}

void SetDlgItemMidiPitchWheel(EDLG dialog, int16_t item, int16_t value) {
    SetDlgItemSignedLong(dialog, item, value - kWheelMiddle);
}
int16_t GetDlgItemMidiPitchWheel(EDLG dialog, int16_t item) {
    return int16_t(std::clamp(GetDlgItemSignedShort(dialog, item) + kWheelMiddle, 0, 2 * kWheelMiddle - 1));
}

void SetDlgItemVirtualChannel(EDLG dialog, int16_t item, int16_t channel) {
    SetDlgItemSignedLong(dialog, item, channel + 1);
}
int16_t GetDlgItemVirtualChannel(EDLG dialog, int16_t item, bool allow_none) {
    const int channel = GetDlgItemSignedShort(dialog, item) - 1;
    return channel < 0 && allow_none ? -1 : midi_value(channel);
}

void SetDlgItemTime(EDLG dialog, int16_t item, int32_t milliseconds, ETIMEFORMAT format) {
    SetDlgItemText(dialog, item, FormatTime(milliseconds, format));
}
int32_t GetDlgItemTime(EDLG dialog, int16_t item) { return ReadTime(with_decimal_point(dialog, item)); }

void SetDlgItemSMPTETime(EDLG dialog, int16_t item, const MTCFrame& frame) {
    SetDlgItemText(dialog, item, frame.FormatTime(true));
}
MTCFrame GetDlgItemSMPTETime(EDLG dialog, int16_t item) {
    return ReadTimeCode(GetDlgItemText(dialog, item), SMPTE_TIME_TYPE(SMPTETimeType));
}

void SetDlgItemBPMValue(EDLG dialog, int16_t item, int32_t hundredths) {
    SetDlgItemFloat(dialog, item, hundredths / 100.0, 2);
}
int32_t GetDlgItemBPMValue(EDLG dialog, int16_t item) { return rounded(GetDlgItemFloat(dialog, item) * 100); }

void SetDlgItemSwing(EDLG dialog, int16_t item, int16_t swing) {
    SetDlgItemFloat(dialog, item, SwingToDouble(swing), 2);
}
int16_t GetDlgItemSwing(EDLG dialog, int16_t item) { return DoubleToSwing(GetDlgItemFloat(dialog, item)); }

void SetDlgItemHex(EDLG dialog, int16_t item, uint32_t value, int16_t digits) {
    char text[40];
    std::snprintf(text, sizeof text, "$%0*X", std::clamp<int>(digits, 1, 32), value);
    SetDlgItemText(dialog, item, text);
}

int64_t GetDlgItemHex(EDLG dialog, int16_t item) {
    const std::string text = GetDlgItemText(dialog, item);
    const std::string_view word = first_word(text);
    const size_t marker = word.starts_with('$')                              ? 1
                          : word.starts_with("0x") || word.starts_with("0X") ? 2
                                                                             : 0;
    bool whole;
    const int64_t number = integer_in(word.substr(marker), marker ? 16 : 10, whole);
    return whole && (!marker || number > 0) ? number : 0;
}

int32_t ConvertDialogTextToNum(std::string_view text, bool* ok, bool allow_negative) {
    const std::string_view word = first_word(text);
    bool whole = false;
    const int64_t number = allow_negative || !word.starts_with('-') ? integer_in(word, 10, whole) : 0;
    if (ok) *ok = whole && number > INT32_MIN && number <= INT32_MAX;
    return saturated<int32_t>(number);
}

void SetDlgButton3State(EDLG dialog, int16_t item, TRISTATE state) {
    platform::Control* control = GetDlgItem(dialog, item);
    if (state == kStateMixed && control && control->kind() == platform::ItemKind::check)
        SetCheckBoxIs3State(dialog, item, true);
    CheckDlgButton(dialog, item, state == kStateOn || state == kStateMixed ? state : kStateOff);
}

TRISTATE GetDlgButton3State(EDLG dialog, int16_t item) {
    const int16_t state = IsDlgButtonChecked(dialog, item);
    return state == kStateOn || state == kStateMixed ? TRISTATE(state) : kStateOff;
}

platform::Color GetDlgItemColor(EDLG dialog, int16_t item) {
    const platform::Control* control = GetDlgItem(dialog, item);
    const int value = control && control->kind() == platform::ItemKind::swatch ? control->value() : 0;
    return {uint8_t(value >> 16), uint8_t(value >> 8), uint8_t(value)};
}

void SetDlgItemChar(EDLG dialog, int16_t item, uint16_t character) {
    SetDlgItemText(dialog, item, FromDocumentText(std::string(uint8_t(character) ? 1 : 0, char(character))));
}

void SetDlgItemEFontDescription(EDLG dialog, int16_t item, const ORVENAFONT& font, bool with_size,
                                bool with_effects) {
    SetDlgItemText(dialog, item, GetOrvenaFontDescription(font, with_size, with_effects));
}

void SetDlgItemEFontDescription(EDLG dialog, int16_t item, const ORVENAFONT& font,
                                const TEXT_STYLE_MASK& same) {
    SetDlgItemText(dialog, item, GetOrvenaFontDescription(font, same));
}

void SetDlgItemFullPath(EDLG dialog, int16_t item, const FSSpec& path) {
    if (platform::Control* control = GetDlgItem(dialog, item)) control->set_long_text(path.string());
}

bool ValidField(EDLG dialog, int16_t item, bool valid) {
    if (valid) return true;
    SelectDlgText(dialog, item, 0, INT16_MAX);
    platform::beep();
    return false;
}
