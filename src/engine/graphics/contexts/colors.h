#pragma once

#include <cstddef>
#include <span>

#include "engine/records/colors.h"

// What is drawn, for the table of colours.
enum ECOLOR_ITEM : int32_t {
    ECI_LAYER_1 = 0,  // notes, rests and ties of the layer
    ECI_LAYER_2 = 1,
    ECI_LAYER_3 = 2,
    ECI_LAYER_4 = 3,
    ECI_ARTICULATIONS = 4,
    ECI_NOTE_EXPRESSIONS = 5,
    ECI_MEASURE_EXPRESSIONS = 6,
    ECI_PAGE_TEXT = 7,
    ECI_MEASURE_TEXT = 8,
    ECI_LYRICS = 9,
    ECI_REPEATS = 10,
    ECI_MEASURE_NUMBERS = 11,
    ECI_SHAPES = 12,
    ECI_CHORDS = 13,
    ECI_PAGE_OSSIAS = 14,
    ECI_MEASURE_OSSIAS = 15,
    ECI_STAFF_NAMES = 16,
    ECI_GROUPS = 17,
    ECI_SELECTION = 18,
    ECI_PLAYBACK_CURSOR = 19,
    ECI_STAFF_STYLE = 20,
    ECI_STAFF_STYLE_ALT = 21,
    ECI_TUPLETS = 22,
    ECI_STAFF = 23,
    ECI_UNLINKED = 24,  // what differs from the linked score or part
    kColorItems = 25,
    kNoColorItem = 9999,  // always black
};

// ---- the current colour of drawing

ECOLOR OrvenaColor();
void SetTrueOrvenaColor(const ECOLOR& color);

// The colour of an item. `shaded` is for hidden things, `unlinked` for those that differ from the linked
// score. Without item colouring the current colour stays.
void SetOrvenaColorFromItem(ECOLOR_ITEM item, bool shaded = false, bool unlinked = false);
void SetTrueOrvenaColorFromItem(ECOLOR_ITEM item, bool shaded, bool unlinked);
// The same without making it current; entries' items don't follow their layer here.
ECOLOR GetOrvenaItemColor(ECOLOR_ITEM item, bool shaded = false, bool unlinked = false);

// Puts the current colour back when it ends.
class SAVECOLOR {
public:
    SAVECOLOR() : saved_(OrvenaColor()) {}
    ~SAVECOLOR() { SetTrueOrvenaColor(saved_); }
    SAVECOLOR(const SAVECOLOR&) = delete;
    SAVECOLOR& operator=(const SAVECOLOR&) = delete;

private:
    ECOLOR saved_;
};

// ---- what people choose

bool GetUseOrvenaColoring();  // items have colours; else all is black
void SetUseOrvenaColoring(bool on);
bool GetUseLayerColor();  // what hangs on entries takes the colour of the current layer
void SetUseLayerColor(bool on);
bool GetUseLinkedColoring();  // what differs between score and parts stands out
void SetUseLinkedColoring(bool on);

void GetOrvenaColorTable(ECOLOR* colors);  // kColorItems of them
void SetOrvenaColorTable(const ECOLOR* colors);

// How much lighter hidden things are drawn on screen, in percent of white.
struct HiddenTextShade {
    static int16_t GetShade();
    static void SetShade(int16_t percent);
};

// The choices above as the preferences keep them.
struct COLOR_PREFS {
    uint32_t version = 0x01300000;
    int16_t items = 0, layers = 0, linked = 0;
    int16_t count = kColorItems;
    ECOLOR colors[kColorItems];
};
static_assert(sizeof(COLOR_PREFS) == 212);

COLOR_PREFS GetColorPrefs();
// Takes over a stored block; fewer colours than today's leave the others as they are. A block that isn't
// one changes nothing.
void UseColorPrefs(std::span<const std::byte> block);

// ---- arithmetic

// Moved towards white, in percent.
ECOLOR LightenColor(const ECOLOR& color, int16_t percent);
ECOLOR MakeInterpolatedColor(int16_t percent, const ECOLOR& from, const ECOLOR& to);
// The current colour mixed with white.
ECOLOR MakeInterpolatedColor(int16_t percent);
