#pragma once

#include <cstdint>
#include <vector>

#include "engine/records/measure_data.h"
#include "engine/records/units.h"

struct TIMESIG;

// A measure of the current document, as the current part has it. Nothing else that hangs on measure numbers
// moves when one is inserted or deleted here: tools use the commands of the editing room.
struct MSPEC : MeasSpecData {
    int16_t measure = 0;  // 0 = nothing loaded

    MSPEC() = default;
    explicit MSPEC(int16_t measure) { LoadMSPEC(measure); }
    MSPEC(int16_t measure, const MeasSpecData& data) : MeasSpecData(data), measure(measure) {}

    // False for a missing measure; the data are those of a new one then.
    bool LoadMSPEC(int16_t measure);
    // Tells playback when the metre or a repeat bar is another one. Composite lists are never deleted here:
    // who replaces a metre deletes the old one first.
    bool SaveMSPEC() const;
    // Appends a measure; its number, 0 when the score is full.
    int16_t CreateMSPEC();
    // Beyond the end it appends until the measure exists.
    bool InsertMSPEC(int16_t before) const;

    static bool Exist(int16_t measure);
    static int16_t CountMeasures();
    static bool Delete(int16_t measure);
    // The whole record as every part keeps it, with composite lists of its own. Appends when there is no
    // `to`.
    static bool Copy(int16_t from, int16_t to);
    static bool MeasureHasBackRepeatAndEnding(int16_t measure);
    // Finds metres and widths that make no sense, and lists of composite metres that two measures share.
    // Answers how many measures have some; with `repair` none has any more.
    static int16_t CheckMeasureCorruption(bool repair);

    void ResetToDefault();
    // All data, with copies of the composite lists.
    void DeepCopy(const MeasSpecData& source);

    // The real metre governs time; another one may be shown in its place.
    TIMESIG GetTimeSig() const;
    void GetTimeSig(TIMESIG& out) const;
    void SetTimeSig(const TIMESIG& metre);  // takes over its lists, deletes none
    void DeleteTimeSig();
    void GetDispTimeSig(TIMESIG& out) const;
    void SetDispTimeSig(const TIMESIG& metre);  // kShowsOtherMetre is the caller's
    void DeleteDispTimeSig();
    TIMESIG GetShownTimeSig() const;
    // With `pickup` the pickup's length when the measure is one. At least 1.
    ODU GetMeasureDuration(bool pickup = false) const;

    void SetHasForwardRepeatBar(bool on);
    void SetHasBackwardRepeatBar(bool on);
    bool HasForwardRepeatBar() const { return (flags2 & kForwardRepeat) != 0; }
    bool HasBackwardRepeatBar() const { return (flags2 & kBackwardRepeat) != 0; }

    // What is drawn: unknown kinds, and custom ones without a shape, are normal barlines.
    Barline GetBarline(bool left) const;
    void SetBarline(bool left, Barline kind, uint16_t shape = 0);
    // Brings the bits that follow from barline and repeat in step with them.
    void SyncClosingFlags();
};

inline int16_t CountMeasures() { return MSPEC::CountMeasures(); }

// Whether a backward repeat bar closes an ending there.
bool MeasureHasBRepBar(int16_t measure);

// Where the measure may be cut between two systems, rising. Empty for most measures.
std::vector<ODU> LoadSplitPoints(int16_t measure);
