#pragma once

#include <cstdint>

class MeasureCache;

// Breaks all music of the current part into systems, and systems into pages, and saves what is another than
// before. Systems keep their margins, distances and scales, and take them along where their music goes.
struct PageFilling {
    bool resetSystems = false;  // they take the values of the page format again
};
// Whether any record changed.
bool FillPages(const MeasureCache& cache, PageFilling how = {});

// Gives the systems of a page the stretch that fits their measures as they are now, and nothing else.
bool StretchPage(const MeasureCache& cache, int16_t page);
