#pragma once

#include <cstdint>

enum IU_TRACK_TYPE : int32_t;

// Takes a staff off a staff list, within the caller's Edit: groups that end with it shrink, and with
// `close_gap` the staves below move up. Off the score's own list it goes for good, with its music, its
// records and the parts that showed nothing else; off that of a linked part it only leaves the part.
void DeleteStaffAssociations(uint16_t list, int16_t staff, IU_TRACK_TYPE track, bool close_gap);
