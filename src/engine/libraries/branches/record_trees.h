#pragma once

#include <cstddef>
#include <cstdint>

#include "engine/files/references/xfile.h"

class LIBFILE;

// A record travels with those that it names, its companions: each inci is followed by theirs, depth first.
// The table LibTree says which they are. Reading stores them under new numbers, and makes the record name
// those.
//
// All readers begin at the file's current packet, and stop at the first one that isn't theirs. A failure
// stays in the file.

// Where the file of a placed picture lies. Name and alias share the number in this word of the descriptor.
inline constexpr int16_t kFileDescriptorTag = kFileReferenceTags[kGraphicFiles].descriptor,
                         kFileNameTag = kFileReferenceTags[kGraphicFiles].name,
                         kFileAliasTag = kFileReferenceTags[kGraphicFiles].alias;
inline constexpr int kFileNameWord = offsetof(FILEDESC, path) / 2;

enum LibTagType : int32_t { kOtherRecords = 0, kDetailRecords = 1 };

// The tag itself, then those of the companions that lie under the same number; 0 at the end. Start with
// position -1.
int16_t ReturnCompanionTag(int16_t tag, int16_t& position, LibTagType& kind);

// ---- writing. All answer whether the file is without a failure.

// With the companions; false also when there is no such record, or it has a packet of its own. `first_row`:
// every inci is like the first.
bool WriteLibOthers(LIBFILE& file, int16_t tag, uint16_t number, bool first_row = false);
// Without them.
bool WriteLibOthersBasic(LIBFILE& file, int16_t tag, uint16_t number);
bool WriteLibDetails(LIBFILE& file, int16_t tag, uint16_t number, uint16_t number2);
// With its fonts, its playback and its fretboards.
bool WriteChordSuffixLibraryBranch(LIBFILE& file, uint16_t suffix);

// ---- reading

// How far the reading of one record has come.
struct TreeReading {
    int16_t tag;
    uint16_t number, number2 = 0;  // in the file; the second is that of a detail, and stays
    bool allocate = true;          // takes the first free number from `new_number` on
    bool first_row = false;
    uint16_t new_number = 1;
    int32_t count = 0;  // of the incis that came
    int16_t inci = -1;  // at which the last one was stored
};
// One inci with its companions. False when the packet isn't of this record, and after a failure.
bool ReadLibTreeOther(LIBFILE& file, TreeReading& tree);
bool ReadLibTreeDetail(LIBFILE& file, TreeReading& tree);

// All incis of an other record under a free number: that, or 0 when there were none.
uint16_t ReadLibTree(LIBFILE& file, int16_t tag, uint16_t number, bool first_row = false);
uint16_t ReadLibOtherBasic(LIBFILE& file, int16_t tag, uint16_t number);  // without companions

// ---- comparing

bool AreOthersEqual(int16_t tag, uint16_t a, uint16_t b);
// Deletes a new record that is, inci by inci, like another one. Answers the number that is to be used.
uint16_t GiveWayToEqualOthers(int16_t tag, uint16_t number);
