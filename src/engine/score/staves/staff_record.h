#pragma once

#include <cstddef>
#include <cstdint>

#include "engine/records/fonts.h"
#include "engine/records/units.h"
#include "engine/score/pitch/transposition.h"
#include "engine/score/staves/staff_flags.h"

// Slots of staff lists hold staves or the audio track.
enum IU_TRACK_TYPE : int32_t { kAnyTrack = -1, kStaffTrack = 0, kAudioTrack = 1 };

// What stands in the place of a layer's notes.
enum AlternateNotation : int32_t {
    kNormalNotation = 0,
    kSlashNotation = 1,     // a slash a beat
    kRhythmicNotation = 2,  // the written rhythm on one height
    kOneBarRepeat = 3,
    kTwoBarRepeat = 4,
    kBlankNotation = 5,
    kRestsOnly = 6,
};

struct ALTNOTSTUFF {
    AlternateNotation style = kNormalNotation;
    int16_t layer = 0;
    bool showsOwnItems = true;     // things attached to the layer's entries
    bool showsOtherLayers = true;  // and their items:
    bool showsOtherItems = true;
    bool aboveStaff = false;  // the rhythm stands above the staff, not on its middle line
    bool byMetre = true;      // a slash for each beat of the metre, else for each quarter
    bool kept[2] = {true, true};
    bool operator==(const ALTNOTSTUFF&) const = default;
};

enum STAFF_SETUP_TYPE : int32_t {
    kFiveLines = 0,
    kOneLine = 1,  // with long barlines
    kNoLines = 2,
    kOneLineShortBars = 3,
};

// Which lines a staff has.
struct STAFFLINES {
    bool custom = false;
    int16_t count = 0;  // evenly spaced lines
    uint32_t mask = 0;  // custom ones: bit 11 is the reference line, higher bits lie below it
    OFIX spacing;
    bool operator==(const STAFFLINES&) const = default;
};

// Where a height lies, seen from the staff lines.
enum StaffLocation : int32_t {
    kOnStaffLine = 0,
    kOnOutsideLine = 1,  // where a ledger line would be
    kInStaffSpace = 2,
    kInOutsideSpace = 3,
};

// The stored record of a staff. What holds at a place in the score is a STAFFSPEC. Staff positions are half
// line spaces from the top line, upward positive; the reference position is the top line of five.
struct STAFFSPEC_BASE {
    int16_t bottomBarlineOffset = 0;  // OVPU, from the bottom line
    uint16_t tabFretOffsets = 0;      // see tab_capo and tab_default_fret
    uint16_t altNotation = 0x6700;    // see GetAlternateNotationStuff
    int16_t noteheadFont = 0;         // see GetOrvenaFont
    uint16_t noteheadFontSizeEfx = 0;
    uint16_t staffFlags = 0;     // StaffFlag
    uint16_t clefs = 0;          // see first_clef and transposed_clef
    uint16_t staffLinesLow = 0;  // see GetStaffLines
    int16_t staffLinesHigh = 5;
    int16_t topBarlineOffset = 0;
    STAFF_TRANSPOSITION transposition;
    uint16_t staffOptions = 0;          // StaffOption
    uint16_t restOffsetsLong = 0xFCFC;  // see GetRestAdjust
    uint16_t restOffsetsShort = 0xFCFC;
    int16_t referenceLine = -4;  // staff position of the middle line
    int16_t fullNameBlock = 0;   // text blocks, 0 for none
    int16_t abbrevNameBlock = 0;
    uint16_t repeatDots = 0xFDFB;    // see upper_repeat_dot and lower_repeat_dot
    int32_t lineSpacing = 1536;      // see GetLineSpacing
    int32_t tabOffset = -1024;       // OFIX
    uint16_t stemSettings = 0x241F;  // StemSetting
    int16_t fretInstrument = 0;
    int32_t stemHorzOffsetUp = 0, stemHorzOffsetDown = 0;  // OFIX, all six
    int32_t stemStartOffsetUp = 0, stemStartOffsetDown = 0;
    int32_t stemEndOffsetUp = 0, stemEndOffsetDown = 0;

    STAFFSPEC_BASE();  // the first clef is the document's default clef

    // ---- records of the current document

    bool LoadStaffSpecBase(int16_t staff);
    static bool Exists(int16_t staff);
    static bool Sweep(int16_t& staff, bool forward = true);
    static int16_t GetNewStaffNumber(IU_TRACK_TYPE track, int16_t minimum);
    static bool DeleteStaffSpec(int16_t staff);  // with its names
    // And with its music, and whatever else names it.
    static bool DeleteStaffSpecAndCompanionRecords(int16_t staff);
    // Whether some part lays styles over the staff; sets kStaffHasStyles in this object.
    bool ComputeHasStaffStyles(int16_t staff);

    // ---- defaults

    void InitStaffSpecToDefaults(IU_TRACK_TYPE track);
    void FactoryStaffSetup(STAFF_SETUP_TYPE type);
    void SetStaffSpecToTabDefaults(bool full);

    // ---- packed words

    bool has(StaffFlag flag) const { return (staffFlags & flag) != 0; }
    bool has(StaffOption option) const { return (staffOptions & option) != 0; }
    bool has(StemSetting setting) const { return (stemSettings & setting) != 0; }
    bool is_percussion() const { return has(kStaffIsPercussion); }
    bool ignores_keys() const { return is_percussion() || has(kStaffIgnoresKeys); }  // stored in C major
    bool is_tablature() const {
        return (staffFlags & (kStaffIsTablature | kStaffIsPercussion)) == kStaffIsTablature;
    }

    int16_t first_clef() const { return int16_t(clefs & 0xFF); }
    void set_first_clef(int clef) { set_field<0, 8>(clefs, clef); }
    int16_t transposed_clef() const { return int16_t(clefs >> 8); }
    void set_transposed_clef(int clef) { set_field<8, 8>(clefs, clef); }
    // Whether that one is shown: the document shows transposed pitches and the staff asks for it.
    bool DoTransposedClef() const;

    int tab_capo() const { return tabFretOffsets & 0xFF; }            // added to every fret
    int tab_default_fret() const { return tabFretOffsets >> 8; }      // the lowest one used
    int upper_repeat_dot() const { return int8_t(repeatDots >> 8); }  // staff positions
    int lower_repeat_dot() const { return int8_t(repeatDots); }
    void set_repeat_dots(int upper, int lower) {
        repeatDots = uint16_t(uint8_t(upper) << 8 | uint8_t(lower));
    }
    // The staff position of rests of a duration.
    int16_t GetRestAdjust(ODU duration) const;

    IU_TRACK_TYPE GetIUTrackType() const { return has(kStaffIsAudioTrack) ? kAudioTrack : kStaffTrack; }
    void SetIUTrackType(IU_TRACK_TYPE track) {
        set_bits(staffFlags, kStaffIsAudioTrack, track == kAudioTrack);
    }
    STEM_DIRECTION GetStemDirection() const;
    void SetStemDirection(STEM_DIRECTION direction);
    ALTNOTSTUFF GetAlternateNotationStuff() const;
    void SetAlternateNotationStuff(const ALTNOTSTUFF& notation);
    ORVENAFONT GetOrvenaFont() const;  // the staff's own notehead font
    void SetOrvenaFont(const ORVENAFONT& font);

    // ---- lines. Line spacings are always an even number of OVPU.

    OVPU GetLineSpacing() const;
    OFIX GetLineSpacingOFIX() const { return GetLineSpacing(); }
    void SetLineSpacing(OVPU spacing);
    void SetLineSpacingOFIX(OFIX spacing);

    static constexpr int kReferenceLineBit = 11;
    static int16_t GetCustomStaffOffsetToRefLine() { return kReferenceLineBit; }
    bool has_custom_lines() const { return (staffLinesLow & 1) != 0; }
    int16_t CountStaffLines() const;
    int16_t GetNormalStaffLines() const { return staffLinesHigh; }
    void SetNormalStaffLines(int16_t lines);
    uint32_t GetCustomStaffLines() const;
    void SetCustomStaffLines(uint32_t mask);
    void SetCustomStaffLineState(int bit, bool on);
    STAFFLINES GetStaffLines() const;
    // Lines are counted downwards from the reference position.
    bool IsStaffLineVisible(int16_t line) const;
    int16_t GetLineOffsetForTopStaffLine() const;
    int16_t GetLineOffsetForBottomStaffLine() const;

    // ---- heights, upward positive. `reference` is the height of the reference position.

    OVPU GetStaffTopOVPU(OVPU reference) const;
    OVPU GetStaffBottomOVPU(OVPU reference) const;
    OVPU GetStaffHeightOVPU(int16_t percent) const;
    OFIX GetStaffTopOFIX(OVPU reference, int16_t percent) const;
    OFIX GetStaffBottomOFIX(OVPU reference, int16_t percent) const;
    OFIX GetBarlineTopOFIX(OVPU reference, int16_t percent) const;
    OFIX GetBarlineBottomOFIX(OVPU reference, int16_t percent) const;
    // Of the i-th line that the staff has, from the top.
    OFIX GetStaffLinePositionOFIX(int16_t i) const;
    OVPU GetStaffLinePosition(int16_t i) const;
    OVPU GetHarmonicMidLine(OVPU top) const;
    // The scale step of the middle line, counted from middle C.
    int16_t CalcMidLine(int16_t clef) const;

    // Of a height over the reference position.
    bool IsInStaff(OVPU y) const;
    bool IsOnLine(OVPU y) const;  // whether or not the staff has that line
    bool IsOnStaffLine(OVPU y) const;
    StaffLocation GetStaffLocation(OVPU y) const;
    // Moves it off its staff line, by a threshold or into the space.
    OVPU SnapToSpace(OVPU y, int16_t direction, bool to_space, OVPU threshold) const;

    int16_t GetBottomBarlineOffset() const { return bottomBarlineOffset; }
    void SetBottomBarlineOffset(int16_t offset) { bottomBarlineOffset = offset; }
    int16_t GetTopBarlineOffset() const { return topBarlineOffset; }
    void SetTopBarlineOffset(int16_t offset) { topBarlineOffset = offset; }

    // ---- older documents

    static constexpr int kOldBytes = 36;
    bool Load_PreR8v2(int16_t staff);
    void ConvertToTmxR8v2(int16_t staff);  // -1: the record in memory
    void ReverseBytes();

    bool operator==(const STAFFSPEC_BASE&) const = default;
};
static_assert(sizeof(STAFFSPEC_BASE) == 72);

OFIX GetStaffDeltaOFIX(OVPU distance, int16_t percent);

// The height of the top staff line that drawing and hit testing work with at the moment.
OVPU SetTopStaffLinePos(OVPU position);  // answers the one before
OVPU GetTopStaffLinePos();
