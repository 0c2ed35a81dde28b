#pragma once

#include <cstdint>

#include "engine/records/points.h"
#include "engine/records/tie_options.h"

// Which way a tie curves.
enum TIEDIR : int32_t { kTieGoesUnder = -1, kTieGoesAutomatic = 0, kTieGoesOver = 1 };
// Whether it leaves room for a signature that it crosses.
enum TIEBREAK : int32_t { kTieBreakAsDocument = 0, kTieBreaks = 1, kTieDoesntBreak = 2 };
// Rules of the document that a single tie can settle for itself.
enum TIEPLACEMENT_OPT : int32_t {
    kTieOuterPlacement = 0,
    kTieAfterSingleDot = 1,
    kTieAfterMultipleDots = 2,
    kTieSecondsPlacement = 3,
    kTieBeforeAccidental = 4,  // of a single note
    kTiePlacementOptions = 5,
};
enum TIEPLACEMENT : int32_t { kTiePlacedAsDocument = 0, kTiePlacementOn = 1, kTiePlacementOff = 2 };

// TIESPEC::flags; the document's value counts where none of a pair is set.
enum TieAlterationFlag : uint16_t {
    kTieSetUnder = 0x0001,
    kTieTimeSigBreakSet = 0x0002,
    kTieTimeSigBreakOn = 0x0004,
    kTieKeySigBreakSet = 0x0008,
    kTieKeySigBreakOn = 0x0010,
    kTieDirectionSet = 0x0800,
    kTieOldPlacement = 0x1000,  // begins a system at its first entry, and doesn't avoid staff lines
};
// The point that an end of a tie hangs on. Where nothing else is said it lies at the note's height.
enum TieContext : int16_t {
    kTieAtEntryLeft = 1,
    kTieAtEntryRight = 2,
    kTieLeftOfStem = 3,  // between the two columns of a chord with seconds, else at the edge
    kTieRightOfStem = 4,
    kTieUnderNote = 5,
    kTieOverNote = 6,
    kTieBehindDots = 7,
    kTieAtAccidental = 8,
    kTieUnderEntry = 9,
    kTieOverEntry = 10,
    kTieUnderLeftOfStem = 11,
    kTieUnderRightOfStem = 12,
    kTieOverLeftOfStem = 13,
    kTieOverRightOfStem = 14,
    kTieAtSystemEnd = 15,
    kTieAtSystemStart = 16,
};
// TIESPEC::startConnection and endConnection: where the offset was made, since it fits only there.
enum TieConnectionFlag : uint16_t {
    kTieContextBits = 0x00FF,  // a TieContext
    kTieOffsetOfUnder = 0x1000,
    kTieOffsetOfOver = 0x2000,
    kTieOffsetOn = 0x4000,
};
// TIESPEC::controlFlags.
enum TieControlFlag : uint16_t {
    kTieInsetsInOvpu = 0x2000,  // else in 1/2048 of the tie's length
    kTieControlsOn = 0x4000,
};

// What the user changed about the tie of one note, at its start or at its end. Offsets are in OVPU.
struct TIESPEC {
    struct Control {
        int16_t inset = 0, height = 0;  // height: away from the note
        bool operator==(const Control&) const = default;
    };

    int16_t noteID = 0;
    int16_t startHorz = 0, endHorz = 0;
    uint16_t placement = 0;
    uint16_t flags = 0;
    int16_t reserved = 0;
    int16_t startVert = 0, endVert = 0;
    uint16_t startConnection = 0, endConnection = 0;
    Control control1, control2;
    uint16_t controlFlags = 0;

    bool operator==(const TIESPEC&) const = default;
    bool IsDefaultTie() const;
    void SetDefaultTie() { *this = TIESPEC(); }

    // False, and the record is as it was, when there is none. `index` receives the inci of its first part.
    bool LoadTIESPEC(int32_t entry, int16_t note, TieSide side, int16_t* index = nullptr);
    bool LoadTIESPECByIncident(int32_t entry, int16_t inci, TieSide side);
    // In the place of the one that the note has.
    void SaveTIESPEC(int32_t entry, int16_t note, TieSide side);
    void SaveTIESPECByIncident(int32_t entry, int16_t inci, TieSide side) const;
    static bool Delete(int32_t entry, int16_t note, TieSide side);
    // The next one of the document, in the order of its records; start with entry 0.
    static bool Sweep(int32_t& entry, int16_t& note, TieSide side, int16_t& inci);
    static bool Exists();

    TIEDIR GetTieDirection() const;
    void SetTieDirection(TIEDIR direction);
    TIEBREAK GetTieBreakForTimeSig() const;
    TIEBREAK GetTieBreakForKeySig() const;
    TIEPLACEMENT GetTiePlacementOption(TIEPLACEMENT_OPT option) const;
    void SetTiePlacementOption(TIEPLACEMENT_OPT option, TIEPLACEMENT value);
    // Settles what the document decides now.
    void SetTiePlacementOptionsToGlobals();

    ETOFFSET GetStartEndPoint(TieSide side) const;
    bool GetStartEndPointAdjustment(TieSide side) const;
    bool HasAdditivePlacement() const;
};
static_assert(sizeof(TIESPEC) == 30);
