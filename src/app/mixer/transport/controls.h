#pragma once

#include <cstdint>

#include "app/mixer/transport/performance_fields.h"
#include "app/mixer/transport/play_range.h"
#include "platform/event_loop.h"

enum PlaySetting { kStopped, kPlaying, kPaused };

// What the buttons of the playback controls do. While music plays each ends the run, and says what follows.
class PlaybackControls {
public:
    explicit PlaybackControls(EDLG dialog);

    EDLG GetEDLG() const { return dialog_; }
    PlaySetting GetPlayButtonState() const { return state_; }

    // Playing begins from the event loop. During a run it pauses.
    void DoPlayButton();
    void DoStopButton();
    void RewindToBeginning();
    void FastForwardToEnd();
    void DoRecordButton();
    // What plays goes on from there.
    void go_to(transport::Place place, bool move_movie);
    void step(int measures);
    // Again and again, and ever faster, until the mouse button is up.
    void step_while_held(int measures);

    // From the front document. Another one than before is stopped at its start.
    void AdjustContent();
    void UpdateCurrentMeasPoint();

    transport::PlayRange range;
    transport::PerformanceFields performance;

private:
    enum class Then { kFollowMusic, kPlayOn, kPause, kStop, kStay };

    void StartPlay();
    bool PlayLoop();
    bool interrupt(Then then);
    void step_again();
    void SetButtonStates(PlaySetting state);

    const EDLG dialog_;
    PlaySetting state_ = kStopped;
    Then then_ = Then::kStop;
    int16_t document_ = 0;
    int held_step_ = 0, step_ticks_ = 0;
    platform::Timer stepping_{[this] { step_again(); }};
};

// Those of the playback control window; null while the program doesn't run.
PlaybackControls* GetPlaybackControls();
// For who has changed what they show. Costs nothing while they are hidden.
void PlaybackControls_AdjustContent();
