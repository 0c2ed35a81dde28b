#pragma once

#include <cstdint>

// Which small parts of the music get a record in the current selection table (part_records.h) when they are
// drawn. Nothing does unless reports are on. Setters answer the value before.
//
//     SetDoSelectStems(true);
//     SelectTable().Rebuild([](SELTABLE&) { ReportPartsInSight(); });

enum DO_SEL_LYRICS : int32_t { kSelectNoLyrics = 0, kSelectSyllables = 1, kSelectWordExtensions = 2 };

inline constexpr int16_t kNoSpecialToolsLayer = -1;  // notes of all layers then, and no other parts
inline constexpr int16_t kNotesOfAllStaves = 0;
inline constexpr int16_t kNotesOfFirstStaff = -1;  // the first that is drawn becomes the filter

bool GetDoSelReports();
bool SetDoSelReports(bool on);
// Goes over what the current page shows once more, without ink and with reports on.
void ReportPartsInSight();
// The same for a tool that makes its records itself.
void TellOfPartsInSight(class PartListener& listener);

// The layer whose parts count. Any number but -1 to 3 leaves it as it is.
int16_t GetCurrentSpecialToolsLayer();
int16_t SetCurrentSpecialToolsLayer(int16_t layer);

// ---- turning one of these on makes that the layer which is edited

bool GetDoSelectNotes();
bool SetDoSelectNotes(bool on);
bool GetDoSelectAccidentals();
bool SetDoSelectAccidentals(bool on);
bool GetDoSelectStems();
bool SetDoSelectStems(bool on);
bool GetDoSelectBeamedStems();
bool SetDoSelectBeamedStems(bool on);
bool GetDoSelectCustomStems();
bool SetDoSelectCustomStems(bool on);
bool GetDoSelectPrimaryBeams();
bool SetDoSelectPrimaryBeams(bool on);
bool GetDoSelectSecondaryBeams();
bool SetDoSelectSecondaryBeams(bool on);
bool GetDoSelectBeamExtensions();
bool SetDoSelectBeamExtensions(bool on);
bool GetDoSelectAugmentDots();
bool SetDoSelectAugmentDots(bool on);
bool GetDoSelectTies();
bool SetDoSelectTies(bool on);

// ---- of any layer

bool GetDoSelectMeasures();
bool SetDoSelectMeasures(bool on);
DO_SEL_LYRICS GetDoSelectLyrics();
DO_SEL_LYRICS SetDoSelectLyrics(DO_SEL_LYRICS mode);

// The staff whose notes count.
int16_t GetDoSelectNoteInstFilter();
int16_t SetDoSelectNoteInstFilter(int16_t staff);
