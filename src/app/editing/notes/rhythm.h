#pragma once

#include "engine/records/region.h"
#include "engine/score/time/time_signature.h"

class TGRAF;
struct TENTRY;

// Times that aren't multiples of this lie inside of tuplets: plain notes can't be cut there.
inline constexpr ODU kShortestPiece = 16;

// Nothing hangs on it, but for the kinds of details with these entry flags.
bool IsPlainRest(const TENTRY& entry, uint32_t but = 0);

// What ReduceEntries may rewrite, beside pad rests and lengths that no note can have.
struct Reduction {
    bool notes = false;      // notes too, tied where they are cut
    bool all_rests = false;  // the user's rests too
    bool merge = false;      // neighbouring rests, and tied notes, are joined before they are cut
    bool stored = true;      // entries and tuplets that go are deleted; false for a frame that is only shown
    ODU from = 0, to = kMeasureEnd;
};

// Writes the rhythm of a frame as the metre asks for it. Tuplets of nothing but rests, or of one entry,
// become plain; with `merge` a measure of plain rests becomes empty. Grace notes stay, and no entry with
// details is joined to the one before it. The frame's positions must be known; the caller saves it.
void ReduceEntries(TGRAF& frame, const TIMESIG& metre, const Reduction& what);

// A triplet that a barline has cut in a note is whole again: one tuplet in place of two, or of one and a
// plain note. `behind` is the first entry that stood behind the barline. Tuplets stay as they are when the
// notes don't fit into one that counts in their lengths.
void JoinCutTuplet(TGRAF& frame, int16_t behind);

// Deletes second voices of nothing but rests, and all entries when they are plain rests.
void reduceRests(TGRAF& frame, bool stored, bool only_padding);
