#include "engine/layout/changes.h"

#include <utility>
#include <vector>

#include "engine/reports/asks.h"
#include "engine/store/current_document.h"

namespace {

constexpr size_t kMostRemembered = 1 << 16;

struct ChangeLog {
    std::vector<RecordChange> latest;
    uint64_t before = 1;  // how many there were before them; readers start at 0, behind all
    uint64_t read = 0;    // up to here somebody has seen them

    uint64_t end() const { return before + latest.size(); }
    void add(const RecordChange& change) {
        // All records are gone, most often with their document: nothing that happened to them matters.
        if (change.tag == 0) before += std::exchange(latest, {}).size();
        // Tools save a record again and again.
        if (!latest.empty() && latest.back() == change && !change.moves_measures() && read < end()) return;
        if (latest.size() == kMostRemembered) {
            // Only the older half: who is up to date but for the edit at hand needn't do everything anew.
            before += kMostRemembered / 2;
            latest.erase(latest.begin(), latest.begin() + kMostRemembered / 2);
        }
        latest.push_back(change);
    }
};

ChangeLog& log_of(int16_t document) {
    static std::vector<ChangeLog> logs;
    if (size_t(document) >= logs.size()) logs.resize(size_t(document) + 1);
    return logs[size_t(document)];
}

uint32_t change_count = 0;

}  // namespace

void NoteLayoutChange(LayoutChange kind, int16_t tag, int32_t key1, int32_t key2, int16_t part) {
    ++change_count;
    log_of(CurrOrvenaDocClass::CurrentOrvenaDocument).add({key1, key2, tag, part, kind});
}

uint32_t GetChangeCount() { return change_count; }

ChangeReader::Changes ChangeReader::read() {
    const int16_t document = CurrOrvenaDocClass::CurrentOrvenaDocument;
    ChangeLog& log = log_of(document);
    const uint64_t from = document == document_ ? seen_ : 0;
    document_ = document;
    seen_ = log.read = log.end();
    if (from < log.before) return {{}, true};
    return {std::span(log.latest).subspan(size_t(from - log.before))};
}
