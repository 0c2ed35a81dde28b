#include "plugins/tags.h"

#include "engine/store/tags.h"

std::vector<uint32_t> all_tags() {
    std::vector<uint32_t> tags = {
        PX_ENTRY,
        PX_VERSE_TEXT,
        PX_CHORUS_TEXT,
        PX_SECTION_TEXT,
        PX_BLOCK_TEXT,
        PX_SMART_SHAPE_TEXT,
        PX_EXPRESSION_TEXT,
        PX_FILE_INFO_TEXT,
        PX_PAGE,
        PX_SYSTEM,
        PX_SYSTEM_OF_6,
        PX_MEASURE,
        PX_NUMBER_REGION,
        PX_STAFF,
        PX_STAFF_SLOT,
        PX_STAFF_GROUP,
        PX_CHORD_SUFFIX,
        PX_CELL,
        PX_TUPLET,
        PX_ARTICULATION,
        PX_PERFORMANCE,
        PX_MIDI_EVENT,
        PX_TEXT_BLOCK,
        PX_TEXT_EXPRESSION,
        PX_SHAPE_EXPRESSION,
        PX_SHAPE_EXPRESSION_OF_9,
        PX_MEASURE_EXPRESSION,
        PX_SMART_SHAPE,
        PX_SHAPE,
        PX_BACKWARD_REPEAT,
        PX_ENDING,
        PX_TEXT_REPEAT,
        PX_TEXT_REPEAT_STYLE,
        PX_KEY_ATTRIBUTES,
        PX_FLAT_OCTAVES,
        PX_STAFF_PLAYBACK,
        PX_CHANNEL_PLAYBACK,
        PX_GROUP('E', 2, 'C', 'h'),
        PX_TAG('e', 'd', 'v', 'e'),
        PX_TAG('e', 'd', 'E', 'x'),
        PX_GROUP('O', 2, 'S', 'x'),
    };
    for (int i = 0; GetOldOtherTag(i); ++i)
        tags.push_back(PX_TAG('o', 't', 0, 0) | uint16_t(GetOldOtherTag(i)));
    for (int i = 0; GetOldDetailTag(i); ++i)
        tags.push_back(PX_TAG('d', 't', 0, 0) | uint16_t(GetOldDetailTag(i)));
    return tags;
}
