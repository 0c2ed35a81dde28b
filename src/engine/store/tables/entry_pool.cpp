#include "engine/store/tables/entry_pool.h"

#include <algorithm>
#include <cstring>

#include "engine/store/asks.h"

// How undo keeps an entry, up to its notes.
namespace {

struct Header {
    int32_t prev, next;
    uint32_t flags;
    int16_t duration, posOffset;
    uint16_t flags2;
    int16_t count;
};
static_assert(sizeof(Header) == 20);

}  // namespace

EntryPool::Block::~Block() {
    for (Slot& slot : slots)
        if (slot.count != kFree) set_notes(slot, nullptr, 0);
}

const ENOTE* EntryPool::notes(const Slot& slot) {
    if (slot.count * sizeof(ENOTE) <= sizeof slot.notes) return reinterpret_cast<const ENOTE*>(slot.notes);
    const ENOTE* far;
    std::memcpy(&far, slot.notes + kFar, sizeof far);
    return far;
}

void EntryPool::set_notes(Slot& slot, const ENOTE* from, int count) {
    const size_t size = count * sizeof(ENOTE);
    const ENOTE* old =
        slot.count != kFree && slot.count * sizeof(ENOTE) > sizeof slot.notes ? notes(slot) : nullptr;
    if (size <= sizeof slot.notes) {
        if (size) std::memcpy(slot.notes, from, size);
    } else {
        ENOTE* far = new ENOTE[count];
        std::copy_n(from, count, far);
        std::memcpy(slot.notes + kFar, &far, sizeof far);
    }
    slot.count = uint8_t(count);
    delete[] old;
}

auto EntryPool::image(const Slot& slot) -> Image {
    Image image;
    const Header header{slot.prev,      slot.next,   slot.flags, slot.duration,
                        slot.posOffset, slot.flags2, slot.count};
    std::memcpy(image.bytes, &header, sizeof header);
    std::memcpy(image.bytes + sizeof header, notes(slot), slot.count * sizeof(ENOTE));
    image.size = sizeof header + slot.count * sizeof(ENOTE);
    return image;
}

auto EntryPool::image(const HENTRY& record) -> Image {
    const int count = std::clamp<int>(record.numNotes, 0, kMostNotes);
    Image image;
    const Header header{record.prev,      record.next,   record.flags,  record.duration,
                        record.posOffset, record.flags2, int16_t(count)};
    std::memcpy(image.bytes, &header, sizeof header);
    std::memcpy(image.bytes + sizeof header, record.notes, count * sizeof(ENOTE));
    image.size = sizeof header + count * sizeof(ENOTE);
    return image;
}

uint32_t EntryPool::flags_in(RecordImage image) {
    Header header;
    std::memcpy(&header, image.data(), sizeof header);
    return header.flags;
}

// The first block that isn't below.
size_t EntryPool::place(int32_t block) const {
    if (recent_ < blocks_.size()) {
        const int32_t recent = blocks_[recent_]->number;
        if (recent == block) return recent_;
        if (recent < block && recent_ + 1 < blocks_.size() && blocks_[recent_ + 1]->number >= block)
            return recent_ = recent_ + 1;
    }
    const auto found = std::lower_bound(blocks_.begin(), blocks_.end(), block,
                                        [](const auto& at, int32_t number) { return at->number < number; });
    return recent_ = found - blocks_.begin();
}

const EntryPool::Slot* EntryPool::find(int32_t entry) const {
    if (entry <= 0) return nullptr;
    const size_t at = place(entry / kBlockSize);
    if (at == blocks_.size() || blocks_[at]->number != entry / kBlockSize) return nullptr;
    const Slot& slot = blocks_[at]->slots[entry % kBlockSize];
    return slot.count == kFree ? nullptr : &slot;
}

bool EntryPool::load(int32_t entry, HENTRY& out) const {
    const Slot* slot = find(entry);
    if (!slot) return false;
    out.entnum = entry;
    out.prev = slot->prev;
    out.next = slot->next;
    out.duration = slot->duration;
    out.posOffset = slot->posOffset;
    out.flags = slot->flags;
    out.flags2 = slot->flags2;
    out.numNotes = slot->count;
    std::copy_n(notes(*slot), slot->count, out.notes);
    std::fill(out.notes + slot->count, std::end(out.notes), ENOTE());
    return true;
}

void EntryPool::write(int32_t entry, RecordImage from) {
    const int32_t number = entry / kBlockSize;
    const size_t at = place(number);
    if (at == blocks_.size() || blocks_[at]->number != number)
        blocks_.insert(blocks_.begin() + at, std::make_unique<Block>(number));
    Slot& slot = blocks_[at]->slots[entry % kBlockSize];

    Header header;
    std::memcpy(&header, from.data(), sizeof header);
    ENOTE notes[kMostNotes];
    std::memcpy(static_cast<void*>(notes), from.data() + sizeof header, header.count * sizeof(ENOTE));
    if (slot.count == kFree) ++blocks_[at]->used, ++count_;
    set_notes(slot, notes, header.count);
    slot.prev = header.prev;
    slot.next = header.next;
    slot.flags = header.flags;
    slot.duration = header.duration;
    slot.posOffset = header.posOffset;
    slot.flags2 = header.flags2;
}

void EntryPool::remove(int32_t entry) {
    const size_t at = place(entry / kBlockSize);
    Slot& slot = blocks_[at]->slots[entry % kBlockSize];
    set_notes(slot, nullptr, 0);
    slot.count = kFree;
    --count_;
    if (--blocks_[at]->used == 0) blocks_.erase(blocks_.begin() + at);
}

void EntryPool::tell(int32_t entry) const {
    SetCurrentOrvenaDocumentDirtyFlag(kDocumentChanged);
    NoteLayoutChange(LayoutChange::kEntry, kEntryTag, entry, 0, 0);
}

void EntryPool::save(int32_t entry, const HENTRY& record) {
    if (entry <= 0) return;
    const Image after = image(record);
    const Slot* slot = find(entry);
    Image before;
    if (slot) {
        before = image(*slot);
        if (before.size == after.size && std::memcmp(before.bytes, after.bytes, after.size) == 0) return;
    }
    const LoggedChange change(history_);
    history_.log({.tag = kEntryTag, .number = uint32_t(entry)}, slot ? RecordImage(before) : RecordImage(),
                 after);
    write(entry, after);
    tell(entry);
}

bool EntryPool::erase(int32_t entry) {
    const Slot* slot = find(entry);
    if (!slot) return false;
    const LoggedChange change(history_);
    history_.log({.tag = kEntryTag, .number = uint32_t(entry)}, image(*slot), {});
    remove(entry);
    tell(entry);
    return true;
}

void EntryPool::restore(int32_t entry, RecordImage image) {
    if (image.data())
        write(entry, image);
    else if (exists(entry))
        remove(entry);
    NoteLayoutChange(LayoutChange::kEntry, kEntryTag, entry, 0, 0);
}

void EntryPool::clear() {
    blocks_.clear();
    count_ = 0;
}

int32_t EntryPool::highest() const { return last_to(INT32_MAX); }

int32_t EntryPool::first_from(int32_t entry) const {
    entry = std::max(entry, 1);
    for (size_t at = place(entry / kBlockSize); at < blocks_.size(); ++at) {
        const Block& block = *blocks_[at];
        const int first = block.number == entry / kBlockSize ? entry % kBlockSize : 0;
        for (int i = first; i < kBlockSize; ++i)
            if (block.slots[i].count != kFree) return block.number * kBlockSize + i;
    }
    return 0;
}

int32_t EntryPool::last_to(int32_t entry) const {
    if (entry <= 0 || blocks_.empty()) return 0;
    const int32_t number = entry / kBlockSize;
    size_t at = place(number);
    if (at < blocks_.size() && blocks_[at]->number == number) ++at;
    while (at-- > 0) {
        const Block& block = *blocks_[at];
        const int last = block.number == number ? entry % kBlockSize : kBlockSize - 1;
        for (int i = last; i >= 0; --i)
            if (block.slots[i].count != kFree) return block.number * kBlockSize + i;
    }
    return 0;
}

StoreFigures EntryPool::figures() const {
    StoreFigures figures{.records = count_, .bytes = blocks_.size() * sizeof(Block)};
    for (const auto& block : blocks_) {
        figures.spare += (kBlockSize - block->used) * sizeof(Slot);
        for (const Slot& slot : block->slots)
            if (slot.count != kFree && slot.count * sizeof(ENOTE) > sizeof slot.notes)
                figures.bytes += slot.count * sizeof(ENOTE);
    }
    return figures;
}
