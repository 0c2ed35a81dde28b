#pragma once

#include <cstdint>

// The percussion map in force is the same again at the end of the scope: for who looks at other staves in the
// middle of somebody else's work.
class StPercussionMap {
public:
    StPercussionMap();
    ~StPercussionMap();
    StPercussionMap(const StPercussionMap&) = delete;
    StPercussionMap& operator=(const StPercussionMap&) = delete;

private:
    uint16_t before_;
};
