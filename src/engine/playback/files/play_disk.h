#pragma once

#include "engine/playback/files/play_file.h"
#include "engine/playback/run/chased_messages.h"
#include "engine/playback/run/performance.h"

// How far PlayDiskHelper::pdintproc goes.
enum PlayTarget : int32_t {
    kToRealTime = 0,
    kToPosition = 1,     // ODU
    kToQueueLevel = 2,   // the music queue is fuller than the high half of the target over its low half
    kToMeasureMark = 3,  // of that measure or a later one
};

// Plays a file on the MIDI outputs: Phase0, then pdintproc again and again, then Phase2.
class PlayDiskHelper {
public:
    // Among the options, beside kPlaysTempoChanges, kSyncChasesControllers and kSyncChasesPatches.
    static constexpr uint16_t kUsesFilePatches = 0x0008;

    struct Settings {
        MEASPOINT start{1, 0};
        PlaySyncMode sync = kSyncNone;
        uint16_t options = kUsesFilePatches;
        bool deleteAfter = false, sendPatches = true, keepTiming = false;
    };

    PlayDiskHelper(PLAYFILE& file, const Settings& settings);
    ~PlayDiskHelper() { Phase2(false); }

    ORVENA_ERROR Phase0();
    // Takes packets up to the target; their messages are due `offset` earlier than the file says. False when
    // the music queue has no room for one of them.
    bool pdintproc(bool transmit, int32_t target, PlayTarget kind, RTU offset);
    bool has_ended();
    // `kill` as for killMIDI. Tells the person of an error.
    void Phase2(bool kill);

private:
    void SeekMeasPoint();
    void start_pDISK();

    PLAYFILE& file_;
    Settings settings_;
    Performance performance_;
    ChasedMessages chased_;
    std::optional<PlaySyncMode> sync_before_;  // between the phases
    bool started_ = false;
    ORVENA_ERROR error_ = 0;
};
