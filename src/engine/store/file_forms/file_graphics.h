#pragma once

#include <cstdint>
#include <vector>

// The graphics of the current document as files have them: one after another without numbers, so that each
// keeps its number by its place.
//
//     for (FileGraphic graphic; graphic.NextGraphic();) ... write the graphic; tell of one that is lost ...
//
//     graphic.kind = ...; graphic.data = ...;
//     if (!graphic.CreateFromFile()) ... it can't be stored ...
struct FileGraphic {
    uint16_t number = 0;
    int16_t kind = 0;  // EFILE_TYPE
    std::vector<uint8_t> data, resources;
    bool is_lost = false;  // its data can't be read: it is empty

    // Steps to the next graphic, from a new one to the first. A number without one comes empty.
    bool NextGraphic();
    bool CreateFromFile() const;
};
