#include "engine/files/conversion/early/old_articulations.h"

#include "engine/files/conversion/early/shape_steps.h"
#include "engine/records/bits.h"
#include "engine/records/rounding.h"
#include "engine/records/tags.h"
#include "engine/score/marks/articulations.h"
#include "engine/store/tables/arrays.h"
#include "engine/store/tables/others.h"

namespace {

// Bits of the first record's flags.
constexpr uint16_t kIsPercent = 0x0100;
constexpr uint16_t kChangesTime = 0x0800, kChangesDuration = 0x0200;  // of the second release
constexpr uint16_t kOldFlags = 0x0F00;
enum Changed : uint16_t { kNothing = 0, kVelocity = 1, kDuration = 2, kStart = 3 };  // from bit 9 on

// Numerator and denominator were a byte each.
int16_t percent_of(int16_t ratio) {
    return saturated<int16_t>(scaled(uint8_t(uint16_t(ratio) >> 8), 100, uint8_t(ratio)));
}

}  // namespace

void ConvertArticDefRecord(OTHERBLOCK& first_record) {
    auto& [character, font, amount, top_amount, reserved, flags] = first_record.words;
    const uint16_t old = flags;
    flags &= ~kOldFlags;
    if (amount == 0 && top_amount == 0) return;
    set_field<9, 2>(flags, !(old & kChangesTime) ? kVelocity : old & kChangesDuration ? kDuration : kStart);
    if (old & kIsPercent && amount & 0xFF) {
        amount = top_amount = uint16_t(percent_of(int16_t(amount)));
        flags |= kIsPercent;
    }
}

void ConvertArticDefs_Tmx30a1(Conversion&) {
    for (eOtherKey key; key.SweepOthers(kArticulationTag); key.inci = kAfterLastInci) {
        OTHERBLOCK record;
        LoadOther(kArticulationTag, key.cmper, 0, &record);
        ConvertArticDefRecord(record);
        SaveOther(kArticulationTag, key.cmper, 0, &record);
    }
}

void ConvertArticDefBank(int16_t number) {
    constexpr int16_t kStandardDistance = 24;
    ARTICULATION sign;
    LoadArrayFromOthers(kArticulationTag, uint16_t(number), 0, &sign, sizeof sign);
    if (CountOtherIncis(kArticulationTag, uint16_t(number)) <= 1) {
        sign.altChar = sign.mainChar;
        sign.altFont = sign.mainFont;
        sign.defVert = kStandardDistance;
    }
    set_bits(sign.shapeFlags, kVelocityIsPercent | kStartIsPercent | kDurationIsPercent | kArticulationPlays,
             false);

    const bool percent = (sign.articFlags & kIsPercent) != 0;
    const auto bottom = int16_t(sign.kept[0]), top = int16_t(sign.kept[1]);
    const auto changed = Changed(get_field<9, 2>(sign.articFlags));
    const int16_t neutral = percent ? 100 : 0;
    if (changed != kNothing && (bottom != neutral || top != neutral)) {
        const struct {
            int16_t &top, &bottom;
            ArticulationShapeFlag percent;
        } places[] = {{sign.velTop, sign.velBottom, kVelocityIsPercent},
                      {sign.durTop, sign.durBottom, kDurationIsPercent},
                      {sign.startTop, sign.startBottom, kStartIsPercent}};
        const auto& place = places[changed - kVelocity];
        place.top = top;
        place.bottom = bottom;
        set_bits(sign.shapeFlags, place.percent, percent);
        sign.shapeFlags |= kArticulationPlays;
    }
    constexpr uint16_t kMoved = 0x0700;
    set_bits(sign.articFlags, kMoved, false);
    sign.kept[0] = sign.kept[1] = 0;
    SaveArrayToOthers(kArticulationTag, uint16_t(number), 0, &sign, sizeof sign);
}

void ConvertArticDefBanks_TmxR33(Conversion&) {
    for (eOtherKey key; key.SweepOthers(kArticulationTag); key.inci = kAfterLastInci)
        ConvertArticDefBank(int16_t(key.cmper));
}
