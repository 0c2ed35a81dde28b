#pragma once

#include <cstdint>

// How a pass over a document ends.
enum OD_STAT : int {
    OD_STAT_CONTINUE = 0,  // it is done
    OD_STAT_STOPPED = 1,   // by the user
    OD_STAT_NO_SPACE = 2,  // for temporary files
    OD_STAT_ERRORS_FOUND = 3,
};

// Where a long pass tells how far it is. This one shows nothing and never stops it.
class PassStatus {
public:
    virtual ~PassStatus() = default;

    virtual void ShowOldDataType(int32_t /*title*/) {}
    // Below 0 neither is shown.
    virtual void ShowOldDataLimit(int32_t) {}
    virtual void ShowOldDataCount(int32_t) {}
    virtual void ShowOldDataPass(int16_t) {}  // from 1; 0: none
    virtual OD_STAT CheckStatusAbort() { return OD_STAT_CONTINUE; }
};
