#pragma once

#include <gtest/gtest.h>

#include <set>
#include <span>
#include <string>
#include <string_view>

#include "engine/files/conversion/steps.h"

// Records of older documents, written as literal words. A line has all records of one key:
//
//     other 184 3: 1 0 0 0 -320 0     tag and cmper; six words a record
//     detail 1071 0 5: 3 0 0 0 0      tag and two cmpers; five words a record
//     option 34: 12 18 0 0 84 60      an other record among the document's options
//     measure 1: 600 0 4 1024 0 0     the words that the release had
//     entry 5: 0 6 1024 0 0x80000000 0 | 16 0x80010000    previous, next, duration, offset, flags, more
//                                     flags; then pitch and flags of each note
//     text 2001 1: the rest of the line
//
// Words are decimal or hexadecimal. 30000L is two words, the low half first; "Flute" two letters a word. An
// ampersand goes on in the next line.
void load_records(std::string_view lines);

// All that the current document holds under these tags, one key a line, and its working records. The second
// is what it would be for records in the form above.
std::string records_under(const std::set<int16_t>& tags);
std::string lines_under(const std::set<int16_t>& tags, std::string_view lines);

FileVersions of_file(uint32_t file_version);

struct ActCase {
    const char* what;
    ConversionAct act;
    const char* before;
    const char* after;
    FileVersions versions = {};  // for acts that ask for them, as for the platform
    int16_t platform = 1;
};

class ConversionActs : public testing::Test {
protected:
    ConversionActs();
    ~ConversionActs() override;

    // Runs each act on a document that holds nothing else. Afterwards it has to hold exactly `after` under
    // each tag that `before` or `after` name, and no working records.
    void expect(std::span<const ActCase> cases);
    void run(ConversionAct act, const FileVersions& versions = {}, int16_t platform = 1);
};
