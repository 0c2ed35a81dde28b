#pragma once

struct RegionDrop;

// Asks how often, and pastes at the current region. False when it was cancelled or has failed.
bool PasteMultiple(bool drag);

// Copies the current region to where it was dropped. With Command held it is inserted there; `multiple` asks
// how often it is to be pasted.
void DropCurrentRegion(const RegionDrop& drop, bool multiple);
