#include "engine/records/tags.h"
#include "engine/score/pitch/fretted_instruments.h"
#include "engine/score/staves/staff.h"
#include "engine/score/staves/staff_styles.h"
#include "engine/store/options/option_variables.h"
#include "engine/store/options/options.h"
#include "engine/store/tables/others.h"
#include "engine/utility/message_box.h"

namespace {

constexpr int32_t kDeleteUsedInstrument = platform::text_id(10245, 35);
constexpr int16_t kFretGroupIncis = 5;  // the first one begins with the instrument

// Visits the instrument of each fretboard group, tablature staff and style, and stores those that change.
template <class Visit>
void visit_users(Visit visit) {
    const auto changes = [&](auto& number) {
        const auto before = number;
        number = decltype(before)(visit(uint16_t(number)));
        return number != before;
    };
    for (eOtherKey key; key.SweepOthers(kFretGroupTag);) {
        OTHERBLOCK group;
        LoadOther(key, &group);
        if (key.inci % kFretGroupIncis == 0 && changes(group.words[0]))
            SaveOther(key.tag, key.cmper, key.inci, &group);
    }
    for (int16_t staff = 0; STAFFSPEC_BASE::Sweep(staff);) {
        STAFFSPEC record(staff);
        if (record.is_tablature() && changes(record.fretInstrument)) record.SaveStaffSpec(staff);
    }
    for (int16_t style = 0; STAFFSTYLE::Sweep(style);) {
        STAFFSTYLE record(style);
        if (record.styleItems & kStyleSetsNotation && record.is_tablature() && changes(record.fretInstrument))
            record.SaveStaffStyle(style);
    }
}

}  // namespace

bool KCFretInst::Delete(uint16_t number, bool ask) {
    if (!Exist(number)) return false;
    bool used = false;
    visit_users([&](uint16_t named) {
        used |= named == number;
        return named;
    });
    if (ask && used &&
        TmxMessageBox(nullptr, kYesNoBox | kExclamationSign, kDeleteUsedInstrument) != kYesAnswer)
        return false;

    DeleteOthersMultiple(kFrettedInstrumentTag, number);
    for (uint16_t next = uint16_t(number + 1); Exist(next); ++next)
        MoveOthers(kFrettedInstrumentTag, next, uint16_t(next - 1));
    if (gDefFretInstID >= number) {
        gDefFretInstID = gDefFretInstID == number ? uint16_t(1) : uint16_t(gDefFretInstID - 1);
        PackGlobals();
    }
    visit_users([=](uint16_t named) {
        if (named == number) return gDefFretInstID;
        return named > number ? uint16_t(named - 1) : named;
    });
    return true;
}
