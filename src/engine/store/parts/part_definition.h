#pragma once

#include <cstdint>

// KCPartDefinition::flags.
enum PartFlag : uint16_t {
    kPartIsPrinted = 0x0001,
    kPartIsSelected = 0x0002,
    kPartIsSpaced = 0x0004,  // ticked in the dialog of music spacing
    kPartNeedsRecalculation = 0x0008,
    kPartIsNew = 0x0020,             // its staff list and layout aren't built yet
    kPartTakesPreferences = 0x0040,  // when they are
};

// A linked part of the document, or the score, which is part 0. Names and layout are the affair of rooms
// above.
struct KCPartDefinition {
    uint16_t name = 0;   // the text block; 0 = none
    uint16_t order = 0;  // in lists of parts, from 1; the score's means nothing
    int16_t copies = 1;  // to print
    uint16_t flags = kPartIsSelected;
    uint16_t reserved[2] = {};

    // False, and nothing changes, when there is no such part.
    bool LoadPartDefinition(uint16_t part);
    void SavePartDefinition(uint16_t part) const;

    // Stores it as a new part, whose staves and pages are still to be built. Its number; 0 when none is free.
    uint16_t InitializeNewPart();
    static void SetNeedsRecalc(uint16_t part, bool needs);
    // Only the definition; the parts behind it in order move up. The score's stays.
    static void Delete(uint16_t part);
    static void DeleteAll();

    static bool Exist(uint16_t part);
    // Steps to the next part. -1 stands before the score, 0 before the first linked part. False after the
    // last.
    static bool Sweep(uint16_t& part);
    static bool Sweep(int16_t& part);
    // Without the score.
    static int CountParts();

    bool operator==(const KCPartDefinition&) const = default;
};
static_assert(sizeof(KCPartDefinition) == 12);

// Deletes all that a linked part keeps for itself; what it shares with the score stays. A part that goes
// needs it, since its number is used again.
void RemoveAllOrvenaRecordsForPart(int16_t part);
