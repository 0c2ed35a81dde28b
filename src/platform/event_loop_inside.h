#pragma once

// For the platform room alone: how the application object feeds the event loop.

class QEvent;
class QObject;

namespace platform {

struct Event;

// Whether the running loop has ended with an event before this one, which then reaches its target afterwards.
bool wait_for_end_of_loop(QObject& target, const QEvent& event);

// Whether the filter of the running loop keeps the event for itself.
bool filter_takes(const Event& event);

// An exception left a handler, and is caught here: rolls back the open edits and tells the person.
void report_failure(bool painting = false);

int run_main_loop();

}  // namespace platform
