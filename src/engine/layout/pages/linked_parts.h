#pragma once

#include <cstdint>
#include <string>

// What the definitions of linked parts (engine/store/parts/part_definition.h) need of texts and layout.

// Gives the score its definition, under this name or the usual one. One that is there stays as it is.
void InitializeScorePart(const std::string& name);

// Lays out the current part anew if the definition asks for that. False when it doesn't, or isn't there.
bool RecalcPart(uint16_t part);

// Spaces a staff list by beats or by notes, measure by measure. False when the person stopped it; the
// measures before stay spaced.
bool spart_elayo(uint16_t list, bool by_beats);
