#include "engine/files/conversion/early/old_tuplets.h"

#include <cstring>
#include <vector>

#include "engine/files/conversion/early/music_steps.h"
#include "engine/records/rounding.h"
#include "engine/records/tags.h"
#include "engine/store/tables/arrays.h"
#include "engine/store/tables/details.h"
#include "engine/store/tables/others.h"

namespace {

// What documents kept of it in two places.
constexpr int16_t kOldTupletLooksTag = 1081;
constexpr uint16_t kDefaultsGroup = 5, kDefaultLooksGroup = 6;
constexpr size_t kHalf = sizeof(OldTuplet) / 2;

OldTuplet join(const void* timing, const void* looks) {
    OldTuplet tuplet;
    std::memcpy(static_cast<void*>(&tuplet), timing, kHalf);
    std::memcpy(reinterpret_cast<char*>(&tuplet) + kHalf, looks, kHalf);
    return tuplet;
}

}  // namespace

TupletData OldTuplet::converted() const {
    enum : uint16_t { kFormMask = 0x000F, kShowsRatio = 0x0400, kDropped = 0x0B0F };
    const auto difference = [](int a, int b) { return saturated<int16_t>(a - b); };
    TupletData tuplet{symbolicNum, symbolicDur, refNum, refDur, flags};
    tuplet.tupHorz = 0;
    tuplet.tupVert = offset;
    tuplet.brackHorz = 0;
    tuplet.brackVert = hook;
    tuplet.leftHook = tuplet.rightHook = difference(start, hook);
    tuplet.slope = difference(end, start);

    const uint16_t number = style & kShowsRatio ? kTupletRatio : kTupletNumber;
    tuplet.tupStyle = uint16_t((style & ~kDropped) | kTupletEqualEnds);
    constexpr TupletBracket kBrackets[] = {kNoTupletBracket, kNoTupletBracket, kTupletCurve, kTupletStraight};
    const int form = style & kFormMask;
    if (form >= 1 && form <= 3) tuplet.tupStyle |= uint16_t(number | kBrackets[form] << 12);
    return tuplet;
}

void ConvertTuplets_Tmx3_3v3(Conversion&) {
    for (eDetailKey key; key.SweepDetails(kTupletTag); key.inci = kAfterLastInci) {
        const int16_t count = CountDetailIncis(kTupletTag, key.cmper1, key.cmper2);
        std::vector<TupletData> tuplets;
        for (int16_t i = 0; i < count && i < kMaxIncis / 3; ++i) {
            DETAILBLOCK timing, looks;
            LoadDetail(kTupletTag, key.cmper1, key.cmper2, i, &timing);
            LoadDetail(kOldTupletLooksTag, key.cmper1, key.cmper2, i, &looks);
            tuplets.push_back(join(&timing, &looks).converted());
        }
        constexpr size_t kRecords = sizeof(TupletData) / kDetailSize;
        SaveAllDetails(kTupletTag, key.cmper1, key.cmper2, tuplets.data(), int(tuplets.size() * kRecords));
    }
    SweepDeleteDetails(kOldTupletLooksTag);

    // Nine tuplets that keys of the keyboard make; one that was never set stays empty.
    constexpr size_t kDefaults = 9;
    OTHERBLOCK timing[kDefaults], looks[kDefaults];
    if (!LoadArrayFromOthers(kOptionGroupsTag, kDefaultsGroup, 0, timing, sizeof timing)) return;
    LoadArrayFromOthers(kOptionGroupsTag, kDefaultLooksGroup, 0, looks, sizeof looks);
    TupletData defaults[kDefaults];
    for (size_t i = 0; i < kDefaults; ++i) {
        const OldTuplet old = join(&timing[i], &looks[i]);
        if (old == OldTuplet())
            std::memset(static_cast<void*>(&defaults[i]), 0, sizeof defaults[i]);
        else
            defaults[i] = old.converted();
    }
    SaveArrayToOthers(kOptionGroupsTag, kDefaultsGroup, 0, defaults, sizeof defaults);
    DeleteOthersMultiple(kOptionGroupsTag, kDefaultLooksGroup);
}
