#pragma once

#include <cstdint>

namespace platform {
class Window;
}

// What lists of definitions do with one of them, whatever its kind (uses.h). All uses follow, presets too, so
// nobody swaps or shifts those himself. Other kinds are left alone, and so is the music font, number 0. The
// caller has an edit open.

// Its uses get the replacement, or without one what the user says; the numbers behind it move down. False
// when it stays. `uses_changed` may be null.
bool DeleteLibraryElement(platform::Window* window, int16_t kind, uint16_t number, int32_t selection_prompt,
                          bool* uses_changed, uint16_t replacement);
// The same for one that has no uses any more.
void DeleteLibraryElementAndClose(int16_t kind, uint16_t number);
// With the texts and lists that it owns. Its number stays free.
void DeleteLibraryElementDeep(int16_t kind, uint16_t number);

void SwapLibraryElements(int16_t kind, uint16_t a, uint16_t b);

// To the first free number, with copies of what it owns. Whether `copy` is other than 0 afterwards: it stays
// as it is for fonts, fretted instruments and fret styles.
bool DuplicateLibraryElement(int16_t kind, int16_t number, int16_t& copy);
// Only the records under its number: both then name the same texts and shapes.
void CopyLibrary_ParentAndCompanionTags(int16_t kind, uint16_t from, uint16_t to);
