#pragma once

#include <cstdint>

#include "engine/records/bits.h"
#include "engine/records/links.h"
#include "engine/records/units.h"

struct TIMESIG;
enum Barline : uint8_t;

// An ossia is a small staff beside the music that shows a measure of the score once more. It consists of
// fragments: each is one inci of OssiaMusic, and maybe of OssiaBounds and OssiaHeader, under the ossia's
// number. An assignment puts it into a measure or on a page. Distances are in OVPU, y upwards.

// OssiaMusic::flags.
enum OssiaMusicFlag : uint16_t {
    kOssiaHidesClef = 0x0100,
    kOssiaHidesRepeats = 0x0200,
    kOssiaHidesLines = 0x0400,
    kOssiaHidesExpressions = 0x0800,
    kOssiaHidesMetre = 0x1000,
    kOssiaHidesKey = 0x2000,
    kOssiaHidesLeftBarline = 0x4000,
};

struct OssiaMusic {
    static constexpr int kPositioningOfMeasure = 5;  // the entries are spread as in their own measure

    int16_t percent = 0;  // below 1: 100
    int16_t reserved[2] = {};
    int16_t staff = 0, measure = 0;  // that it shows
    uint16_t flags = 0;

    int GetMeasurePositioningMode() const { return get_field<5, 3>(flags); }
    void SetMeasurePositioningMode(int mode) { set_field<5, 3>(flags, mode); }
    void ReverseBytes();
    bool operator==(const OssiaMusic&) const = default;
};
static_assert(sizeof(OssiaMusic) == 12);

struct OssiaBounds {
    int32_t vert = 0, horz = 0;  // from the fragment before
    int16_t right = 0;           // added to its right edge
    int16_t beforeMusic = 0;     // room behind clef, key and metre

    void ReverseBytes();
    bool operator==(const OssiaBounds&) const = default;
};
static_assert(sizeof(OssiaBounds) == 12);

// The barline of measures and ossias in documents of the second release.
Barline BarlineOfOldFlags(uint16_t flags);

struct OssiaHeader {
    int16_t clef = 0;
    uint16_t key = 0;
    uint16_t beats = 0, beatDur = 0;  // see GetTimeSig
    uint16_t brackets = 0;            // a list of them; 0: none
    uint16_t flags = 0;

    TIMESIG GetTimeSig() const;
    void SetTimeSig(const TIMESIG& metre);
    Barline GetBarlineStyle() const { return Barline(get_field<4, 4>(flags)); }  // at its end
    void SetBarlineStyle(Barline style) { set_field<4, 4>(flags, style); }
    void ConvertBarlineFlags_Tmx30();
    void ReverseBytes();
    bool operator==(const OssiaHeader&) const = default;
};
static_assert(sizeof(OssiaHeader) == 12);

inline constexpr uint16_t kOssiaHidden = 0x0001;  // flags of both assignments

// Those of one staff in one measure are counted from 0. The measure needs kHasOssias to show them.
struct MeasOssiaAssign {
    uint16_t ossia = 0;
    int16_t vert = 0, horz = 0;  // from the top of the staff and the left edge of the measure
    uint16_t flags = 0;
    int16_t reserved = 0;

    bool LoadMeasOssiaAssign(int16_t staff, int16_t measure, int16_t inci);
    // With a negative inci as a new one. Answers its inci. See UnlinkChangedFields for `force`.
    int16_t SaveMeasOssiaAssign(int16_t staff, int16_t measure, int16_t inci, bool force = false,
                                LINK_ITEMS_TYPE items = kLinkAll) const;
    static void Delete(int16_t staff, int16_t measure, int16_t inci);
    static void Delete(int16_t staff, int16_t measure, ODU start, ODU end);  // both included
    // Those of one cell take the place of those of another.
    static void CopyReplace(int16_t staff, int16_t measure, int16_t to_staff, int16_t to_measure);
    static void MoveReplace(int16_t staff, int16_t measure, int16_t to_staff, int16_t to_measure);
    // To the next one of the measure on any staff, or of the document. An inci of -1 stands before the first.
    static bool Sweep(int16_t& staff, int16_t measure, int16_t& inci);
    static bool SweepAll(int16_t& staff, int16_t& measure, int16_t& inci);

    static LINK_STATE GetLinkState(int16_t staff, int16_t measure, int16_t inci);
    static void SetLinkState(LINK_STATE state, int16_t staff, int16_t measure, int16_t inci,
                             LINK_ITEMS_TYPE items);
    void ReverseBytes();
    bool operator==(const MeasOssiaAssign&) const = default;
};
static_assert(sizeof(MeasOssiaAssign) == 10);

// Pages have the numbers by which all parts know them (PAGESPEC::AdjustPageNumForCoverPages).
struct PageOssiaAssign {
    uint16_t ossia = 0;
    int16_t vert = 0, horz = 0;  // from the top left corner of the margins
    int16_t width = 0;
    uint16_t flags = 0;
    int16_t reserved = 0;

    bool LoadPageOssiaAssign(int16_t page, int16_t inci);
    int16_t SavePageOssiaAssign(int16_t page, int16_t inci, bool force = false,
                                LINK_ITEMS_TYPE items = kLinkAll) const;
    static void Delete(int16_t page, int16_t inci);
    static bool Exists(int16_t page, int16_t inci);
    static bool Sweep(int16_t& page, int16_t& inci);

    static LINK_STATE GetLinkState(int16_t page, int16_t inci);
    static void SetLinkState(LINK_STATE state, int16_t page, int16_t inci, LINK_ITEMS_TYPE items);
    bool operator==(const PageOssiaAssign&) const = default;
};
static_assert(sizeof(PageOssiaAssign) == 12);
