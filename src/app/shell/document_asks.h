#pragma once

#include <cstdint>
#include <vector>

#include "engine/utility/files/file_object.h"

// What documents and their windows need from rooms above; they define these functions.

// ---- app/documents

// Both make a document of the engine, which is current then, and answer its number. 0 when that fails: the
// person was told why, and the document before is current. `kind` becomes what the file was found to be.
int16_t OpenTamsorFile(ORVENAFILE file, bool show_progress, EFILE_TYPE* kind = nullptr);
// With the built-in defaults when the default file is missing or damaged.
int16_t NewTamsorFile(bool from_default_file);

// Saves the current document, which has this file and is clean then. Asks where, when `save_as` or when the
// file has no folder. False when that was cancelled, or when it failed: of that the person was told. False
// too when they chose a MIDI file: that is written, and the document stays as it was.
bool SaveTamsorFile(ORVENAFILE& file, bool save_as);

// Asks for files and opens them. False when none was opened.
bool DoOpen(bool as_templates);

// Prints them all after one print dialog; those that aren't open stay closed, and one without any chosen page
// is passed over. The first one that fails ends it: then the person was told, and the answer is false.
bool PrintFiles(const std::vector<platform::FilePath>& files);
