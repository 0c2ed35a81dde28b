#pragma once

#include <cstdint>

#include "engine/records/alignment.h"
#include "engine/records/bits.h"
#include "engine/records/text_kinds.h"

// NEWTEXTBLOCK::layoutFlags. The low three bits are the JUSTIFY.
enum TextLayoutFlag : uint16_t {
    kTextNewPositioning = 0x0008,
    kTextShowsShape = 0x0200,
    kTextKeepsSingleWords = 0x0400,  // a single word on a line isn't expanded
    kTextWraps = 0x0800,
    kTextSpacingIsPercent = 0x1000,
};

// How a raw text is laid out: its frame and its lines. Names, expressions and texts on pages have one each.
struct NEWTEXTBLOCK {
    uint16_t rawText = 0;           // 0 = none
    int16_t width = 0, height = 0;  // of the frame, OVPU; 0 follows the text
    uint16_t shape = 0;             // that the text flows in
    int16_t lineSpacing = 0;        // percent or OVPU
    int16_t textX = 0, textY = 0;   // moves the text inside its frame, OVPU
    uint16_t layoutFlags = 0;
    int16_t insetHigh = 0;  // see frame_inset
    uint16_t insetLow = 0;
    int16_t frameWidthHigh = 0;  // see frame_line_width
    uint16_t frameWidthLow = 0;
    int16_t textTag = 0;  // see GetTextTag

    NEWTEXTBLOCK() { SetStandardLayout(); }
    explicit NEWTEXTBLOCK(uint16_t id) { LoadNEWTEXTBLOCK(id); }
    bool operator==(const NEWTEXTBLOCK&) const = default;
    bool LoadNEWTEXTBLOCK(uint16_t id);
    uint16_t SaveNEWTEXTBLOCK(uint16_t id) const;  // 0 takes a new number; 0 when none is free
    void ClearNEWTEXTBLOCK() { *this = NEWTEXTBLOCK(); }
    static uint16_t GetNewTextBlockID();
    static uint16_t Sweep(uint16_t id, bool forward = true);
    void SetStandardLayout();

    int32_t frame_inset() const { return insetHigh * 65536 + insetLow; }  // OFIX
    void set_frame_inset(int32_t inset) { insetHigh = int16_t(inset >> 16), insetLow = uint16_t(inset); }
    int32_t frame_line_width() const { return frameWidthHigh * 65536 + frameWidthLow; }  // OFIX; 0 = no frame
    void set_frame_line_width(int32_t width) {
        frameWidthHigh = int16_t(width >> 16), frameWidthLow = uint16_t(width);
    }

    int16_t GetTextTag() const;     // a TextKind, or 0
    void SetTextTag(int16_t kind);  // also the two-letter kinds of old files
    static int16_t OldToNewTextTag(int16_t old_tag);
    static int16_t NewToOldTextTag(int16_t kind);
    JUSTIFY GetJustify() const { return JUSTIFY(layoutFlags & 7); }
    void SetJustify(JUSTIFY justify) { set_field<0, 3>(layoutFlags, justify); }
    bool IsNewPositioning() const { return (layoutFlags & kTextNewPositioning) != 0; }
    void SetPositioning(bool on) { set_bits(layoutFlags, kTextNewPositioning, on); }
    bool GetShowShape() const { return (layoutFlags & kTextShowsShape) != 0; }
    void SetShowShape(bool on) { set_bits(layoutFlags, kTextShowsShape, on); }
    bool GetExpandSingleWord() const { return (layoutFlags & kTextKeepsSingleWords) == 0; }
    void SetExpandSingleWord(bool on) { set_bits(layoutFlags, kTextKeepsSingleWords, !on); }
    bool GetWordWrap() const { return (layoutFlags & kTextWraps) != 0; }
    void SetWordWrap(bool on) { set_bits(layoutFlags, kTextWraps, on); }
    bool GetLineSpacingIsPercent() const { return (layoutFlags & kTextSpacingIsPercent) != 0; }
    void SetLineSpacingIsPercent(bool on) { set_bits(layoutFlags, kTextSpacingIsPercent, on); }

    bool IsCustomFrame() const { return shape || textX || textY; }
    bool IsFrameDifferent(const NEWTEXTBLOCK& other) const;
    bool DeepDiff(const NEWTEXTBLOCK& other) const;  // in layout or text
    bool DoesRawTextBlockExist() const;
    uint16_t CopyNEWTEXTBLOCK() const;  // with its text; the new number
    void ReverseBytes();
};
static_assert(sizeof(NEWTEXTBLOCK) == 26);

bool ExistTextBlock(uint16_t id);
uint16_t CopyTextBlock(uint16_t id);
bool DeleteTextBlock(uint16_t id);  // with its text
