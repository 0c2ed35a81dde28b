#pragma once

#include <cstdint>

struct HENTRY;

// The chain that links the entries of a staff and layer through all measures.

// Takes entries out of their chain and joins their neighbours.
void ClipEntry(int32_t entry);
void ClipEntryChain(int32_t first, int32_t last);

// Deletes a frame's entries with their details; the second deletes a layer's frame too.
void DeleteFrameEntries(uint16_t frame);
bool del_GHFR(int16_t staff, int16_t measure, int16_t layer);

// The entry that a voice-1 entry launches, and the one that launched a voice-2 entry; 0 when there is none.
int32_t GetControlledEntry(const HENTRY& entry, HENTRY* out = nullptr);
int32_t GetControllerEntry(int32_t entry, HENTRY* out = nullptr);
