#pragma once

#include <cstdint>

#include "engine/records/alignment.h"
#include "engine/records/measure_data.h"

// The numbers that stored brackets have.
enum BracketType : int16_t {
    kNoBracket = 0,
    kThickLine = 1,
    kStraightBracket = 2,
    kPianoBrace = 3,
    kBracket4 = 4,
    kBracket5 = 5,
    kGroupBracket = 6,
    kBracket7 = 7,
    kThinBracket = 8,
    kBracket9 = 9,
};

struct NAMEPOS;

enum NEWGROUP_BARSTYLE : int32_t {
    kBarlinesOnStaves = 0,
    kBarlinesThroughGaps = 1,
    kBarlinesOnlyInGaps = 2,
};

// Neighbouring staves of one staff list under a bracket, a name and common barlines. Groups nest freely.
struct NEWGROUP {
    int16_t firstStaff = 0, lastStaff = 0;
    int16_t fullNameBlock = 0, fullNameHorz = 0, fullNameVert = 0;
    int16_t bracketKind = kNoBracket;
    int16_t bracketHorz = 0;                    // OVPU from the left end of the system
    int16_t bracketTop = 0, bracketBottom = 0;  // added to the group's ends, upward
    uint16_t groupFlags = 0;
    uint16_t barlineFlags = 0;
    int16_t abbrevNameBlock = 0, abbrevNameHorz = 0, abbrevNameVert = 0;
    uint16_t nameFlags = 0;
    uint16_t customBarShape = 0;
    uint16_t reserved[4] = {};

    NEWGROUP() = default;
    NEWGROUP(uint16_t list, int16_t group) { LoadNewGroup(list, group); }
    bool LoadNewGroup(uint16_t list, int16_t group);
    bool SaveNewGroup(uint16_t list, int16_t group) const;
    static void DeleteGroup(uint16_t list, int16_t group);  // with its names
    static int16_t GetNewGroupID(uint16_t list);
    static bool SweepGroups(uint16_t list, int16_t& group);
    static bool SweepAllGroups(uint16_t& list, int16_t& group, bool forward = true);

    // The slots of both ends, in order; false when one isn't in the list.
    bool GetSlots(uint16_t list, int16_t& first, int16_t& last) const;

    bool GetShowName() const { return (groupFlags & 1) != 0; }
    void SetShowName(bool on) { set_bits(groupFlags, 1, on); }
    int GetGroupOptMode() const { return get_field<8, 2>(groupFlags); }
    void SetGroupOptMode(int mode) { set_field<8, 2>(groupFlags, mode); }

    NEWGROUP_BARSTYLE GetBarlineStyle() const;
    void SetBarlineStyle(NEWGROUP_BARSTYLE style);
    Barline barline() const { return Barline(get_field<6, 4>(barlineFlags)); }
    void set_barline(Barline kind) { set_field<6, 4>(barlineFlags, kind); }
    // The group's own barline, in place of the measure's.
    bool GetIndependentBarline() const { return (barlineFlags & 0x1000) != 0; }
    void SetIndependentBarline(bool on) { set_bits(barlineFlags, 0x1000, on); }
    uint16_t GetCustomBarShape() const { return customBarShape; }
    void SetCustomBarShape(uint16_t shape) { customBarShape = shape; }

    JUSTIFY GetJustifyFull() const { return JUSTIFY(get_field<0, 3>(barlineFlags)); }
    void SetJustifyFull(JUSTIFY justify) { set_field<0, 3>(barlineFlags, justify); }
    JUSTIFY GetJustifyAbrv() const { return JUSTIFY(get_field<3, 3>(barlineFlags)); }
    void SetJustifyAbrv(JUSTIFY justify) { set_field<3, 3>(barlineFlags, justify); }
    HRZALIGN GetAlignFull() const { return HRZALIGN(get_field<0, 2>(nameFlags)); }
    void SetAlignFull(HRZALIGN align) { set_field<0, 2>(nameFlags, align); }
    HRZALIGN GetAlignAbrv() const { return HRZALIGN(get_field<2, 2>(nameFlags)); }
    void SetAlignAbrv(HRZALIGN align) { set_field<2, 2>(nameFlags, align); }
    bool GetIndivPosFull() const { return (nameFlags & 0x10) != 0; }
    void SetIndivPosFull(bool on) { set_bits(nameFlags, 0x10, on); }
    bool GetIndivPosAbrv() const { return (nameFlags & 0x20) != 0; }
    void SetIndivPosAbrv(bool on) { set_bits(nameFlags, 0x20, on); }
    bool GetExpandSingleWordFull() const { return (nameFlags & 0x40) != 0; }
    void SetExpandSingleWordFull(bool on) { set_bits(nameFlags, 0x40, on); }
    bool GetExpandSingleWordAbrv() const { return (nameFlags & 0x80) != 0; }
    void SetExpandSingleWordAbrv(bool on) { set_bits(nameFlags, 0x80, on); }

    // Where its name stands. One without a place of its own follows the document.
    NAMEPOS GetNamePosition(bool abbreviated) const;
    void SetNamePosition(bool abbreviated, const NAMEPOS& place);

    void ReverseBytes();
};
static_assert(sizeof(NEWGROUP) == 40);
// Before a staff leaves a list: the groups that end with it shrink, and that of the staff alone goes.
void DeleteStaffFromGroups(uint16_t list, int16_t slot, int16_t staff);

// A bracket of an ossia or of a shape expression. They come in lists.
struct BRACKSPEC {
    int16_t kind = kNoBracket;              // ends the list
    int16_t horz = 0, top = 0, bottom = 0;  // OVPU
    int16_t reserved = 0;
};
static_assert(sizeof(BRACKSPEC) == 10);
inline constexpr int kMostBrackets = 16;  // of a list
int16_t LoadBracketList(uint16_t number, BRACKSPEC* brackets, int16_t most);
// Number 0 takes the first free one; 0 on failure.
uint16_t SaveBracketList(uint16_t number, const BRACKSPEC* brackets, int16_t count);
