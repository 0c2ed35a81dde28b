#pragma once

#include <cstdint>
#include <string>
#include <string_view>

#include "engine/records/file_kinds.h"

class ORVENAFILE;

// What this room asks of those above it.

// ---- engine/text: stands below, and will be included when it is built

// A text of the document's file information without its commands, cut to a length; `code` is two characters.
std::string GetFileInfoStringStripped(int16_t code, int32_t max_length);

// ---- app/pictures

// The kind of picture that a file holds, by its first bytes and its type; kUnknownFile for none.
EFILE_TYPE IdentifyGraphicFile(const ORVENAFILE& file, std::string_view first_bytes);
// Whether a movie or sound file can be played here.
bool CanOpenMovie(const ORVENAFILE& file);
