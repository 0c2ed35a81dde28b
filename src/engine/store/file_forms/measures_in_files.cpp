#include <algorithm>
#include <cstring>

#include "engine/store/tables/measures.h"
#include "engine/store/tables/record_manager.h"

namespace {

template <class Record>
std::span<const uint8_t> bytes_of(const Record& record) {
    return {reinterpret_cast<const uint8_t*>(&record), sizeof record};
}

// Older files have only width and flags of a part.
constexpr size_t kShortPartBytes = 4;
constexpr uint16_t kShortPartFlags = kPositioningMask | MeasSpecPartData::kPartPageBreak;

}  // namespace

bool MeasureList::next_block(uint32_t& number, int16_t& part, RecordBlock& block) const {
    if (number == 0) number = 1, part = -1;
    for (; number <= uint32_t(count()); ++number, part = -1) {
        const Measure& measure = measures_[number - 1];
        if (part < 0) {
            part = 0;
            block = {bytes_of(measure.record), {}};
            return true;
        }
        for (const auto& own : measure.parts)
            if (own.part > part && !(own.values.flags & MeasSpecPartData::kNeverWritten)) {
                part = own.part;
                block = {bytes_of(own.values), {}};
                return true;
            }
    }
    return false;
}

void MeasureList::take_block(uint32_t number, int16_t part, const RecordBlock& block) {
    if (number == 0 || number > uint32_t(kMostMeasures) || block.data.empty()) return;
    const size_t length = block.data.size();
    if (part == 0) {
        MeasSpecData record;
        std::memcpy(&record, block.data.data(), std::min(length, sizeof record));
        if (number > measures_.size()) measures_.resize(number);
        measures_[number - 1].record = record;
        return;
    }
    if (number > measures_.size() || (length != sizeof(MeasSpecPartData) && length != kShortPartBytes))
        return;
    MeasSpecPartData values;
    std::memcpy(&values, block.data.data(), length);
    if (length == kShortPartBytes) values.flags &= kShortPartFlags;
    measures_[number - 1].make_values(part) = values;
}

void MeasureList::keep_parts(std::span<const int16_t> parts) {
    for (Measure& measure : measures_)
        std::erase_if(measure.parts, [parts](const Measure::PartValues& own) {
            return std::ranges::find(parts, own.part) == parts.end();
        });
}

int16_t MeasureList::take_piece(uint16_t number, const OTHERBLOCK& piece) {
    if (number == 0 || number > kMostMeasures) return -1;
    if (number > measures_.size() || number != taken_) pieces_ = 0;
    if (number > measures_.size()) measures_.resize(number);
    taken_ = number;
    auto* record = reinterpret_cast<uint8_t*>(&measures_[number - 1].record);
    const size_t at = size_t(pieces_) * sizeof piece;
    if (at < sizeof(MeasSpecData))
        std::memcpy(record + at, &piece, std::min(sizeof piece, sizeof(MeasSpecData) - at));
    return pieces_++;
}
