#pragma once

#include <cstdint>

// Staff lists say which staves a score, a system or a view shows, in which order and how far apart. Numbers
// that aren't named here are those of systems with a list of their own.
enum StaffListNumber : uint16_t {
    kScoreStaves = 0,       // of the score, or of the current part
    kStudioStaves = 65400,  // with the tap-tempo staff and the audio track first
    kFirstStudioSet = 65401,
    kLastStudioSet = 65408,
    kFirstStaffSet = 65500,  // of the scroll view
    kLastStaffSet = 65507,
    kScrollView = 65527,  // never stored: stands for scroll view in tools
    kExtractedPartStaves = 65528,
    kTemporaryStaves = 65529,
    kPrintedStaves = 65534,
};

constexpr bool is_studio_list(uint16_t list) { return list >= kStudioStaves && list <= kLastStudioSet; }

// How the score is laid out when parts are taken from it.
enum EXTRACTMODE : int32_t { kNoExtraction = 0, kPrintsPart = 1, kShowsExtraction = 2 };
