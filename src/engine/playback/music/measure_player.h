#pragma once

#include <cstdint>
#include <span>
#include <vector>

#include "engine/playback/packets/play_packet.h"
#include "engine/score/marks/expressions.h"
#include "engine/score/time/time_range.h"

struct MSPEC;
struct Performance;
struct PlayRequest;
struct TIMESIG;

// How much of the music a walk needs.
enum PlayScope : uint8_t {
    kAllMusic,
    kOnlySettings,  // no notes
    kOnlyTimes,     // what changes the tempo
};

// The stretch of a measure that is played.
struct PlayWindow {
    int16_t measure;
    ODU from, to;  // `to` is no longer played; kMeasureEnd also admits what reaches beyond the measure
    ODU base;      // when `from` is played
    bool opens;    // no music of the measure lies before it, so it admits what stands there

    PlayWindow(MEASPOINT start, ODU to, ODU base);
    bool holds(ODU position) const {
        return (opens || position >= from) && (to == kMeasureEnd || position < to);
    }
    ODU time(ODU position) const { return base + position - from; }
    // Of what isn't a note: a mark in the silence before a pickup comes with its first note.
    ODU event_time(ODU position) const { return time(from > 0 && position < from ? from : position); }
};

// From this moment of the measure on a route swings so much.
struct OUTPUTROUTE_MEAS_STATE {
    int16_t route;
    ODU position;
    int16_t value;
};

// An expression that does something in playback.
struct PlayedExpression {
    int16_t number;
    bool is_shape;
    ExpressionDefinition definition;
    ExprPlay play;

    PlayedExpression(int16_t number, bool is_shape);
    bool plays_in(PlayScope scope) const;
};

// Logs the packets of one measure.
struct MeasurePlayer {
    Performance& performance;
    const PlayRequest& request;
    PlayScope scope;
    const MSPEC& measure;
    ODU length;
    PlayWindow window;
    std::vector<OUTPUTROUTE_MEAS_STATE> swings = {};

    void play(bool reads_frames);

    // One event of an expression, or the many of its executable shape.
    void dynamproc(const PlayedExpression& expression, std::span<const KC_DynamicPlayData> targets,
                   ODU position);
    int16_t swing_at(int16_t route, ODU position) const;

private:
    struct Staff {
        int16_t number, slot, list_slot;
    };
    std::vector<Staff> staves() const;
    void play_tempo_changes();
    void play_measdyn(std::span<const Staff> staves, bool swing);
    void play_midi_data(const Staff& staff);
};

// Whether a walk of this scope has to look at notes at all.
bool SomeNoteExpressionPlays(PlayScope scope);
