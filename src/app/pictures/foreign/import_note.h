#pragma once

#include "app/pictures/foreign/import_document.h"
#include "engine/score/entries/entry.h"

namespace ImportDocumentLibrary {

// What notes that sound together have in common in their file; an entry keeps it while its measure is filled.
inline int16_t placement_key(const TENTRY& entry) { return int16_t(entry.temp); }

// The accidental that a file can name beside the steps up and down.
inline constexpr int16_t kImportedNatural = 3;
inline constexpr int16_t kAnyVoice = -1;

// A note or a rest on its way into the document.
struct ImportNote {
    ImportDocument& document;
    int16_t staff = 1, measure = 1;
    int16_t voice = kAnyVoice;   // the first one that is free
    int16_t height = 0;          // half line spaces above the first ledger line below the staff
    ODU position{}, duration{};  // a duration of 0 places nothing
    ODU actual{};                // the time that it takes, 0 for all of it

    bool rest = false, grace = false;
    bool by_time = true;            // it finds its entry by its position, else by the key
    bool fills_gap = true;          // with a rest before it
    bool shows_accidental = false;  // also without one of its own
    int16_t key = 0;
    int16_t accidental = 0;  // semitones, or kImportedNatural
    uint16_t notehead = 0;   // a character, 0 for the usual one
    bool beamed = false;     // to the note before

    // The entry that it has become, or has joined; null when there was no place for it. `hidden_gap`: a rest
    // before it isn't seen.
    TENTRY* Create(bool hidden_gap = false);
    // The same as a note of a chord that is there; null for a thirteenth one.
    TENTRY* Join(TENTRY& entry) const;

private:
    TENTRY* place_in(int16_t in_voice, bool hidden_gap);
    TENTRY* place(TGRAF& music, bool hidden_gap);
    TENTRY* append(TGRAF& music, ODU at);
    bool join(TENTRY& entry) const;
    void set_pitch(const TENTRY& entry, ENOTE& note) const;
    TENTRY* finish(TENTRY& entry) const;
};

}  // namespace ImportDocumentLibrary
