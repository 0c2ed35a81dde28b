#include "engine/graphics/contexts/colors.h"

#include <algorithm>
#include <cstring>

#include "engine/graphics/contexts/context.h"
#include "engine/graphics/contexts/gstate.h"
#include "engine/score/frames/layers.h"

namespace {

ECOLOR current = ECOLOR_BLACK;
bool use_items = true, use_layers = false, use_linked = false;
int16_t hidden_shade = 75;

ECOLOR table[kColorItems] = {
    ECOLOR_BLACK,  ECOLOR_RED,   ECOLOR_GREEN,  ECOLOR_BLUE,          // layers
    ECOLOR_BLACK,  ECOLOR_RED,   ECOLOR_GREEN,  ECOLOR_GREEN,         // articulations ... page text
    ECOLOR_RED,    ECOLOR_BLACK, ECOLOR_BLUE,   ECOLOR_BLACK,         // measure text ... measure numbers
    ECOLOR_RED,    ECOLOR_RED,   ECOLOR_GREEN,  ECOLOR_GREEN,         // shapes ... ossias
    ECOLOR_RED,    ECOLOR_BLUE,  ECOLOR_PURPLE, ECOLOR_BRIGHT_GREEN,  // staff names ... playback cursor
    ECOLOR_BLUE,   ECOLOR_RED,   ECOLOR_BLUE,   ECOLOR_BLUE,          // staff styles, tuplets, staff
    ECOLOR_ORANGE,                                                    // unlinked
};

bool shows_unlinked(bool unlinked) { return unlinked && use_linked && GState::CurGState.IsScreen(); }

bool follows_layer(ECOLOR_ITEM item) {
    return item == ECI_ARTICULATIONS || item == ECI_NOTE_EXPRESSIONS || item == ECI_LYRICS ||
           item == ECI_CHORDS || item == ECI_TUPLETS;
}

ECOLOR item_color(int item, bool shaded, bool unlinked) {
    ECOLOR color = item >= 0 && item < kColorItems ? table[item] : ECOLOR_BLACK;
    if (shows_unlinked(unlinked)) color = table[ECI_UNLINKED];
    return shaded ? LightenColor(color, hidden_shade) : color;
}

}  // namespace

ECOLOR OrvenaColor() { return current; }

void SetTrueOrvenaColor(const ECOLOR& color) {
    if (color == current) return;
    GetGraphicsContext().SetColor(color);
    current = color;
}

void SetOrvenaColorFromItem(ECOLOR_ITEM item, bool shaded, bool unlinked) {
    if (!use_items && !use_linked) return;
    SetTrueOrvenaColorFromItem(use_items ? item : kNoColorItem, shaded, unlinked);
}

void SetTrueOrvenaColorFromItem(ECOLOR_ITEM item, bool shaded, bool unlinked) {
    const int index = use_layers && follows_layer(item) ? GetCurrentLayer() : int(item);
    SetTrueOrvenaColor(item_color(index, shaded, unlinked));
}

ECOLOR GetOrvenaItemColor(ECOLOR_ITEM item, bool shaded, bool unlinked) {
    return item_color(use_items ? item : kNoColorItem, shaded, unlinked);
}

bool GetUseOrvenaColoring() { return use_items; }
void SetUseOrvenaColoring(bool on) { use_items = on; }
bool GetUseLayerColor() { return use_layers; }
void SetUseLayerColor(bool on) { use_layers = on; }
bool GetUseLinkedColoring() { return use_linked; }
void SetUseLinkedColoring(bool on) { use_linked = on; }

void GetOrvenaColorTable(ECOLOR* colors) { std::copy(table, table + kColorItems, colors); }
void SetOrvenaColorTable(const ECOLOR* colors) { std::copy(colors, colors + kColorItems, table); }

int16_t HiddenTextShade::GetShade() { return hidden_shade; }
void HiddenTextShade::SetShade(int16_t percent) { hidden_shade = std::clamp<int16_t>(percent, 0, 100); }

COLOR_PREFS GetColorPrefs() {
    COLOR_PREFS prefs;
    prefs.items = use_items;
    prefs.layers = use_layers;
    prefs.linked = use_linked;
    GetOrvenaColorTable(prefs.colors);
    return prefs;
}

void UseColorPrefs(std::span<const std::byte> block) {
    COLOR_PREFS prefs;
    constexpr size_t head = offsetof(COLOR_PREFS, colors);
    if (block.size() < head) return;
    std::memcpy(static_cast<void*>(&prefs), block.data(), head);
    if (prefs.version != COLOR_PREFS().version || prefs.count < 0) return;
    if ((block.size() - head) / sizeof(ECOLOR) < size_t(prefs.count)) return;
    use_items = prefs.items;
    use_layers = prefs.layers;
    use_linked = prefs.linked;
    std::memcpy(table, block.data() + head, std::min<size_t>(prefs.count, kColorItems) * sizeof(ECOLOR));
}

ECOLOR MakeInterpolatedColor(int16_t percent, const ECOLOR& from, const ECOLOR& to) {
    const int p = std::clamp<int>(percent, 0, 100);
    const auto mix = [p](int a, int b) { return uint16_t(a + p * (b - a) / 100); };
    return {mix(from.red, to.red), mix(from.green, to.green), mix(from.blue, to.blue), from.alpha};
}

ECOLOR MakeInterpolatedColor(int16_t percent) {
    return MakeInterpolatedColor(percent, current, ECOLOR_WHITE);
}

ECOLOR LightenColor(const ECOLOR& color, int16_t percent) {
    if (percent <= 0) return color;
    if (percent >= 100) return ECOLOR_WHITE;
    ECOLOR light = MakeInterpolatedColor(percent, color, ECOLOR_WHITE);
    light.alpha = 0xFFFF;
    return light;
}
