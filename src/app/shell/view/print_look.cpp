#include "app/shell/view/print_look.h"

#include "app/shell/view_positions.h"
#include "engine/graphics/contexts/colors.h"

namespace shell {

static bool print_look = false;

bool in_print_look() { return print_look; }

StPrintLook::StPrintLook(bool in_color) : colored_(GetUseOrvenaColoring()) {
    print_look = true;
    SetUseOrvenaColoring(in_color);
    DoRedrawMusic(true);
}

StPrintLook::~StPrintLook() {
    print_look = false;
    SetUseOrvenaColoring(colored_);
    DoRedrawMusic(true);
}

}  // namespace shell
