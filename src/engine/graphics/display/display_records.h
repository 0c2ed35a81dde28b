#pragma once

#include <algorithm>
#include <limits>

#include "engine/graphics/contexts/context.h"
#include "engine/graphics/paths/figure.h"
#include "engine/records/graphic_id.h"

// ---- what other rooms add to a display list; the context adds all lines, figures and texts by itself

// A placed graphic. It is drawn anew when the list is played.
struct DLDATA_XGRAPHIC {
    OVPU x, y, width, height;
    GraphicID graphic;
};
struct DLDATA_ICON {
    OVPU x, y;  // its lower left corner
    int32_t icon;
};
// The paper under the music, in device units.
struct DLDATA_DRAWPAPER {
    EHRECT area, paper;
};
// Moves all that follows by so many dots from the place of the page; 0, 0 moves back.
struct DLDATA_SETHARDISPS {
    DUNIT dx, dy;
};

// ---- how a list keeps what was drawn

namespace display_list {

enum class Kind : uint8_t { kNone, kLine, kFigure, kText, kGraphic, kIcon, kPaper, kBegin, kEnd };

// One drawing, or the mark at which an object begins or ends. The numbers count in the tables of the list.
struct Record {
    Kind kind = Kind::kNone;  // kNone: deleted
    bool smooth = true;       // of lines
    uint32_t pen = 0;
    uint32_t state = 0;
    uint32_t data = 0;  // where its bytes begin; of marks: the object, or kOpen
    static constexpr uint32_t kOpen = ~0u;
};
static_assert(sizeof(Record) == 16);

// What a drawing depended on besides its pen. Each record names its own state, so that deleting, moving and
// leaving out others never changes how it looks.
struct State {
    ECOLOR color;
    float horizontal = 0, vertical = 0, document = 0, fonts = 0;  // scalings, in percent
    float dx = 0, dy = 0;                                         // as DLDATA_SETHARDISPS moved it
    int32_t clip = -1;
    bool operator==(const State&) const = default;
};

// In dots at the scale of the list, from the place of the page, y upwards.
struct Box {
    static constexpr float kMost = std::numeric_limits<float>::max();
    float left = kMost, bottom = kMost, right = -kMost, top = -kMost;  // empty: meets nothing

    static constexpr Box everywhere() { return {-kMost, -kMost, kMost, kMost}; }
    bool meets(const Box& b) const {
        return left <= b.right && b.left <= right && bottom <= b.top && b.bottom <= top;
    }
    Box& add(const Box& b) {
        left = std::min(left, b.left), bottom = std::min(bottom, b.bottom);
        right = std::max(right, b.right), top = std::max(top, b.top);
        return *this;
    }
    Box& add(float x, float y) { return add({x, y, x, y}); }
    Box& widen(float by) {
        left -= by, bottom -= by, right += by, top += by;
        return *this;
    }
    Box& move(float dx, float dy) {
        left += dx, bottom += dy, right += dx, top += dy;
        return *this;
    }
    Box& scale(float by) {
        left *= by, bottom *= by, right *= by, top *= by;
        return *this;
    }
};

struct ClipArea {
    Box box;
    int32_t around;  // the clip that it narrows, or -1
};

// Behind it in the bytes of the list stand what the numbers count: first the points, then the verbs.
struct FigureData {
    uint32_t points, verbs;
    FigureStyle style;
};
struct LineData {
    FPOINT from, to;
    EPEN_VMODE mode;
};
// What draws itself in whole OVPU. Moved by less, it would stay behind.
template <class Item>
struct Moved {
    Item item;
    FPOINT by;
};
// Followed by its characters.
struct TextData {
    uint32_t font, characters;
    FPOINT at;
    EROTATION rotation;
};
struct TextFont {
    const CFontMetrics* metrics;
    float size;  // dots
    EGC_TEXT_ENCODING encoding;
    uint16_t lines;
    bool operator==(const TextFont&) const = default;
};

}  // namespace display_list
