#include "engine/layout/pages/system_records.h"

#include <algorithm>
#include <utility>

#include "engine/containers/list.h"
#include "engine/records/staff_lists.h"
#include "engine/records/tags.h"
#include "engine/store/tables/details.h"
#include "engine/store/tables/others.h"

namespace {

constexpr int kBaselineKinds = 9;

struct DetailRun {
    uint16_t system, second;
    TMXLIST<DETAILBLOCK> records;
};
struct OtherRun {
    uint16_t system;
    TMXLIST<OTHERBLOCK> records;
};

class Mover {
public:
    explicit Mover(const std::vector<int16_t>& from) : from_(from) {}

    bool move_details(int16_t tag) const {
        std::vector<DetailRun> runs;
        for (eDetailKey key{tag, 1, 0, kBeforeFirstInci}; key.SweepDetails(tag) && key.cmper1 < kStudioStaves;
             key.inci = kAfterLastInci) {
            if (stays(key.cmper1)) continue;
            runs.push_back({key.cmper1, key.cmper2, {}});
            LoadAllDetails(tag, key.cmper1, key.cmper2, runs.back().records);
        }
        for (const DetailRun& run : runs) DeleteDetailsMultiple(tag, run.system, run.second);
        for (const DetailRun& run : runs)
            for_new_systems(run.system, [&](uint16_t system) {
                SaveAllDetails(tag, system, run.second, run.records.storage(), run.records.count());
            });
        return !runs.empty();
    }

    bool move_staff_lists() const {
        std::vector<OtherRun> runs;
        for (eOtherKey key{kStaffSlotTag, 1, kBeforeFirstInci};
             key.SweepOthers(kStaffSlotTag) && key.cmper < kStudioStaves; key.inci = kAfterLastInci) {
            if (stays(key.cmper)) continue;
            runs.push_back({key.cmper, {}});
            LoadAllOthers(kStaffSlotTag, key.cmper, runs.back().records);
        }
        for (const OtherRun& run : runs) DeleteOthersMultiple(kStaffSlotTag, run.system);
        for (const OtherRun& run : runs)
            for_new_systems(run.system, [&](uint16_t system) {
                SaveAllOthers(kStaffSlotTag, system, run.records.storage(), run.records.count());
            });
        return !runs.empty();
    }

private:
    bool stays(uint16_t system) const { return system < from_.size() && from_[system] == int16_t(system); }
    template <class Use>
    void for_new_systems(uint16_t old, Use use) const {
        for (size_t system = 1; system < from_.size(); ++system)
            if (from_[system] == int16_t(old)) use(uint16_t(system));
    }

    const std::vector<int16_t>& from_;
};

}  // namespace

bool MoveSystemRecords(const std::vector<int16_t>& from) {
    const Mover mover(from);
    bool moved = mover.move_staff_lists();
    for (const int16_t tag : {kStaffSizeTag, kStaffGroupTag}) moved |= mover.move_details(tag);
    for (int kind = 0; kind < kBaselineKinds; ++kind)
        moved |= mover.move_details(int16_t(kFirstSystemBaselineTag + kind));
    return moved;
}
