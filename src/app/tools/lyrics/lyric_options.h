#pragma once

#include <array>

#include "app/dialogs/sheet.h"
#include "engine/records/lyric_data.h"

// The document's options for word extensions. Lengths in OVPU.
struct WordExtensionData {
    bool smart = false, needsUnderscore = false, endsAtNotehead = false;
    int16_t horzOffset = 0, vertOffset = 0, minLength = 0;
    int16_t atSystemStart = 0, atSystemEnd = 0;
    int16_t fromNotehead = 0, fromDots = 0, fromDurationEnd = 0;
    int16_t lineWidth = 0;  // OFIX
    bool operator==(const WordExtensionData&) const = default;
};

// And all others for lyrics.
struct LyricOptionsGlobalData {
    static LyricOptionsGlobalData OfDocument();
    // One step, with the lines that follow from them.
    void Store() const;

    std::array<LyricSyllableStyle, kSyllableKinds> styles;
    bool smartHyphens = false;
    OVPU hyphenSeparation;
    int32_t hyphenStart = 0;
    WordExtensionData extensions;
    bool operator==(const LyricOptionsGlobalData&) const = default;
};

// For a sheet of the current document's options.
class KCLyricOptionsPage : public KCTmxPropertyPage {
public:
    KCLyricOptionsPage() : KCTmxPropertyPage(29351) {}

    bool OnInitDialog() override;
    intptr_t OnWM_COMMAND(int item, int notify, intptr_t, intptr_t) override;
    bool OnKillActive() override;
    void OnOK() override { data_.Store(); }

private:
    int GetHyphenRadioValue() const;
    void OnClickWordExtensionsButton();

    LyricOptionsGlobalData data_ = LyricOptionsGlobalData::OfDocument();
};
