#include "engine/store/undo/change_set.h"

#include <algorithm>
#include <cstring>
#include <stdexcept>

namespace {

// Up to here looking at all changes costs less than a hash table.
constexpr size_t kSmall = 8;

// Records are mostly changed in order: neighbours share a cache line of the table.
size_t hash(const RecordAddress& record) {
    constexpr uint64_t kSpread = 0xD6E8FEB86659FD93u;
    const uint64_t where =
        uint64_t{record.number / 8} << 32 | uint32_t{uint16_t(record.inci)} << 16 | uint16_t(record.tag);
    uint64_t mixed = where * kSpread ^ (uint32_t{uint16_t(record.part)} << 1 | record.mask);
    mixed = (mixed ^ mixed >> 32) * kSpread;
    return (mixed ^ mixed >> 32) / 8 * 8 + record.number % 8;
}

bool same(RecordImage a, RecordImage b) { return !a.data() == !b.data() && std::ranges::equal(a, b); }

}  // namespace

RecordImage ChangeSet::image(uint32_t at) const {
    if (at == kNone) return {};
    uint32_t length;
    std::memcpy(&length, &images_[at], sizeof length);
    return {images_.data() + at + sizeof length, length};
}

uint32_t ChangeSet::keep(RecordImage image) {
    if (!image.data()) return kNone;
    const size_t at = images_.size();
    const auto length = static_cast<uint32_t>(image.size());
    if (at + sizeof length + length >= kNone) throw std::length_error("an edit changes more than 4 GB");
    images_.resize(at + sizeof length + length);
    std::memcpy(&images_[at], &length, sizeof length);
    std::copy(image.begin(), image.end(), images_.begin() + at + sizeof length);
    return static_cast<uint32_t>(at);
}

bool ChangeSet::differs(const Change& change) const {
    return !same(image(change.before), image(change.after));
}

void ChangeSet::note(const RecordAddress& record, RecordImage before, RecordImage after) {
    const size_t known = changes_.size();
    Change& change = find_or_add(record);
    if (changes_.size() > known)
        change.before = keep(before);
    else
        differing_ -= differs(change);
    // A record that changes again and again needs no more room while its length stays.
    if (const RecordImage old = image(change.after); old.data() && after.data() && old.size() == after.size())
        std::copy(after.begin(), after.end(), images_.begin() + (old.data() - images_.data()));
    else
        change.after = keep(after);
    differing_ += differs(change);
}

ChangeSet::Change& ChangeSet::find_or_add(const RecordAddress& record) {
    if (slots_.empty()) {
        for (Change& change : changes_)
            if (change.record == record) return change;
        if (changes_.size() == kSmall) index_all(4 * kSmall);
    } else if (changes_.size() * 2 >= slots_.size()) {
        index_all(slots_.size() * 2);
    }
    if (!slots_.empty()) {
        const size_t mask = slots_.size() - 1;
        size_t slot = hash(record) & mask;
        for (; slots_[slot]; slot = (slot + 1) & mask)
            if (Change& change = changes_[slots_[slot] - 1]; change.record == record) return change;
        slots_[slot] = static_cast<uint32_t>(changes_.size() + 1);
    }
    return changes_.emplace_back(Change{record});
}

void ChangeSet::index_all(size_t slots) {
    slots_.assign(slots, 0);
    for (uint32_t place = 0; place < changes_.size(); ++place) {
        size_t slot = hash(changes_[place].record) & (slots - 1);
        while (slots_[slot]) slot = (slot + 1) & (slots - 1);
        slots_[slot] = place + 1;
    }
}

void ChangeSet::finish() {
    std::vector<uint32_t>().swap(slots_);
    std::erase_if(changes_, [this](const Change& change) { return !differs(change); });
    const auto by_address = [](const Change& a, const Change& b) { return a.record < b.record; };
    if (!std::is_sorted(changes_.begin(), changes_.end(), by_address))
        std::sort(changes_.begin(), changes_.end(), by_address);
    drop_unused_images();
    changes_.shrink_to_fit();
    images_.shrink_to_fit();
}

// A text that grew word by word left an image behind each time.
void ChangeSet::drop_unused_images() {
    size_t used = 0;
    for_each([&used](const RecordAddress&, RecordImage before, RecordImage after) {
        used += before.size() + after.size() + 2 * sizeof(uint32_t);
    });
    if (images_.size() > 2 * used) merge(ChangeSet());
}

void ChangeSet::merge(const ChangeSet& later) {
    ChangeSet merged;
    const auto add = [&merged](const RecordAddress& record, RecordImage before, RecordImage after) {
        if (same(before, after)) return;
        const uint32_t from = merged.keep(before);
        merged.changes_.push_back({record, from, merged.keep(after)});
    };
    auto mine = changes_.begin();
    later.for_each([&](const RecordAddress& record, RecordImage before, RecordImage after) {
        for (; mine != changes_.end() && mine->record < record; ++mine)
            add(mine->record, image(mine->before), image(mine->after));
        if (mine != changes_.end() && mine->record == record)
            add(record, image((mine++)->before), after);
        else
            add(record, before, after);
    });
    for (; mine != changes_.end(); ++mine) add(mine->record, image(mine->before), image(mine->after));
    merged.differing_ = merged.changes_.size();
    merged.images_.shrink_to_fit();
    *this = std::move(merged);
}

StoreFigures ChangeSet::figures() const {
    return {.records = changes_.size(),
            .bytes = changes_.capacity() * sizeof(Change) + images_.capacity() +
                     slots_.capacity() * sizeof(uint32_t),
            .spare = (changes_.capacity() - changes_.size()) * sizeof(Change) + images_.capacity() -
                     images_.size()};
}
