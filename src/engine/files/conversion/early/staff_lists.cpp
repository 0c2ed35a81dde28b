#include <algorithm>
#include <set>
#include <vector>

#include "engine/files/conversion/early/old_slots.h"
#include "engine/files/conversion/early/record_moves.h"
#include "engine/files/conversion/early/staff_list_steps.h"
#include "engine/files/conversion/old_measures.h"
#include "engine/records/bits.h"
#include "engine/records/measure_data.h"
#include "engine/records/rounding.h"
#include "engine/records/tags.h"
#include "engine/score/attached/ossias.h"
#include "engine/score/staves/staff_flags.h"
#include "engine/score/staves/staff_lists.h"
#include "engine/store/tables/arrays.h"
#include "engine/store/tables/details.h"
#include "engine/store/tables/others.h"

using namespace conversion;

// A record had two slots. The first one without a staff ends its list.
void ConvertINSTUSED(Conversion&) {
    struct SlotPair {
        struct {
            int16_t staff;
            uint16_t group;
            int16_t position;
        } slots[2];
    };
    for (eOtherKey key; key.SweepOthers(kOldSlotTag); key.inci = kAfterLastInci) {
        const auto pairs = records_of<SlotPair>(kOldSlotTag, key.cmper);
        std::vector<OldSlot> slots;
        for (const SlotPair& pair : pairs)
            for (const auto& old : pair.slots) {
                OldSlot slot;
                slot.staff = old.staff;
                slot.group = old.group;
                slot.position = old.position;
                slots.push_back(slot);
            }
        const auto end = std::ranges::find(slots, 0, &OldSlot::staff);
        const auto most = std::min<ptrdiff_t>(end - slots.begin(), kMaxIncis);
        SaveAllOthers(kOldSlotTag, key.cmper, slots.data(), int(most));
    }
}

void ConvertStaffLists(Conversion&) {
    for (const int16_t tag :
         {kScoreStaffListTag, kPartsStaffListTag, kForcedScoreStaffListTag, kForcedPartsStaffListTag})
        for (eOtherKey key; key.SweepOthers(tag); key.inci = kAfterLastInci)
            if (!ExistOther(kStaffListNameTag, key.cmper))
                SaveStringToOthers(kStaffListNameTag, key.cmper, 0,
                                   GetDefaultStaffListName(int16_t(key.cmper)));
}

// ---- Staves that the score's list lacks

namespace {

// The list of the score, to which hidden staves are added below.
class ScoreList {
public:
    ScoreList() {
        OldSlot slot;
        for (int16_t i = 0; LoadOther(kOldSlotTag, 0, i, &slot) && slot.staff; ++i) {
            staves_.insert(slot.staff);
            next_position_ = slot.position - kDistance;
        }
    }

    void add(int16_t staff) {
        OldStaffAttributes attributes;
        if (!LoadOther(kStaffTag, uint16_t(staff), 0, &attributes) || !staves_.insert(staff).second) return;
        attributes.options |= kStaffIsHidden;
        SaveOther(kStaffTag, uint16_t(staff), 0, &attributes);
        OldSlot slot;
        slot.staff = staff;
        slot.position = saturated<int16_t>(next_position_);
        CreateOther(kOldSlotTag, 0, &slot);
        next_position_ -= kDistance;
    }

private:
    static constexpr int kDistance = 320;
    std::set<int16_t> staves_;
    int next_position_ = 0;
};

bool has_attributes(int16_t staff) { return ExistOther(kStaffTag, uint16_t(staff)); }

// Takes ossias off pages and measures, which lose their flag with the last one.
void delete_ossia_assignments(const std::set<uint16_t>& ossias) {
    constexpr uint16_t kPageHasOssias = 0x0200;
    struct OldPage {
        uint16_t before[5], flags;
    };
    const auto goes = [&ossias](const auto& assignment) { return ossias.contains(assignment.words[0]); };
    for (eOtherKey key; key.SweepOthers(kPageOssiaTag); key.inci = kAfterLastInci) {
        OldPage page;
        if (erase_records<OTHERBLOCK>(kPageOssiaTag, key.cmper, goes) > 0 ||
            !LoadOther(kPageTag, key.cmper, 0, &page))
            continue;
        set_bits(page.flags, kPageHasOssias, false);
        SaveOther(kPageTag, key.cmper, 0, &page);
    }

    std::set<int16_t> emptied, kept;  // measures
    for (eDetailKey key; key.SweepDetails(kOssiaAssignmentTag); key.inci = kAfterLastInci) {
        std::vector<DETAILBLOCK> records(size_t(CountDetailIncis(key.tag, key.cmper1, key.cmper2)));
        LoadDetailsBlock(key.tag, key.cmper1, key.cmper2, 0, int16_t(records.size()), records.data());
        if (std::erase_if(records, goes) > 0)
            SaveAllDetails(key.tag, key.cmper1, key.cmper2, records.data(), int(records.size()));
        (records.empty() ? emptied : kept).insert(int16_t(key.cmper2));
    }
    for (const int16_t measure : emptied) {
        OLDMSPEC record;
        if (kept.contains(measure) || !LoadOLDMSPEC(measure, record)) continue;
        set_bits(record.flags2, kHasOssias, false);
        SaveOLDMSPEC(measure, record);
    }
}

}  // namespace

// Parts and ossias showed staves that the score's list didn't have. They are added to it and hidden; what
// shows a staff without attributes goes.
void FixIULists_350d6(Conversion&) {
    ScoreList score;
    std::vector<uint16_t> lists;
    for (eOtherKey key; key.SweepOthers(kOldSlotTag); key.inci = kAfterLastInci)
        if (key.cmper) lists.push_back(key.cmper);
    for (const uint16_t list : lists) {
        erase_records<OldSlot>(kOldSlotTag, list,
                               [](const OldSlot& slot) { return !has_attributes(slot.staff); });
        for (const OldSlot& slot : records_of<OldSlot>(kOldSlotTag, list)) score.add(slot.staff);
    }

    std::set<uint16_t> lost;
    for (eOtherKey key; key.SweepOthers(kOssiaMusicTag);) {
        OssiaMusic music;
        LoadOther(key, &music);
        if (has_attributes(music.staff))
            score.add(music.staff);
        else
            lost.insert(key.cmper);
    }
    if (!lost.empty()) delete_ossia_assignments(lost);
}
