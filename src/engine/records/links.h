#pragma once

#include <cstdint>

// Whether a linked part shares a record with the score.
enum LINK_STATE : int16_t {
    kUnlinked = 0,  // the part keeps its own values
    kPartlyLinked = 1,
    kLinked = 2,
    kNoLink = 3,  // nothing to compare
};

// Which values of a record are to be linked or unlinked.
enum LINK_ITEMS_TYPE : int16_t { kLinkAll = 0, kLinkHiddenFlags = 1, kLinkPositions = 2 };
