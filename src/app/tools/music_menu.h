#pragma once

#include <functional>

#include "app/dialogs/context_menu.h"

// Opens a context menu at a place of the music. `adjust` changes the copy that is shown. Answers what was
// chosen, or UTamsorContextMenu::kNothingChosen.
platform::Command OpenMenuOverMusic(EHPOINT place, int16_t menu,
                                    const std::function<void(UTamsorContextMenu&)>& adjust = {});
