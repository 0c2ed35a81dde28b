#include "engine/store/options/options.h"

#include <algorithm>
#include <span>

#include "engine/records/far_limits.h"
#include "engine/store/current_document.h"
#include "engine/store/options/option_places.h"
#include "engine/store/options/option_variables.h"
#include "engine/store/options/special_options.h"
#include "engine/store/tables/arrays.h"
#include "engine/store/tables/others.h"
#include "engine/store/undo/edits.h"
#include "engine/store/undo/undo_steps.h"

using namespace option_places;

#define OPTION(type, name, value, place) constinit type name = value;
#define TABLE(name, standard, place) constinit decltype(name) name = std::to_array(standard);
#define STORED(memory, place)
#include "engine/store/options/option_table.h"

namespace {

std::span<uint16_t> symbols(int first, int count) { return std::span(MusicSymbols).subspan(first, count); }

void save_all() {
    SaveSpecialOptions();
#define OPTION(type, name, value, place) save(place, name);
#define TABLE(name, standard, place) save(place, name);
#define STORED(memory, place) save(place, memory);
#include "engine/store/options/option_table.h"
    PackPartGlobals();
}

void load_all() {
#define OPTION(type, name, value, place) load(place, name);
#define TABLE(name, standard, place) load(place, name);
#define STORED(memory, place) load(place, memory);
#include "engine/store/options/option_table.h"
}

// Values that stand for others, most of them in documents that are older than the option.
void repair_loaded() {
    BEZIERSTEP = BEZIERSTEP < 1 ? 16 : std::min<int16_t>(BEZIERSTEP, 128);
    if (gSmartShapeDirection < kShapeBelow) gSmartShapeDirection = kShapeAutomatic;
    if (uDEFCLEF < 0 || uDEFCLEF >= kClefs) uDEFCLEF = kTrebleClef;
    limit_distance(uPageFormat.pageHeight);
    limit_distance(uPageFormat.pageWidth);
    if (DefCrescLineWidth == 0) DefCrescLineWidth = DefSmartLineWidth;
    if (gPlaybackSettings.m_nPlaybackMode == 2) gPlaybackSettings.m_nPlaybackMode = 0;

    if (MusicSymbols[kSymbolOctaveDown] == 0)
        MusicSymbols[kSymbolOctaveDown] = StdMusicSymbols[kSymbolOctaveUp];
    for (const int dot : {kSymbolForwardRepeatDot, kSymbolBackwardRepeatDot})
        if (MusicSymbols[dot] == 0) MusicSymbols[dot] = MusicSymbols[kSymbolDot];

    if (OrvenaFonts[kFontClefs].size == 0) OrvenaFonts[kFontClefs].size = OrvenaFonts[kFontMusic].size;
    if (OrvenaFonts[40].size == 0) {
        OrvenaFonts[40] = OrvenaFonts[kFontBendNumbers] = {2, 10, 0};
        OrvenaFonts[kFontBendFractions] = {2, 8, 0};
    }
    if (OrvenaFonts[43].size == 0) {
        OrvenaFonts[43] = OrvenaFonts[kFontTimeSignatures];
        OrvenaFonts[44] = OrvenaFonts[26];
    }

    if (SlurControlStyles[3] == SlurControlStyle()) {
        SlurControlStyles[3] = SlurControlStyles[2];
        SlurControlStyles[3].length = 1152;
    }
}

}  // namespace

void PackGlobals() {
    Edit edit(kUndoNameSystem);  // unless one is open
    LogEditSpecial(kSpecialOptions);
    save_all();
    edit.end();
}

void PackGlobalsUnlogged() {
    const StUndoOff off;
    const EDIRTYFLAG before = GetCurrentOrvenaDocumentDirtyFlag();
    save_all();
    SetCurrentOrvenaDocumentDirtyFlag(before);
}

void UnpackGlobals() {
    ResetGlobals();
    load_all();
    repair_loaded();
    LoadSpecialOptions();
    UnpackPartGlobals();
}

void ResetGlobals() {
#define OPTION(type, name, value, place) name = value;
#define TABLE(name, standard, place) name = std::to_array(standard);
#define STORED(memory, place)
#include "engine/store/options/option_table.h"
    ResetSpecialOptions();
    ResetPartGlobals();
}

size_t UnpackOtherBank(uint16_t cmper, int16_t tag, void* buffer, size_t length) {
    return ExistOther(tag, cmper) ? LoadArrayFromOthers(tag, cmper, 0, buffer, length) : 0;
}
