#pragma once

#include <cstdint>

#include "app/shell/per_view.h"
#include "app/tools/baselines/baseline_window.h"
#include "engine/records/tags.h"

// What the lyrics tool works on. It outlives the tool.

// A verse, a chorus or a section.
struct LyricName {
    int16_t tag = kVerseTag;  // of its syllables
    int16_t number = 1;
    bool operator==(const LyricName&) const = default;
};

inline PerView<int16_t> LyTag{kVerseTag}, LyNumb{1};
inline PerView<int16_t> LySyll{1};  // that is typed, or assigned next
inline PerView<int16_t> LyricInst, LyricMeas;
inline LyricName CurrentLyric() { return {LyTag, LyNumb}; }

inline int16_t GetCurrentLyricAssignmentTag() { return LyTag; }
inline void SetCurrentLyricAssignmentTag(int16_t tag) { LyTag = tag; }
inline int16_t GetCurrentLyricNumber() { return LyNumb; }
inline int16_t SetCurrentLyricNumber(int16_t number) { return LyNumb = number; }
inline int16_t GetCurrentLyricSyllable() { return LySyll; }
inline void SetCurrentLyricSyllable(int16_t syllable) { LySyll = syllable; }
bool GetAutoUpdateSmartLyricShapes();
void SetAutoUpdateSmartLyricShapes(bool on);

enum LyricMode : int32_t {
    kAssignByClicks = 0,
    kTypeIntoScore = 1,
    kCloneLyrics = 2,
    kAdjustSyllables = 3,
    kEditWordExtensions = 4,
    kShiftLyrics = 5,
};
inline LyricMode LyMode = kTypeIntoScore;
// An open tool is closed and opened around it. No command of this edition does that.
void SetLyricMode(LyricMode mode);

// Borrowed by another tool: no strip and no handle shows.
inline bool LyricToolIsHidden = false;

// ---- the baseline

inline BASELINE_WINDOW LyricBaseLine;
// In the modes that have the strip: beside LyricInst, or whichever staff the page has in its place.
void RefreshBaseLineWnd(bool keep_displacement);
// False for a click elsewhere.
bool DragLyricBaseline(EHPOINT click);

// For the whole piece. A lyric without a record stands a line below the one before.
OVPU BaselineOfPiece(LyricName lyric);
// From one lyric of a kind to the next.
OVPU LyricLineStep(int16_t tag);
inline constexpr OVPU kFirstLyricBaseline = -144;
