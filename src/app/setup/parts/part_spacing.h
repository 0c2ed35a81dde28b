#pragma once

#include <cstdint>

#include "engine/store/current_document.h"

// The numbers that settings keep.
enum MusicSpacingOptions : int32_t {
    kSpacedAsInScore = 0,  // linked parts only
    kSpacedByNotes = 1,
    kSpacedByBeats = 2,
    kSpacedByTime = 3,
};
// All measures of the current part. Inside the caller's Edit; doesn't lay out.
void SpaceWholePart(MusicSpacingOptions how);

// Another part is laid out, with its own options, until the end of the scope. The views take no notice.
class StPartAtWork {
public:
    explicit StPartAtWork(int16_t part) { SetCurrentOrvenaPart(part, false); }
    ~StPartAtWork() { SetCurrentOrvenaPart(before_, false); }
    StPartAtWork(const StPartAtWork&) = delete;
    StPartAtWork& operator=(const StPartAtWork&) = delete;

private:
    const int16_t before_ = CurrOrvenaDocClass::CurrentOrvenaPart;
};
