#pragma once

#include <random>
#include <span>
#include <string>

#include "engine/files/segments.h"

class ORVENAFILE;
class OrvenaFileHeader;

// Fills the current document, which is empty, with records of all kinds, for the score and some parts. With
// `old` only of those that the oldest forms of files have.
void fill_document(std::mt19937& random, int16_t parts, bool old = false);

// All that the current document holds and files keep: two documents are equal when these texts are.
std::string contents();

// One of the forms in which documents were written, by the kinds of its segments.
struct DocumentForm {
    EFILE_SEG others, details, entries, texts;

    bool has_blocks() const { return others >= kOthersSegment; }
};
std::span<const DocumentForm> document_forms();

// Writes the current document as a machine of either byte order would; with a header, as the version that it
// names.
void write_document(ORVENAFILE file, const DocumentForm& form, bool swapped,
                    const OrvenaFileHeader* header = nullptr);

// A document of the first releases: a record and a detail, each followed by the mark of the end and one more,
// an entry of three notes, two texts.
std::string oldest_document(bool swapped);
