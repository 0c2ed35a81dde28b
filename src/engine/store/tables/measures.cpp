#include "engine/store/tables/measures.h"

#include <algorithm>
#include <cstring>

#include "engine/store/asks.h"
#include "engine/store/tags.h"

namespace {

void tell(int16_t measure, int16_t part) {
    SetCurrentOrvenaDocumentDirtyFlag(kDocumentChanged);
    NoteLayoutChange(LayoutChange::kOther, kMeasureTag, measure, 0, part);
}

template <class Record>
RecordImage image(const Record* record) {
    return record ? RecordImage(reinterpret_cast<const uint8_t*>(record), sizeof(Record)) : RecordImage();
}

}  // namespace

void MeasSpecPartData::GetPartDataFromMeasSpecData(const MeasSpecData& record) {
    width = record.width;
    set_field<0, 3>(flags, record.positioning());
    set_bits(flags, kPartPageBreak, (record.flags3 & kPageBreak) != 0);
    frontSpace = record.frontSpace;
    backSpace = record.backSpace;
}

void MeasSpecPartData::SetPartDataInMeasSpecData(MeasSpecData& record) const {
    record.width = width;
    record.set_positioning(MS_POSMODE(flags & kPositioningMask));
    set_bits(record.flags3, kPageBreak, (flags & kPartPageBreak) != 0);
    record.frontSpace = frontSpace;
    record.backSpace = backSpace;
}

const MeasSpecPartData* MeasureList::Measure::values_of(int16_t part) const {
    const auto found = std::ranges::find(parts, part, &PartValues::part);
    return found == parts.end() ? nullptr : &found->values;
}

MeasSpecPartData& MeasureList::Measure::make_values(int16_t part) {
    const auto at = std::ranges::lower_bound(parts, part, {}, &PartValues::part);
    if (at != parts.end() && at->part == part) return at->values;
    return parts.insert(at, {part, {}})->values;
}

void MeasureList::Measure::drop_values(int16_t part) {
    std::erase_if(parts, [part](const PartValues& values) { return values.part == part; });
}

bool MeasureList::load(int16_t measure, MeasSpecData& out) const {
    const Measure* found = find(measure);
    if (!found) return false;
    out = found->record;
    if (const int16_t part = CurrOrvenaDocClass::CurrentOrvenaPart) {
        const MeasSpecPartData* own = found->values_of(part);
        (own ? *own : MeasSpecPartData()).SetPartDataInMeasSpecData(out);
    }
    return true;
}

void MeasureList::log(int16_t measure, const Measure* before, const Measure* after) {
    RecordAddress address{.tag = kMeasureTag, .number = uint32_t(measure)};
    history_.log(address, image(before ? &before->record : nullptr), image(after ? &after->record : nullptr));
    const auto log_part = [&](int16_t part) {
        address.part = part;
        history_.log(address, image(before ? before->values_of(part) : nullptr),
                     image(after ? after->values_of(part) : nullptr));
    };
    if (before)
        for (const auto& values : before->parts) log_part(values.part);
    if (after)
        for (const auto& values : after->parts)
            if (!before || !before->values_of(values.part)) log_part(values.part);
}

bool MeasureList::save(int16_t measure, const MeasSpecData& record) {
    const Measure* old = find(measure);
    if (!old) return false;
    Measure changed = *old;
    const int16_t part = CurrOrvenaDocClass::CurrentOrvenaPart;
    changed.record = record;
    if (part) {
        // What parts keep for themselves stays as the score has it.
        MeasSpecPartData score;
        score.GetPartDataFromMeasSpecData(old->record);
        score.SetPartDataInMeasSpecData(changed.record);
        changed.make_values(part).GetPartDataFromMeasSpecData(record);
    }
    const MeasSpecPartData* before = old->values_of(part);
    const MeasSpecPartData* after = changed.values_of(part);
    const bool same_record = changed.record == old->record;
    if (same_record && (after == before || (before && *after == *before))) return true;
    // Barlines and keys that change in a part are those of the score, too.
    replace(measure, std::move(changed), same_record ? part : int16_t(0));
    return true;
}

void MeasureList::replace(int16_t measure, Measure changed, int16_t part) {
    const LoggedChange change(history_);
    log(measure, find(measure), &changed);
    measures_[measure - 1] = std::move(changed);
    tell(measure, part);
}

void MeasureList::replace_from(int16_t first, std::vector<Measure> changed) {
    const LoggedChange change(history_);
    const int16_t old_last = count();
    const int16_t new_last = int16_t(first - 1 + changed.size());
    for (int16_t m = first; m <= std::max(old_last, new_last); ++m)
        log(m, find(m), m <= new_last ? &changed[m - first] : nullptr);
    measures_.resize(first - 1);
    std::ranges::move(changed, std::back_inserter(measures_));
    for (int16_t m = first; m <= std::max(old_last, new_last); ++m) tell(m, 0);
}

bool MeasureList::insert(int16_t measure, const MeasSpecData& record) {
    if (measure < 1 || measure > count() + 1 || count() >= kMostMeasures) return false;
    std::vector<Measure> changed(1);
    changed[0].record = record;
    if (const int16_t part = CurrOrvenaDocClass::CurrentOrvenaPart)
        changed[0].make_values(part).GetPartDataFromMeasSpecData(record);
    changed.insert(changed.end(), measures_.begin() + (measure - 1), measures_.end());
    replace_from(measure, std::move(changed));
    return true;
}

bool MeasureList::erase(int16_t measure) {
    if (!find(measure)) return false;
    replace_from(measure, {measures_.begin() + measure, measures_.end()});
    return true;
}

bool MeasureList::copy(int16_t from, int16_t to) {
    if (!find(from) || !find(to) || from == to) return false;
    replace(to, *find(from), 0);
    return true;
}

void MeasureList::delete_part(int16_t part) {
    const LoggedChange change(history_);
    for (int16_t m = 1; m <= count(); ++m) {
        if (!find(m)->values_of(part)) continue;
        Measure changed = *find(m);
        changed.drop_values(part);
        replace(m, std::move(changed), part);
    }
}

void MeasureList::blank_in_way(MeasureMove move) {
    for (int16_t m = move.first; m < move.lowest(); ++m) replace(m, {}, 0);
}

void MeasureList::renumber(MeasureMove move) {
    const auto first = measures_.begin() + (move.first - 1);
    if (move.by > 0)
        measures_.insert(first, size_t(move.by), {});
    else
        measures_.erase(first, first - move.by);
}

// Played in ascending order, so a measure that comes finds the one before it, and its parts' values find it.
void MeasureList::restore(const RecordAddress& address, RecordImage image) {
    const auto measure = int16_t(address.number);
    if (measure < 1) return;
    NoteLayoutChange(LayoutChange::kOther, kMeasureTag, measure, 0, address.part);
    if (!image.data()) {
        if (measure > count()) return;
        if (address.part)
            measures_[measure - 1].drop_values(address.part);
        else
            measures_.resize(measure - 1);
        return;
    }
    if (measure > count()) measures_.resize(measure);
    Measure& changed = measures_[measure - 1];
    if (address.part)
        std::memcpy(&changed.make_values(address.part), image.data(), sizeof(MeasSpecPartData));
    else
        std::memcpy(&changed.record, image.data(), sizeof(MeasSpecData));
}

StoreFigures MeasureList::figures() const {
    StoreFigures figures{.records = measures_.size(),
                         .bytes = measures_.capacity() * sizeof(Measure),
                         .spare = (measures_.capacity() - measures_.size()) * sizeof(Measure)};
    for (const Measure& measure : measures_)
        figures.bytes += measure.parts.capacity() * sizeof(Measure::PartValues);
    return figures;
}
