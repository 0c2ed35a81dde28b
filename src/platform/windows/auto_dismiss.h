#pragma once

// Who presses the first or the second button of an alert or a modal dialog with Ctrl held answers the same to
// all that follow at once, until the program handles events again.

namespace platform {

// Whether the press at hand is meant so. Ctrl+. is only a way to cancel.
bool answer_is_for_all();
// Buttons count from 1; others than the first two don't stand.
void let_answer_stand(int button);
// The button that answers the next one; 0: a person does.
int standing_answer();

}  // namespace platform
