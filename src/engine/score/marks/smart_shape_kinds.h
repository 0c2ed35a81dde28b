#pragma once

#include "engine/records/smart_shapes.h"
#include "engine/records/tools.h"

// What holds for all smart shapes of a kind.

// The buttons of the smart-shape palette.
inline constexpr auto SmartSolidSlurTool = TMXTOOLID(201), SmartDecrescendoTool = TMXTOOLID(202),
                      SmartCrescendoTool = TMXTOOLID(203), Smart8vaBracketTool = TMXTOOLID(205),
                      SmartDashedBracketTool = TMXTOOLID(207), SmartSolidBracketTool = TMXTOOLID(209),
                      SmartDashedLineTool = TMXTOOLID(210), SmartSolidLineTool = TMXTOOLID(211),
                      SmartDashedSlurTool = TMXTOOLID(213), SmartTrillTextTool = TMXTOOLID(214),
                      SmartTrillNoTextTool = TMXTOOLID(215), SmartSolidDoubleBracketTool = TMXTOOLID(216),
                      Smart15maBracketTool = TMXTOOLID(217), SmartDashedDoubleBracketTool = TMXTOOLID(218),
                      SmartGlissandoTool = TMXTOOLID(219), SmartTabBendAngleTool = TMXTOOLID(220),
                      SmartTabSlideTool = TMXTOOLID(221), SmartTabBendCurveTool = TMXTOOLID(222),
                      SmartCustomLineTool = TMXTOOLID(223);

enum ShapeKindTrait : uint16_t {
    kKindIsSlur = 0x0001,
    kKindIsLine = 0x0002,
    kKindMayBeHorizontal = 0x0004,
    kKindStartsHorizontal = 0x0008,
    kKindIsDraggedFreely = 0x0010,  // its ends aren't held on one axis
    kKindHangsOnMeasures = 0x0020,
    kKindHangsOnEntries = 0x0040,
    kKindHangsOnNotes = 0x0080,
    kKindIsHairpin = 0x0100,
    kKindIsSlide = 0x0200,
    kKindIsBend = 0x0400,
    kKindHasPeak = 0x0800,    // a person says whether it points up or down
    kKindBendsNote = 0x1000,  // its last one, which looks different for it
    kKindIsWordExtension = 0x2000,
};

struct ShapeKind {
    TMXTOOLID tool = TTID_None;
    uint16_t traits = kKindHangsOnMeasures;
    SMARTDIR direction = kShapeAutomatic;
    int16_t semitones = 0;               // that the notes along it sound higher than written
    const uint16_t* newStyle = nullptr;  // the option with the line style of new ones; null: it has none

    bool has(ShapeKindTrait trait) const { return (traits & trait) != 0; }
    bool is_of_lyrics() const { return tool == TTID_Lyric; }
};
// A kind that we don't know has no tool, and hangs on measures.
const ShapeKind& GetShapeKind(PRESET_SMART_SHAPE kind);

struct SS_ATTACHABILITY {
    bool measures = false, entries = false, notes = false;
};
SS_ATTACHABILITY GetSmartShapeAttachability(const SMARTSHAPE_TYPE& type);
TMXTOOLID GetToolFromShapeType(const SMARTSHAPE_TYPE& type);  // TTID_None for kinds without one
// What a button of the palette draws above or below the music; kNoPresetShape for other tools.
PRESET_SMART_SHAPE KindOfTool(TMXTOOLID tool, bool above);

// Of new shapes.
SMARTDIR GetGlobalSmartShapeDirection();
void SetGlobalSmartShapeDirection(SMARTDIR direction);
