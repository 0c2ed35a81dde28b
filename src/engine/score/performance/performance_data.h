#pragma once

#include <cstdint>

// How a note was played, against how it is written. Its entry has kHasPerformanceData set.
struct PERFDATA {
    int16_t noteId = 0;
    int16_t startOffset = 0, durationOffset = 0;  // ODU, added to its start and to its end
    int16_t keyOffset = 0;                        // not 0: in place of that of an octave line
    int16_t velocityOffset = 0;

    PERFDATA() = default;
    PERFDATA(int32_t entry, int16_t note) { LoadPerfData(entry, note); }
    bool operator==(const PERFDATA&) const = default;

    // By the note's id: the inci, or -1 and zeros.
    int16_t LoadPerfData(int32_t entry, int16_t note);
    bool LoadPerfDataIncident(int32_t entry, int16_t inci);
    // A negative inci appends. The inci written, or -1.
    int16_t SavePerfData(int32_t entry, int16_t inci) const;

    static bool DeletePerfData(int32_t entry);
    static bool DeletePerfData(int32_t entry, int16_t inci);
    static bool ExistPerfData(int32_t entry) { return ExistPerfDataIncident(entry, 0); }
    static bool ExistPerfDataIncident(int32_t entry, int16_t inci);
    static bool Sweep(int32_t entry, int16_t& inci);      // start with -1, which is also the end
    static bool SweepAll(int32_t& entry, int16_t& inci);  // start with 0 and -1

    void ReverseBytes();
};
static_assert(sizeof(PERFDATA) == 10);
