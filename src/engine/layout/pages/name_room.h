#pragma once

#include <cstdint>

struct PAGEFORMAT;

// Indents the format's systems so far that the names of these staves and their groups stay clear of the
// paper's edge. A system keeps at least half of the page, however long they are.
void IndentSystemsForNames(PAGEFORMAT& format, uint16_t list);
