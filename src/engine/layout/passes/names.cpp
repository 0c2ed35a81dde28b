#include "engine/layout/passes/names.h"

#include <algorithm>
#include <string>

#include "engine/engraving/signs/brackets.h"
#include "engine/graphics/fonts/typed_text.h"
#include "engine/layout/passes/measure_pass.h"
#include "engine/reports/drawn_system.h"
#include "engine/reports/filing.h"
#include "engine/reports/page.h"
#include "engine/score/staves/default_names.h"
#include "engine/score/staves/name_positions.h"
#include "engine/store/current_document.h"
#include "engine/store/options/option_variables.h"
#include "engine/text/aligned_text.h"
#include "engine/text/staff_names.h"

namespace {

struct Name {
    int16_t block;
    std::string standIn;  // UTF-8; shows when the block has no text
    EFONTIDX font;
    ECOLOR_ITEM color;
    JUSTIFY justify;
    bool expandsSingleWord;
};

bool load_name(ALIGNED_TEXT_BLOCK& out, const Name& name) {
    if (!name.block && name.standIn.empty()) return false;
    const ECOLOR color = GetOrvenaItemColor(name.color);
    if (name.block && out.LoadFormattedTextBlock(uint16_t(name.block), name.font, color) &&
        out.m_TextBlock.DoesRawTextBlockExist()) {
        out.m_TextBlock.SetExpandSingleWord(name.expandsSingleWord);
        out.SetJustify(name.justify);
        return true;
    }
    if (name.standIn.empty()) return false;
    const ORVENAFONT& font = OrvenaFonts[name.font];
    out.LoadFormattedTextBlock(ToDocumentText(name.standIn, font.id), font, color, name.justify,
                               name.expandsSingleWord);
    return true;
}

bool abbreviates(const SSYSINFO& system) { return system.tracker.system > 1; }

template <class Report, class Draw>
void draw_and_file(const SSYSINFO& system, const SSYSGROUP& shown, uint32_t object, DISPLIST_INSTRUCTION kind,
                   EOBJTYPE type, Draw draw) {
    Report report;
    report.group = {system.tracker.staffList, shown.id, system.tracker.system, shown.firstStaff,
                    shown.lastStaff};
    report.objectID = object;
    report = Reported(report, kind, type, draw);
    if (system.page && !IsEmpty(report.bounds)) system.page->spanning.AddItem(report);
}

}  // namespace

bool LoadStaffName(ALIGNED_TEXT_BLOCK& out, const STAFFSPEC& definition, OVPU x, OVPU reference,
                   bool abbreviated, const NAMEPOS* position) {
    if (CurrOrvenaDocClass::CurrentOrvenaPart ? !definition.has(kStaffNameInParts)
                                              : definition.has(kStaffNoNameInScore))
        return false;
    NAMEPOS own;
    if (!position) definition.GetStaffNamePosition(abbreviated, own), position = &own;
    const Name name{
        abbreviated ? definition.abbrevNameBlock : definition.fullNameBlock,
        ShowDefaultStaffNames ? GetDefaultStaffName(definition.staffNumber, definition.GetIUTrackType()) : "",
        abbreviated ? kFontShortStaffNames : kFontStaffNames,
        ECI_STAFF_NAMES,
        position->GetJustify(),
        position->GetExpandSingleWord()};
    if (!load_name(out, name)) return false;
    out.Align(x + OVPU(position->horzOffset), reference + OVPU(position->vertOffset), position->GetAlign(),
              kAlignTop);
    return true;
}

bool drawname(const SSYSINFO& system, IMTSTAFFINFO& staff, uint32_t object) {
    ALIGNED_TEXT_BLOCK text;
    // A small staff has its middle higher up than the offset supposes.
    const OVPU lift =
        (staff.definition.GetStaffHeightOVPU(100) - staff.definition.GetStaffHeightOVPU(staff.percent)) / 2;
    if (!LoadStaffName(text, staff.definition, system.tracker.left,
                       system.tracker.top + staff.record.separation + lift, abbreviates(system)))
        return false;
    StaffName_Object report(system.tracker.system);
    report.item = staff.record.staff;
    report.objectID = object;
    staff.name = Reported(report, DLOBJ_STAFF_NAME, kObjectStaffName, [&] { text.Draw(); });
    return true;
}

bool SSYSGROUP::Load(const SSYSINFO& system, int16_t group_id) {
    const SSYSTRACKER& tracker = system.tracker;
    int16_t first_slot = 0, last_slot = 0;
    id = group_id;
    if (!group.LoadNewGroup(tracker.staffList, id) ||
        !group.GetSlots(tracker.staffList, first_slot, last_slot))
        return false;
    firstStaff = lastStaff = 0;
    for (const IMTSTAFFINFO& staff : system.staves) {
        if (staff.hidden || staff.slot < first_slot || staff.slot > last_slot) continue;
        const OVPU reference = tracker.top + staff.record.separation;
        if (!firstStaff) {
            firstStaff = staff.record.staff;
            top = to_ovpu(staff.definition.GetStaffTopOFIX(reference, staff.percent));
        }
        lastStaff = staff.record.staff;
        bottom = to_ovpu(staff.definition.GetStaffBottomOFIX(reference, staff.percent));
    }
    left = tracker.left;
    abbreviated = abbreviates(system);
    return firstStaff != 0;
}

bool SSYSGROUP::DoBracket() const {
    return group.bracketKind != kNoBracket &&
           (firstStaff != lastStaff || group.firstStaff == group.lastStaff);
}

void SSYSGROUP::DrawBracket(const SSYSINFO& system, uint32_t object) const {
    if (!DoBracket()) return;
    const SAVECOLOR color;
    SetOrvenaColorFromItem(ECI_GROUPS);
    draw_and_file<Group_Bracket_Object>(system, *this, object, DLOBJ_GROUP_BRACKET, kObjectGroupBracket, [&] {
        DoDrawBracket(BracketType(group.bracketKind), top + OVPU(group.bracketTop),
                      bottom + OVPU(group.bracketBottom), left + OVPU(group.bracketHorz), kDrawSign);
    });
}

void SSYSGROUP::DrawName(const SSYSINFO& system, uint32_t object) const {
    if (!group.GetShowName()) return;
    const GROUPNAMEPOS place(*this);
    ALIGNED_TEXT_BLOCK text;
    if (!load_name(text, {abbreviated ? group.abbrevNameBlock : group.fullNameBlock,
                          ShowDefaultGroupNames ? GetDefaultGroupName(id) : "",
                          abbreviated ? kFontShortGroupNames : kFontGroupNames, ECI_GROUPS, place.justify,
                          place.expandsSingleWord}))
        return;
    text.Align(place.x, place.y, place.align, kAlignMiddle);
    draw_and_file<Group_Name_Object>(system, *this, object, DLOBJ_GROUP_NAME, kObjectGroup,
                                     [&] { text.Draw(); });
}

GROUPNAMEPOS::GROUPNAMEPOS(const SSYSGROUP& shown) {
    const NAMEPOS position = shown.group.GetNamePosition(shown.abbreviated);
    x = shown.left + OVPU(position.horzOffset);
    y = (shown.top + shown.bottom) / 2 + OVPU(position.vertOffset);
    justify = position.GetJustify();
    align = position.GetAlign();
    expandsSingleWord = position.GetExpandSingleWord();
}

void DrawNamesAndBrackets(SSYSINFO& system) {
    for (IMTSTAFFINFO& staff : system.staves)
        if (!staff.hidden && staff.record.GetIUTrackType() == kStaffTrack) drawname(system, staff);
    SSYSGROUP shown;
    for (int16_t id = 0; NEWGROUP::SweepGroups(system.tracker.staffList, id);) {
        if (!shown.Load(system, id)) continue;
        shown.DrawBracket(system);
        shown.DrawName(system);
    }
}
