#pragma once

#include <cstdint>

// What a file was found to hold, by its first bytes and, for binary files, by its segments.
enum EFILE_TYPE : int32_t {
    kNoFileKind = 0,
    kDocumentFile = 1,  // while only the first bytes are known: any binary file
    kPlaybackFile = 2,
    kClipFile = 3,
    kLibraryFile = 4,
    kTransportableFile = 5,
    kTrackMapFile = 6,
    kNotationFile = 7,
    kDocumentWithoutEntries = 8,
    kUnknownFile = 9,  // also: not looked at yet
    kMidiFile = 10,
    kOldestDocumentFile = 11,
    kOldTransportableFile = 12,
    kTiffFile = 13,
    kPostScriptFile = 14,
    kEpsFile = 15,
    kPictFile = 17,
    kFontAnnotationFile = 23,
    kLessonFile = 26,
    kWorksheetFile = 27,
    kBitmapFile = 28,
    kAssessmentFile = 29,
    kPracticeFile = 30,
    kAssessedPracticeFile = 31,
    kMovieFile = 34,
};
