#pragma once

#include <cstdint>
#include <functional>

#include "app/shell/documents/auto_backup.h"
#include "engine/containers/notice.h"
#include "engine/playback/run/playback.h"
#include "engine/utility/scoped_value.h"
#include "platform/windows/input_gate.h"

// A person listens: one run, or several in a row. For as long as it lives GetPlaybackIsActive is true, the
// tool and most menus rest, and documents only paint. One at a time.
class PlaySession {
public:
    // Clicks work outside of documents and the tools' palettes. There, and in the dialog that starts the
    // session, a click can end it.
    enum Clicks { kClicksWork, kClickEnds };
    explicit PlaySession(Clicks clicks);
    ~PlaySession();
    PlaySession(const PlaySession&) = delete;
    PlaySession& operator=(const PlaySession&) = delete;

    static PlaySession* current();

    // One run, with the flags that the document keeps for it, and a text for the message bar. `perform`
    // stands in for `playback`.
    using Performer = std::function<void(const PlayRequest&)>;
    void play(PlayRequest request, int32_t message, const Performer& perform = playback);
    // Ends the run; another one may follow.
    void interrupt();
    // Ends it for good.
    void end();
    bool has_ended() const;

private:
    bool keeps_from(const platform::Window* window, bool in_content, const platform::Event& event);

    const Clicks clicks_;
    const platform::Window* const started_in_;
    const int16_t document_;
    bool interrupted_ = false, ended_ = false;
    const StPauseAutoBackup no_backup_;
    const platform::InputGate gate_;
    const StValue<bool (*)()> stop_check_;
};

namespace notices {
// GetPlaybackIsActive answers something else now. playback_ends comes earlier, while the session still lives.
inline Notice<> play_session_changed;
}  // namespace notices

// Ends the session, if there is one, when the event at hand is over.
void StopPlayback();
