#pragma once

#include "engine/containers/list.h"
#include "engine/records/rectangles.h"

class OverlayItems;

// Places on a page, like those that a selected text covers.
class RECTLIST : public TMXLIST<ERECT> {
public:
    // The first one that meets the area; both answers may be null. Without one: -1 and all zero.
    bool SectRect(const ERECT& area, ERECT* intersection, int32_t* index) const;
    // Shows them as selected, under the text, in the place of what showed there.
    void Draw(OverlayItems& selection) const;
};
