#pragma once

#include "engine/records/units.h"

struct LAYOUT_OPTIONS;

// The room that music spacing gives to a duration, by a table or by a formula: each doubled duration takes
// `ratio` times the room. FetchAllotment (engine/score/asks.h) answers it by the document's options.
OVPU GetAllotment(const LAYOUT_OPTIONS& options, ODU duration, bool by_formula = false);

// The table in the current document; a missing one is empty. By rising duration, each duration once.
void LoadAllotments(LAYOUT_OPTIONS& options);
void SaveAllotments(const LAYOUT_OPTIONS& options);
