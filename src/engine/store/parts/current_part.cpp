#include "engine/store/current_document.h"
#include "engine/store/notices.h"
#include "engine/store/options/options.h"

void SetCurrentOrvenaPart(int16_t part, bool show) {
    CurrOrvenaDocClass::CurrentOrvenaPart = part;
    UnpackPartGlobals();
    if (show) notices::part_chosen();
}
