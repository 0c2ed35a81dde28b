#pragma once

#include <optional>
#include <string>

class ORVENAFILE;

// What this room asks of those above it.

// ---- app/midi

// Writes the current document as a Standard MIDI File. When that fails or is cancelled it answers why, and a
// file of that name is as it was.
std::optional<std::string> ExportMidiFile(ORVENAFILE& file);
