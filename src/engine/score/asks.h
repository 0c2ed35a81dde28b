#pragma once

#include <cstdint>
#include <string>

#include "engine/records/units.h"

struct ENOTE;

// ---- engine/engraving

// After a measure of a staff has changed: its lyrics' hyphens and word extensions follow.
void UpdateLyricHyphens(int16_t staff, int16_t measure);
std::string ChordSuffixToString(uint16_t number);
// The height of a note that stands on another staff, and where that is in the other staff. `height` is that
// of its step over middle C, `top` the reference position of its own staff.
OVPU crosshadj(int32_t entry, ODU position, const ENOTE& note, OVPU height, int16_t staff, int16_t measure,
               uint16_t list, int16_t system, int16_t clef, OVPU top, int32_t& location);

// ---- engine/graphics

// Of a font in the document's table; empty when there is none.
std::string GetOrvenaFontName(int16_t id);
int16_t DefaultFont_Serif();
// Whether two stored shapes with different numbers are drawn alike.
bool ShapesLookAlike(int16_t a, int16_t b);
// Answers the copy's number; 0 when there is no such shape.
int16_t DuplicateStoredShape(int16_t shape);

// ---- engine/text

// A new text block with the name of a staff, UTF-8, in the document's font for such names; 0 for none.
uint16_t CreateStaffName(const char* name, bool full);

// ---- engine/reports

// How wide a measure is on the current page, from behind clef, key and metre to its barline; 0 when it isn't
// there. `system` picks the piece of a measure that is split between two, 0 is the first one.
OVPU GetDrawnMeasureWidth(int16_t measure, int16_t system);
// A smart shape is gone: no click finds it on the current page.
void DeleteSmartShapeReports(uint16_t shape);

// ---- engine/layout

// The room that note spacing gives to a duration.
OVPU FetchAllotment(ODU duration, bool by_formula = false);

// Lays pages out anew for a list of staves, from one page to another (-1: the last). `keep_locks` leaves
// systems whose measures the user fixed; `other_parts` are marked, too.
void recalc(uint16_t list, int16_t page, bool keep_locks, int last_page, bool other_parts);

// ---- engine/playback

// The time at which a measure begins when the score is played from the top. Styles: 0 whole seconds, 1
// tenths, 2 hundredths, 3 thousandths, 4 frames of time code.
std::string GetMeasureTimeText(int16_t measure, int16_t style, bool hours);

// ---- app/tools

// Tells note entry where the selected entry ends: its caret goes there next.
void SetSimpleEntryCaret(ODU position);
// Whether what is hidden is to be seen, in grey.
bool GetShowHiddenEntries();

// Styles that set key or metre hold for whole measures. Asks the user, unless the settings say so, whether
// one may take all of the measures that it was to start or end in.
bool MayStyleTakeWholeMeasures();
// What happens where a style is to be laid over another that sets the same things.
enum STYLE_CONFLICT_ACTION : int32_t { kReplaceOldStyle = 0, kKeepOldStyle = 1 };
STYLE_CONFLICT_ACTION GetStyleConflictAction();

// ---- app/devices

// "C4", for a MIDI key.
std::string GetMidiNoteName(int16_t key);
