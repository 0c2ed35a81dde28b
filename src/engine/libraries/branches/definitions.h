#pragma once

#include <cstdint>
#include <optional>

class LIBFILE;

// A definition travels as a branch: its own packet, then those of all that it names.
//
// A writer answers false when there is no such definition or the file has failed. A reader takes the branch
// at the file's current packet, stores it under the first free number and answers that; 0 when no such branch
// stands there, and after a failure, which stays in the file.

bool WriteArticulationLibraryBranch(LIBFILE& file, int16_t number);
int16_t ReadArticulationLibraryBranch(LIBFILE& file);

bool WriteExecShapeLibraryBranch(LIBFILE& file, int16_t number);
int16_t ReadExecShapeLibraryBranch(LIBFILE& file);

// `tag` is kTextExpressionTag or kShapeExpressionTag.
bool WriteExpressionLibraryBranch(LIBFILE& file, int16_t tag, int16_t number);
int16_t ReadExpressionLibraryBranch(LIBFILE& file, int16_t tag);

// A list of brackets, which expressions and ossias name; `number` is that in the file.
bool WriteBracketList(LIBFILE& file, uint16_t number);
uint16_t ReadBracketList(LIBFILE& file, uint16_t number);

bool WriteLibTextRepeatDef(LIBFILE& file, int16_t number);
int16_t ReadLibTextRepeatDef(LIBFILE& file);

bool WriteLineStyleLibraryBranch(LIBFILE& file, uint16_t number);
uint16_t ReadLineStyleLibraryBranch(LIBFILE& file);

bool WriteStaffStyleLibraryBranch(LIBFILE& file, int16_t number);
int16_t ReadStaffStyleLibraryRecord(LIBFILE& file);

// The tables of a mode, or of a key that isn't one of a mode. Major and minor, 0 and 1, keep their numbers
// and get the tables of the file in place of their own.
bool WriteKeySigLibraryBranch(LIBFILE& file, uint16_t number);
std::optional<uint16_t> ReadKeySigLibraryBranch(LIBFILE& file);
// Only how its signature looks, with the font and the accidentals that it has for itself.
bool WriteKeyAttributes(LIBFILE& file, uint16_t number);
bool ReadKeyAttributes(LIBFILE& file, uint16_t number);
void DeleteKeyAttributes(uint16_t number);
// Deletes a new one that is like another one. Answers the number that is to be used.
uint16_t GiveWayToEqualKey(uint16_t number);
