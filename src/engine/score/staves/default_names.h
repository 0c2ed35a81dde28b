#pragma once

#include <cstdint>
#include <string>

enum IU_TRACK_TYPE : int32_t;

// What staves and groups without a name are called, UTF-8.
std::string GetDefaultStaffName(int16_t staff, IU_TRACK_TYPE track);
std::string GetDefaultGroupName(int16_t group);
