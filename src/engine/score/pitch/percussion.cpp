#include "engine/score/pitch/percussion.h"

#include <algorithm>
#include <vector>

#include "engine/records/tags.h"
#include "engine/score/entries/entry.h"
#include "engine/score/pitch/key.h"
#include "engine/score/pitch/percussion_map_scope.h"
#include "engine/score/pitch/pitch.h"
#include "engine/score/pitch/scale_steps.h"
#include "engine/score/staves/staff.h"
#include "engine/store/tables/details.h"

namespace {

using scale_steps::kHighestKey;
constexpr uint16_t kStandardMap = 0;

bool percussion_on = false;
uint16_t map_in_force = kStandardMap;

struct Instrument {
    int16_t key = 0;
    DRUMINFO info;
};

// By level: keys of General MIDI, those of cymbals and the like with cross noteheads.
struct StandardInstrument {
    uint8_t level, key;
    bool cross = false;
};
constexpr StandardInstrument kStandardInstruments[] = {
    {1, 44, true},  {3, 35},        {3, 36},        {5, 41},        {5, 43},        {7, 37, true},
    {7, 38},        {7, 40},        {8, 45},        {8, 47},        {9, 48},        {9, 50},
    {10, 51, true}, {10, 53, true}, {10, 59, true}, {11, 42, true}, {11, 46, true}, {12, 49, true},
    {12, 52, true}, {12, 55, true}, {12, 57, true},
};
constexpr DRUMINFO kCrossNoteheads{0, 0, 0, {192, 88, 145, 145}};

Instrument standard(const StandardInstrument& from) {
    Instrument instrument{from.key, from.cross ? kCrossNoteheads : DRUMINFO()};
    instrument.info.level = from.level;
    return instrument;
}

bool find(int16_t key, DRUMINFO& out) {
    if (key < 0 || key > kHighestKey) return false;
    if (map_in_force != kStandardMap)
        return LoadDetail(kPercussionNoteTag, map_in_force, uint16_t(key), 0, &out);
    const auto found = std::ranges::find(kStandardInstruments, key, &StandardInstrument::key);
    if (found == std::end(kStandardInstruments)) return false;
    out = standard(*found).info;
    return true;
}

// All instruments of the map, by level and key.
std::vector<Instrument> instruments() {
    std::vector<Instrument> all;
    if (map_in_force == kStandardMap) {
        std::ranges::transform(kStandardInstruments, std::back_inserter(all), standard);
    } else {
        eDetailKey key{kPercussionNoteTag, map_in_force, 0, kBeforeFirstInci};
        while (key.SweepDetails(kPercussionNoteTag, map_in_force)) {
            Instrument instrument{int16_t(key.cmper2), {}};
            if (instrument.key <= kHighestKey && LoadDetail(key, &instrument.info)) all.push_back(instrument);
        }
    }
    std::ranges::sort(all, {}, [](const Instrument& one) { return std::pair(one.info.level, one.key); });
    return all;
}

bool map_exists(uint16_t map) {
    eDetailKey key{kPercussionNoteTag, map, 0, kBeforeFirstInci};
    return map && key.SweepDetails(kPercussionNoteTag, map);
}

int16_t key_of(const TENTRY& entry, int16_t note, const EKeySig& key) {
    return key.ConvertNoteToMIDIKeyNumber(entry.notes[note], FETCH_TCD_PARAMS(key, entry));
}

void set_key(ENOTE& note, int16_t key_number, const EKeySig& key) {
    int16_t alteration;
    const int16_t step = key.ConvertMIDIKeyNumberToNoteTCD(key_number, &alteration);
    PackTCD(note, step, alteration);
}

}  // namespace

bool SetPercussionOn(bool on) { return std::exchange(percussion_on, on); }
bool GetPercussionOn() { return percussion_on; }

StPercussionMap::StPercussionMap() : before_(map_in_force) {}
StPercussionMap::~StPercussionMap() { map_in_force = before_; }

void SetupPercussionState(const STAFFSPEC& definition) {
    SetPercussionOn(definition.is_percussion());
    if (!definition.is_percussion()) return;
    const DRUMSTAFF assignment(definition.percussion.tag == kStylePercussionTag, definition.percussion.cmper);
    map_in_force = map_exists(assignment.map) ? assignment.map : kStandardMap;
}
void SetupPercussionState(int16_t staff, int16_t measure, ODU position) {
    SetupPercussionState(STAFFSPEC(staff, measure, position));
}

bool IsPercussionStaff(int16_t staff, int16_t measure, ODU position) {
    STAFFSPEC definition;
    return definition.LoadStaffSpec(staff, measure, position) && definition.is_percussion();
}

int16_t GetMIDIOutKeyFromMIDIInKey(int16_t key) {
    DRUMINFO info;
    return find(key, info) && info.playedKey ? int16_t(info.playedKey) : key;
}

bool GetPercussionTmxChar(int16_t key, ODU duration, uint16_t& character) {
    DRUMINFO info;
    if (!find(key, info)) return false;
    const int place = (duration >= kWholeNote / 2) + (duration >= kWholeNote) + (duration >= kWholeNote * 2);
    if (info.noteheads[place]) character = info.noteheads[place];
    return info.noteheads[place] != 0;
}

bool GetPercussionLevel(int16_t key, int16_t& level) {
    DRUMINFO info;
    if (!find(key, info)) return false;
    level = info.level;
    return true;
}

int16_t GetAMIDIKeyNumberFromHLev(int16_t level) {
    int16_t found = -1;
    for (const Instrument& instrument : instruments()) {
        if (instrument.info.level != level) continue;
        if (!instrument.info.noteheads[0]) return instrument.key;
        if (found < 0) found = instrument.key;
    }
    return found;
}

int16_t GetAnotherMIDIKeyNumberFromHLev(int16_t level, int16_t key, int16_t direction) {
    if (!direction) return GetAMIDIKeyNumberFromHLev(level);
    int16_t below = -1;
    for (const Instrument& instrument : instruments()) {
        const auto place = std::pair(instrument.info.level, instrument.key), from = std::pair(level, key);
        if (place < from) below = instrument.key;
        if (place > from) return direction > 0 ? instrument.key : below;
    }
    return direction > 0 ? int16_t(-1) : below;
}

bool RotateNotesAtScaleDegree(TENTRY& entry, int16_t note, const EKeySig& key) {
    if (note < 0 || note >= entry.numNotes) return false;
    const int16_t old = key_of(entry, note, key);
    int16_t level;
    if (!GetPercussionLevel(old, level)) return false;
    std::vector<Instrument> others = instruments();
    std::erase_if(others, [=](const Instrument& one) { return one.info.level != level; });
    std::ranges::rotate(others, std::ranges::upper_bound(others, old, {}, &Instrument::key));
    for (const Instrument& other : others) {
        bool taken = false;
        for (int16_t i = 0; i < entry.numNotes; ++i) taken |= key_of(entry, i, key) == other.key;
        if (taken) continue;
        set_key(entry.notes[note], other.key, key);
        return true;
    }
    return false;
}

void trans_GHRnote_ByKeyNum(ENOTE& note, int16_t difference, const EKeySig& key) {
    const int key_number = key.ConvertNoteToMIDIKeyNumber(note, FETCH_TCD_PARAMS()) + difference;
    if (key_number >= 0 && key_number <= kHighestKey) set_key(note, int16_t(key_number), key);
}
