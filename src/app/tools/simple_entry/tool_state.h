#pragma once

#include <cstdint>

#include "engine/records/tools.h"
#include "engine/records/units.h"

// The buttons of the two palettes. Those of the durations count from the longest down.
inline constexpr TMXTOOLID kEraserTool{100}, kDoubleWholeNoteTool{101}, kWholeNoteTool{102},
    kHalfNoteTool{103}, kQuarterNoteTool{104}, kEighthNoteTool{105}, k16thNoteTool{106}, k32ndNoteTool{107},
    k64thNoteTool{108}, k128thNoteTool{109};
inline constexpr TMXTOOLID kSharpTool{110}, kFlatTool{111}, kHalfStepUpTool{112}, kHalfStepDownTool{113},
    kNaturalTool{114}, kGraceNoteTool{115}, kDotTool{116}, kTieTool{117}, kTupletTool{118}, kRepitchTool{119};
inline constexpr TMXTOOLID kDoubleWholeRestTool{150}, kWholeRestTool{151}, kHalfRestTool{152},
    kQuarterRestTool{153}, kEighthRestTool{154}, k16thRestTool{155}, k32ndRestTool{156}, k64thRestTool{157},
    k128thRestTool{158};

// KCSimpleToolState::modeFlags.
enum SimpleMode : uint32_t {
    kNoteMode = 0x0001,
    kRestMode = 0x0002,
    kDotMode = 0x0004,
    kSharpMode = 0x0008,
    kFlatMode = 0x0010,
    kNaturalMode = 0x0020,
    kDoubleSharpMode = 0x0040,  // these two have no button
    kDoubleFlatMode = 0x0080,
    kHalfStepUpMode = 0x0100,
    kHalfStepDownMode = 0x0200,
    kTieMode = 0x0400,
    kGraceMode = 0x0800,
    kTupletMode = 0x1000,
    kEraserMode = 0x2000,

    kDurationModes = kNoteMode | kRestMode,
    kAccidentalModes = 0x03F8,  // with the half steps
};

// How a button is chosen. The defaults are those of a key.
struct ToolChoice {
    bool reset = false;              // it becomes the only one
    bool only_if_inactive = false;   // it isn't switched off
    bool check_double_click = true;  // twice in quick succession resets
    bool force = true;               // else nothing at all happens when it is active
};

// What a click, or a key at the caret, enters or changes.
class KCSimpleToolState {
public:
    uint32_t modeFlags = kNoteMode;
    ODU duration = 512;  // without the dot; 0: none is chosen
    TMXTOOLID lastToolId = TTID_None;
    TMXTOOLID lastDurationToolId = kEighthNoteTool;
    uint32_t lastToolTicks = 0;
    bool repitchMode = false;
    ODU selectionEndPos;   // just behind the entry that was selected or entered last
    bool tabMode = false;  // the staff at hand is a tablature, which has keys of its own

    ODU GetDuration(bool dotted) const;
    // Whether one of the modes is on. The eraser covers all others.
    bool GetDoTask(uint32_t modes) const;
    bool IsToolActive(TMXTOOLID tool) const;

    // Palettes, message bar and caret follow all three.
    void SetSimpleToolState(TMXTOOLID tool, ToolChoice how = {});
    void ReselectLastDuration();
    // The message bar says what the button chosen last does.
    void ShowHint() const;
    void ToggleRestState();

private:
    void Apply(TMXTOOLID tool);
    void ChooseDuration(TMXTOOLID tool, SimpleMode mode, uint32_t excluded);
    void Toggle(uint32_t mode, uint32_t excluded);

    TMXTOOLID hinted_ = TTID_None;  // the button that the message bar tells of
};

inline KCSimpleToolState gSimpleToolState;

inline bool IsModeOn(uint32_t modes) { return gSimpleToolState.GetDoTask(modes); }
