#pragma once

#include <cstdint>
#include <string>
#include <vector>

#include "engine/utility/files/file_object.h"
#include "fuzz/reader.h"

namespace fuzz {

// A document as inputs have it, neither compressed nor checked: the length of the header and itself, then
// kind, length and data of each segment.
struct Pieces {
    struct Segment {
        uint16_t kind;
        std::string data;
    };

    std::string header;
    std::vector<Segment> segments;

    explicit Pieces(Bytes input);
    explicit Pieces(ORVENAFILE file);

    std::string bytes() const;
    void write(ORVENAFILE file) const;
};

// Changes values, keys and numbers of records, and the age of an old document, so that most of what comes of
// it is accepted.
std::string change_document(Bytes input, unsigned seed);

}  // namespace fuzz
