#pragma once

#include <cstdint>

// The numbers that resources/keymaps gives to the commands of simple entry.

enum SimpleCommand : uint32_t {
    kAddDot = 10019,
    kChooseDot = 10020,
    kTieToNext = 10025,
    kChooseTie = 10027,
    kDefaultTuplet = 10028,
    kOtherTuplet = 10029,
    kChooseTuplet = 10030,
    kDeleteSelected = 10033,
    kChooseEraser = 10034,
    kNoteOrRest = 10044,
    kChooseNoteOrRest = 10045,
    kStepUp = 10047,
    kStepDown = 10048,
    kBreakOrJoinBeam = 10051,
    kAutomaticBeam = 10052,
    kFlipStem = 10054,
    kAutomaticStem = 10055,
    kEnterNote = 10057,
    kEnterRest = 10058,
    kAddCaretPitch = 10059,
    kSelectAllNotes = 10060,
    kEscape = 10061,
    kNoteAbove = 10062,
    kNoteBelow = 10063,
    kNextEntry = 10064,
    kPreviousEntry = 10065,
    kNextMeasure = 10066,
    kPreviousMeasure = 10067,
    kCaretStepUp = 10081,
    kCaretStepDown = 10082,
    kTieChordToNext = 10090,
    kTieChordToPrevious = 10091,
    kFreezeTie = 10092,
    kAutomaticTie = 10093,

    kMakeSharp = 13001,
    kChooseSharp = 13002,
    kMakeFlat = 13003,
    kChooseFlat = 13004,
    kMakeNatural = 13005,
    kChooseNatural = 13006,
    kMakeDoubleSharp = 13007,
    kMakeDoubleFlat = 13008,
    kShowAccidental = 13009,
    kCaretOctaveUp = 13050,
    kCaretOctaveDown = 13051,
    kOctaveUp = 13052,
    kOctaveDown = 13053,
    kRespell = 13056,
};

// Commands that differ only in a number, which counts from 0.
struct CommandRow {
    uint32_t first, last, stride = 1;

    constexpr bool Holds(uint32_t command) const {
        return first <= command && command <= last && (command - first) % stride == 0;
    }
    constexpr int NumberOf(uint32_t command) const { return int((command - first) / stride); }
};

// From the whole note to the 32nd.
inline constexpr CommandRow kSetDuration{10003, 10013, 2}, kChooseNote{10004, 10014, 2},
    kChooseRest{10070, 10075};
inline constexpr CommandRow kNavigation{kSelectAllNotes, kPreviousMeasure};
inline constexpr CommandRow kEnterLetter{13011, 13017}, kAddLetter{13018, 13024};          // from C
inline constexpr CommandRow kAddStepsAbove{13060, 13068}, kAddStepsBelow{13069, 13076};    // from 0, from 1
inline constexpr CommandRow kSetFret{14001, 14025}, kEnterFret{14070, 14094};              // from 0
inline constexpr CommandRow kCaretToString{14041, 14064}, kAddNoteOnString{14100, 14123};  // from 1
