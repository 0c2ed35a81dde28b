#include "engine/score/pitch/spelling.h"

#include <algorithm>
#include <optional>

#include "engine/score/frames/frame.h"
#include "engine/score/pitch/key.h"
#include "engine/score/pitch/pitch.h"
#include "engine/score/pitch/played_chords.h"
#include "engine/score/pitch/scale_steps.h"

namespace {

using scale_steps::kHighestKey;

uint32_t map_of(int key_number, const EKeySig& key) { return key.map(key_number - key.reference_key()); }

// What the program's mode says; none when the context decides.
std::optional<bool> flat_by_mode(int16_t key_number, const EKeySig& key) {
    switch (GetChromaticSpellingMode()) {
        case SP_CHROMATIC_SHARPS:
            return false;
        case SP_CHROMATIC_FLATS:
            return true;
        case SP_CHROMATIC_TABLE:
            return GetNoteSpellingFromTable(key_number, key) != 0;
        default:
            return {};
    }
}
// What the key says by itself.
std::optional<bool> flat_by_key(int16_t key_number, const EKeySig& key) {
    const uint32_t hints = map_of(key_number, key);
    bool flat;
    if (hints & kMapFlatHint) return true;
    if (hints & kMapSharpHint) return false;
    if (adens_check(key_number, flat, key)) return flat;
    return {};
}
bool flat_by_default(const EKeySig& key) { return !is_linear_key(key.key) || key_accidentals(key.key) <= 0; }

bool sounds(const LTGRAF& frame, int16_t index, int key_number) {
    const TENTRY* entry = frame.entry(index);
    if (!entry || !entry->is_note()) return false;
    return std::any_of(entry->notes, entry->notes + entry->numNotes,
                       [=](const ENOTE& note) { return note.tcd == key_number; });
}

// The nearest note of the same voice, in the direction of `step`.
int16_t neighbour(const LTGRAF& frame, int16_t index, int16_t (LTGRAF::*step)(int16_t) const) {
    do index = (frame.*step)(index);
    while (index >= 0 && frame.entry(index)->is_rest());
    return index;
}

// What the notes around it say: rising lines take sharps, falling ones flats.
std::optional<bool> flat_by_neighbours(const LTGRAF& frame, int16_t index, int key_number) {
    const int16_t next = neighbour(frame, index, &LTGRAF::NextEntryVoice);
    const int16_t previous = neighbour(frame, index, &LTGRAF::PrevEntryVoice);
    struct Rule {
        int16_t index;
        int distance;
        bool flat;
    };
    const Rule kRules[] = {{next, 1, false},   {next, -1, true},  {previous, -1, false}, {previous, 1, true},
                           {index, -4, false}, {index, -3, true}, {index, 3, false}};
    for (const Rule& rule : kRules)
        if (kserch(frame, rule.index, int16_t(key_number + rule.distance))) return rule.flat;
    return {};
}

bool is_flat_in_context(const LTGRAF& frame, int16_t index, int16_t key_number, const EKeySig& key) {
    if (kserch(frame, index, int16_t(key_number - 1))) return true;
    if (kserch(frame, index, int16_t(key_number + 1))) return false;
    if (const TrackSpelling before = GetTrackNoteSpelling(key_number, key)) return before == kSpelledFlat;
    if (const auto flat = flat_by_mode(key_number, key)) return *flat;
    if (const auto flat = flat_by_key(key_number, key)) return *flat;
    if (const auto flat = flat_by_neighbours(frame, index, key_number)) return *flat;
    return flat_by_default(key);
}

}  // namespace

void note_th_gh(ENOTE& note, const EKeySig& key) {
    const bool flat = note.has(kKeyIsSpelled) ? note.has(kKeyIsFlat) : SpellKeyNumber(note.tcd, key);
    int16_t alteration;
    const int16_t step = key.SpellMIDIKeyNumber(note.tcd, flat, &alteration);
    PackTCD(note, step, alteration);
    note.set(kKeyFlags, false);
    note.set(kAccidentalShown, alteration != 0);
}

void NoteGHRtoTHR(ENOTE& note, const EKeySig& key, const FETCH_TCD_PARAMS& params) {
    const int16_t key_number =
        std::clamp<int16_t>(key.ConvertNoteToMIDIKeyNumber(note, params), 0, kHighestKey);
    const int alteration = pitch_alteration(GetTCD(note, params));
    note.set(kKeyFlags, false);
    if (alteration && !(map_of(key_number, key) & kMapScaleTone))
        note.set(alteration > 0 ? kKeySharp : kKeyFlat, true);
    note.tcd = key_number;
}

int16_t hvalas(const ENOTE& note, const EKeySig& key) {
    ENOTE copy = note;
    note_th_gh(copy, key);
    return int16_t(pitch_step(copy.tcd) + key.tonic_offset());
}

bool SpellKeyNumber(int16_t key_number, const EKeySig& key) {
    if (const auto flat = flat_by_mode(key_number, key)) return *flat;
    return flat_by_key(key_number, key).value_or(flat_by_default(key));
}

std::vector<int16_t> TranslateMIDINotes(std::span<const int16_t> key_numbers, const EKeySig& key) {
    int flats_ahead = 0;
    const auto is_flat = [&](int16_t number) {
        const auto holds = [&](int distance) {
            return std::ranges::count(key_numbers, number + distance) > 0;
        };
        if (holds(-1) || holds(1)) return holds(-1);
        if (const auto flat = flat_by_mode(number, key)) return *flat;
        if (const auto flat = flat_by_key(number, key)) return *flat;
        if (flats_ahead != 0) return flats_ahead > 0;
        return !holds(-4) && (holds(-3) || (!holds(3) && flat_by_default(key)));
    };
    std::vector<int16_t> codes;
    for (const int16_t number : key_numbers) {
        ENOTE note{number, kNoteInUse};
        if (!(map_of(number, key) & kMapScaleTone)) {
            const bool flat = is_flat(number);
            SetTrackNoteSpelling(flat ? kSpelledFlat : kSpelledSharp, number, key);
            note.set(flat ? kKeyFlat : kKeySharp, true);
            flats_ahead += flat ? 1 : -1;
        }
        note_th_gh(note, key);
        codes.push_back(note.tcd);
    }
    return codes;
}

bool adens_check(int16_t key_number, bool& flat, const EKeySig& key) {
    int16_t sharp_distance, flat_distance;
    const int below = key.SpellMIDIKeyNumber(key_number, false, &sharp_distance) + key.tonic_offset();
    const int above = key.SpellMIDIKeyNumber(key_number, true, &flat_distance) + key.tonic_offset();
    const int sharps = std::abs(key.GetAlteration(below) + sharp_distance);
    const int flats = std::abs(key.GetAlteration(above) + flat_distance);
    flat = flats < sharps;
    return flats != sharps;
}

bool kserch(const LTGRAF& frame, int16_t index, int16_t key_number) {
    const TENTRY* entry = frame.entry(index);
    if (!entry) return false;
    if (sounds(frame, index, key_number)) return true;
    if (entry->launches_voice2()) return sounds(frame, int16_t(index + 1), key_number);
    const TENTRY* before = frame.entry(int16_t(index - 1));
    return entry->IsVoice2() && before && before->launches_voice2() &&
           sounds(frame, int16_t(index - 1), key_number);
}

uint32_t ambigu(const LTGRAF& frame, int16_t index, const ENOTE& note, uint32_t* table, int16_t keys,
                const EKeySig& key) {
    const int16_t key_number = std::clamp<int16_t>(note.tcd, 0, int16_t(keys - 1));
    const bool flat = is_flat_in_context(frame, index, key_number, key);
    SetTrackNoteSpelling(flat ? kSpelledFlat : kSpelledSharp, key_number, key);
    return flat ? upfix(key_number, table, keys) : lowfix(key_number, table);
}

uint32_t upfix(int16_t key_number, uint32_t* table, int16_t keys) {
    table[key_number] |= kKeyIsSpelled | kKeyIsFlat;
    int16_t tone = int16_t(key_number + 1);
    while (tone < keys && !(table[tone] & kMapScaleTone)) ++tone;
    if (tone < keys) table[tone] |= kKeyWasAltered;
    return kKeyFlat;
}

uint32_t lowfix(int16_t key_number, uint32_t* table) {
    table[key_number] |= kKeyIsSpelled;
    int16_t tone = int16_t(key_number - 1);
    while (tone >= 0 && !(table[tone] & kMapScaleTone)) --tone;
    if (tone >= 0) table[tone] |= kKeyWasAltered;
    return kKeySharp;
}
