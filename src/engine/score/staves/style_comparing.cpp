#include <algorithm>

#include "engine/records/tags.h"
#include "engine/records/text_kinds.h"
#include "engine/score/entries/note_shapes.h"
#include "engine/score/marks/text_blocks.h"
#include "engine/score/pitch/percussion.h"
#include "engine/score/staves/name_positions.h"
#include "engine/score/staves/staff.h"
#include "engine/score/staves/staff_styles.h"
#include "engine/store/record_kinds.h"
#include "engine/store/tables/details.h"
#include "engine/store/tables/others.h"
#include "engine/store/tables/raw_texts.h"

// What belongs to a staff style beside its record: names, note shapes, a percussion map, name positions.

namespace {

bool same_name(int16_t block, int16_t other_block) {
    const NEWTEXTBLOCK one{uint16_t(block)}, other{uint16_t(other_block)};
    return CompareRawText(kBlockText, one.rawText, other.rawText);
}

bool same_note_shapes(const STAFFSPEC::Source& one, const STAFFSPEC::Source& other) {
    NOTESHAPES_LIST shapes, other_shapes;
    shapes.Load(one.cmper, one.tag);
    other_shapes.Load(other.cmper, other.tag);
    return std::ranges::equal(shapes, other_shapes);
}

bool same_percussion(const STAFFSPEC::Source& one, const STAFFSPEC::Source& other) {
    const uint16_t map = DRUMSTAFF(true, one.cmper).map, other_map = DRUMSTAFF(true, other.cmper).map;
    return map == other_map || DRUMLIB(map) == DRUMLIB(other_map);
}

bool same_position(const STAFFSPEC::Source& one, const STAFFSPEC::Source& other) {
    const NAMEPOS position(one.tag, one.cmper), other_position(other.tag, other.cmper);
    return static_cast<const NamePosData&>(position) == other_position;
}

}  // namespace

bool STAFFSTYLE::DeepDiff(int16_t number, int16_t other_number, const STAFFSTYLE& other) const {
    if (styleItems != other.styleItems || staffFlagsMask != other.staffFlagsMask ||
        staffOptionsMask != other.staffOptionsMask || stemSettingsMask != other.stemSettingsMask ||
        styleFlags != other.styleFlags || !std::ranges::equal(styleName, other.styleName))
        return true;

    // Laid over a plain staff both leave what they set, and nothing else.
    STAFFSPEC one, two;
    ApplyStyle(number, one);
    other.ApplyStyle(other_number, two);
    if (!same_name(one.fullNameBlock, two.fullNameBlock) ||
        !same_name(one.abbrevNameBlock, two.abbrevNameBlock))
        return true;
    two.fullNameBlock = one.fullNameBlock;
    two.abbrevNameBlock = one.abbrevNameBlock;
    if (static_cast<const STAFFSPEC_BASE&>(one) != two) return true;
    if (!number && !other_number) return false;
    return (one.noteShapes.tag == kStyleNoteShapesTag && !same_note_shapes(one.noteShapes, two.noteShapes)) ||
           (one.percussion.tag == kStylePercussionTag && !same_percussion(one.percussion, two.percussion)) ||
           (styleItems & kStyleSetsFullNamePosition && !same_position(one.fullNamePos, two.fullNamePos)) ||
           (styleItems & kStyleSetsShortNamePosition && !same_position(one.abbrevNamePos, two.abbrevNamePos));
}

bool STAFFSTYLE::DeepDelete(int16_t style) {
    STAFFSTYLE record;
    if (!record.LoadStaffStyle(style)) return false;
    STAFFSTYLE_ASSIGN_LIST::ReplaceStyle(style, 0);
    if (record.styleItems & kStyleSetsFullName && record.fullNameBlock)
        DeleteTextBlock(uint16_t(record.fullNameBlock));
    if (record.styleItems & kStyleSetsShortName && record.abbrevNameBlock)
        DeleteTextBlock(uint16_t(record.abbrevNameBlock));
    for (const RecordKind& kind : KindsThatLie(Lies::kUnderStaffStyle))
        if (kind.tag < kFirstDetailTag)
            DeleteOthersMultiple(kind.tag, uint16_t(style));
        else
            DeleteDetailsMultiple(kind.tag, uint16_t(style), 0);
    return true;
}

void STAFFSTYLE::DeleteDuplicates() {
    const auto replace_keys = [](int16_t style, int16_t by) {
        for (eOtherKey key; key.SweepOthers(kStaffStyleKeyTag);) {
            OTHERBLOCK record;
            LoadOther(key, &record);
            if (record.words[0] != uint16_t(style)) continue;
            record.words[0] = uint16_t(by);
            SaveOther(key.tag, key.cmper, key.inci, &record);
        }
    };
    for (int16_t style = 0; Sweep(style);)
        for (int16_t lower = 0; Sweep(lower) && lower < style;) {
            if (STAFFSTYLE(lower).DeepDiff(lower, style, STAFFSTYLE(style))) continue;
            STAFFSTYLE_ASSIGN_LIST::ReplaceStyle(style, lower);
            replace_keys(style, lower);
            DeepDelete(style);
            break;
        }
}
