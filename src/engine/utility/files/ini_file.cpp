#include "engine/utility/files/ini_file.h"

#include <strings.h>

#include <algorithm>
#include <cstdlib>

#include "engine/records/rounding.h"
#include "platform/texts.h"

namespace Brightplay {

namespace {

constexpr char kWhiteSpace[] = " \t\n\v\f\r";
constexpr size_t kLongest = 1023;  // of a name or value, in bytes

CharString limited(std::string_view text) { return CharString(platform::cut_text(text, kLongest)); }

std::string_view trimmed(std::string_view text) {
    text.remove_prefix(std::min(text.find_first_not_of(kWhiteSpace), text.size()));
    return text.substr(0, text.find_last_not_of(kWhiteSpace) + 1);
}

// A line break inside a name or value would come back as lines of their own.
void add_line(std::string& text, std::string line) {
    std::ranges::replace_if(
        line, [](char c) { return c == '\r' || c == '\n'; }, ' ');
    text += line + "\r\n";
}

}  // namespace

INIFile::INIFile(const HFile& file) : file_(file) {
    CharString line;
    if (!file_.OpenForRead()) {
        unread_ = file_.error() != std::errc::no_such_file_or_directory;
        return;
    }
    while (file_.ReadLine(line)) read_line(line.str());
    unread_ = !file_.Close();
}

INIFile::~INIFile() { Flush(); }

void INIFile::read_line(const std::string& line) {
    const std::string_view text =
        std::string_view(line).substr(std::min(line.find_first_not_of(kWhiteSpace), line.size()));
    if (text.starts_with('[') && text.size() > 1 && text[1] != ']') {
        sections_.push_back({limited(text.substr(1, text.find(']') - 1)), {}});
        return;
    }
    const size_t equals = text.find('=');
    if (sections_.empty() || equals == 0 || equals >= text.size() - 1) return;
    sections_.back().entries.push_back(
        {limited(trimmed(text.substr(0, equals))), limited(trimmed(text.substr(equals + 1)))});
}

bool INIFile::Compare(const CharString& a, const CharString& b) const {
    return a.size() == b.size() && ::strcasecmp(a.c_str(), b.c_str()) == 0;
}

const INIFile::INISection* INIFile::find(const CharString& section) const {
    const auto found =
        std::ranges::find_if(sections_, [&](const auto& s) { return Compare(s.name, section); });
    return found == sections_.end() ? nullptr : &*found;
}

const CharString* INIFile::find(const CharString& section, const CharString& key) const {
    const INISection* in = find(section);
    if (!in) return nullptr;
    const auto found = std::ranges::find_if(in->entries, [&](const auto& e) { return Compare(e.key, key); });
    return found == in->entries.end() ? nullptr : &found->value;
}

CharString INIFile::ReadString(const CharString& section, const CharString& key,
                               const CharString& otherwise) const {
    const CharString* found = find(section, key);
    return found ? *found : otherwise;
}

int32_t INIFile::ReadInteger(const CharString& section, const CharString& key, int32_t otherwise) const {
    const CharString* found = find(section, key);
    if (!found || found->empty()) return otherwise;
    return saturated<int32_t>(std::strtoll(found->c_str(), nullptr, 0));
}

bool INIFile::ReadBool(const CharString& section, const CharString& key, bool otherwise) const {
    return ReadInteger(section, key, otherwise) != 0;
}

std::vector<CharString> INIFile::ReadSections() const {
    std::vector<CharString> names;
    for (const INISection& section : sections_) names.push_back(section.name);
    return names;
}

std::vector<CharString> INIFile::ReadSection(const CharString& section) const {
    std::vector<CharString> keys;
    if (const INISection* in = find(section)) {
        for (const Entry& entry : in->entries) keys.push_back(entry.key);
    }
    return keys;
}

std::vector<CharString> INIFile::ReadSectionValues(const CharString& section) const {
    std::vector<CharString> values;
    if (const INISection* in = find(section)) {
        for (const Entry& entry : in->entries) values.push_back(entry.value);
    }
    return values;
}

void INIFile::WriteString(const CharString& section, const CharString& key, const CharString& value) {
    bool written = false;
    for (INISection& in : sections_) {
        if (!Compare(in.name, section)) continue;
        const auto entry =
            std::ranges::find_if(in.entries, [&](const auto& e) { return Compare(e.key, key); });
        if (entry == in.entries.end()) {
            if (written || value.empty() || key.empty()) continue;
            in.entries.push_back({key, value});
        } else if (value.empty()) {
            in.entries.erase(entry);
        } else {
            entry->value = value;
        }
        written = modified_ = true;
    }
    if (written || key.empty() || value.empty()) return;
    sections_.push_back({section, {{key, value}}});
    modified_ = true;
}

void INIFile::WriteInteger(const CharString& section, const CharString& key, int32_t value) {
    WriteString(section, key, CharString::int_to_String(value));
}

void INIFile::DeleteSection(const CharString& section) {
    const INISection* found = find(section);
    if (!found) return;
    sections_.erase(sections_.begin() + (found - sections_.data()));
    modified_ = true;
}

bool INIFile::Flush() {
    if (!modified_) return true;
    if (unread_ || file_.GetFSSpec().empty()) return false;
    std::string text;
    for (const INISection& section : sections_) {
        add_line(text, "[" + section.name.str() + "]");
        for (const Entry& entry : section.entries) add_line(text, entry.key.str() + "=" + entry.value.str());
        add_line(text, "");
    }
    const auto arrived = [&](const FSSpec& written) {
        std::string back;
        return !platform::read_file(written, back) && back == text;
    };
    modified_ = static_cast<bool>(platform::replace_file(file_.GetFSSpec(), text, arrived));
    return !modified_;
}

}  // namespace Brightplay
