#pragma once

#include <string>

// What records.h tells of the current part, for the score and all its parts.
namespace support {

std::string records_of_all_parts();

// Beside lost records: shapes without their entries or marks, records of measures that are gone, and entries
// that don't lead on to the next measure.
std::string lost_by_edits();

}  // namespace support
