#pragma once

#include <cstdint>

// How many characters a text block shows; an insert counts as one. 0 when there is no such block.
int32_t GetVisibleTextLength(uint16_t block);

// Names of staves, styles and groups, and texts on pages and in measures, are dropped where their text block
// is gone; with `remove_empty` also where it shows nothing, and the block with them. Text expressions only
// forget a block that is gone.
void CheckTextReferences(bool remove_empty, bool with_expressions);
