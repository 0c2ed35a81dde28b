#pragma once

#include <array>
#include <cstdint>
#include <exception>
#include <string>
#include <string_view>

#include "engine/files/file_header.h"

struct STAFFSTYLE;

// Brings single texts that were written on Windows into Mac Roman. Both have a byte for each letter, so a
// text keeps its length.

// What a text is counted as.
enum EncodedText : int {
    kEncodedAccidentals,
    kEncodedArticulations,
    kEncodedBookmarks,
    kEncodedChordSuffixes,
    kEncodedDrumLibraries,
    kEncodedDrumNotes,
    kEncodedFileInfo,
    kEncodedFretGroups,
    kEncodedFretInstruments,
    kEncodedFretStyles,
    kEncodedFretSuffixes,
    kEncodedInstruments,
    kEncodedKeySymbols,
    kEncodedChoruses,
    kEncodedSections,
    kEncodedVerses,
    kEncodedMeasureNumbers,
    kEncodedMiscellany,
    kEncodedNoteheads,
    kEncodedRehearsalMarks,
    kEncodedShapes,
    kEncodedShapeDescriptions,
    kEncodedLineStyles,
    kEncodedSmartShapeTexts,
    kEncodedStaffLists,
    kEncodedStaffStyles,
    kEncodedTextBlocks,
    kEncodedExpressions,
    kEncodedTextRepeats,
    kEncodedTextDescriptions,
    kEncodedTrackNames,
    kEncodedTextKinds,
};

// One pass over texts.
struct ENCODETEXT_DATA {
    using Counts = std::array<int32_t, kEncodedTextKinds>;
    Counts found = {}, converted = {}, overflow = {};  // the last: longer than their field is meant for
    TEXT_ENCODING encoding = kUnknownEncoding;         // of texts with commands
    bool apply = true;                                 // false: it only counts

    void count(EncodedText kind, bool changes) { ++found[kind], converted[kind] += changes; }
};

// The machine lacks a converter.
struct CharEncodeException : std::exception {
    const char* what() const noexcept override { return "no converter for the letters of Windows"; }
};

inline constexpr int16_t kNoFont = -1;

// Whether texts in this font are converted: those in Roman letters, whichever system the font is from.
bool HoldsRomanLetters(int16_t font);
// The font of the same family whose codes are those of Mac Roman or of Windows; added when there is none.
int16_t FontWithRomanLetters(int16_t font, TEXT_ENCODING letters);

struct EncodedRun {
    std::string bytes;
    // The letters of the font that they are to stand in; unknown: its font stays.
    TEXT_ENCODING letters = kUnknownEncoding;
};
// A text with a letter that Mac Roman lacks keeps its bytes and asks for a font of Windows. One with kNoFont
// is converted when `source` is Windows, and gets a question mark for such a letter.
EncodedRun CharEncode(int16_t font, std::string_view text, TEXT_ENCODING source);

// A stored text, run by run; its commands stay, and it changes fonts where it has to.
void EncodeTextChunk(int16_t kind, uint16_t number, ENCODETEXT_DATA& data);

// A name in a field of a record, which ends at its zero or with the field. Whether it was changed.
bool EncodeName(char* field, size_t size, EncodedText kind, TEXT_ENCODING source, ENCODETEXT_DATA& data);
bool EncodeText(STAFFSTYLE& style, TEXT_ENCODING source, ENCODETEXT_DATA& data);
