#include "app/setup/parts/saving_parts.h"

#include <algorithm>

#include "app/editing/mass_edit.h"
#include "app/editing/staves/deleted_staves.h"
#include "app/setup/parts/part_preferences.h"
#include "engine/layout/spacing/spacing.h"
#include "engine/layout/update.h"
#include "engine/score/marks/text_blocks.h"
#include "engine/score/measures/measure.h"
#include "engine/score/staves/staff_styles.h"
#include "engine/utility/texts/texts.h"
#include "texts/29800-linked-parts.h"

namespace {

constexpr size_t kMostParts = 512;

// One part of the list while it is current: its staves, then its groups, then its layout.
class SavedPart {
public:
    explicit SavedPart(KCPartSpec& spec) : spec_(spec) {
        for (const KCPartNode& node : spec.nodes) node.AddStavesToIUList(staves_);
    }

    void build(const PartSaving& how) {
        RemoveAllOrvenaRecordsForPart(int16_t(spec_.part));  // of one that had its number before
        save_groups(how.freshGroups);
        staves_.Save(kScoreStaves, true);
        STAFFSTYLE_ASSIGN_LIST::ResetStylesToScore({});
        if (how.applyPreferences)
            ApplyPartCreationPrefs();
        else
            recalc(kScoreStaves);
        set_bits(spec_.flags, kPartIsNew | kPartTakesPreferences, false);
    }

    void update(const PartSaving& how) {
        IULIST before(kScoreStaves);
        before.SortSepar();
        save_groups(false);
        keep_distances(before);
        for (const INSTUSED& slot : before)
            if (!shows(slot.staff)) DeleteStaffAssociations(kScoreStaves, slot.staff, kStaffTrack, false);
        delete_groups_without_ends();
        staves_.Save(kScoreStaves, true);
        if (how.applyPreferences && spec_.flags & kPartTakesPreferences) {
            ApplyPartCreationPrefs();
            set_bits(spec_.flags, kPartTakesPreferences, false);
        } else if (!std::ranges::equal(staves_, before, {}, &INSTUSED::staff, &INSTUSED::staff)) {
            if (AutoMusicSpacing) SpaceWholePart(kSpacedByNotes);
            recalc(kScoreStaves, 1, true);
        }
    }

private:
    bool shows(int16_t staff) const { return staves_.GetIUSlotFromInst(staff) != 0; }

    // Staves that have the same one above them as before stay as far from it.
    void keep_distances(const IULIST& before) {
        for (int32_t i = 1; i < staves_.count(); ++i) {
            const int32_t was = before.GetIUSlotFromInst(staves_[i].staff) - 1;
            const OVPU distance =
                was > 0 ? before[was].separation - before[was - 1].separation : GetDefaultStaffSepar();
            staves_[i].separation = staves_[i - 1].separation + distance;
        }
    }

    void save_groups(bool fresh) {
        for (KCPartNode& node : spec_.nodes)
            for (KCPartNodeGroup& group : node.groups)
                if (!node.staves.empty()) save_group(group, node.staves, fresh);
    }

    void save_group(KCPartNodeGroup& node, const std::vector<int16_t>& staves, bool fresh) const {
        NEWGROUP& group = node.group;
        if (!shows(group.firstStaff)) group.firstStaff = staves.front();
        if (!shows(group.lastStaff)) group.lastStaff = staves.back();
        if (fresh) node.id = 0;
        for (int16_t id = 0; NEWGROUP::SweepGroups(kScoreStaves, id);)
            if (const NEWGROUP other(kScoreStaves, id);
                id != node.id && other.firstStaff == group.firstStaff && other.lastStaff == group.lastStaff)
                return;
        if (!node.id) {
            for (int16_t* name : {&group.fullNameBlock, &group.abbrevNameBlock})
                if (*name) *name = int16_t(CopyTextBlock(uint16_t(*name)));
            node.id = NEWGROUP::GetNewGroupID(kScoreStaves);
        }
        group.SaveNewGroup(kScoreStaves, node.id);
    }

    void delete_groups_without_ends() const {
        for (int16_t id = 0; NEWGROUP::SweepGroups(kScoreStaves, id);)
            if (const NEWGROUP group(kScoreStaves, id); !shows(group.firstStaff) || !shows(group.lastStaff))
                NEWGROUP::DeleteGroup(kScoreStaves, id);
    }

    KCPartSpec& spec_;
    IULIST staves_;
};

void save_definitions(const std::vector<KCPartSpec>& specs) {
    for (const KCPartSpec& spec : specs)
        if (spec.part) spec.SavePartDefinition(spec.part);
}

// False when the person stopped it.
bool save_staves(std::vector<KCPartSpec>& specs, const PartSaving& how) {
    Progress progress(MakeStackRegion(kScoreStaves, 1, CountMeasures()), int32_t(specs.size()));
    uint16_t order = 0;
    for (KCPartSpec& spec : specs) {
        if (!spec.part) continue;  // the score stays as it is
        spec.order = ++order;
        const StPartAtWork at_work(int16_t(spec.part));
        SavedPart part(spec);
        if (spec.flags & kPartIsNew)
            part.build(how);
        else
            part.update(how);
        if (!progress.step(0, 0)) return false;
    }
    return true;
}

void remove_others(const std::vector<KCPartSpec>& specs) {
    for (uint16_t part = 0; KCPartDefinition::Sweep(part);)
        if (!std::ranges::count(specs, part, &KCPartSpec::part)) RemovePart(part);
}

}  // namespace

bool SaveLinkedPartSpecs(std::vector<KCPartSpec> specs, PartSaving how) {
    if (specs.size() > kMostParts) return false;
    CancellableEdit edit(kUndoChangeParts);
    if (how.definitionsOnly) {
        KCPartDefinition::DeleteAll();
    } else {
        save_definitions(specs);
        if (!save_staves(specs, how)) return false;
        remove_others(specs);
    }
    save_definitions(specs);
    const int16_t shown = CurrOrvenaDocClass::CurrentOrvenaPart;
    SetCurrentOrvenaPart(KCPartDefinition::Exist(uint16_t(shown)) ? shown : int16_t(0), how.updateWindow);
    edit.end();
    return true;
}
