#include <algorithm>
#include <cstring>
#include <string>

#include "engine/records/tags.h"
#include "engine/score/library_asks.h"
#include "engine/score/marks/definition_numbers.h"
#include "engine/score/pitch/percussion.h"
#include "engine/score/pitch/scale_steps.h"
#include "engine/store/tables/arrays.h"
#include "engine/store/tables/details.h"
#include "engine/store/tables/others.h"
#include "engine/utility/files/byte_order.h"

namespace {

using scale_steps::kHighestKey;

int16_t copy_name(const std::string& name, char* buffer) {
    const size_t length = name.copy(buffer, DRUMITEM::kNameSize - 1);
    buffer[length] = 0;
    return int16_t(length);
}
std::string_view cut(const char* name) { return {name, strnlen(name, DRUMITEM::kNameSize - 1)}; }

int16_t assignment_tag(bool of_style) { return of_style ? kStylePercussionTag : kStaffPercussionTag; }

// The first item that doesn't lie below the key.
int32_t place_of(const TMXLIST<DRUMITEM>& items, int16_t key) {
    return int32_t(std::ranges::lower_bound(items, key, {}, &DRUMITEM::key) - items.begin());
}

}  // namespace

bool DRUMITEM::operator==(const DRUMITEM& other) const {
    return key == other.key && cut(name) == cut(other.name) && info.playedKey == other.info.playedKey &&
           info.level == other.info.level && std::ranges::equal(info.noteheads, other.info.noteheads);
}
void DRUMITEM::ReverseBytes() {
    reverse_words(key);
    reverse_words(info);
}

DRUMLIB::DRUMLIB(uint16_t number) : number_(number) {
    if (!number) return;
    LoadDrumLibName(number, name_);
    eDetailKey key{kPercussionNoteTag, number, 0, kBeforeFirstInci};
    while (key.SweepDetails(kPercussionNoteTag, number)) {
        DRUMITEM item;
        item.key = int16_t(key.cmper2);
        LoadDrumName(number, item.key, item.name);
        if (LoadDetail(key, &item.info)) AddDrumItem(item);
    }
}

bool DRUMLIB::SaveDrumLib(uint16_t number) const {
    if (!number) return false;
    DeleteDefinitionRecords(kPercussionMapTag, number);
    SaveDrumLibName(number, name_);
    for (const DRUMITEM& item : items_) {
        SaveDetail(kPercussionNoteTag, number, uint16_t(item.key), 0, &item.info);
        SaveDrumName(number, item.key, item.name);
    }
    return true;
}

bool DRUMLIB::operator==(const DRUMLIB& other) const {
    return !std::strcmp(name_, other.name_) && std::ranges::equal(items_, other.items_);
}

int16_t DRUMLIB::GetDrumLibNameLength() const { return int16_t(cut(name_).size()); }

bool DRUMLIB::FindDrumItem(int16_t key, DRUMITEM& out) const {
    DRUMITEM found;
    if (!items_.GetItem(place_of(items_, key), found) || found.key != key) return false;
    out = found;
    return true;
}
bool DRUMLIB::AddDrumItem(const DRUMITEM& item) {
    DRUMITEM old;
    return item.key >= 0 && item.key <= kHighestKey && !FindDrumItem(item.key, old) &&
           items_.InsertItems(place_of(items_, item.key), 1, &item);
}
bool DRUMLIB::SaveDrumItem(const DRUMITEM& item) {
    DRUMITEM old;
    if (FindDrumItem(item.key, old)) items_.DeleteItems(place_of(items_, item.key), 1);
    return AddDrumItem(item);
}

void DRUMLIB::DeleteDuplicates(uint16_t from) {
    for (uint16_t map = from ? uint16_t(from - 1) : uint16_t(0); SweepDrumLibs(&map);)
        for (uint16_t lower = 0; SweepDrumLibs(&lower) && lower < map;) {
            if (DRUMLIB(lower) != DRUMLIB(map)) continue;
            RenumberUses(kPercussionMapTag, [=](uint16_t used) { return used == map ? lower : used; });
            DeleteDefinitionRecords(kPercussionMapTag, map);
            break;
        }
}

void DRUMLIB::ReverseBytes() {
    reverse_words(number_);
    for (DRUMITEM& item : items_) item.ReverseBytes();
}

DRUMSTAFF::DRUMSTAFF(bool of_style, uint16_t number) {
    LoadArrayFromOthers(assignment_tag(of_style), number, 0, this, sizeof *this);
}
bool DRUMSTAFF::SaveDrumStaffAssignment(bool of_style, uint16_t number) const {
    return number && SaveArrayToOthers(assignment_tag(of_style), number, 0, this, sizeof *this) > 0;
}
bool DRUMSTAFF::Sweep(bool of_style, uint16_t* number) {
    eOtherKey key{assignment_tag(of_style), *number, kAfterLastInci};
    const bool found = key.SweepOthers(key.tag);
    *number = found ? key.cmper : uint16_t(0);
    return found;
}
void DRUMSTAFF::ReverseBytes() { reverse_words(*this); }
bool DeleteDrumStaffAssignment(bool of_style, uint16_t number) {
    return DeleteOthersMultiple(assignment_tag(of_style), number);
}

int16_t LoadDrumLibName(uint16_t map, char* buffer) {
    return copy_name(LoadStringFromOthers(kPercussionMapTag, map, 0), buffer);
}
void SaveDrumLibName(uint16_t map, const char* name) {
    SaveStringToOthers(kPercussionMapTag, map, 0, cut(name));
}
int16_t LoadDrumName(uint16_t map, int16_t key, char* buffer) {
    return copy_name(LoadStringFromDetails(kPercussionNoteNameTag, map, uint16_t(key), 0), buffer);
}
void SaveDrumName(uint16_t map, int16_t key, const char* name) {
    SaveStringToDetails(kPercussionNoteNameTag, map, uint16_t(key), 0, cut(name));
}

uint16_t GetAvailableDrumLibCmper() {
    uint16_t free = 1;
    for (uint16_t map = 0; SweepDrumLibs(&map) && map == free;) ++free;
    return free;
}

// A map without a name has instruments at least.
bool SweepDrumLibs(uint16_t* map) {
    eOtherKey name{kPercussionMapTag, *map, kAfterLastInci};
    eDetailKey item{kPercussionNoteTag, *map, 0xFFFF, kAfterLastInci};
    const bool named = name.SweepOthers(kPercussionMapTag), filled = item.SweepDetails(kPercussionNoteTag);
    *map = named && filled ? std::min(name.cmper, item.cmper1)
           : named         ? name.cmper
           : filled        ? item.cmper1
                           : uint16_t(0);
    return named || filled;
}
