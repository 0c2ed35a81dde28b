#pragma once

#include <cstdint>

namespace platform {
class Window;
}

// ---- app/documents

// What becomes of the uses of a definition that is to be deleted.
struct FateOfUses {
    enum { kKeepAll, kReplace, kDelete } action = kKeepAll;
    uint16_t replacement = 0;
};
// `prompt` heads the dialog in which the user can pick the replacement; 0: there is none.
FateOfUses AskWhatBecomesOfUses(platform::Window* window, int16_t kind, int32_t prompt);
void TellElementIsUsedInShape();
