#pragma once

#include <array>
#include <vector>

#include "engine/records/alignment.h"
#include "engine/records/beam_options.h"
#include "engine/records/clef_chart.h"
#include "engine/records/connection_styles.h"
#include "engine/records/fonts.h"
#include "engine/records/grid_options.h"
#include "engine/records/layout_options.h"
#include "engine/records/lyric_data.h"
#include "engine/records/measure_rest.h"
#include "engine/records/music_symbols.h"
#include "engine/records/name_position.h"
#include "engine/records/note_colors.h"
#include "engine/records/page_format.h"
#include "engine/records/part_extraction.h"
#include "engine/records/piano_brace.h"
#include "engine/records/playback_options.h"
#include "engine/records/separations.h"
#include "engine/records/smart_shapes.h"
#include "engine/records/staff_lists.h"
#include "engine/records/stem_connection.h"
#include "engine/records/text_symbols.h"
#include "engine/records/tie_options.h"
#include "engine/records/tuplet_data.h"

// What is announced at the end of a system when the next one begins with a change of it.
enum CautionaryChange : uint16_t {
    kCautionaryKey = 1,
    kCautionaryMetre = 2,
    kCautionaryClef = 4,
    kCautionaryAll = 7,
};

inline constexpr int32_t kNoMetaTools[8] = {-1, -1, -1, -1, -1, -1, -1, -1};

// The options of the current document. Drawing and editing read them here; a command that changes one calls
// PackGlobals (options.h), which also makes the change undoable. What they are is told in option_table.h.

#define OPTION(type, name, value, place) extern type name;
#define TABLE(name, standard, place) extern decltype(std::to_array(standard)) name;
#define STORED(memory, place)
#include "engine/store/options/option_table.h"

// The lines that the user pulled from the rulers.
inline std::vector<GuideLine> gHorizontalGuides, gVerticalGuides;

// What the program's settings say about spacing: a new document begins with it.
inline LAYOUT_OPTIONS OldLayoutOptions;

// ---- Of the current part of the score

inline bool uDOTRANSPOSE = true;  // transposing staves show their own pitches
inline uint16_t scrollViewIUCmper = kScoreStaves;
inline uint16_t studioViewIUCmper = kStudioStaves;
inline uint16_t curIUscroll = kScoreStaves;  // that of these two which the view shows
inline uint16_t curIUpage = kScoreStaves;    // of the page view
inline EXTRACTMODE PartExtractMode = kNoExtraction;

// ---- Of playback, kept in PLAYDEFS

inline int16_t SMPTETimeType = 3;
inline int32_t SMPTEStartTime = 0;                                 // ms
inline int32_t gMovieStartInMovie = 0, gMovieStartInDocument = 0;  // ms
