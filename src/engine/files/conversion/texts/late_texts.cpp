#include "engine/files/conversion/texts/text_steps.h"
#include "engine/files/file_header.h"
#include "engine/files/symbol_fonts.h"
#include "engine/files/version_text.h"
#include "engine/graphics/fonts/document_fonts.h"
#include "engine/graphics/fonts/typed_text.h"
#include "engine/records/rounding.h"
#include "engine/records/text_kinds.h"
#include "engine/score/marks/chords.h"
#include "engine/score/marks/text_blocks.h"
#include "engine/score/measures/beat_chart.h"
#include "engine/score/measures/measure.h"
#include "engine/score/pages/systems.h"
#include "engine/store/caret_commands.h"
#include "engine/store/options/options.h"
#include "engine/text/file_info.h"
#include "engine/text/measure_texts.h"

// Texts in measures stood at a distance from the barline, and kept it on smaller staves.
void ConvertMeasText_TmxR6(Conversion&) {
    UnpackGlobals();  // by which measures are spaced
    MeasTextAssign text;
    int16_t index = -1;
    for (int16_t staff = 0, measure = 0; MeasTextAssign::SweepAllMeasTextAssign(staff, measure, index);) {
        text.LoadMeasTextAssign(staff, measure, index);
        const OVPU width(MSPEC(measure).width);
        text.horz =
            saturated<int16_t>(OvpuToOdu(width, OVPU(text.horz), staff, measure, kAlsoBeforeMeasure).value);
        if (const int16_t percent = GetStaffPerc(FindSystem(measure), staff))
            text.vert = saturated<int16_t>(scaled(text.vert, 100, percent));
        text.SaveMeasTextAssign(staff, measure, index);
    }
}

// The music font for letters has some signs at other codes on Windows.
void ConvertMarbethEncoding_TmxR7b3(Conversion& document) {
    constexpr uint16_t kMovedSuffix = 3, kFirstMoved = 17, kLastMoved = 20, kFirstOnWindows = 0xFC;
    constexpr uint16_t kOtherSuffix = 11, kWrong = 187, kRight = 186;
    uint16_t suffix = 0;
    int16_t inci = -1;
    while (CHSUFFIX::SweepChordSuffix(suffix, inci)) {
        CHSUFFIX sign;
        sign.LoadChordSuffix(suffix, inci);
        const uint16_t before = sign.character;
        if (suffix == kMovedSuffix && before >= kFirstMoved && before <= kLastMoved) {
            if (document.platform == kWindowsPlatform)
                sign.character = uint16_t(before - kFirstMoved + kFirstOnWindows);
        } else if (suffix == kOtherSuffix && before == kWrong) {
            sign.character = kRight;
        }
        if (sign.character != before && GetOrvenaFontName(sign.GetOrvenaFont().id) == "Marbeth")
            sign.SaveChordSuffix(suffix, inci);
    }
}

namespace {

template <class Change>
void change_text_blocks(Change change) {
    for (uint16_t number = 0; (number = NEWTEXTBLOCK::Sweep(number));) {
        NEWTEXTBLOCK block(number);
        change(block);
        block.SaveNEWTEXTBLOCK(number);
    }
}

}  // namespace

void ConvertNEWTEXTBLOCK_TmxR9v10(Conversion&) {
    change_text_blocks([](NEWTEXTBLOCK& block) { block.SetTextTag(kBlockText); });
}

// Kinds were two letters.
void ConvertNEWTEXTBLOCK_R11a6(Conversion&) {
    change_text_blocks([](NEWTEXTBLOCK& block) {
        if (const int16_t kind = NEWTEXTBLOCK::OldToNewTextTag(block.textTag)) block.textTag = kind;
    });
}

void ConvertHeaderText_TmxR13v17(Conversion& document) {
    if (!document.header) return;
    const auto save = [](std::string_view text, CaretCode insert) {
        SaveFileInfoString(FromDocumentText(text.substr(0, text.find('\0'))), insert);
    };
    const OrvenaFileHeader& header = *document.header;
    save({header.title, sizeof header.title}, kCaretTitle);
    save({header.composer, sizeof header.composer}, kCaretComposer);
    save({header.copyright, sizeof header.copyright}, kCaretCopyright);
    save(header.description(), kCaretDescription);
}

void ConvertMacCharSet_TmxR7b16(Conversion&) { SyncUninterpOrvena(); }
