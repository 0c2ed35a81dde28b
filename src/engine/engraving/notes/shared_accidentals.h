#pragma once

class EKeySig;
class STGRAF;

// Each layer decides its accidentals alone, but a player reads the staff as a whole, in the order of time.
// This adds the signs that such a reader needs; it takes none away, and leaves frozen ones as they are.
void ShareAccidentals(STGRAF& staff, const EKeySig& key);
