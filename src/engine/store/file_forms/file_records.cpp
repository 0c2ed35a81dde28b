#include "engine/store/file_forms/file_records.h"

#include <algorithm>
#include <cstring>

#include "engine/store/document_store.h"
#include "engine/store/file_forms/field_formats.h"
#include "engine/store/tables/details.h"
#include "engine/store/tables/others.h"
#include "engine/utility/files/byte_order.h"

namespace {

constexpr int16_t kLastDetailTag = 1999;

bool next_block(const eDocRec& store, int16_t tag, uint32_t& number, int16_t& part, RecordBlock& block) {
    if (tag == kMeasureTag) return store.measures.next_block(number, part, block);
    const auto next = [&](const auto* manager) {
        return manager && manager->next_block(number, part, block);
    };
    return tag < kFirstDetailTag ? next(store.others.find(tag)) : next(store.details.find(tag));
}

// Steps on from a tag, a number and a part. Tag 0 stands before the first.
bool next_block(int16_t& tag, uint32_t& number, RecordBlockR12& out, int16_t first_tag, int16_t last_tag) {
    const eDocRec* store = FindCurrentStore();
    if (!store) return false;
    if (tag == 0) tag = first_tag, number = 0, out.part = -1;
    for (RecordBlock block; tag <= last_tag; ++tag, number = 0, out.part = -1)
        if (next_block(*store, tag, number, out.part, block)) {
            out.data.assign(block.data.begin(), block.data.end());
            out.mask.assign(block.mask.begin(), block.mask.end());
            return true;
        }
    return false;
}

bool is_whole(const RecordBlockR12& block, size_t record_size) {
    return block.part >= 0 && block.data.size() % record_size == 0 &&
           block.data.size() / record_size <= size_t{kMaxIncis} &&
           (block.mask.empty() || block.mask.size() == block.data.size());
}

// Calls format(inci) for each whole record of both.
template <class Format>
void reverse_records(RecordBlockR12& block, size_t record_size, Format format) {
    for (auto* bytes : {&block.data, &block.mask})
        for (size_t at = 0; at + record_size <= bytes->size(); at += record_size)
            reverse_fields(format(int16_t(at / record_size)), &(*bytes)[at]);
}

void reverse_words(std::vector<uint8_t>& bytes) {
    for (size_t at = 0; at + 2 <= bytes.size(); at += 2) std::swap(bytes[at], bytes[at + 1]);
}

constexpr uint32_t pair(uint16_t cmper1, uint16_t cmper2) { return uint32_t{cmper1} << 16 | cmper2; }

}  // namespace

// ---- Blocks

bool OtherRecR12::NextOther() {
    uint32_t number = key.cmper;
    const bool found = next_block(key.tag, number, *this, 1, kFirstDetailTag - 1);
    key.cmper = uint16_t(number);
    return found;
}

void OtherRecR12::ConvertOtherWordOrder(uint32_t file_version, uint32_t program_version) {
    if (key.tag == kMeasureTag) return reverse_words(data);
    reverse_records(*this, kOtherSize, [&](int16_t inci) -> const OXF_FMT_LIST& {
        return OXFFILE::which_OTF(key.tag, key.cmper, inci, file_version, program_version);
    });
}

bool OtherRecR12::CreateFromFile() const {
    eDocRec* store = MakeCurrentStore();
    if (!store) return false;
    if (key.tag == kMeasureTag) {
        if (part < 0 || key.cmper == 0 || key.cmper > kMostMeasures) return false;
        store->measures.take_block(key.cmper, part, {data, {}});
        return true;
    }
    if (!is_whole(*this, kOtherSize)) return false;
    if (auto* manager = store->others.make(key.tag)) manager->take_block(key.cmper, part, {data, mask});
    return true;
}

bool DetailRecR12::NextDetail() {
    uint32_t number = pair(key.cmper1, key.cmper2);
    const bool found = next_block(key.tag, number, *this, kFirstDetailTag, kLastDetailTag);
    key.cmper1 = uint16_t(number >> 16);
    key.cmper2 = uint16_t(number);
    return found;
}

void DetailRecR12::ConvertDetailWordOrder() {
    reverse_records(*this, kDetailSize, [&](int16_t inci) -> const OXF_FMT_LIST& {
        return OXFFILE::which_DTF(key.tag, inci, true);
    });
}

bool DetailRecR12::CreateFromFile() const {
    eDocRec* store = MakeCurrentStore();
    if (!store || !is_whole(*this, kDetailSize)) return false;
    if (auto* manager = store->details.make(key.tag))
        manager->take_block(pair(key.cmper1, key.cmper2), part, {data, mask});
    return true;
}

void DropUnknownParts() {
    eDocRec* store = FindCurrentStore();
    if (!store) return;
    std::vector<int16_t> parts;
    for (eOtherKey key; key.SweepOthers(kPartDefinitionTag); key.inci = kAfterLastInci)
        parts.push_back(int16_t(key.cmper));
    const auto keep = [&parts](int16_t, auto& manager) { manager.keep_parts(parts); };
    store->others.for_each(keep);
    store->details.for_each(keep);
    store->measures.keep_parts(parts);
}

// ---- Single records

void OtherRec::ConvertOtherWordOrder(uint32_t file_version, uint32_t program_version, int16_t inci) {
    cmper = reversed_bytes(cmper);
    tag = OldToNewOtherTag(reversed_bytes(tag));
    if (tag == 0) return;
    if (inci < 0) inci = CountOtherIncis(tag, cmper);
    reverse_fields(OXFFILE::which_OTF(tag, cmper, inci, file_version, program_version), &record);
}

int16_t OtherRec::CreateFromFile() const {
    if (tag != kMeasureTag) return CreateOther(tag, cmper, &record);
    eDocRec* store = MakeCurrentStore();
    return store ? store->measures.take_piece(cmper, record) : -1;
}

void DetailRec::ConvertDetailWordOrder(int16_t inci) {
    cmper1 = reversed_bytes(cmper1);
    cmper2 = reversed_bytes(cmper2);
    tag = OldToNewDetailTag(reversed_bytes(tag));
    if (tag == 0) return;
    if (inci < 0) inci = CountDetailIncis(tag, cmper1, cmper2);
    reverse_fields(OXFFILE::which_DTF(tag, inci, true), &record);
}

int16_t DetailRec::CreateFromFile() const { return CreateDetail(tag, cmper1, cmper2, &record); }

int16_t NextOther(OtherRec& next, int16_t inci) {
    const eDocRec* store = FindCurrentStore();
    if (!store) return -1;
    const StCurrentPart score(0);
    if (next.tag == 0) next = {0, 1, {}}, inci = kBeforeFirstInci;
    for (; next.tag < kFirstDetailTag; ++next.tag, next.cmper = 0, inci = kBeforeFirstInci) {
        if (next.tag == kMeasureTag) {
            constexpr int16_t kLastPiece = 2;
            if (next.cmper == 0 || inci >= kLastPiece) ++next.cmper, inci = kBeforeFirstInci;
            const MeasureList::Measure* measure = store->measures.find(int16_t(next.cmper));
            if (!measure) continue;
            const size_t at = size_t(++inci) * sizeof next.record;
            next.record = {};
            std::memcpy(&next.record, reinterpret_cast<const uint8_t*>(&measure->record) + at,
                        std::min(sizeof next.record, sizeof measure->record - at));
            return inci;
        }
        eOtherKey key{next.tag, next.cmper, inci};
        if (!key.SweepOthers(next.tag)) continue;
        LoadOther(key, &next.record);
        next.cmper = key.cmper;
        return key.inci;
    }
    return -1;
}

int16_t NextDetail(DetailRec& next, int16_t inci) {
    const StCurrentPart score(0);
    if (next.tag == 0) next = {0, 0, kFirstDetailTag, {}}, inci = kBeforeFirstInci;
    for (; next.tag <= kLastDetailTag; ++next.tag, next.cmper1 = next.cmper2 = 0, inci = kBeforeFirstInci) {
        eDetailKey key{next.tag, next.cmper1, next.cmper2, inci};
        if (!key.SweepDetails(next.tag)) continue;
        LoadDetail(key, &next.record);
        next.cmper1 = key.cmper1;
        next.cmper2 = key.cmper2;
        return key.inci;
    }
    return -1;
}
