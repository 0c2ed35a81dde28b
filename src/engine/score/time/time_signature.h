#pragma once

#include <cstdint>

#include "engine/records/units.h"

struct MeasSpecData;
struct STAFFSPEC;

// Metres that menus and palettes offer.
enum StdTimeSigType : int16_t {
    kMetre2_2 = 0,
    kMetre2_4 = 1,
    kMetreCut = 2,
    kMetre3_4 = 3,
    kMetre4_4 = 4,
    kMetreCommon = 5,
    kMetre5_4 = 6,
    kMetre3_8 = 7,
    kMetre5_8As2And3 = 8,
    kMetre5_8As3And2 = 9,
    kMetre6_8 = 10,
    kMetre7_8As2And2And3 = 11,
    kMetre7_8As3And2And2 = 12,
    kMetre9_8 = 13,
    kMetre12_8 = 14,
    kMetre4_4ShownAs2_2 = 15,
    kMetre4_4ShownAsCut = 16,
};

enum MetreFlag : uint16_t {
    kMetreAbbreviated = 0x0002,  // shown as the common- or cut-time symbol
    kMetreCompositeDurations = 0x0040,
    kMetreCompositeBeats = 0x0080,
    kMetreComposite = kMetreCompositeDurations | kMetreCompositeBeats,
};

// How long a measure is and where its beats lie: 6/8 is 2 beats of 1536. A composite metre (2+2+3 over 8)
// names lists of beats or durations, see composite_metre.h. Such a list has one owner: assign a TIMESIG only
// when its source gives the lists up, else use DeepCopyTimeSig. A metre that makes no sense counts as 4/4.
struct TIMESIG {
    uint16_t beats = 4;       // or the number of a list of beats
    uint16_t beatDur = 1024;  // ODU, or the number of a list of durations
    uint16_t flags = 0;

    TIMESIG() = default;
    // What a staff follows in a measure: its own metre if it has one, else the measure's. Staff 0 stands for
    // the measure itself. A loaded record or staff definition spares loading it again.
    TIMESIG(int16_t staff, int16_t measure, const MeasSpecData* record = nullptr,
            const STAFFSPEC* definition = nullptr) {
        SetTimeSig(staff, measure, record, definition);
    }
    // Composite kinds write new lists.
    explicit TIMESIG(StdTimeSigType kind) { SetTimeSig(kind); }
    // 3/4 is TIMESIG::of(3, kQuarterNote).
    static TIMESIG of(int beats, ODU beat);

    // False for a missing measure; the metre then is 4/4.
    bool SetTimeSig(int16_t staff, int16_t measure, const MeasSpecData* record = nullptr,
                    const STAFFSPEC* definition = nullptr);
    void SetTimeSig(StdTimeSigType kind);
    void SetDispTimeSig(StdTimeSigType kind);  // what that kind shows
    void SetTimeSig(int16_t beats, int16_t duration, bool composite_beats, bool composite_durations);

    bool IsComposite() const { return (flags & kMetreComposite) != 0; }
    bool IsCompound() const;        // some beat is dotted
    bool MakesSense() const;        // has a beat; else it counts as 4/4
    ODU CalcTotalDuration() const;  // at least 1

    // Beats count from 0.
    int16_t CountBeats() const;
    ODU GetBeatDuration(int16_t beat) const;
    ODU GetBeatStart(int16_t beat) const;  // the total for a beat past the last
    int16_t FindBeat(ODU position) const;  // the count for a position past the end
    // The units inside a composite beat; any other beat is one.
    int16_t CountBeatDivisions(int16_t beat) const;
    ODU GetBeatDivisionStart(int16_t beat, int16_t division, int16_t count) const;  // from the beat's start
    int16_t FindBeatDivision(int16_t beat, ODU offset) const;

    // As written: 6 over 8. False for a composite metre.
    bool GetNormalTimeSigValues(int16_t& numerator, int16_t& denominator) const;
    // Shows the common- or cut-time symbol where the document's options ask for it.
    void SetAbbrv();

    // A copy with lists of its own; lists it had before are not deleted.
    void DeepCopyTimeSig(const TIMESIG& other);
    // Deletes the lists; the metre then is 4/4.
    void DeleteTimeSig();

    // Tempo as a ratio: ODU for each unit of real time, in 16.16. Values are hundredths of a first beat a
    // minute.
    int32_t BPMValueToRTURatio(int32_t value) const;
    int32_t BPMToRTURatio(int16_t bpm) const;
    int32_t RTURatioToBPMValue(int32_t ratio) const;

    // The same beats, whatever numbers their lists have.
    friend bool operator==(const TIMESIG& a, const TIMESIG& b);
    // And the same look.
    bool LooksLike(const TIMESIG& other) const;
};

// 4/4
inline TIMESIG GetDefaultTimeSig() { return TIMESIG(); }
