#include <string>

#include "engine/files/conversion/options/standard_fonts.h"
#include "engine/files/conversion/texts/old_text_blocks.h"
#include "engine/files/conversion/texts/text_steps.h"
#include "engine/records/name_position.h"
#include "engine/records/rounding.h"
#include "engine/records/tags.h"
#include "engine/score/staves/staff_record.h"
#include "engine/store/tables/arrays.h"
#include "engine/store/tables/others.h"

// Names of staves were texts without commands; their places had a font.

namespace {

constexpr int16_t kFullNameTextTag = 257, kShortNameTextTag = 271;
constexpr int16_t kDefaultFullNameTag = 18, kDefaultShortNameTag = 80;  // among the options

struct OldNamePlace {
    int16_t x = 0, y = 0;
    int16_t font = 0, size = 0;
    uint16_t effects = 0;
    uint16_t flags = 0;  // the low two bits are the justification

    static constexpr uint16_t kJustification = 0x0003, kHasOwnPlace = 0x0004, kHasOwnFont = 0x0008;

    JUSTIFY justification() const { return JUSTIFY(flags & kJustification); }
    ORVENAFONT its_font() const { return {font, size, effects}; }
    void set_font(const ORVENAFONT& to) { font = to.id, size = to.size, effects = to.effects; }
    void take_place(const OldNamePlace& from) {
        x = from.x, y = from.y;
        set_field<0, 2>(flags, from.justification());
    }
    bool has_place_of(const OldNamePlace& other) const {
        return x == other.x && y == other.y && justification() == other.justification();
    }
    // Names stood with their first baseline at their place; now their top is there.
    void raise_to_top(int16_t page_percent) {
        y = saturated<int16_t>(y + GetFontAscentDescent(its_font(), page_percent).ascent);
    }
};
static_assert(sizeof(OldNamePlace) == 12);

// The full names, or the short ones.
class OldNames {
public:
    OldNames(int16_t text_tag, int16_t place_tag, int16_t default_tag, ORVENAFONT& font)
        : text_tag_(text_tag), place_tag_(place_tag), default_tag_(default_tag) {
        if (!LoadOther(default_tag, kOptionsCmper, 0, &default_)) {
            default_ = {.x = -72, .flags = kJustifyRight};
            default_.set_font(font);
        }
        font = default_.its_font();
        default_at_top_ = default_;
        default_at_top_.raise_to_top(page_percent_);
    }

    // Answers the number of the text block that a staff's name becomes; 0 without a name.
    int16_t ConvertStaffNameToTextBlock(uint16_t staff) const {
        constexpr size_t kLongest = 96;
        const std::string name = LoadStringFromOthers(text_tag_, staff, 0).substr(0, kLongest);
        if (name.empty()) return 0;
        OldNamePlace place;
        if (!LoadOther(place_tag_, staff, 0, &place)) place = default_;
        if (!(place.flags & place.kHasOwnFont)) place.set_font(default_.its_font());
        if (!(place.flags & place.kHasOwnPlace)) place.take_place(default_);
        place.raise_to_top(page_percent_);
        const uint16_t block =
            CreateOldTextBlock(place.its_font(), WithoutCommands(name, place.font), place.justification());
        const bool is_own = !place.has_place_of(default_at_top_);
        if (is_own && (place.x || place.y)) {
            place.set_font({});
            set_bits(place.flags, place.kHasOwnFont, false);
            set_bits(place.flags, place.kHasOwnPlace, true);
            SaveOther(place_tag_, staff, 0, &place);
        } else {
            DeleteOthersMultiple(place_tag_, staff);
        }
        return int16_t(block);
    }

    void finish() const {
        SweepDeleteOthers(text_tag_);
        OldNamePlace place = default_at_top_;
        place.set_font({});
        SaveOther(default_tag_, kOptionsCmper, 0, &place);
    }

private:
    int16_t text_tag_, place_tag_, default_tag_;
    int16_t page_percent_ = GetOldPagePercent(1);
    OldNamePlace default_, default_at_top_;
};

}  // namespace

void ConvertStaffNames(Conversion&) {
    const StStandardFonts fonts;
    const OldNames full(kFullNameTextTag, kFullNamePositionTag, kDefaultFullNameTag,
                        OrvenaFonts[kFontStaffNames]);
    const OldNames abbreviated(kShortNameTextTag, kShortNamePositionTag, kDefaultShortNameTag,
                               OrvenaFonts[kFontShortStaffNames]);
    STAFFSPEC_BASE staff;
    for (int16_t number = 0; STAFFSPEC_BASE::Sweep(number);) {
        if (!staff.Load_PreR8v2(number)) continue;
        staff.fullNameBlock = full.ConvertStaffNameToTextBlock(uint16_t(number));
        staff.abbrevNameBlock = abbreviated.ConvertStaffNameToTextBlock(uint16_t(number));
        SaveArrayToOthers(kStaffTag, uint16_t(number), 0, &staff, STAFFSPEC_BASE::kOldBytes);
    }
    full.finish();
    abbreviated.finish();
}

namespace {

uint16_t flags_of(JUSTIFY justification) {
    return name_flags(justification, justification == kJustifyFull ? kAlignCentre : HRZALIGN(justification));
}

NamePosData ConvertNAMESPECRecord(const OldNamePlace& old) {
    NamePosData place;
    place.horzOffset = old.x;
    place.vertOffset = old.y;
    place.nameFlags = flags_of(old.justification());
    set_bits(place.nameFlags, kNameHasOwnPosition, (old.flags & old.kHasOwnPlace) != 0);
    return place;
}

}  // namespace

void ConvertNAMESPEC(Conversion&) {
    constexpr int16_t kTags[] = {kFullNamePositionTag, kShortNamePositionTag, kDefaultFullNameTag,
                                 kDefaultShortNameTag};
    for (const int16_t tag : kTags)
        for (eOtherKey key; key.SweepOthers(tag);) {
            OldNamePlace old;
            LoadOther(key, &old);
            const NamePosData place = ConvertNAMESPECRecord(old);
            SaveOther(key.tag, key.cmper, key.inci, &place);
        }

    constexpr int16_t kGroupNamesTag = 93, kShortGroupNamesTag = 94;
    struct {
        int16_t x, y, short_x, short_y;
        uint16_t justifications;
        int16_t reserved;
    } old;
    if (!LoadOther(kGroupNamesTag, kOptionsCmper, 0, &old))
        old = {-72, 0, -72, 0, kJustifyRight | kJustifyRight << 2, 0};
    const DEFGROUPPOS full{old.x, old.y, flags_of(JUSTIFY(get_field<0, 2>(old.justifications)))};
    const DEFGROUPPOS abbreviated{old.short_x, old.short_y,
                                  flags_of(JUSTIFY(get_field<2, 2>(old.justifications)))};
    SaveArrayToOthers(kGroupNamesTag, kOptionsCmper, 0, &full, sizeof full);
    SaveArrayToOthers(kShortGroupNamesTag, kOptionsCmper, 0, &abbreviated, sizeof abbreviated);
}
