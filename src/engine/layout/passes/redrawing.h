#pragma once

#include <cstdint>
#include <set>
#include <span>
#include <vector>

struct MEASUREPASS;
struct SSYSINFO;

// Parts of a system of the current page are drawn again while the page's list records. Their objects take the
// places of those of before, and so do their reports.

// All its measures, with their ties, but without expressions and smart shapes. None may be split.
void RedrawStaff(SSYSINFO& system, std::span<const MEASUREPASS> passes, int16_t staff);

struct DrawnSegment {
    uint16_t shape = 0, centre = 0;
    uint32_t object = 0;
};
// By the reports.
std::vector<DrawnSegment> DrawnSegments(const SSYSINFO& system);
// These shapes, and all that have come, gone or have another centre since `before`. `object` is the system's.
void RedrawSegments(SSYSINFO& system, uint32_t object, const std::set<uint16_t>& shapes,
                    std::span<const DrawnSegment> before);
