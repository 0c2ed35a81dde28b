#include "app/tools/selection_table.h"

#include <algorithm>
#include <utility>

#include "engine/graphics/rectangles.h"
#include "engine/records/tags.h"

namespace {

SELTABLE program_table;
SELTABLE* current_table = &program_table;

bool Matches(const SELECTIONS& record, const SelectionPattern& pattern) {
    const auto is = [](auto value, auto wanted) { return !wanted || value == *wanted; };
    return is(record.cmper1, pattern.cmper1) && is(record.cmper2, pattern.cmper2) &&
           is(record.tag, pattern.tag) && is(record.inci, pattern.inci) &&
           is(record.data[0], pattern.data0) && is(record.selected, pattern.selected) &&
           is(record.active, pattern.active);
}

}  // namespace

SELTABLE& SelectTable() { return *current_table; }

StSelectTable::StSelectTable(SELTABLE& table) : before_(std::exchange(current_table, &table)) {}

StSelectTable::~StSelectTable() { current_table = before_; }

// ---- filling

SELECTIONS& SELTABLE::AddSelect(const SelectionKey& key) {
    if (SELECTIONS* known = Find({key.cmper1, key.cmper2, key.tag, key.inci, key.data0, {}, false})) {
        known->active = true;
        return *known;
    }
    return records_.emplace_back(SELECTIONS{key.cmper1, key.cmper2, key.tag, key.inci, {key.data0}});
}

void SELTABLE::deactivate_all() {
    for (SELECTIONS& record : records_) record.active = false;
}

void SELTABLE::purge_inactive() { std::erase_if(records_, std::not_fn(&SELECTIONS::active)); }

void SELTABLE::Rebuild(const std::function<void(SELTABLE&)>& add) {
    deactivate_all();
    add(*this);
    purge_inactive();
    sel_update();
}

void SELTABLE::del_select(const SELECTIONS& record) {
    records_.erase(records_.begin() + (&record - records_.data()));
}

void SELTABLE::clr_select() {
    records_.clear();
    crosshairs_ = false;
    overlay_.Hide();
}

// ---- searching

SELECTIONS* SELTABLE::Find(const SelectionPattern& pattern, const SELECTIONS* after) {
    for (size_t i = after ? after - records_.data() + 1 : 0; i < records_.size(); ++i)
        if (Matches(records_[i], pattern)) return &records_[i];
    return nullptr;
}

SELECTIONS* SELTABLE::NextSelect(const SELECTIONS* after, bool selected_only) {
    return Find({.selected = selected_only ? std::optional(true) : std::nullopt}, after);
}

int SELTABLE::CountSelectHandles(int16_t tag, bool selected_only) {
    return int(std::ranges::count_if(active(), [=](const SELECTIONS& record) {
        return (tag == 0 || record.tag == tag) && (record.selected || !selected_only);
    }));
}

std::vector<uint32_t> SELTABLE::GetObjectIDs() {
    std::vector<uint32_t> ids;
    for (const SELECTIONS& record : selected())
        if (record.objectID != 0) ids.push_back(record.objectID);
    return ids;
}

SELECTIONS* SELTABLE::pt_select(EHPOINT place, bool skip_locked, EHPOINT origin) {
    for (SELECTIONS& record : active() | std::views::reverse)
        if (!(skip_locked && record.locked) && PtInEHRECT(record.sel_hdlrect(origin), place)) return &record;
    return nullptr;
}

SELECTIONS* FindFLSel(int16_t staff, int16_t measure) {
    return SelectTable().Find({.cmper1 = staff, .cmper2 = measure, .tag = kOwnKeyAndMetreTag});
}

SELECTIONS* FindMSSel(int16_t measure) {
    for (SELECTIONS& record : SelectTable().active())
        if (record.cmper1 == measure && (record.tag == kMeasureTag || record.tag == kMeasureRestTag))
            return &record;
    return nullptr;
}

// ---- selecting

void SELTABLE::deselect() {
    for (SELECTIONS& record : active()) record.selected = false;
}

void SELTABLE::sel_all(bool skip_locked) {
    for (SELECTIONS& record : active())
        if (!(skip_locked && record.locked)) record.selected = true;
}

bool SELTABLE::ShiftSelect(SELECTIONS& record, bool toggle) {
    if (!toggle && record.selected) return false;
    if (!toggle) deselect();
    record.selected = !record.selected;
    return true;
}

bool SELTABLE::SelectHandlesInRect(const EHRECT& rect, bool deselect_first) {
    constexpr int kClickWithin = 5;  // dots
    if (deselect_first) deselect();
    if (rect.right - rect.left <= kClickWithin && rect.bottom - rect.top <= kClickWithin) return false;
    for (SELECTIONS& record : active())
        if (!record.locked && PtInEHRECT(rect, record.GetDevicePoint())) record.selected = true;
    return true;
}
