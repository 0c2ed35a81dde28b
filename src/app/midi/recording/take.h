#pragma once

#include <deque>
#include <vector>

#include "app/midi/recording/inputs.h"
#include "app/midi/recording/played_notes.h"
#include "engine/playback/midi/packet.h"
#include "engine/records/measure_data.h"

// What is played becomes notation, a measure at a time. Times are those of the performance's time line.
class Take {
public:
    explicit Take(std::vector<INPUTMAP_INFO> inputs) : inputs_(std::move(inputs)) {}

    // Measures come in the order in which they are played.
    void expect(int16_t measure, ODU start);
    bool expects_nothing() const { return ahead_.empty(); }
    // The first one that isn't written, and the last one that is expected.
    const PlayedMeasure& first() const { return ahead_.front(); }
    const PlayedMeasure& last() const { return ahead_.back(); }
    // To which a note of this time belongs; null behind all that are expected.
    const PlayedMeasure* at(ODU time) const;

    const std::vector<INPUTMAP_INFO>& inputs() const { return inputs_; }
    // Whether it is recorded: not what comes during the count-off, nor for other channels.
    bool hear(ODU time, const MIDIPACKET& packet);

    // Writes the next measure if it is over. Notes that are held over the barline may still end in the beat
    // behind it.
    bool write_finished(ODU now);
    // All that is left.
    void write_rest(ODU end);
    // Adds the measures that a piece lacks up to this one. False when it has no more room.
    static bool reach(int16_t measure);

    size_t count_waiting_notes() const { return notes_.count(); }
    int16_t last_written() const { return last_written_; }
    // Where the last notes were written down; measure 0 when none were.
    struct Cell {
        int16_t staff = 0, layer = 0, measure = 0;
    };
    const Cell& last_notes() const { return last_notes_; }
    bool is_full() const { return last_written_ == kMostMeasures; }

private:
    struct Message {
        ODU time;
        MIDIPACKET packet;
    };
    void write();
    ScrbList write_notes(int16_t measure, const ScrbList& played);
    void write_messages(const PlayedMeasure& measure, const std::vector<Message>& played);

    std::vector<INPUTMAP_INFO> inputs_;
    std::deque<PlayedMeasure> ahead_;
    PlayedNotes notes_;
    std::deque<Message> messages_;  // all but notes
    int16_t last_written_ = 0;
    Cell last_notes_;
};
