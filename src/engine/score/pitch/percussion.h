#pragma once

#include <cstdint>

#include "engine/containers/list.h"
#include "engine/records/units.h"

struct ENOTE;
struct STAFFSPEC;
struct TENTRY;
class EKeySig;

// On a percussion staff lines and spaces stand for instruments. While percussion mode is on, pitches are read
// and written through the map in force.

bool SetPercussionOn(bool on);  // answers the state before
bool GetPercussionOn();
// For a percussion staff on, with its map; for any other staff off. Put the state back afterwards.
void SetupPercussionState(int16_t staff, int16_t measure, ODU position);
void SetupPercussionState(const STAFFSPEC& definition);
bool IsPercussionStaff(int16_t staff, int16_t measure, ODU position);

class StPercussion {
public:
    explicit StPercussion(bool on) : before_(SetPercussionOn(on)) {}
    explicit StPercussion(const STAFFSPEC& definition) : before_(GetPercussionOn()) {
        SetupPercussionState(definition);
    }
    ~StPercussion() { SetPercussionOn(before_); }
    StPercussion(const StPercussion&) = delete;
    StPercussion& operator=(const StPercussion&) = delete;

private:
    bool before_;
};

// ---- the map in force. A staff without a map, or whose map is gone, has the standard one.
//
// "Level" is the step from middle C where a treble clef would show it.

int16_t GetMIDIOutKeyFromMIDIInKey(int16_t key);  // what is played for a note
bool GetPercussionTmxChar(int16_t key, ODU duration, uint16_t& character);
int16_t GetAMIDIKeyNumberFromHLev(int16_t level);  // -1 when nothing lies there
// The next instrument above (1) or below (-1), by level and key; -1 at the end.
int16_t GetAnotherMIDIKeyNumberFromHLev(int16_t level, int16_t key, int16_t direction);
// The level of a key; false when the map lacks it.
bool GetPercussionLevel(int16_t key, int16_t& level);
// Makes the note the next instrument of its level.
bool RotateNotesAtScaleDegree(TENTRY& entry, int16_t note, const EKeySig& key);
void trans_GHRnote_ByKeyNum(ENOTE& note, int16_t difference, const EKeySig& key);

// ---- the maps of the document

// An instrument of a map.
struct DRUMINFO {
    uint16_t reserved = 0;
    uint16_t playedKey = 0;  // 0: the instrument's own
    int16_t level = 0;
    uint8_t noteheads[4] = {};  // below a half note, half, whole, double whole; 0 is the ordinary one
};
static_assert(sizeof(DRUMINFO) == 10);

struct DRUMITEM {
    static constexpr int kNameSize = 49;

    int16_t key = 0;
    char name[kNameSize] = {};
    uint8_t reserved = 0;
    DRUMINFO info;

    bool operator==(const DRUMITEM& other) const;
    void ReverseBytes();
};
static_assert(sizeof(DRUMITEM) == 62);

class DRUMLIB {
public:
    DRUMLIB() = default;
    explicit DRUMLIB(uint16_t number);
    bool SaveDrumLib(uint16_t number) const;
    bool operator==(const DRUMLIB& other) const;  // whatever their numbers

    uint16_t GetDrumLibCmper() const { return number_; }
    void SetDrumLibCmper(uint16_t number) { number_ = number; }
    const char* GetDrumLibName() const { return name_; }
    int16_t GetDrumLibNameLength() const;
    int16_t GetDrumLibNameSize() const { return DRUMITEM::kNameSize; }

    // In rising order of their keys.
    int32_t GetDrumItemCount() const { return items_.count(); }
    bool GetDrumItem(int32_t index, DRUMITEM& out) const { return items_.GetItem(index, out); }
    bool FindDrumItem(int16_t key, DRUMITEM& out) const;
    bool AddDrumItem(const DRUMITEM& item);   // false for a key that it has, or that is none
    bool SaveDrumItem(const DRUMITEM& item);  // replaces
    void ClearDrumItems() { items_.SetSize(0); }

    // Deletes maps from this number on that equal a lower one; their staves take that one.
    static void DeleteDuplicates(uint16_t from);
    void ReverseBytes();

private:
    uint16_t number_ = 0;
    char name_[DRUMITEM::kNameSize] = {};
    TMXLIST<DRUMITEM> items_;
};

// Which map a staff, or a staff style, uses.
struct DRUMSTAFF {
    uint16_t map = 0;
    uint16_t reserved[11] = {};

    DRUMSTAFF() = default;
    DRUMSTAFF(bool of_style, uint16_t number);
    bool SaveDrumStaffAssignment(bool of_style, uint16_t number) const;
    static bool Sweep(bool of_style, uint16_t* number);
    void ReverseBytes();
};
static_assert(sizeof(DRUMSTAFF) == 24);
bool DeleteDrumStaffAssignment(bool of_style, uint16_t number);

int16_t LoadDrumLibName(uint16_t map, char* buffer);
void SaveDrumLibName(uint16_t map, const char* name);
int16_t LoadDrumName(uint16_t map, int16_t key, char* buffer);
void SaveDrumName(uint16_t map, int16_t key, const char* name);
uint16_t GetAvailableDrumLibCmper();
bool SweepDrumLibs(uint16_t* map);
