#include <array>

#include "engine/files/conversion/playback/playback_steps.h"
#include "engine/records/text_symbols.h"
#include "engine/store/tables/arrays.h"

// An accidental had 17 bytes, the high ones first; so every other one began within a word.
void ConvertInsertInfo_TmxR6(Conversion&) {
    constexpr int16_t kTextAccidentalsTag = 92;
    constexpr size_t kOldSize = 17;
    auto accidentals = std::to_array(StdInsertSymInfo);
    std::array<uint16_t, (kTextAccidentals * kOldSize + 1) / 2> words;
    if (LoadArrayFromOthers(kTextAccidentalsTag, kOptionsCmper, 0, words.data(), sizeof words)) {
        const auto byte = [&](size_t at) { return uint8_t(at % 2 ? words[at / 2] : words[at / 2] >> 8); };
        size_t at = 0;
        const auto next = [&] { return at += 2, int16_t(byte(at - 2) << 8 | byte(at - 1)); };
        for (NewInsertSymInfo& accidental : accidentals) {
            for (int16_t* value :
                 {&accidental.beforeHigh, &accidental.beforeLow, &accidental.afterHigh, &accidental.afterLow,
                  &accidental.raise, &accidental.fontID, &accidental.sizePercent})
                *value = next();
            accidental.effects = uint16_t(next());
            accidental.character = byte(at++);
        }
    }
    SaveArrayToOthers(kTextAccidentalsTag, kOptionsCmper, 0, accidentals.data(), sizeof accidentals);
}
