#pragma once

#include <functional>
#include <memory>

namespace platform {

// While this lives, the ends that nobody is asked about leave time to keep a person's work:
// - SIGTERM, SIGHUP, SIGINT and the end of the desktop's session end the event loops, not the process;
// - when the display goes away, `last_act` is called. It can show nothing, and the process ends behind it.
// One at a time, on the main thread.
class SuddenEnds {
public:
    explicit SuddenEnds(std::function<void()> last_act);
    ~SuddenEnds();
    SuddenEnds(const SuddenEnds&) = delete;
    SuddenEnds& operator=(const SuddenEnds&) = delete;

    // Whether it was a signal that ended the loops.
    bool signalled() const;

private:
    struct Inside;
    std::unique_ptr<Inside> inside_;
};

}  // namespace platform
