#pragma once

#include <algorithm>
#include <cstdint>

#include "engine/records/bits.h"

// What an expression does in playback. Other values are kept and do nothing.
enum PP_TYPE : uint8_t {
    kPlayNothing = 0,
    kPlayTempo = 1,  // beats a minute, for a beat of the second value
    kPlayMidiData = 4,
    kPlayFromZero = 5,  // the value is shown one higher
    kPlayTime7 = 7,
    kPlayTime8 = 8,
    kPlayRelativeTempo = 10,  // thousandths of the tempo in force
    kPlaySwing = 14,
    kPlayFromList = 15,
    kPlayController = 0xB0,  // the second value is its number
    kPlayPatch = 0xC0,       // both values
    kPlayPressure = 0xD0,
    kPlayPitchWheel = 0xE0,
};
constexpr bool changes_time(PP_TYPE type) {
    return type == kPlayTempo || type == kPlayTime7 || type == kPlayTime8 || type == kPlayRelativeTempo;
}

// ExpressionDefinition::exprFlags, above the playback type.
enum ExpressionFlag : uint16_t {
    kShapeKeepsWidth = 0x0100,    // shapes: not stretched with the music
    kShapeIsBrackets = 0x0200,    // shapes: those of a staff list
    kTextBreaksRests = 0x0400,    // texts: multimeasure rests end here
    kShapeOnScreenOnly = 0x0400,  // shapes
    kTextHasEnclosure = 0x0800,   // texts
    kHasOwnShape = 0x0800,        // shapes: as all today; others stand in no list and are never merged
    kHasSecondValue = 0x1000,
    kHasExecShape = 0x2000,      // playValue is the number of an executable shape
    kShapeBreaksRests = 0x4000,  // shapes
};

// Where an expression that hangs on a measure is placed, from left to right.
enum MeasureAlignment : int16_t {
    kAtBarline = 0,
    kAtMetre = 1,
    kAtMeasure = 2,
    kAtTime = 3,  // the assignment's offset is a time in ODU
    kBetweenBarlines = 4,
    kCentredOnMusic = 5,
    kAtMeasureEnd = 6,
    kAtTimeToo = 7,  // as kAtTime
    kAtMeasureToo = 8,
};
constexpr bool is_time_based(int16_t alignment) { return alignment == kAtTime || alignment == kAtTimeToo; }

enum HORZ_EXPR_ALIGN : int16_t { kExprLeft = 0, kExprCentre = 1, kExprRight = 2 };

// What heights are measured from.
enum VerticalReference : int16_t {
    kFromUpperBaseline = 0,
    kFromLowerBaseline = 1,
    kFromStaff = 2,
    kFromStaffToo = 3,  // as kFromStaff
};

// The same two for an expression that hangs on an entry. Main heads stand on the usual side of the stem.
enum NoteAlignment : int16_t {
    kAtHeadsLeft = 0,
    kAtEntry = 1,
    kAtStem = 2,
    kCentredOnMainHead = 3,
    kCentredOnHeads = 4,
    kAtHeadsRight = 5,
    kAtMainHeadLeft = 6,
};
enum NoteVerticalReference : int16_t {
    kOnStaff = 0,
    kOnUpperBaseline = 1,
    kOnLowerBaseline = 2,
    kOnHighestNote = 3,
    kOnLowestNote = 4,
    kAboveEntry = 5,
    kBelowEntry = 6,
    kAboveBaselineAndEntry = 7,
    kBelowBaselineAndEntry = 8,
};

struct MeasExprAlign {
    int16_t type = kAtTime;
    int16_t justify = kExprLeft;
    int16_t horzOffset = 0;
    int16_t vertRef = kFromStaff;
    int16_t vertOffset = 0;
    bool operator==(const MeasExprAlign&) const = default;
};
struct NoteExprAlign {
    int16_t type = kAtEntry;
    int16_t justify = kExprLeft;
    int16_t horzOffset = 0;
    int16_t vertRef = kOnHighestNote;
    int16_t vertOffset = 0;   // from a staff or a baseline
    int16_t entryOffset = 0;  // from the entry
    bool operator==(const NoteExprAlign&) const = default;
};

// The playback settings of an expression as a value.
struct ExprPlay {
    PP_TYPE type = kPlayNothing;
    int16_t value = 0;
    int16_t second = 0;
    int16_t pass = 0;  // 0 = every one
    bool hasExecShape = false;
    bool hasSecond = false;

    // A patch travels in value and second.
    struct Patch {
        int16_t words[2];
    };
    Patch GetTmxPatch() const { return {{value, second}}; }
    void SetTmxPatch(Patch patch) { value = patch.words[0], second = patch.words[1]; }
    bool operator==(const ExprPlay&) const = default;
};

// What text and shape expressions have in common: 34 bytes under their number. Offsets are in OVPU.
struct ExpressionDefinition {
    uint16_t content = 0;  // the text block, or the shape
    uint16_t kept = 0;
    int16_t playValue = 0;
    int16_t playValue2 = 0;
    int16_t playValue3 = 0;
    uint16_t exprFlags = 0;           // PP_TYPE in the low byte, above it ExpressionFlag
    int16_t measAlignType = kAtTime;  // a MeasureAlignment
    int16_t measJustify = kExprLeft;
    int16_t measHorzOffset = 0;
    int16_t noteAlignType = kAtEntry;
    int16_t noteJustify = kExprLeft;
    int16_t noteHorzOffset = 0;
    int16_t measVertRef = kFromStaff;
    int16_t measVertOffset = 0;
    int16_t noteVertRef = kOnHighestNote;
    int16_t noteVertOffset = 0;
    int16_t noteEntryOffset = 0;

    // Texts and shapes have numbers of their own: `tag` is kTextExpressionTag or kShapeExpressionTag.
    bool LoadDefinition(int16_t tag, int16_t number);
    void SaveDefinition(int16_t tag, int16_t number) const;

    bool has(ExpressionFlag flag) const { return (exprFlags & flag) != 0; }
    PP_TYPE playback_type() const { return PP_TYPE(exprFlags & 0xFF); }
    // Tells playback when the old or the new type changes timing.
    void SetPlaybackType(PP_TYPE type);
    bool IsPlaybackTypeForTimeChanged() const { return changes_time(playback_type()); }
    ExprPlay GetExprPlaySettings() const;
    void SetExprPlaySettings(const ExprPlay& play);
    MeasExprAlign GetMeasExprAlign() const;
    void SetMeasExprAlign(const MeasExprAlign& align);
    NoteExprAlign GetNoteExprAlign() const;
    void SetNoteExprAlign(const NoteExprAlign& align);
    void ReverseBytes();
};
static_assert(sizeof(ExpressionDefinition) == 34);

// A reusable marking with a text: "mf", "Allegro". What draws it is TextExpression in the engraving room.
struct TextExprDef : ExpressionDefinition {
    uint16_t text_block() const { return content; }

    TextExprDef() = default;
    explicit TextExprDef(int16_t number) { LoadTextExpression(number); }
    bool LoadTextExpression(int16_t number);
    void SaveTextExpression(int16_t number) const;
    static bool Exist(int16_t number);
    static bool Sweep(int16_t& number, bool forward = true);
    static int16_t GetNewTextExpressionCmper();

    // The value as people see it.
    int16_t GetValueDisplay() const;
    // Same text and same behaviour, whatever their numbers.
    static bool IsEquivalent(const TextExprDef& a, const TextExprDef& b);

    static void ConvertTextExpressionAlignment_TmxR9a2();
    static void ConvertTextExpressionAlignment_TmxR9b22();
};

// Data that go out when an expression plays: how many of the words count, then the words.
struct PLAYDUMP {
    static constexpr int kMostValues = 5;
    int16_t words[1 + kMostValues] = {};

    // A file can say anything in the first word.
    int16_t count() const { return std::clamp<int16_t>(words[0], 0, kMostValues); }
    bool operator==(const PLAYDUMP&) const = default;
};
static_assert(sizeof(PLAYDUMP) == 12);
