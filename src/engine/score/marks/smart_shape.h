#pragma once

#include <cstdint>

#include "engine/records/links.h"
#include "engine/records/units.h"
#include "engine/score/marks/smart_shape_kinds.h"

// A smart shape is a marking between two points of the score: a slur, a hairpin, a line, a lyric's hyphen.
// The music finds its shapes by marks; smart_shape_marks.h adds and deletes shapes together with those.

// Where an adjustment was made, since it fits only there.
struct SS_CONTEXT {
    SMARTDIR direction = kShapeAutomatic;  // automatic: any
    int16_t connection = 0;                // a SSENTCNCT_INDEX
    bool operator==(const SS_CONTEXT&) const = default;

    // The same point on the other side of the entry; false when it has none.
    bool InvertEntryConnectContext();
};

// The flag word of an adjustment.
struct AdjustmentFlags {
    uint16_t bits = 0;

    bool is_on() const;
    void set_on(bool on);
    SS_CONTEXT GetContext() const;
    void SetContext(SS_CONTEXT context);
    bool operator==(const AdjustmentFlags&) const = default;
};

// How far an end is moved, in OVPU. On a measure `y` is the height over the staff's top line.
struct SSENDPTADJ {
    int16_t x = 0, y = 0;
    AdjustmentFlags flags{};
    bool operator==(const SSENDPTADJ&) const = default;
};

// The two control points of a curve.
struct SSCTLPTADJ {
    int16_t x1 = 0, y1 = 0, x2 = 0, y2 = 0;
    AdjustmentFlags flags{};
    bool operator==(const SSCTLPTADJ&) const = default;
};

struct SSENDPT {
    int16_t staff = 0, measure = 0;
    int32_t position = 0;  // an entry's number, or ODU in the measure
    bool operator==(const SSENDPT&) const = default;
};

// One end of a shape, with the piece that it has on its system when the shape is broken.
struct SSTERMSEG {
    SSENDPT point;
    SSENDPTADJ adjustment{};
    SSCTLPTADJ controls{};
    SSENDPTADJ breakAdjustment{};  // of the piece's other end, at the system's edge
    bool operator==(const SSTERMSEG&) const = default;
};

struct SS_MEAS_ENDPT {
    int16_t staff = 0, measure = 0;
    ODU position;
};
struct SS_ENTRY_ENDPT {
    int16_t staff = 0, measure = 0;
    int32_t entry = 0;
    int16_t note = 0;  // its id; 0 = the whole entry

    // The MIDI key of the note, or else of the entry's first one; -1 when there is no such entry.
    int16_t GetPitch() const;
};
struct SS_LYRIC_ENDPT {
    int16_t staff = 0, measure = 0;
    int32_t entry = 0;
    int16_t lyric = 0, tag = 0;  // number and kind of the verse, chorus or section
};

// SMARTSHAPE_DATA::flags.
enum SmartShapeFlag : uint32_t {
    kBreakHeightMask = 0x00000003,  // how the height at a system's edge is found
    kBreakHeightSloped = 0x00000001,
    kSlurIgnoresAccidentals = 0x00000004,  // neither of these two: as the document says
    kSlurAvoidsAccidentals = 0x00000008,
    kEngraverSlurOff = 0x00000010,  // likewise
    kEngraverSlurOn = 0x00000020,
    kContinuesAtMeasureEdge = 0x00000200,  // not at the system's
    kHorizontalShape = 0x00000400,
    kPresetShape = 0x00008000,       // without it a shape isn't drawn
    kSlurAlongItsLine = 0x20000000,  // distances count along the line between the ends
    kShapeOnEntries = 0x40000000,

    SS_SLUR_AVOID_ACCI_STATE = kSlurIgnoresAccidentals | kSlurAvoidsAccidentals,
    SS_ENGRAVER_SLUR_STATE = kEngraverSlurOff | kEngraverSlurOn,
};
// SMARTSHAPE_DATA::properties.
enum SmartShapeProperty : uint16_t {
    kShapeHidden = 0x0001,
    kBendGoesDown = 0x1000,
    kBendGoesUp = 0x2000,
    kBendDirectionMask = kBendGoesDown | kBendGoesUp,
};

struct SMARTSHAPE_DATA {
    int16_t kind = 0;  // a PRESET_SMART_SHAPE
    uint32_t flags = 0;
    SSTERMSEG start, end;
    SSCTLPTADJ controls{};  // of a shape that isn't broken
    int16_t startNote = 0, endNote = 0;
    uint16_t lineStyle = 0;
    uint16_t properties = 0;
    // An end with 0 hangs on an entry, not on a syllable; one below 0 has no syllable of its own.
    int16_t startLyric = 0, endLyric = 0;
    int16_t startLyricTag = 0, endLyricTag = 0;

    bool operator==(const SMARTSHAPE_DATA&) const = default;
};

// What a shape takes over from another one.
enum SS_ALIGN : int32_t {
    kAlignShapeStart = 0,
    kAlignShapeCentre = 1,  // nothing
    kAlignShapeEnd = 2,
    kAlignShapeBothEnds = 3,
    kAlignShapeStartHeight = 4,
    kAlignShapeMiddleHeight = 5,
    kAlignShapeEndHeight = 6,
    kAlignShapeBothHeights = 7,
};

struct SMARTSHAPE : SMARTSHAPE_DATA {
    uint16_t number = 0;  // that it was loaded from; 0 = none

    SMARTSHAPE() = default;
    explicit SMARTSHAPE(uint16_t number) { Load(number); }
    // A new shape of a kind, without ends.
    SMARTSHAPE(PRESET_SMART_SHAPE kind, uint16_t line_style);
    bool operator==(const SMARTSHAPE&) const = default;

    // ---- the store

    bool Load(uint16_t number);  // false, and all is zero, when there is none
    bool Load_PreTmxR5(uint16_t number);
    bool Load_PreTmxR9(uint16_t number);
    // In a part, a changed position or hidden flag becomes the part's own; with `force` nothing does. In the
    // score `force` makes all parts keep the items as they have shown them. Marks aren't touched.
    void Save(uint16_t number, bool force = false, LINK_ITEMS_TYPE items = kLinkAll) const;
    void Save() const { Save(number); }
    static bool Exist(uint16_t number);
    static uint16_t NewSmartShapeNum();                        // 0 when all are taken
    static bool Sweep(uint16_t& number, bool forward = true);  // start with 0
    static bool DeleteSmartShape(uint16_t number);             // with its marks, centres and reports
    LINK_STATE GetLinkState() const;
    void SetLinkState(LINK_STATE state, LINK_ITEMS_TYPE items) const;

    // ---- what it is

    bool has(SmartShapeFlag flag) const { return (flags & flag) != 0; }
    bool has(ShapeKindTrait trait) const { return GetShapeKind(preset()).has(trait); }
    bool is_hidden() const { return (properties & kShapeHidden) != 0; }
    PRESET_SMART_SHAPE preset() const {
        return has(kPresetShape) ? PRESET_SMART_SHAPE(kind) : kNoPresetShape;
    }
    SMARTSHAPE_TYPE GetSmartShapeType() const;
    bool IsSmartShapeSlur() const { return has(kKindIsSlur); }
    bool IsSmartShapeLine() const { return has(kKindIsLine); }
    bool is_dashed_slur() const { return GetShapeKind(preset()).tool == SmartDashedSlurTool; }
    bool is_on_entries() const { return has(kShapeOnEntries); }
    bool is_on_measures() const { return !is_on_entries() && !IsLyricBasedSmartShape(); }
    bool IsEntryBasedSlur() const { return is_on_entries() && IsSmartShapeSlur(); }
    bool IsNoteBasedSmartShape() const { return is_on_entries() && startNote && endNote; }
    bool IsLyricBasedSmartShape() const { return GetShapeKind(preset()).is_of_lyrics(); }
    bool IsLyricAndEntryBased() const { return IsLyricBasedSmartShape() && !endLyric; }
    bool CanForceHorizontal() const;

    // ---- its ends. Setting them doesn't change what it hangs on.

    SS_MEAS_ENDPT GetMeasStartPt() const;
    SS_MEAS_ENDPT GetMeasEndPt() const;
    SS_ENTRY_ENDPT GetEntryStartPt() const;
    SS_ENTRY_ENDPT GetEntryEndPt() const;
    SS_LYRIC_ENDPT GetLyricStartPt() const;
    SS_LYRIC_ENDPT GetLyricEndPt() const;
    void SetMeasStartPt(const SS_MEAS_ENDPT& point);
    void SetMeasEndPt(const SS_MEAS_ENDPT& point);
    void SetEntryStartPt(const SS_ENTRY_ENDPT& point);
    void SetEntryEndPt(const SS_ENTRY_ENDPT& point);
    void SetLyricStartPt(const SS_LYRIC_ENDPT& point);
    void SetLyricEndPt(const SS_LYRIC_ENDPT& point);
    void SyncVertical();                   // the end as high as the start, unless it hangs on entries
    void SwapSmartShapeEnds();             // what was shaped by hand is lost
    ODU time_of_end(bool at_start) const;  // in its measure; an entry's is looked up in its frame
    // Whether the entry of an end stands in the staff and measure that the end names.
    bool VerifySmartShapeEntry(bool at_start) const;

    // ---- its looks

    bool SmartShapeCanFreezeDir() const { return IsEntryBasedSlur() || has(kKindHasPeak); }
    SMARTDIR GetSmartShapeFreezeDir() const;
    SMARTDIR slur_direction() const;
    void set_slur_direction(SMARTDIR direction);  // which is another kind
    SMARTDIR bend_direction() const;
    void set_bend_direction(SMARTDIR direction);
    void SetEngraverSlurStatus(uint32_t state);  // the bits as they stand in `flags`
    void SetSlurAvoidAcciStatus(uint32_t state);
    // These three answer whether something changed. Resetting a slur clears its stored centres at once.
    bool AlignSmartShape(const SMARTSHAPE& other, SS_ALIGN align);
    bool ResetManualPositioning();
    // A bend is a curve on tablature and a hat elsewhere: it becomes that, if it is to and its staff is such.
    bool BendHatToBendCurve(bool to_hat);
    bool HasManualPositioning() const;
};

// Where the entry of an end stands; false when it isn't in that staff and measure.
bool GetEndPointLayer(const SS_ENTRY_ENDPT& end, int16_t& layer, int16_t& voice);

// The adjustments of a shape's piece on a system where it neither starts nor ends. Its marks in that
// system's measures name it; each part has its own.
struct CENTERSHAPE {
    SSENDPTADJ start{}, end{};
    SSCTLPTADJ controls{};

    bool LoadCenterSmartShape(uint16_t shape, uint16_t centre);
    void SaveCenterSmartShape(uint16_t shape, uint16_t centre) const;  // not under number 0
    static void DeleteCenterSmartShape(uint16_t shape, uint16_t centre);
    static uint16_t NewCenterSmartShapeNum(uint16_t shape);
    static bool Sweep(uint16_t shape, uint16_t& centre);  // start with 0
    bool operator==(const CENTERSHAPE&) const = default;
};
static_assert(sizeof(CENTERSHAPE) == 22);
