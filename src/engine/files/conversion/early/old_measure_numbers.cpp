#include <cstring>
#include <string>

#include "engine/files/conversion/early/music_steps.h"
#include "engine/files/conversion/early/old_enclosures.h"
#include "engine/records/tags.h"
#include "engine/score/measures/measure_numbers.h"
#include "engine/store/tables/arrays.h"
#include "engine/store/tables/others.h"

namespace {

constexpr int16_t kEnclosureTag = 178, kOldLookTag = 261;

// A region of measure numbers lay in two records.
struct OldRegion {
    int16_t start, end, interval;
    uint16_t first_character, base, options;
};
struct OldLook {
    int16_t x, y;
    uint8_t font, size;
    int16_t start_number;
    uint16_t effects;
    uint8_t suffix, prefix;
};

// Those of its measures are as wide as the number.
void convert_enclosures(const MeasNumbRegion& region, uint16_t form) {
    const ORVENAFONT font{region.fontID, region.fontSize, region.fontEffects};
    for (eOtherKey key{kEnclosureTag, uint16_t(region.startMeas > 0 ? region.startMeas - 1 : 0),
                       kAfterLastInci};
         key.SweepOthers(kEnclosureTag) && key.cmper < region.endMeas; key.inci = kAfterLastInci) {
        if (form == kNoEnclosure) {
            DeleteOthersMultiple(kEnclosureTag, key.cmper);
            continue;
        }
        OLDENCLSPEC old;
        LoadOther(kEnclosureTag, key.cmper, 0, &old);
        const std::string number = region.prefix +
                                   std::to_string(key.cmper - region.startMeas + region.startNumber + 1) +
                                   region.suffix;
        const ENCLSPEC enclosure = converted_enclosure(old, form, text_width(number, font), font);
        SaveOther(kEnclosureTag, key.cmper, 0, &enclosure);
    }
}

}  // namespace

void ConvertMeasureNumbers_Tmx30a1(Conversion&) {
    constexpr int16_t kDroppedOption = 258, kDroppedTag = 267;
    constexpr uint16_t kForm = 0x0F00, kIsEnclosed = 0x0800;
    DeleteOthersMultiple(kDroppedOption, kOptionsCmper);
    SweepDeleteOthers(kDroppedTag);

    OldRegion old;
    OldLook look;
    for (int16_t i = 0; LoadOther(kMeasureNumberRegionTag, 0, i, &old); ++i) {
        LoadOther(kOldLookTag, 0, i, &look);
        MeasNumbRegion region;
        region.fontID = look.font;
        region.fontSize = look.size;
        region.fontEffects = look.effects;
        region.startMeas = old.start;
        region.endMeas = old.end;
        region.interval = old.interval;
        region.firstChar = old.first_character;
        region.base = old.base;
        region.startNumber = look.start_number;
        region.xOffset = look.x;
        region.yOffset = look.y;
        region.prefix[0] = char(look.prefix);
        region.suffix[0] = char(look.suffix);

        const uint16_t form = get_field<8, 3>(old.options);
        region.options = uint16_t((old.options & ~kForm) | (form ? kIsEnclosed : 0));
        convert_enclosures(region, form);
        region.enclosure.ResetEnclosure();
        set_field<0, 4>(region.enclosure.flags, form);
        SaveArrayToOthers(kMeasureNumberRegionTag, uint16_t(i + 1), 0, &region, sizeof region);
    }
    DeleteOthersMultiple(kMeasureNumberRegionTag, 0);
    DeleteOthersMultiple(kOldLookTag, 0);
}
