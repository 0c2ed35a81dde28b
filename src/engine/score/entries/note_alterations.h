#pragma once

#include <cstdint>

#include "engine/records/fonts.h"
#include "engine/records/links.h"

// NOTEALTER::flags.
enum NoteAlterationFlag : uint16_t {
    kNoteheadHasFont = 0x0001,
    kNoteheadHasHeight = 0x0002,  // vertOffset counts
    kNoteIsRespelled = 0x0004,    // shown as its enharmonic; each part has its own
};

// What the user changed about one notehead. Offsets are in OVPU.
struct NOTEALTER {
    int16_t noteID = 0;
    uint16_t size = 100;  // percent
    int16_t horzOffset = 0;
    uint16_t character = 0;  // 0 = the ordinary one
    uint16_t flags = 0;
    int16_t fontID = 0, fontSize = 0;
    uint16_t fontEffects = 0;
    int16_t vertOffset = 0;
    int16_t reserved = 0;

    NOTEALTER() = default;
    NOTEALTER(int32_t entry, int16_t note) { LoadNoteAlter(entry, note); }
    void SetDefaultNoteAlter(int16_t note) { *this = NOTEALTER(), noteID = note; }
    bool IsDefaultNoteAlter() const;
    // And in every part.
    bool IsDefaultNoteAlter(int32_t entry, int16_t note);

    // The alteration's index, -1 when there is none: the record is then the default one.
    int16_t LoadNoteAlter(int32_t entry, int16_t note);
    bool LoadNoteAlterByIncident(int32_t entry, int16_t index);
    int16_t SaveNoteAlter(int32_t entry, bool force = false);
    int16_t SaveNoteAlter(int32_t entry, int16_t note, bool force);
    int16_t SaveNoteAlterByIncident(int32_t entry, int16_t index, bool force = false);
    static bool Exist(int32_t entry, int16_t note);
    static bool Delete(int32_t entry);
    static bool Delete(int32_t entry, int16_t note);
    static bool Sweep(int32_t entry, int16_t& index);
    static bool SweepAll(int32_t& entry, int16_t& index);
    static LINK_STATE GetLinkState(int32_t entry, int16_t index);
    static void SetLinkState(LINK_STATE state, int32_t entry, int16_t index);

    ORVENAFONT font() const { return {fontID, fontSize, fontEffects}; }
    bool operator==(const NOTEALTER&) const = default;
};
static_assert(sizeof(NOTEALTER) == 20);

inline constexpr uint16_t kAccidentalHasFont = 0x0001;  // ACCIALTER::flags

// The same for the accidental in front of a note.
struct ACCIALTER {
    int16_t noteID = 0;
    uint16_t size = 100;
    int16_t vertOffset = 0, horzOffset = 0;
    uint16_t character = 0;
    int16_t fontID = 0, fontSize = 0;
    uint16_t fontEffects = 0;
    uint16_t flags = 0;
    int16_t reserved = 0;

    ACCIALTER() = default;
    ACCIALTER(int32_t entry, int16_t note) { LoadAcciAlter(entry, note); }
    void SetDefaultAcciAlter(int16_t note) { *this = ACCIALTER(), noteID = note; }
    bool IsDefaultAcciAlter() const;
    int16_t LoadAcciAlter(int32_t entry, int16_t note);
    bool LoadAcciAlterByIncident(int32_t entry, int16_t index);
    int16_t SaveAcciAlter(int32_t entry);
    int16_t SaveAcciAlter(int32_t entry, int16_t note);
    int16_t SaveAcciAlterByIncident(int32_t entry, int16_t index);
    static bool Delete(int32_t entry);
    static bool Delete(int32_t entry, int16_t note);
    static bool Sweep(int32_t entry, int16_t& index);
    static bool SweepAll(int32_t& entry, int16_t& index);

    ORVENAFONT font() const { return {fontID, fontSize, fontEffects}; }
    bool operator==(const ACCIALTER&) const = default;
};
static_assert(sizeof(ACCIALTER) == 20);
