#pragma once

#include <string_view>

#include "engine/records/file_kinds.h"
#include "engine/utility/errors.h"

class ORVENAFILE;

// How many of a file's first bytes tell its kind.
constexpr int kIdentifyingBytes = 32;

// The kind that the first bytes name: kDocumentFile for any binary file, kUnknownFile for none of ours.
EFILE_TYPE identify_file(std::string_view first_bytes);
// The text that a file of this kind begins with.
std::string_view GetOrvenaFileHeaderString(EFILE_TYPE kind);

// Whether documents of this kind are binary files of today's form.
constexpr bool OrvenaFileTypeIsBinary(EFILE_TYPE kind) {
    return kind == kDocumentFile || kind == kOldestDocumentFile || kind == kAssessmentFile ||
           kind == kPracticeFile;
}

// The kind of an open file, by its contents; a binary file's segments are looked at too. Stored in the file
// object like the answer, kFileKindUnknown for kUnknownFile. `kind` is kMovieFile to ask for a movie, else
// kUnknownFile. The file is then positioned at its start.
ORVENA_ERROR IdentifyOrvenaFile(ORVENAFILE& file, EFILE_TYPE& kind);

// Opens, identifies and closes a file: kNotADocument when it isn't of the expected kind, or of no kind at all
// where any would do (kNoFileKind).
ORVENA_ERROR VerifyOrvenaFile(ORVENAFILE& file, EFILE_TYPE expected);
