#include "platform/windows/auto_dismiss.h"

#include "platform/event.h"
#include "platform/event_loop.h"

namespace platform {

namespace {

int standing = 0;

}  // namespace

bool answer_is_for_all() { return held_modifiers() & kCommand && !key_is_held('.'); }

void let_answer_stand(int button) {
    if (standing || (button != 1 && button != 2)) return;
    standing = button;
    post([] { standing = 0; });
}

int standing_answer() { return standing; }

}  // namespace platform
