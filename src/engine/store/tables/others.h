#pragma once

#include "engine/store/tables/keys.h"

template <class T>
class TMXLIST;

// The other records of the current document. Without a document every call answers false, 0 or -1.
// Changes are logged for undo and mark the document changed; saving equal bytes does neither.

// On a miss the record is filled with zeros. `count` receives the number of incis under the cmper.
bool LoadOther(int16_t tag, uint16_t cmper, int16_t inci, OtherOut record, int16_t* count = nullptr);
bool LoadOther(const eOtherKey& key, OtherOut record, int16_t* count = nullptr);
// Copies up to `n` incis from `first` on; answers how many.
int16_t LoadOthersBlock(int16_t tag, uint16_t cmper, int16_t first, int16_t n, void* records,
                        int16_t* count = nullptr);
// The list then holds all incis of the cmper; it stays as it is when there are none.
void LoadAllOthers(int16_t tag, uint16_t cmper, TMXLIST<OTHERBLOCK>& records);
bool ExistOther(int16_t tag, uint16_t cmper, int16_t inci = 0);
int16_t CountOtherIncis(int16_t tag, uint16_t cmper);

// Creates missing incis before it as zeros.
bool SaveOther(int16_t tag, uint16_t cmper, int16_t inci, OtherIn record);
// The cmper then holds exactly these `n` records.
bool SaveAllOthers(int16_t tag, uint16_t cmper, const void* records, int n);
// Appends a record; answers its inci, or -1.
int16_t CreateOther(int16_t tag, uint16_t cmper, OtherIn record);
// Later incis move up.
bool InsertOther(int16_t tag, uint16_t cmper, int16_t inci, OtherIn record);

// Later incis move down.
bool DeleteOther(int16_t tag, uint16_t cmper, int16_t inci);
// Deletes the inci and all after it.
bool DeleteOthersMultiple(int16_t tag, uint16_t cmper, int16_t inci = 0);
// Deletes all records of the tag, or of one of its cmpers.
void SweepDeleteOthers(int16_t tag, uint16_t cmper = 0);

// The destination then holds what the source holds; false when they are the same.
bool CopyOthers(int16_t tag, uint16_t from, uint16_t to);
bool MoveOthers(int16_t tag, uint16_t from, uint16_t to);
// Appends a copy of one inci to another cmper; answers the new inci, or -1.
int16_t CopyOther(int16_t tag, uint16_t from, int16_t inci, uint16_t to);
// The same, and the inci is gone from where it was.
int16_t MoveOther(int16_t tag, uint16_t from, int16_t inci, uint16_t to);

// A cmper from `low` on that no record uses: the first gap, or else the one above the highest used, as long
// as `high` allows it. 0 when there is none.
uint16_t GetNewOthersCmper(int16_t tag, uint16_t low, uint16_t high, bool first_gap);
// How many cmpers from this one on have records; with `consecutive` only the unbroken run that starts here.
uint16_t CountOtherCmpers(int16_t tag, uint16_t cmper, bool consecutive);
// Appends the cmpers from `first` to `last` that have records; whether the list then holds any.
bool BuildOtherCmperList(int16_t tag, uint16_t first, uint16_t last, TMXLIST<uint16_t>& cmpers);
