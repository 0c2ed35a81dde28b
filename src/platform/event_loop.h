#pragma once

#include <cstdint>
#include <functional>
#include <memory>

namespace platform {

struct Event;

// The one way to wait while the program goes on: modal dialogs, mouse drags, long work with a cancel
// button and playback all stand on it. Loops nest.
//
// Handles events until `done` answers true; it is asked before the first and after every event.
// `filter` sees each mouse and key event first, and answers true to keep it from everybody else.
// Answers false when the program is told to end before that: then undo what was begun and return.
bool run_until(const std::function<bool()>& done, const std::function<bool(const Event&)>& filter = {});

// Handles what waits now, without waiting for more.
void run_waiting(const std::function<bool(const Event&)>& filter = {});

// Follows the mouse until its button is up: `moved` gets every movement, the release last.
// To be called while a view handles a mouse_down; points are in that view. False when the program ends.
bool track_mouse(const std::function<void(const Event&)>& moved);

// Whether a dialog, an alert, a menu, a drag or long work is under way. Events still come then, but what they
// set off must not disturb it.
bool in_the_middle_of_something();

// Ends the main loop and every loop in it.
void quit(int status = 0);
bool quitting();
// Loops run again: after the program has ended, in a process that goes on.
void forget_quit();

// Calls the function from the event loop, soon. Any thread may ask; functions keep their order.
void post(std::function<void()> call);

// Makes a loop look at its condition again, though no event comes. From any thread.
void wake();

// Runs a function with the program's safety net for handlers: an exception ends this one call, the open
// edits are rolled back, the person is told, the program goes on. The event loop does so for every event.
void guarded(const std::function<void()>& call);

// The view below the mouse gets a mouse_move soon, though the mouse stands still: what lies there has
// changed.
void mouse_again();

// Calls a function from the event loop, again and again or once. Stops when destroyed.
class Timer {
public:
    explicit Timer(std::function<void()> call);
    ~Timer();
    Timer(const Timer&) = delete;
    Timer& operator=(const Timer&) = delete;

    void repeat(int milliseconds);
    void once(int milliseconds);
    void stop();
    bool running() const;

private:
    struct Inside;
    std::unique_ptr<Inside> inside_;
};

}  // namespace platform
