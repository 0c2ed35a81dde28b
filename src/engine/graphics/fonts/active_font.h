#pragma once

#include "engine/records/fonts.h"
#include "engine/records/rectangles.h"

class CFontMetrics;

// A document font with the size that the scaling gives it. Display lists keep it.
struct REALFONT {
    ORVENAFONT font;
    float points = 0;
    bool operator==(const REALFONT&) const = default;
};

// The font that a context draws in. Asking for one costs nothing: the machine's font is looked up when the
// first character is measured or drawn.
class ACTIVEFONT {
public:
    void SetFont(const ORVENAFONT& font);
    void SetFont(EFONTIDX font);
    void SetFont(int16_t id, int16_t size, uint16_t effects) { SetFont({id, size, effects}); }
    // Keeps the size as it is, for what was recorded.
    void RequestFont(const REALFONT& font);
    // No font at all; ResetFont then takes the document's first one.
    void ClearFont() { RequestFont({}); }
    void ResetFont();

    const ORVENAFONT& requested() const { return requested_.font; }
    int16_t GetRequestedFontID() const { return requested_.font.id; }
    const REALFONT& GetRequestedScaledFont() const { return requested_; }
    // Hidden text shows on screen alone; elsewhere it takes no room either.
    bool shows() const;

    // The machine's font, and its size in dots of the device.
    const CFontMetrics& RealizeFont() const;
    float dots() const;

    // In OVPU at the current scaling.
    struct Metrics {
        float ascent = 0, descent = 0, leading = 0;
        float height() const { return ascent + descent + leading; }
    };
    Metrics metrics() const;

    // Of a character code, in OVPU at the current scaling.
    float CharWidth(uint16_t character) const;
    // What it covers around its origin on the baseline.
    EFRECT CharBox(uint16_t character) const;

private:
    REALFONT requested_;
    mutable const CFontMetrics* real_ = nullptr;  // looked up when needed
};

// Font sizes in points at the current scaling. Absolute ones follow the view alone.
float ScaleFontSize(int16_t size, bool absolute);

// The font of the current context.
void setfont(EFONTIDX font);
void setfont(const ORVENAFONT& font);
void setfont(int16_t id, int16_t size, uint16_t effects);

// Puts the font of the context back when it ends.
class SAVEFONT {
public:
    SAVEFONT();
    ~SAVEFONT();
    SAVEFONT(const SAVEFONT&) = delete;
    SAVEFONT& operator=(const SAVEFONT&) = delete;

private:
    ACTIVEFONT& font_;
    ORVENAFONT saved_;
};

// Draws in a font at exactly this size, whatever the scaling, while it lives.
class StFontState {
public:
    StFontState(int16_t id, int16_t size);

private:
    SAVEFONT saved_;
};
