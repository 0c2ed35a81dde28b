#pragma once

#include "engine/store/tables/keys.h"

template <class T>
class TMXLIST;

// The detail records of the current document: as the other records, with two numbers in place of one.

bool LoadDetail(int16_t tag, uint16_t cmper1, uint16_t cmper2, int16_t inci, DetailOut record,
                int16_t* count = nullptr);
bool LoadDetail(const eDetailKey& key, DetailOut record, int16_t* count = nullptr);
int16_t LoadDetailsBlock(int16_t tag, uint16_t cmper1, uint16_t cmper2, int16_t first, int16_t n,
                         void* records, int16_t* count = nullptr);
// The list then holds all incis; it stays as it is when there are none.
bool LoadAllDetails(int16_t tag, uint16_t cmper1, uint16_t cmper2, TMXLIST<DETAILBLOCK>& records);
bool ExistDetail(int16_t tag, uint16_t cmper1, uint16_t cmper2, int16_t inci = 0);
int16_t CountDetailIncis(int16_t tag, uint16_t cmper1, uint16_t cmper2);

bool SaveDetail(int16_t tag, uint16_t cmper1, uint16_t cmper2, int16_t inci, DetailIn record);
bool SaveAllDetails(int16_t tag, uint16_t cmper1, uint16_t cmper2, const void* records, int n);
int16_t CreateDetail(int16_t tag, uint16_t cmper1, uint16_t cmper2, DetailIn record);
bool InsertDetail(int16_t tag, uint16_t cmper1, uint16_t cmper2, int16_t inci, DetailIn record);

bool DeleteDetail(int16_t tag, uint16_t cmper1, uint16_t cmper2, int16_t inci);
bool DeleteDetailsMultiple(int16_t tag, uint16_t cmper1, uint16_t cmper2, int16_t inci = 0);
// A number of 0 stands for any.
void SweepDeleteDetails(int16_t tag, uint16_t cmper1 = 0, uint16_t cmper2 = 0);

bool CopyDetailsAppend(int16_t tag, uint16_t from1, uint16_t from2, uint16_t to1, uint16_t to2);
bool CopyDetailsReplace(int16_t tag, uint16_t from1, uint16_t from2, uint16_t to1, uint16_t to2);
bool MoveDetailsReplace(int16_t tag, uint16_t from1, uint16_t from2, uint16_t to1, uint16_t to2);
// Appends one inci to another pair and deletes it where it was; answers the new inci, or -1.
int16_t MoveDetailInci(int16_t tag, uint16_t from1, uint16_t from2, int16_t inci, uint16_t to1, uint16_t to2);

// The first number from the given one on that has no records together with the other number.
uint16_t GetNewDetailsCmp1(int16_t tag, uint16_t cmper1, uint16_t cmper2);
uint16_t GetNewDetailsCmp2(int16_t tag, uint16_t cmper1, uint16_t cmper2);
