#pragma once

#include "engine/containers/list.h"

// Text that grows.
class CHAR_LIST : public TMXLIST<char> {
public:
    bool IsNullTerminated() const { return count() > 0 && end()[-1] == '\0'; }
    void NullTerminate() {
        if (!IsNullTerminated()) AddItem('\0');
    }
};
