#pragma once

#include <cstdint>
#include <string>
#include <vector>

#include "engine/utility/files/hfile.h"

namespace Brightplay {

// Settings in sections of "key=value" lines, held in memory in the order of the file. Where a name stands
// twice, its first place counts. Lines that are neither are skipped when reading and gone after writing.
class INIFile {
public:
    // Reads the file; a missing one gives no sections.
    explicit INIFile(const HFile& file);
    // Writes what changed, without a word if that fails: call Flush to know.
    virtual ~INIFile();
    INIFile(const INIFile&) = delete;
    INIFile& operator=(const INIFile&) = delete;

    CharString ReadString(const CharString& section, const CharString& key,
                          const CharString& otherwise = "") const;
    // Decimal, 0x for hexadecimal, 0 for octal. Text that is no number gives 0, a missing or empty value
    // the default.
    int32_t ReadInteger(const CharString& section, const CharString& key, int32_t otherwise) const;
    bool ReadBool(const CharString& section, const CharString& key, bool otherwise) const;

    std::vector<CharString> ReadSections() const;
    // The keys and the values of a section, in the same order.
    std::vector<CharString> ReadSection(const CharString& section) const;
    std::vector<CharString> ReadSectionValues(const CharString& section) const;

    // An empty value removes the key.
    void WriteString(const CharString& section, const CharString& key, const CharString& value);
    void WriteInteger(const CharString& section, const CharString& key, int32_t value);
    void DeleteSection(const CharString& section);

    // Writes the file if anything changed. When that fails, the file stays as it was, and the changes wait
    // for the next Flush.
    bool Flush();

protected:
    // Whether two names of sections or keys are the same; here without regard to the case of A to Z.
    virtual bool Compare(const CharString& a, const CharString& b) const;

private:
    struct Entry {
        CharString key, value;
    };
    struct INISection {
        CharString name;
        std::vector<Entry> entries;
    };
    void read_line(const std::string& line);
    const INISection* find(const CharString& section) const;
    const CharString* find(const CharString& section, const CharString& key) const;

    HFile file_;
    std::vector<INISection> sections_;
    bool modified_ = false;
    bool unread_ = false;  // the file holds more than we know, so it must not be replaced
};

}  // namespace Brightplay
