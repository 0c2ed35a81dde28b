#include "files/conversion/old_records.h"

#include <set>
#include <sstream>
#include <stdexcept>
#include <vector>

#include "engine/store/current_document.h"
#include "engine/store/document_store.h"
#include "engine/store/file_forms/file_records.h"
#include "engine/store/options/options.h"
#include "engine/store/tables/details.h"
#include "engine/store/tables/entries.h"
#include "engine/store/tables/others.h"
#include "engine/store/tables/raw_texts.h"
#include "engine/store/tags.h"
#include "engine/store/undo/edits.h"
#include "engine/utility/files/file_object.h"

namespace {

struct Line {
    std::string kind;
    std::vector<int> keys;
    std::string data;

    int16_t tag() const {
        return kind == "measure" ? kMeasureTag : kind == "entry" ? 0 : int16_t(keys.at(0));
    }
};

std::vector<Line> lines_of(std::string_view text) {
    std::vector<Line> lines;
    std::istringstream in{std::string(text)};
    for (std::string whole; std::getline(in, whole);) {
        while (whole.ends_with('&')) {
            std::string more;
            std::getline(in, more);
            whole.back() = ' ';
            whole += more;
        }
        std::istringstream head(whole.substr(0, whole.find(':')));
        Line line;
        if (!(head >> line.kind)) continue;
        for (int key; head >> key;) line.keys.push_back(key);
        line.data = whole.substr(std::min(whole.size(), whole.find(':') + 1));
        if (line.keys.empty()) throw std::invalid_argument(whole);
        lines.push_back(std::move(line));
    }
    return lines;
}

std::vector<uint16_t> words_of(const std::string& data) {
    std::vector<uint16_t> words;
    for (size_t at = 0; (at = data.find_first_not_of(' ', at)) < data.size();) {
        if (data[at] == '"') {
            const size_t end = data.find('"', at + 1);
            for (++at; at < end; at += 2)
                words.push_back(
                    uint16_t(uint8_t(data[at]) | (at + 1 < end ? uint8_t(data[at + 1]) << 8 : 0)));
            at = end + 1;
            continue;
        }
        size_t length = 0;
        const int64_t number = std::stoll(data.substr(at), &length, 0);
        words.push_back(uint16_t(number));
        at += length;
        if (at < data.size() && data[at] == 'L') words.push_back(uint16_t(number >> 16)), ++at;
    }
    return words;
}

// The records that the words fill, the last one with zeros.
template <class Record>
std::vector<Record> records_of(const std::string& data) {
    const std::vector<uint16_t> words = words_of(data);
    constexpr size_t kWords = std::size(Record().words);
    std::vector<Record> records((words.size() + kWords - 1) / kWords);
    for (size_t i = 0; i < words.size(); ++i) records[i / kWords].words[i % kWords] = words[i];
    return records;
}

void load_measure(uint16_t number, const std::string& data) {
    for (const OTHERBLOCK& piece : records_of<OTHERBLOCK>(data))
        OtherRec{number, kMeasureTag, piece}.CreateFromFile();
}

void load_entry(int32_t number, const std::string& data) {
    std::istringstream in(data);
    in >> std::setbase(0);
    HENTRY entry;
    in >> entry.prev >> entry.next >> entry.duration >> entry.posOffset >> entry.flags >> entry.flags2;
    int32_t pitch;
    uint32_t flags;
    for (char bar; entry.numNotes < kMostNotes && in >> bar >> pitch >> flags;)
        entry.notes[entry.numNotes++] = {int16_t(pitch), flags};
    entry.CreateEntry(number);
}

void load_text(int16_t kind, uint16_t number, std::string_view data) {
    put_text(kind, number, data.substr(std::min<size_t>(data.size(), 1)));
}

void load(const Line& line) {
    const auto key = [&line](size_t i) { return uint16_t(line.keys.at(i)); };
    if (line.kind == "measure") return load_measure(key(0), line.data);
    if (line.kind == "entry") return load_entry(line.keys.at(0), line.data);
    if (line.kind == "text") return load_text(line.tag(), key(1), line.data);
    if (line.kind == "detail") {
        const auto records = records_of<DETAILBLOCK>(line.data);
        SaveAllDetails(line.tag(), key(1), key(2), records.data(), int(records.size()));
    } else {
        const auto records = records_of<OTHERBLOCK>(line.data);
        SaveAllOthers(line.tag(), line.kind == "option" ? kOptionsCmper : key(1), records.data(),
                      int(records.size()));
    }
}

constexpr int16_t kEntries = 0;  // in the place of a tag

void print(std::ostream& out, const RecordBlockR12& block) {
    if (block.part) out << " part " << block.part;
    out << ':';
    for (size_t i = 0; i + 1 < block.data.size(); i += 2)
        out << ' ' << int16_t(block.data[i] | block.data[i + 1] << 8);
    out << '\n';
}

// A document of its own, empty before and after.
class StScratchDocument {
public:
    explicit StScratchDocument(int16_t number) : current_(number) { clear(); }
    ~StScratchDocument() { clear(); }

private:
    static void clear() {
        DeleteAllDocumentRecords();
        ResetGlobals();
    }
    StCurrentDocument current_;
};

}  // namespace

void load_records(std::string_view text) {
    for (const Line& line : lines_of(text)) load(line);
}

std::string records_under(const std::set<int16_t>& tags) {
    std::ostringstream out;
    const auto is_shown = [&](int16_t tag) { return tags.contains(tag) || IsWorkingTag(tag); };
    for (OtherRecR12 block; block.NextOther();)
        if (is_shown(block.key.tag)) print(out << "other " << block.key.tag << ' ' << block.key.cmper, block);
    for (DetailRecR12 block; block.NextDetail();)
        if (is_shown(block.key.tag))
            print(out << "detail " << block.key.tag << ' ' << block.key.cmper1 << ' ' << block.key.cmper2,
                  block);
    for (int32_t number = 0; tags.contains(kEntries) && (number = GetNextEntryNumber(number));) {
        const HENTRY entry(number);
        out << "entry " << number << ": " << entry.prev << ' ' << entry.next << ' ' << entry.duration << ' '
            << entry.posOffset << std::hex << " 0x" << entry.flags << " 0x" << entry.flags2;
        for (int i = 0; i < entry.numNotes; ++i)
            out << " | " << std::dec << entry.notes[i].tcd << std::hex << " 0x" << entry.notes[i].noteFlags;
        out << std::dec << '\n';
    }
    for (const int16_t tag : tags)
        for (uint16_t number = 0; tag >= kVerseText && (number = next_text(tag, number));)
            out << "text " << tag << ' ' << number << ": " << get_text(tag, number) << '\n';
    return out.str();
}

std::string lines_under(const std::set<int16_t>& tags, std::string_view lines) {
    const StScratchDocument document(2);
    load_records(lines);
    return records_under(tags);
}

FileVersions of_file(uint32_t file_version) {
    FileVersions versions;
    versions.file = file_version;
    return versions;
}

ConversionActs::ConversionActs() {
    CurrOrvenaDocClass::CurrentOrvenaDocument = 1;
    DeleteAllDocumentRecords();
    ResetGlobals();
}

ConversionActs::~ConversionActs() {
    DeleteAllDocumentRecords();
    CurrOrvenaDocClass::CurrentOrvenaDocument = 0;
}

void ConversionActs::run(ConversionAct act, const FileVersions& versions, int16_t platform) {
    const StUndoOff no_undo(UndoSettings::kSuspended);
    ORVENAFILE file;
    Conversion conversion{.file = file, .versions = versions, .platform = platform};
    RunConversionAct(act, conversion);
}

void ConversionActs::expect(std::span<const ActCase> cases) {
    for (const ActCase& c : cases) {
        SCOPED_TRACE(c.what);
        std::set<int16_t> tags;
        for (const char* lines : {c.before, c.after})
            for (const Line& line : lines_of(lines)) tags.insert(line.tag());
        const StScratchDocument document(1);
        load_records(c.before);
        run(c.act, c.versions, c.platform);
        EXPECT_EQ(records_under(tags), lines_under(tags, c.after));
    }
}
