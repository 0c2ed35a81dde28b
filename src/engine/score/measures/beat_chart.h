#pragma once

#include <cstdint>

#include "engine/records/units.h"

struct TIMESIG;

// A beat chart gives each beat of a measure a stretch of its width, in a scale of its own; beats can so be
// widened one by one. Inci 0 of its records is the control, the others are the beats.
inline constexpr uint16_t kChartHasMinimums = 0x0001;  // BEATCHARTCONTROL::chartFlags

struct BEATCHARTCONTROL {
    int32_t chartDuration = 0;  // of the measure when the chart was made, ODU; 0 = no usable chart
    int16_t chartWidth = 0;
    int16_t minWidth = 0;
    int16_t maxWidth = 0;  // from here on the chart is only stretched; 0 = chartWidth
    uint16_t chartFlags = kChartHasMinimums;

    BEATCHARTCONTROL() = default;
    explicit BEATCHARTCONTROL(int16_t measure) { LoadBeatChartControl(measure); }
    bool LoadBeatChartControl(int16_t measure, int16_t* count = nullptr);
    void SaveBeatChartControl(int16_t measure) const;
    static bool Copy(int16_t from, int16_t to);  // the whole chart
    bool operator==(const BEATCHARTCONTROL&) const = default;
};
static_assert(sizeof(BEATCHARTCONTROL) == 12);

struct BEATCHART {
    int32_t beatPos = 0;  // ODU from the measure's start
    int16_t beatStart = 0;
    int16_t beatEnd = 0;
    int16_t beatMinPos = 0;  // where it starts when the measure is as narrow as can be
    int16_t reserved = 0;

    bool LoadBeatChart(int16_t measure, int16_t inci, int16_t* count = nullptr);
    void SaveBeatChart(int16_t measure, int16_t inci) const;
    static bool Exist(int16_t measure, int16_t inci);
    static bool DeleteAll(int16_t measure, int16_t from_inci);
    bool operator==(const BEATCHART&) const = default;
};
static_assert(sizeof(BEATCHART) == 12);

// A beat of the chart in use, and where it lies in a measure of a certain width.
struct BEATCHARTSTUFF {
    BEATCHART beat;
    OVPU posStart, posEnd;

    static void InitBeatChartArrayWidth(int16_t measure, OVPU width);
};

// Makes a chart by the metre's beats; a width of 0 takes the spacing allotments. Answers its width.
int16_t CreateBeatChart(int16_t measure, int16_t width, const TIMESIG& metre);
void DeleteBeatChart(int16_t measure);

// The chart of one measure is kept for use; naming another measure loads that one's. It follows the records,
// and holds what ModifyBeatChart made of it until it is saved, the edit ends or another measure is named.
void LoadBeatChartArray(int16_t measure);
void ReloadBeatChartArray();
void FreeBeatChartArray();
const BEATCHARTSTUFF* GetBeatChartArrayBase(int16_t measure);  // null without beats
int16_t GetBeatChartArraySize(int16_t measure);
bool GetBeatChartControl(int16_t measure, BEATCHARTCONTROL& out);
void SetBeatChartControl(int16_t measure, const BEATCHARTCONTROL& control);
// The beat at a position, or the last one before it. Its inci, -1 without one.
int16_t GetBeatChartElement(int16_t measure, ODU position, BEATCHART* out = nullptr);
// Moves the beat at a position; answers the chart's new width.
int16_t ModifyBeatChart(int16_t measure, ODU position, int16_t start, int16_t end, bool keep_width);
void SaveBeatChartArray(int16_t measure);
OVPU ComputeIdealMeasureWidth(int16_t measure);

// Conversions between time and place inside a measure.
enum ConversionFlag : uint16_t {
    kByTimeOnly = 0x0001,         // without the chart
    kFromMusicStart = 0x0002,     // places count behind the front separation
    kAlsoBeforeMeasure = 0x0008,  // negative values pass
};

// How a measure's music is placed at a width: for many conversions at once, until another chart or width is
// asked for. Without a chart by time.
struct MusicScale {
    OVPU width;
    ODU chartDuration;
    const BEATCHARTSTUFF* beats = nullptr;
    int16_t count = 0;

    MusicScale(int16_t measure, uint16_t mode, OVPU width);
    bool has_chart() const { return count > 0; }
    ODU start(int beat) const { return ODU(beats[beat].beat.beatPos); }
    // Of a time from the measure's start on; `duration` is that of the measure.
    OVPU place(ODU position, ODU duration) const;
};

// `system` picks the piece of a measure that is split between two systems; 0 is its first one on the page.
OVPU OduToOvpu(int16_t staff, int16_t measure, ODU position, int16_t system, uint16_t flags);
OVPU OduToOvpuExt(int16_t measure, ODU position, uint16_t mode, OVPU width, ODU duration, OVPU front,
                  uint16_t flags);
ODU OvpuToOdu(OVPU width, OVPU position, int16_t staff, int16_t measure, uint16_t flags);
ODU OvpuToOduExt(OVPU width, OVPU position, int16_t measure, uint16_t flags, uint16_t mode, ODU duration,
                 OVPU front, OVPU back);
