#include "app/tools/lyrics/lyric_options.h"

#include <algorithm>
#include <utility>

#include "app/dialogs/items/popups.h"
#include "app/dialogs/messages.h"
#include "engine/engraving/items/lyric_lines.h"
#include "engine/layout/asks.h"
#include "engine/store/options/option_variables.h"
#include "engine/store/options/options.h"
#include "engine/store/undo/edits.h"
#include "texts/2900-lyric-edits.h"

namespace {

// Of WordExtConnectStyles: the row whose horizontal offset a value is.
constexpr std::pair<size_t, int16_t WordExtensionData::*> kExtensionRows[] = {
    {0, &WordExtensionData::horzOffset},    {1, &WordExtensionData::fromNotehead},
    {2, &WordExtensionData::atSystemStart}, {3, &WordExtensionData::atSystemEnd},
    {4, &WordExtensionData::fromDots},      {5, &WordExtensionData::fromDurationEnd}};
constexpr size_t kExtensionStartRow = 0, kShortestExtensionRow = 6;

class KCWordExtensionDlg : public KCTamsorDialog {
public:
    explicit KCWordExtensionDlg(const WordExtensionData& data) : KCTamsorDialog(11028), data(data) {}
    WordExtensionData data;

private:
    enum : int16_t {
        kSmart = 3,
        kWithoutUnderscore = 5,
        kAtNotehead = 18,
        kAtDuration = 23,
        kLineWidth = 34
    };
    static constexpr std::pair<int16_t, int16_t WordExtensionData::*> kLengths[] = {
        {29, &WordExtensionData::horzOffset},  {31, &WordExtensionData::vertOffset},
        {8, &WordExtensionData::minLength},    {12, &WordExtensionData::atSystemStart},
        {14, &WordExtensionData::atSystemEnd}, {20, &WordExtensionData::fromNotehead},
        {22, &WordExtensionData::fromDots},    {25, &WordExtensionData::fromDurationEnd}};
    static constexpr int16_t kOfSmartOnes[] = {4, 5, 7, 8, 9, 11, 12, 13, 14, 16, 18, 23};
    static constexpr int16_t kOfNoteheads[] = {19, 20, 21, 22}, kOfDurations[] = {24, 25};

    bool OnInitDialog() override {
        for (const auto& [item, length] : kLengths) SetDlgItemUserShort(item, data.*length);
        SetDlgItemUserOFIX(kLineWidth, OFIX(data.lineWidth));
        CheckDlgButton(kSmart, data.smart);
        CheckDlgButton(kWithoutUnderscore, !data.needsUnderscore);
        choose_end(data.endsAtNotehead);
        return true;
    }

    intptr_t OnWM_COMMAND(int item, int notify, intptr_t, intptr_t) override {
        if (notify != kItemHit || (item != kSmart && item != kAtNotehead && item != kAtDuration))
            return false;
        return choose_end(item == kSmart ? data.endsAtNotehead : item == kAtNotehead), true;
    }

    void choose_end(bool at_notehead) {
        data.endsAtNotehead = at_notehead;
        CheckDlgButton(kAtNotehead, at_notehead);
        CheckDlgButton(kAtDuration, !at_notehead);
        const bool smart = IsCheckboxChecked(kSmart);
        for (const int16_t item : kOfSmartOnes) EnableDlgItem(item, smart);
        for (const int16_t item : kOfNoteheads) EnableDlgItem(item, smart && at_notehead);
        for (const int16_t item : kOfDurations) EnableDlgItem(item, smart && !at_notehead);
    }

    void OnOK() override {
        for (const auto& [item, length] : kLengths) data.*length = GetDlgItemUserShort(item);
        data.lineWidth = saturated<int16_t>(GetDlgItemUserOFIX(kLineWidth).value);
        data.smart = IsCheckboxChecked(kSmart);
        data.needsUnderscore = !IsCheckboxChecked(kWithoutUnderscore);
        KCTamsorDialog::OnOK();
    }
};

// The page's items for each kind of syllable; ordinary ones have no switch.
constexpr struct {
    int16_t on, align, justify;
} kSyllableStyleItems[kSyllableKinds] = {{0, 6, 7}, {8, 9, 10}, {11, 12, 13}, {14, 16, 17}};
enum LyricPageItem : int16_t {
    kHyphenSeparationField = 20,
    kFirstHyphenStartRadio = 23,
    kLastHyphenStartRadio = 25,
    kSmartHyphensBox = 29,
    kWordExtensionsButton = 30,
};

}  // namespace

LyricOptionsGlobalData LyricOptionsGlobalData::OfDocument() {
    LyricOptionsGlobalData data{
        .styles = {},
        .smartHyphens = UseSmartHyphens,
        .hyphenSeparation = MaxHyphenSeparation,
        .hyphenStart = SmartHyphenStart,
        .extensions = {UseSmartWordExtensions, WordExtNeedUnderscore, WordExtOffsetToNotehead}};
    std::ranges::copy(LyricSyllPosStyles, data.styles.begin());
    for (const auto& [row, value] : kExtensionRows)
        data.extensions.*value = WordExtConnectStyles[row].offset.x;
    data.extensions.horzOffset = saturated<int16_t>(WordExtHorzOffset.value);
    data.extensions.vertOffset = saturated<int16_t>(WordExtVertOffset.value);
    data.extensions.minLength = saturated<int16_t>(WordExtMinLength.value);
    data.extensions.lineWidth = saturated<int16_t>(DefWordExtLineWidth.value);
    return data;
}

void LyricOptionsGlobalData::Store() const {
    if (*this == OfDocument()) return;
    Edit edit(kUndoLyricOptions);
    std::ranges::copy(styles, LyricSyllPosStyles.begin());
    UseSmartHyphens = smartHyphens;
    MaxHyphenSeparation = hyphenSeparation;
    SmartHyphenStart = int16_t(hyphenStart);
    UseSmartWordExtensions = extensions.smart;
    WordExtNeedUnderscore = extensions.needsUnderscore;
    WordExtOffsetToNotehead = extensions.endsAtNotehead;
    WordExtHorzOffset = OVPU(extensions.horzOffset);
    WordExtVertOffset = OVPU(extensions.vertOffset);
    WordExtMinLength = OVPU(extensions.minLength);
    DefWordExtLineWidth = OFIX(extensions.lineWidth);
    for (const auto& [row, value] : kExtensionRows) WordExtConnectStyles[row].offset.x = extensions.*value;
    WordExtConnectStyles[kExtensionStartRow].offset.y = extensions.vertOffset;
    WordExtConnectStyles[kShortestExtensionRow].offset.x =
        saturated<int16_t>(extensions.minLength + extensions.horzOffset);
    PackGlobals();
    UpdateHyphensAndWordExtensions(true, true, 0, true);
    edit.end();
    NewUpdateMusicView(kUpdateSoon);
}

// ---- the page

bool KCLyricOptionsPage::OnInitDialog() {
    for (size_t kind = 0; const auto& [on, align, justify] : kSyllableStyleItems) {
        const LyricSyllableStyle& style = data_.styles[kind++];
        CheckDlgButton(on, style.on != 0);
        SetTamsorPopupByIndex(dialog(), at(align), style.align, false);
        SetTamsorPopupByIndex(dialog(), at(justify), style.justify, false);
    }
    CheckDlgButton(kSmartHyphensBox, data_.smartHyphens);
    SetDlgItemUserLong(kHyphenSeparationField, data_.hyphenSeparation);
    CheckRadioButton(kFirstHyphenStartRadio, kLastHyphenStartRadio,
                     int16_t(kFirstHyphenStartRadio + std::clamp(data_.hyphenStart, 0, 2)));
    return true;
}

bool KCLyricOptionsPage::OnKillActive() {
    for (size_t kind = 0; const auto& [on, align, justify] : kSyllableStyleItems) {
        LyricSyllableStyle& style = data_.styles[kind++];
        if (on) style.on = IsCheckboxChecked(on);
        style.align = int16_t(GetTamsorPopupIndex(dialog(), at(align)));
        style.justify = int16_t(GetTamsorPopupIndex(dialog(), at(justify)));
    }
    data_.smartHyphens = IsCheckboxChecked(kSmartHyphensBox);
    data_.hyphenSeparation = std::max(GetDlgItemUserLong(kHyphenSeparationField), OVPU());
    data_.hyphenStart = GetHyphenRadioValue();
    return true;
}

int KCLyricOptionsPage::GetHyphenRadioValue() const {
    return WhichRadioIsChecked(kFirstHyphenStartRadio, kLastHyphenStartRadio) - kFirstHyphenStartRadio;
}

void KCLyricOptionsPage::OnClickWordExtensionsButton() {
    KCWordExtensionDlg asked(data_.extensions);
    if (asked.DoModal(dialog().window()) && std::exchange(data_.extensions, asked.data) != asked.data)
        SetModified();
}

intptr_t KCLyricOptionsPage::OnWM_COMMAND(int item, int notify, intptr_t, intptr_t) {
    if (notify != kItemHit || item < kSyllableStyleItems[0].align || item > kWordExtensionsButton)
        return false;
    const bool of_radios = kFirstHyphenStartRadio <= item && item <= kLastHyphenStartRadio;
    if (item == kWordExtensionsButton)
        OnClickWordExtensionsButton();
    else if (!of_radios || GetHyphenRadioValue() != data_.hyphenStart)
        SetModified();
    return true;
}
