#pragma once

#include <cstddef>
#include <cstdint>
#include <span>

#include "engine/records/links.h"
#include "engine/store/tables/keys.h"

// Which fields of a record linked parts can have for themselves, as a table beside the record:
//
//     constexpr LinkedFields kLinkedFields[] = {
//         {offsetof(Data, horz), offsetof(Data, vert), 1},
//         {offsetof(Data, flags), offsetof(Data, flags), 2, kLinkHiddenFlags, kDataHidden},
//     };
//
// A part that changes one of them from then on keeps its own, with all others of that group; everything else
// that it changes is changed in the score. A record can take several incis: `key` names the first one.
struct LinkedFields {
    size_t first, last;  // the places of two fields of 16 bits: those between them are meant, too
    int group;           // from 1
    LINK_ITEMS_TYPE items = kLinkPositions;  // kLinkAll: neither a position nor a hidden flag
    uint16_t bits = 0xFFFF;                  // of each field
};

// To be called before a changed record is saved. In a part, what it changes becomes the part's own; with
// `force` nothing does. In the score `force` makes all parts keep what they have shown until now.
void UnlinkChangedFields(const eOtherKey& key, const void* changed, std::span<const LinkedFields> fields,
                         bool force, LINK_ITEMS_TYPE items);
void UnlinkChangedFields(const eDetailKey& key, const void* changed, std::span<const LinkedFields> fields,
                         bool force, LINK_ITEMS_TYPE items);

// In the score: over all linked parts.
LINK_STATE GetFieldsLinkState(const eOtherKey& key, std::span<const LinkedFields> fields);
LINK_STATE GetFieldsLinkState(const eDetailKey& key, std::span<const LinkedFields> fields);
// kLinked or kUnlinked; anything else does nothing.
void SetFieldsLinkState(LINK_STATE state, const eOtherKey& key, std::span<const LinkedFields> fields,
                        LINK_ITEMS_TYPE items);
void SetFieldsLinkState(LINK_STATE state, const eDetailKey& key, std::span<const LinkedFields> fields,
                        LINK_ITEMS_TYPE items);
// Whether the current part keeps some bits of a field for itself.
bool HasOwnField(const eOtherKey& key, size_t place, uint16_t bits);
