#include <algorithm>
#include <vector>

#include "engine/files/conversion/early/old_slots.h"
#include "engine/files/conversion/early/staff_list_steps.h"
#include "engine/records/bits.h"
#include "engine/records/tags.h"
#include "engine/score/attached/ossias.h"
#include "engine/score/staves/staff_groups.h"
#include "engine/store/tables/details.h"
#include "engine/store/tables/others.h"

namespace {

constexpr int16_t kOldGroupTag = 252;

struct Bracket {
    int16_t kind = kNoBracket, horz = 0, top = 0, bottom = 0;
};
struct OldBracket : Bracket {
    int16_t reserved[2] = {};
};
struct BracketInList : Bracket {
    int16_t reserved = 0;
};

std::vector<OldBracket> brackets_of(uint16_t old_group) {
    constexpr int16_t kMost = 64;  // of one group
    std::vector<OldBracket> brackets(size_t(std::min(CountOtherIncis(kOldGroupTag, old_group), kMost)));
    LoadOthersBlock(kOldGroupTag, old_group, 0, int16_t(brackets.size()), brackets.data());
    return brackets;
}

// Shapes and ossias have a list of their brackets.
class BracketLists {
public:
    // The number of a new list with the brackets of an old group; 0 without any.
    uint16_t make(uint16_t old_group) {
        const std::vector<OldBracket> old = brackets_of(old_group);
        if (old.empty() || next_ == UINT16_MAX) return 0;
        std::vector<BracketInList> brackets;
        for (const OldBracket& bracket : old) brackets.push_back({bracket});
        SaveAllDetails(kBracketListTag, next_, 0, brackets.data(), int(brackets.size()));
        return next_++;
    }

private:
    uint16_t next_ = 1;  // there are no others
};

// Neighbouring slots that named the same old group.
struct SlotRun {
    uint16_t list = 0, old_group = 0;
    int16_t first_staff = 0, last_staff = 0;
};

// A group for each bracket, or one without any.
void MakeNEWGROUP(const SlotRun& run) {
    constexpr uint16_t kFlagsOfOldGroups = 19;
    NEWGROUP group;
    group.firstStaff = run.first_staff;
    group.lastStaff = run.last_staff;
    group.groupFlags = kFlagsOfOldGroups;
    std::vector<OldBracket> brackets = brackets_of(run.old_group);
    if (brackets.empty()) brackets.emplace_back();
    for (const OldBracket& bracket : brackets) {
        group.bracketKind = bracket.kind;
        group.bracketHorz = bracket.horz;
        group.bracketTop = bracket.top;
        group.bracketBottom = bracket.bottom;
        const int16_t number = NEWGROUP::GetNewGroupID(run.list);
        if (number > 0) group.SaveNewGroup(run.list, number);
    }
}

void make_staff_groups() {
    SlotRun run;
    const auto finish = [&run](const SlotRun& next) {
        if (run.old_group) MakeNEWGROUP(run);
        run = next;
    };
    for (eOtherKey key; key.SweepOthers(kOldSlotTag);) {
        OldSlot slot;
        LoadOther(key, &slot);
        if (key.cmper != run.list || slot.group != run.old_group)
            finish({key.cmper, slot.group, slot.staff, slot.staff});
        run.last_staff = slot.staff;
        slot.group = 0;
        SaveOther(key.tag, key.cmper, key.inci, &slot);
    }
    finish({});
}

}  // namespace

void ConvertGroupSpec(Conversion&) {
    constexpr int16_t kOldNameTag = 251;
    SweepDeleteOthers(kOldNameTag);
    SweepDeleteDetails(kBracketListTag);
    SweepDeleteDetails(kStaffGroupTag);

    BracketLists lists;
    for (eOtherKey key; key.SweepOthers(kShapeExpressionTag); key.inci = kAfterLastInci) {
        constexpr uint16_t kHasBracket = 0x0200;
        struct {
            uint16_t shape, places[4], flags;
        } expression;
        LoadOther(key, &expression);
        if (!(expression.flags & kHasBracket)) continue;
        expression.shape = lists.make(expression.shape);
        set_bits(expression.flags, kHasBracket, expression.shape != 0);
        SaveOther(key.tag, key.cmper, 0, &expression);
    }
    for (eOtherKey key; key.SweepOthers(kOssiaHeaderTag);) {
        OssiaHeader ossia;
        LoadOther(key, &ossia);
        if (ossia.brackets == 0) continue;
        ossia.brackets = lists.make(ossia.brackets);
        SaveOther(key.tag, key.cmper, key.inci, &ossia);
    }
    make_staff_groups();
    SweepDeleteOthers(kOldGroupTag);
}
