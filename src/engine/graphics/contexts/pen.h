#pragma once

#include <vector>

#include "engine/records/line_cap.h"
#include "engine/records/units.h"

class EGraphicsContext;

enum EPEN_SCALE : int32_t {
    kPenUnscaled = 0,
    kPenUnscaledToo = 1,
    kPenWithFont = 2,      // grows with the font scaling
    kPenWithDocument = 3,  // grows with the document scaling
};

// How the width of an upright line lies about its x.
enum EPEN_VMODE : int32_t {
    kPenCentred = 1,
    kPenLeftOf = 2,
    kPenRightOf = 3,
};

inline constexpr float kPenWidth = 1.84375f;  // of a fresh pen, OVPU
inline constexpr float kPenDotted = -1;       // as dash_gap: one dot on, one off

// How lines are drawn, in document terms.
struct EPEN {
    EPEN_SCALE scale = kPenUnscaled;
    float width = kPenWidth;  // OVPU; 0 is the thinnest line, -n a line of n dots at any scaling
    float dash = 0;
    float dash_gap = 0;  // 0: solid
    int16_t shade = 0;   // percent of white in fills and strokes
    LINECAP caps = {};
    bool operator==(const EPEN&) const = default;
};

// The same on the device, in dots.
struct EHPEN {
    float width = 0, dash = 0, dash_gap = 0;
    std::vector<double> dashes() const;  // a dash and a gap; empty: solid
};

// At the current scaling. A width that isn't 0 is at least `least` wide: one real dot of the device.
EHPEN MakeDevicePen(const EPEN& pen, float least = 1);

// Puts the pen back when it ends: that of the current context if none is named.
class SAVEPEN {
public:
    SAVEPEN();
    explicit SAVEPEN(EGraphicsContext& context);
    ~SAVEPEN();
    SAVEPEN(const SAVEPEN&) = delete;
    SAVEPEN& operator=(const SAVEPEN&) = delete;

private:
    EGraphicsContext& context_;
    EPEN saved_;
};
