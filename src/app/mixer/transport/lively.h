#pragma once

#include <cstdint>
#include <optional>

#include "engine/store/undo/edits.h"

// Lively playback: a plug-in rewrites the document in a style before it is played.

enum LivelyCommand : int16_t {
    kPerformDocument = 1,
    kAskForCustomStyle = 2,
    kApplyStyle = 3,
    kAskForLivelyOptions = 4,
    kReassignSounds = 5,
};
// The plug-in host sets it while the plug-in is loaded. Answers whether the command succeeded.
inline bool (*LivelyPlaybackPlugin)(LivelyCommand) = nullptr;

enum LivelyStyle : int16_t { kNoStyle = 1, kJazzStyle = 5, kCustomStyle = 9, kUsualStyle = 18 };

// All but two of its fields are the plug-in's own.
struct LP_OPTIONS {
    uint8_t before[12] = {};
    int16_t style = kNoStyle;
    int16_t customSwing = 0;  // -1: the custom style leaves it to the person
    uint8_t behind[20] = {};

    static std::optional<LP_OPTIONS> stored();
    // Without a record: as the setting says.
    static LP_OPTIONS of_document();
    void Save() const;

    int16_t popup_entry() const;  // from 1; 0 for an unknown style
    bool leaves_swing_to_person() const;
};
static_assert(sizeof(LP_OPTIONS) == 36);

// One step each; nothing without the plug-in. A style brings its swing.
void ChooseLivelyPlaybackStyle(int32_t popup_entry);
void ToggleLivelyPlayback();

// The current document is as the plug-in performs it, until the end of the scope. Instruments, levels, mute
// and solo that were changed meanwhile stay.
class LivelyPerformance {
public:
    LivelyPerformance();
    ~LivelyPerformance();

private:
    std::optional<Edit> never_ended_;
};
