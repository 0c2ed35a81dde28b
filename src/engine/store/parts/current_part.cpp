#include "engine/store/asks.h"
#include "engine/store/current_document.h"
#include "engine/store/options/options.h"

void SetCurrentOrvenaPart(int16_t part, bool show) {
    const int16_t before = CurrOrvenaDocClass::CurrentOrvenaPart;
    CurrOrvenaDocClass::CurrentOrvenaPart = part;
    UnpackPartGlobals();
    if (show) ShowCurrentPart(before);
}
