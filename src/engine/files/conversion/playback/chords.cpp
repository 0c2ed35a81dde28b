#include <vector>

#include "engine/engraving/items/fretboards.h"
#include "engine/files/conversion/early/record_moves.h"
#include "engine/files/conversion/options/standard_fonts.h"
#include "engine/files/conversion/playback/chord_steps.h"
#include "engine/files/conversion/playback/old_chords.h"
#include "engine/graphics/fonts/document_fonts.h"
#include "engine/records/rounding.h"
#include "engine/records/tags.h"
#include "engine/score/chords/chord_keys.h"
#include "engine/score/chords/fret_group.h"
#include "engine/score/chords/fret_presets.h"
#include "engine/score/chords/fret_style.h"
#include "engine/score/pitch/key.h"
#include "engine/store/tables/arrays.h"
#include "engine/utility/texts/texts.h"
#include "texts/10108-fonts-of-new-documents.h"
#include "texts/10245-fretted-instruments.h"

using namespace conversion;
using namespace option_places;

namespace {

void convert_learned_chords() {
    struct LearnedChord {
        uint16_t root, bass;
        DETAILBLOCK words;
    };
    std::vector<LearnedChord> chords;
    for (eDetailKey key; key.SweepDetails(kLearnedChordTag);) {
        LearnedChord& chord = chords.emplace_back(key.cmper1, key.cmper2);
        LoadDetail(key, &chord.words);
        ConvertCHRDSPEC_3_6(chord.words.words[0], chord.words.words[1]);
        ConvertLearnedChordCmpers_3_6(chord.root, chord.bass);
    }
    SweepDeleteDetails(kLearnedChordTag);
    for (const LearnedChord& chord : chords)
        CreateDetail(kLearnedChordTag, chord.root, chord.bass, &chord.words);
}

void make_standard_instrument() {
    constexpr uint16_t kFirst = 1;
    KCFretStyle style;
    style.SetName(HardGetString(kStandardFretStyleName));
    style.SaveFretStyle(kFirst, true);
    KCFretInst guitar;
    guitar.SetName(HardGetString(kStandardGuitarName).c_str());
    guitar.SaveFretInst(kFirst, true);
}

// Diagrams of a chord that had a character of the fretboard font.
void make_diagrams(const ChordAssign& chord, uint16_t options) {
    if (KCFretGroup::Exist(chord.GetFretGroupNumber(), 0)) return;
    const EKeySig c_major;
    const int32_t fretboard = GetFingerboardID(chordcalc(chord, c_major, true), options, c_major);
    if (CHSUFFIX sign; fretboard >= 0 && sign.LoadFretSuffix(uint16_t(fretboard)))
        CreateBoards(chord, sign.character);
}

}  // namespace

void ConvertChords_3_6(Conversion&) {
    constexpr int16_t kOldChordTag = 1079;
    constexpr uint16_t kChordPresets = 4;
    change_details(kOldChordTag, [](auto& chord) { ConvertCHRDSPEC_3_6(chord.words[0], chord.words[1]); });
    convert_learned_chords();
    OTHERBLOCK presets[9];
    LoadArrayFromOthers(kOptionGroupsTag, kChordPresets, 0, presets, sizeof presets);
    for (OTHERBLOCK& chord : presets) ConvertCHRDSPEC_3_6(chord.words[0], chord.words[1]);
    SaveArrayToOthers(kOptionGroupsTag, kChordPresets, 0, presets, sizeof presets);
}

// Fretboards are diagrams now. Documents with a fretboard font of their own keep its characters.
void ConvertChords_TmxR6(Conversion& conversion) {
    constexpr float kWholeSize = 36;     // points
    constexpr float kDiagramDrop = 102;  // of that size, from the characters' base line
    constexpr int kHorz = 12;
    constexpr uint32_t kLastWithOldChords = 0x0500000B;  // theirs got that distance when they were copied
    constexpr uint16_t kStyle = 1, kInstrument = 1;

    make_standard_instrument();
    load(kStandardFontTable, OrvenaFonts);
    const ORVENAFONT& font = OrvenaFonts[kFontFretboards];
    const bool own_font = GetOrvenaFontName(font.id) != HardGetString(kFretboardFontName);
    const float size = float(font.size) / kWholeSize;
    word(55, 6).save(kStyle);
    word(55, 7).save(kInstrument);
    word(55, 8).save(own_font);
    save(wide(55, 9), own_font ? 100 : size * 100);

    const auto fretboards = uint16_t(word(55, 2).load().value_or(0));
    const int shift = conversion.versions.file > kLastWithOldChords ? kHorz : 0;
    for (eDetailKey key; ChordAssign::Sweep(key);) {
        ChordAssign chord;
        if (!chord.LoadChordAssign(key)) continue;
        chord.chordHorz = saturated<int16_t>(chord.chordHorz + shift);
        chord.fretHorz = saturated<int16_t>(chord.fretHorz + shift);
        chord.fretStyle = kStyle;
        chord.SetUseFretFont(own_font);
        if (!own_font) {
            if (fretboards && chord.rootWord & kChordShowsFretboard) make_diagrams(chord, fretboards);
            chord.fretVert = saturated<int16_t>(chord.fretVert + rounded(size * kDiagramDrop));
        }
        chord.SetFretGroupInci(0);
        chord.SetUseLocalCapo(false);
        chord.SetLocalCapoFretNum(0);
        chord.SaveChordAssign(key);
    }
}

// Of their five words the last one meant nothing.
void ConvertLearnedChords_TmxR7b8(Conversion&) {
    change_details(kLearnedChordTag, [](auto& chord) { chord.words[4] = 0; });
}

void ConvertFretInst_TmxR8v2(Conversion&) {
    for (uint16_t number = 0; KCFretInst::Sweep(number);) {
        KCFretInst instrument(number);
        instrument.ConvertToTmxR8v2();
        instrument.SaveFretInst(number, true);
    }
}
