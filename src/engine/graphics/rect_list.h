#pragma once

#include "engine/containers/list.h"
#include "engine/records/rectangles.h"

// Places on a page, like those that a selected text covers.
class RECTLIST : public TMXLIST<ERECT> {
public:
    // The first one that meets the area; both answers may be null. Without one: -1 and all zero.
    bool SectRect(const ERECT& area, ERECT* intersection, int32_t* index) const;
};
