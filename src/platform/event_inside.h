#pragma once

// For the platform room alone: events as the toolkit sends them become ours.

#include <Qt>
#include <optional>

#include "platform/event.h"

class QEvent;
class QWidget;

namespace platform {

// A key, the mouse or its wheel.
bool is_input(const QEvent& event);

// For an event that we send ourselves.
Qt::KeyboardModifiers toolkit_modifiers(uint16_t modifiers);

// Notes what a mouse or key event changes (what is held, how many clicks), once for each event, and makes
// our record of it, with `point` in the target. Nothing for other events and for the middle button.
std::optional<Event> note_event(const QWidget& target, const QEvent& event);

// Forgets held keys: their release goes to another program.
void forget_held_keys();
// The mouse's button too: a modal window has opened or closed, and whichever window gets the release drops
// it.
void forget_held();
// Whether the key went down before all that: held a little longer, the Return that closes a dialog would go
// on in the window below.
bool repeats_forgotten_key(const QEvent& event);
// The next click is the first of its kind.
void forget_last_click();

// The event that the toolkit is delivering now.
const Event& event_at_hand();

// While it lives, this is the event at hand.
class EventAtHand {
public:
    explicit EventAtHand(const Event& event);
    ~EventAtHand();
    EventAtHand(const EventAtHand&) = delete;
    EventAtHand& operator=(const EventAtHand&) = delete;

private:
    const Event* before_;
};

}  // namespace platform
