#pragma once

#include <cstdint>
#include <vector>

#include "engine/store/tables/entries.h"

// The chain that links the entries of a staff and layer through all measures.

// Walks from one entry to another. Ends early at a missing entry, and, in a damaged file, at one met before.
//
//     for (EntryWalk walk(first, last); walk.next();) use(walk.entry);
class EntryWalk {
public:
    EntryWalk(int32_t first, int32_t last) : next_(first), last_(last) {}
    bool next();
    HENTRY entry;

private:
    int32_t next_, last_;
    int32_t highest_ = 0;
    std::vector<int32_t> seen_;
};

// Takes entries out of their chain and joins their neighbours.
void ClipEntry(int32_t entry);
void ClipEntryChain(int32_t first, int32_t last);

// Out of its chain and out of the store, with all its details.
void DeleteStoredEntry(int32_t entry);
// Deletes a frame's entries with their details; the second deletes a layer's frame too.
void DeleteFrameEntries(uint16_t frame);
bool del_GHFR(int16_t staff, int16_t measure, int16_t layer);

// The entry that a voice-1 entry launches, and the one that launched a voice-2 entry; 0 when there is none.
int32_t GetControlledEntry(const HENTRY& entry, HENTRY* out = nullptr);
int32_t GetControllerEntry(int32_t entry, HENTRY* out = nullptr);
