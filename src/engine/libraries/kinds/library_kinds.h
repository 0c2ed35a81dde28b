#pragma once

#include <cstdint>
#include <functional>

#include "engine/utility/errors.h"

class LIBFILE;

// A library holds lists of packets. The first id of a list is its kind: the tag of its definitions, or that
// of an option of the document.
enum OptionInLibraries : int16_t {
    kNumberedOptions = 15,  // all of them
    kFontsOption = 38,
    kMeasureRestOption = 39,
    kStemConnectionsOption = 54,
    kPartsPagesOption = 91,
    kInsertSymbolsOption = 92,
    kClefChartOption = 109,
};

// What has to be brought up to date once a library was read.
struct LibraryChanges {
    bool redraw = false, instruments = false;
};

// Merges an opened library into the current document, within the caller's edit: after an error that has to be
// taken back. Nothing is read before the whole file was found to be sound. `go_on` hears of each kind, and
// can stop.
ORVENA_ERROR ReadLibData(LIBFILE& file, LibraryChanges& changes,
                         const std::function<bool(int16_t kind)>& go_on);

// The kinds that the program writes: clefs, chord suffixes, percussion maps, fret styles and output routes.
// Of any other the list is empty. False after a failure, which stays in the file.
bool WriteLibraryKind(LIBFILE& file, int16_t kind);
