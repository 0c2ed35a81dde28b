#pragma once

#include <cstddef>
#include <cstdint>

// Smart shapes and their line styles as the store and files keep them; see engine/score/stored_words.h.

inline constexpr size_t kSmartShapeWords = 48, kLineStyleWords = 34;

inline constexpr auto kSmartShapeFields = [](auto& shape, auto use) {
    const auto point = [&](auto& of) { use(of.x, of.y, of.flags.bits); };
    const auto controls = [&](auto& of) { use(of.x1, of.y1, of.x2, of.y2, of.flags.bits); };
    use(shape.kind, shape.flags);
    for (auto* side : {&shape.start, &shape.end}) {
        use(side->point.staff, side->point.measure, side->point.position);
        point(side->adjustment);
        controls(side->controls);
        point(side->breakAdjustment);
    }
    controls(shape.controls);
    use(shape.startNote, shape.endNote, shape.lineStyle, shape.properties);
    use(shape.startLyric, shape.endLyric, shape.startLyricTag, shape.endLyricTag);
};

inline constexpr auto kLineStyleFields = [](auto& style, auto use) {
    use(style.kind);
    for (auto& param : style.params) use(param);
    use(style.caps.start, style.caps.end, style.caps.start_value, style.caps.end_value, style.flags);
    for (auto& text : style.texts) use(text);
    for (auto& offset : style.textOffsets) use(offset.x, offset.y);
    use(style.lineStartX, style.lineY, style.lineEndX, style.kept, style.lineContinuationX);
};

// By which an entry, or its syllable, finds a shape.
struct SMARTSHAPEENTMARK {
    uint16_t shape = 0;
    uint16_t reserved[4] = {};
};
