#pragma once

#include <cstdint>

#include "engine/records/alignment.h"
#include "engine/records/bits.h"
#include "engine/records/links.h"
#include "engine/records/units.h"

inline constexpr uint16_t kMeasureTextHidden = 0x0001;  // MeasTextAssign::flags: a note, not printed

// Puts a text block into a measure of a staff. Those of one cell are counted from 0.
struct MeasTextAssign {
    uint16_t textBlock = 0;
    int16_t horz = 0;  // ODU from the start of the measure; below 0: at its start
    int16_t vert = 0;  // OVPU
    int16_t reserved = 0;
    uint16_t flags = 0;

    bool operator==(const MeasTextAssign&) const = default;

    HRZALIGN GetAlignHorz() const { return HRZALIGN(get_field<1, 2>(flags)); }
    void SetAlignHorz(HRZALIGN align) { set_field<1, 2>(flags, align); }
    VRTALIGN GetAlignVert() const { return VRTALIGN(get_field<3, 2>(flags)); }
    void SetAlignVert(VRTALIGN align) { set_field<3, 2>(flags, align); }
    bool IsPostIt() const { return (flags & kMeasureTextHidden) != 0; }
    void SetPostIt(bool on) { set_bits(flags, kMeasureTextHidden, on); }

    // `count` gets how many the cell has. Without one the object is empty.
    bool LoadMeasTextAssign(int16_t staff, int16_t measure, int16_t inci, int16_t* count = nullptr);
    // With a negative inci as a new one. Answers its inci. In a linked part the place, and whether it's
    // hidden, become the part's own where they change; with `force` they don't, and in the score it makes the
    // parts keep what they show.
    int16_t SaveMeasTextAssign(int16_t staff, int16_t measure, int16_t inci, bool force = false,
                               LINK_ITEMS_TYPE items = kLinkAll) const;

    // To the next one of the cell, or of the document. An inci of -1 stands before the first.
    static bool SweepMeasTextAssign(int16_t staff, int16_t measure, int16_t& inci);
    static bool SweepAllMeasTextAssign(int16_t& staff, int16_t& measure, int16_t& inci);

    // A negative inci stands for all.
    static void Delete(int16_t staff, int16_t measure, int16_t inci);
    // Those from one time to another, both included. Answers whether there were any.
    static bool Delete(int16_t staff, int16_t measure, ODU start, ODU end);
    // The texts of one cell take the place of those of another.
    static void CopyReplace(int16_t staff, int16_t measure, int16_t to_staff, int16_t to_measure);

    static LINK_STATE GetLinkState(int16_t staff, int16_t measure, int16_t inci);
    static void SetLinkState(LINK_STATE state, int16_t staff, int16_t measure, int16_t inci,
                             LINK_ITEMS_TYPE items);

    void ReverseBytes();
};
static_assert(sizeof(MeasTextAssign) == 10);
