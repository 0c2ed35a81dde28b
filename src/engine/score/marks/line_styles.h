#pragma once

#include <cstdint>

#include "engine/records/fonts.h"
#include "engine/records/line_cap.h"
#include "engine/records/points.h"

enum LineStyleKind : int16_t { kSolidLineStyle = 0, kDashedLineStyle = 1, kCharacterLineStyle = 2 };

// SSLINESTYLE::flags.
enum LineStyleFlag : uint16_t {
    SLS_MAKEHORZ = 0x0001,  // new shapes are horizontal
    SLS_LINE_AFTER_LEFT_START_TEXT = 0x0002,
    SLS_LINE_BEFORE_RIGHT_END_TEXT = 0x0004,
    SLS_LINE_AFTER_LEFT_CONT_TEXT = 0x0008,
};

enum SSLINESTYLE_TEXT : int32_t {
    kLeftStartText = 0,
    kLeftContinuationText = 1,  // on the systems behind the first
    kRightEndText = 2,
    kCentreFullText = 3,
    kCentreShortText = 4,  // where the full one has no room
    kLineStyleTexts = 5,
};

// A line of one character, again and again.
struct SSLINESTYLE_CHAR_PARAMS {
    uint16_t character = 0;
    ORVENAFONT font;
    int32_t repeat = 0;
};

// The looks of custom lines, glissandi, slides and bend curves, which name it by its number. Offsets are in
// OVPU.
struct SSLINESTYLE {
    static constexpr int16_t kStandardWidth = 118;

    LineStyleKind kind = kSolidLineStyle;
    int16_t params[6] = {kStandardWidth};  // by kind: see the accessors
    LINECAP caps;
    uint16_t flags = 0;
    uint16_t texts[kLineStyleTexts] = {};  // of the kind kSmartShapeText; 0 = none
    ETOFFSET textOffsets[kLineStyleTexts];
    int16_t lineStartX = 0, lineY = 0, lineEndX = 0;
    int16_t kept = 0;
    int16_t lineContinuationX = 0;

    SSLINESTYLE() = default;
    explicit SSLINESTYLE(uint16_t number) { LoadSmartShapeLineStyle(number); }
    bool operator==(const SSLINESTYLE&) const = default;

    bool LoadSmartShapeLineStyle(uint16_t number);  // false, and all is zero, when there is none
    void SaveSmartShapeLineStyle(uint16_t number) const;
    static bool Exist(uint16_t number);
    static uint16_t GetNewCmper();
    static bool Sweep(uint16_t& number);  // start with 0
    static void Delete(uint16_t number);  // with its texts; shapes still name it
    // With texts of its own, under a number or the first free one. Answers that.
    static uint16_t Duplicate(uint16_t source, uint16_t target = 0);
    static void Swap(uint16_t a, uint16_t b);  // all shapes keep their looks

    bool has(LineStyleFlag flag) const { return (flags & flag) != 0; }
    OFIX width() const { return OFIX(params[0]); }  // of solid and dashed lines
    OFIX dash() const { return OFIX(params[1]); }
    OFIX gap() const { return OFIX(params[2]); }
    SSLINESTYLE_CHAR_PARAMS characters() const;
    void set_solid(OFIX width);
    void set_dashed(OFIX width, OFIX dash, OFIX gap);
    void set_characters(const SSLINESTYLE_CHAR_PARAMS& line);
    uint16_t GetCustomArrowID(bool start) const;  // the stored shape; 0 for other caps
    // Equal, also when texts with different numbers read alike.
    bool DeepCompare(const SSLINESTYLE& other) const;
};
