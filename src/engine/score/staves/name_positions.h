#pragma once

#include <cstdint>

#include "engine/records/links.h"
#include "engine/records/name_position.h"

// Where the name of one staff stands. Positions that aren't individual follow the document's.
struct NAMEPOS : NamePosData {
    // The record that it was loaded from, and is to be saved under: a ...NamePositionTag and a staff or
    // style.
    int16_t sourceTag = 0;
    uint16_t sourceCmper = 0;

    NAMEPOS() = default;
    NAMEPOS(const NamePosData& data) : NamePosData(data) {}
    NAMEPOS(int16_t tag, uint16_t cmper) { LoadNamePos(tag, cmper); }

    bool LoadNamePos(int16_t tag, uint16_t cmper);
    void SaveNamePos(int16_t tag, uint16_t cmper, bool force, LINK_ITEMS_TYPE items) const;
    static bool DeleteNamePos(int16_t tag, uint16_t cmper);
    static bool SweepAllNamePos(int16_t tag, uint16_t& cmper);
    static LINK_STATE GetLinkState(int16_t tag, uint16_t cmper);
    static void SetLinkState(LINK_STATE state, int16_t tag, uint16_t cmper, LINK_ITEMS_TYPE items);

    bool LoadNamePosFull(int16_t staff);
    bool LoadNamePosAbbrv(int16_t staff);
    bool LoadNamePosFullStyle(int16_t style);
    bool LoadNamePosAbbrvStyle(int16_t style);
    void SaveNamePosFull(int16_t staff) const;
    void SaveNamePosAbbrv(int16_t staff) const;
    void SaveNamePosFullStyle(int16_t style) const;
    void SaveNamePosAbbrvStyle(int16_t style) const;

    void Reset(int16_t horz, int16_t vert, bool individual, JUSTIFY justify, HRZALIGN align, bool expand);
    void GetOffsets(int16_t& horz, int16_t& vert) const { horz = horzOffset, vert = vertOffset; }
    void SetOffsets(int16_t horz, int16_t vert) { horzOffset = horz, vertOffset = vert; }
    JUSTIFY GetJustify() const;
    void SetJustify(JUSTIFY justify);
    HRZALIGN GetAlign() const;
    void SetAlign(HRZALIGN align);
    bool GetExpandSingleWord() const { return (nameFlags & kNameExpandsSingleWord) != 0; }
    void SetExpandSingleWord(bool on);
    bool GetIndivPos() const { return (nameFlags & kNameHasOwnPosition) != 0; }
    void SetIndivPos(bool on);
    void ReverseBytes();
};
