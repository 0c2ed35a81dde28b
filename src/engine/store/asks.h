#pragma once

#include <cstdint>
#include <memory>
#include <string>

#include "engine/store/current_document.h"

// What the store needs from rooms above; they define these functions.

struct LAYOUT_OPTIONS;
struct TMXREGION;

enum class LayoutChange { kOther, kDetail, kEntry, kText };

// A record was created, changed or deleted, also by undo and redo. Called for each one: it must cost next to
// nothing. The keys are the cmper, the two cmpers, the entry's number or the text's number. Tag 0: all
// records of the current document are gone. A measure's second key: MeasureMove::by, when those behind move.
void NoteLayoutChange(LayoutChange kind, int16_t tag, int32_t key1, int32_t key2, int16_t part);

// Whether an expression on the entry changes the tempo.
bool HasTimedExpression(int32_t entry);

// The spacing options of the document were read: what makes no sense in them is repaired, and their table of
// widths is loaded.
void CompleteLayoutOptions(LAYOUT_OPTIONS& options);

// ---- When another document becomes current

// What is selected, and the part that it belongs to. `as_stored`: also when another part is current.
TMXREGION GetCurrentRegion(bool as_stored);
int16_t GetCurrentRegionPartID();
void SetCurrentRegion(const TMXREGION& region, int16_t part);
void ClearCurrentRegion();

// ---- While steps are undone and redone

// The message bar has a meter until the answer goes. What it says then stays until the person's next act;
// what it says now comes back after that.
std::shared_ptr<void> KeepMessageBar();
void ShowInMessageBar(const std::string& text);
