#pragma once

#include "engine/playback/music/measure_player.h"
#include "engine/playback/run/play_request.h"

// Logs the measures of a request in the order of their playing, each one whole, the count-off first. The
// performance's repeats must stand at the start.
class MeasureWalk {
public:
    MeasureWalk(Performance& performance, const PlayRequest& request, PlayScope scope = kAllMusic);

    MEASPOINT point;  // of what is logged next; measure 0 when the score has ended
    int16_t pass;
    int16_t countoff = -1;  // measures still to be counted; 0: the beats before the start point; below: none
    ODU clickInterval;      // kClickOnBeats, or 0 for no beat packets
    bool continuesPastEnd = false;  // empty measures follow the score
    static constexpr ODU kClickOnBeats = -1;

    bool is_over() const { return over_; }
    bool is_on_last_measure() const;
    // False when the music is too dense or too long to go on.
    bool play_measure();
    void add_end_marker();

    // Nothing that is logged later will lie before this: grace notes reach back into the last measure only.
    ODU settled() const { return settled_; }

private:
    void AddPlaybackMeasureMark(MEASPOINT at, int16_t its_pass, ODU time);
    void log_beats(const TIMESIG& metre, const PlayWindow& window);
    void count_off(const MSPEC& measure);
    void step();

    Performance& performance_;
    PlayRequest request_;
    PlayScope scope_;
    bool reads_frames_;
    bool over_ = false;
    int32_t walked_ = 0;
    ODU settled_;
};

// Of the request's start point, which must exist.
struct Countoff {
    ODU length;
    int16_t beats = 0;

    explicit Countoff(const PlayRequest& request);
    static bool is_asked_by(const PlayRequest& request);
};

// A point in the silence before a pickup moves on to its music.
void AdjustForPickup(MEASPOINT& point);
