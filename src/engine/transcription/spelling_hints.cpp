#include "engine/transcription/spelling_hints.h"

#include <algorithm>
#include <array>

#include "engine/score/frames/frame.h"
#include "engine/score/pitch/key.h"
#include "engine/score/pitch/spelling.h"

namespace {

constexpr int16_t kKeys = 128;
using Table = std::array<uint32_t, kKeys>;

// The neighbours of a scale tone that were spelled with its letter are open again.
void free_letter(Table& table, int tone) {
    set_bits(table[size_t(tone)], kKeyWasAltered, false);
    for (const int step : {-1, 1}) {
        const uint32_t took_letter = step < 0 ? kKeyIsSpelled | kKeyIsFlat : kKeyIsSpelled;
        for (int i = tone + step; i >= 0 && i < kKeys && !(table[size_t(i)] & kMapScaleTone); i += step)
            if ((table[size_t(i)] & (kKeyIsSpelled | kKeyIsFlat)) == took_letter)
                set_bits(table[size_t(i)], kKeyFlags, false);
    }
}

uint32_t hints_for(const LTGRAF& frame, int16_t index, const ENOTE& note, Table& table, const EKeySig& key) {
    const int number = std::clamp<int>(note.tcd, 0, kKeys - 1);
    const uint32_t known = table[size_t(number)];
    if (!(known & kMapScaleTone))
        return known & kKeyFlags ? known & kKeyFlags : ambigu(frame, index, note, table.data(), kKeys, key);
    if (known & kKeyWasAltered) free_letter(table, number);
    return known & kKeyWasAltered;
}

}  // namespace

void hchsetup(std::span<uint32_t> table, const EKeySig& key) {
    for (size_t i = 0; i < table.size(); ++i) table[i] = key.map(int(i) - key.reference_key());
}

void harmas(LTGRAF& frame, int16_t first, int16_t end, ODU from, ODU to, const EKeySig& key) {
    Table table;
    hchsetup(table, key);
    for (int16_t i = first; i < end && frame.entry(i); ++i) {
        TENTRY& entry = *frame.entry(i);
        if (entry.is_rest() || entry.elldur < from || entry.elldur > to) continue;
        for (int n = 0; n < entry.numNotes; ++n) {
            ENOTE& note = entry.notes[n];
            note.set(kKeyFlags, false);
            note.set(kLeftOfDownStem | kRightOfUpStem, false);
            note.set(hints_for(frame, i, note, table, key), true);
        }
    }
}

void RespellFrame(LTGRAF& frame, const EKeySig& old_key, const EKeySig& new_key) {
    // The hints borrow bits that mean something else on a finished note.
    constexpr uint32_t kBorrowed = kNoteNotPlayed | kAccidentalForced;
    const LTGRAF before = frame;
    frame.ghr_keynums(old_key);
    harmas(frame, 0, frame.CountEntries(), 0, LTGRAF::kWholeFrame, new_key);
    frame.thr_ghr(new_key);
    for (int16_t i = 0; i < frame.CountEntries(); ++i)
        for (int n = 0; n < frame.entry(i)->numNotes; ++n)
            frame.entry(i)->notes[n].set(before.entry(i)->notes[n].noteFlags & kBorrowed, true);
    frame.tgf_resec(new_key);
}
