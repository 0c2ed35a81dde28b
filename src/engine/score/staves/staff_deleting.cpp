#include <algorithm>

#include "engine/records/measure_data.h"
#include "engine/records/tags.h"
#include "engine/score/entries/entry_chain.h"
#include "engine/score/entries/entry_details.h"
#include "engine/score/entries/note_details.h"
#include "engine/score/frames/cells.h"
#include "engine/score/marks/expression_assignments.h"
#include "engine/score/marks/smart_shape.h"
#include "engine/score/marks/text_blocks.h"
#include "engine/score/measures/measure.h"
#include "engine/score/measures/own_key_and_metre.h"
#include "engine/score/pages/parts.h"
#include "engine/score/pages/systems.h"
#include "engine/score/performance/audio_clips.h"
#include "engine/score/staves/staff.h"
#include "engine/score/staves/staff_groups.h"
#include "engine/score/staves/staff_lists.h"
#include "engine/score/staves/staff_slots.h"
#include "engine/store/current_document.h"
#include "engine/store/record_kinds.h"
#include "engine/store/tables/details.h"
#include "engine/store/tables/entry_details.h"
#include "engine/store/tables/others.h"

namespace {

// Calls visit(measure) where the staff has such details.
template <class Visit>
void visit_measures(int16_t tag, int16_t staff, Visit visit) {
    for (eDetailKey key{tag, uint16_t(staff), 0, kBeforeFirstInci}; key.SweepDetails(tag, uint16_t(staff));
         key.inci = kAfterLastInci)
        visit(int16_t(key.cmper2));
}

void delete_music(int16_t staff) {
    visit_measures(kCellTag, staff, [=](int16_t measure) {
        for (int16_t layer = 0; layer < kLayers; ++layer) del_GHFR(staff, measure, layer);
        GFHOLD cell;
        if (!cell.LoadGFHOLD(staff, measure)) return;
        cell.DeleteClefList();
        GFHOLD::DeleteGFHOLD(staff, measure);
    });
}

// What its records in measures own under other numbers.
void delete_owned_by_measures(int16_t staff) {
    visit_measures(kOwnKeyAndMetreTag, staff, [=](int16_t measure) { FLOATS::Delete(staff, measure); });
    visit_measures(kMeasureTextTag, staff, [=](int16_t measure) {
        DETAILBLOCK text;
        for (int16_t i = 0; LoadDetail(kMeasureTextTag, uint16_t(staff), uint16_t(measure), i, &text); ++i)
            DeleteTextBlock(text.words[0]);
    });
    DeleteAudioTrackAssociations(staff);
}

// Everything that lies under its number.
void delete_own_records(int16_t staff) {
    for (const int16_t part : ScoreAndParts()) {
        const StCurrentPart in_part(part);
        for (const RecordKind& kind : RecordKinds()) {
            if (kind.lies == Lies::kUnderStaff && kind.tag < kFirstDetailTag)
                DeleteOthersMultiple(kind.tag, uint16_t(staff));
            else if (kind.lies == Lies::kUnderStaff)
                DeleteDetailsMultiple(kind.tag, uint16_t(staff), 0);
            else if (kind.lies == Lies::kUnderStaffAndMeasure)
                SweepDeleteDetails(kind.tag, uint16_t(staff));
            else if (kind.lies == Lies::kUnderSystemAndStaff)
                SweepDeleteDetails(kind.tag, 0, uint16_t(staff));
        }
    }
}

// Those that hang on its entries went with them.
void delete_shapes(int16_t staff) {
    for (uint16_t number = 0; SMARTSHAPE::Sweep(number);)
        if (const SMARTSHAPE shape(number);
            shape.start.point.staff == staff || shape.end.point.staff == staff)
            SMARTSHAPE::DeleteSmartShape(number);
}

// Expressions that stand on this staff alone, and where items of measures stand on it.
void delete_from_measures(int16_t staff) {
    for (eOtherKey key; key.SweepOthers(kMeasureExpressionTag);) {
        MeasExprAssign expression;
        LoadOther(key, &expression);
        if (!expression.has(kExpressionOnOneStaff) || expression.staffOrList != staff) continue;
        MeasExprAssign::DeleteMeasExprAssign(int16_t(key.cmper), key.inci--);
        if (ExistOther(key.tag, key.cmper)) continue;
        MSPEC measure(int16_t(key.cmper));
        set_bits(measure.flags2, kHasMeasureExpressions, false);
        measure.SaveMSPEC();
    }
    for (const RecordKind& kind : KindsThatLie(Lies::kUnderMeasureForStaves))
        for (eOtherKey key; key.SweepOthers(kind.tag);) {
            OTHERBLOCK place;
            LoadOther(key, &place);
            if (place.words[0] == uint16_t(staff)) DeleteOther(key.tag, key.cmper, key.inci--);
        }
}

// Notes of other staves that are drawn on this one return to theirs.
void return_notes(int16_t staff) {
    for (eDetailKey key; key.SweepEntryDetails(kCrossStaffTag);) {
        CROSSSTAF cross;
        LoadDetail(key, &cross);
        if (cross.staff != staff) continue;
        DeleteEntryDetail(key.tag, key.GetEntryNumber(), key.inci--);
        HENTRY entry(key.GetEntryNumber());
        for (ENOTE& note : entry.notes)
            if (note.id() == cross.noteID) note.set(kCrossStaffNote, false);
        ClearEmptyDetailFlags(entry.entnum, entry.flags, entry.flags2);
        entry.SaveEntry();
    }
}

void leave_lists(int16_t staff) {
    for (const int16_t part : ScoreAndParts()) {
        const StCurrentPart in_part(part);
        for (uint16_t list = 0xFFFF; INSTUSED::Sweep(list);)
            while (const int16_t slot = GetIUSlotFromInst(list, staff, kStaffTrack)) {
                DeleteStaffFromGroups(list, slot, staff);
                INSTUSED::Delete(list, int16_t(slot - 1), false);
                if (is_studio_list(list)) INSTUSED::RespaceStudioIUList(list);
            }
        for (eDetailKey key; key.SweepDetails(kStaffSizeTag, 0, uint16_t(staff));)
            SetStaffPerc(int16_t(key.cmper1), staff, 100);
    }
    for (int16_t number = 0; ShowStaffList::SweepShowStaffList(number);) {
        ShowStaffList list(number, true);
        if (list.RemoveStaff(staff)) list.SaveShowStaffList(number);
    }
}

}  // namespace

bool STAFFSPEC_BASE::DeleteStaffSpec(int16_t staff) {
    if (staff == kTapTempoStaff) return false;
    STAFFSPEC_BASE record;
    record.LoadStaffSpecBase(staff);
    for (const int16_t name : {record.fullNameBlock, record.abbrevNameBlock})
        if (name) DeleteTextBlock(uint16_t(name));
    DeleteOthersMultiple(kStaffTag, uint16_t(staff));
    return true;
}

bool STAFFSPEC_BASE::DeleteStaffSpecAndCompanionRecords(int16_t staff) {
    if (!DeleteStaffSpec(staff)) return false;
    if (staff <= 0) return true;
    delete_music(staff);
    delete_owned_by_measures(staff);
    delete_shapes(staff);
    delete_from_measures(staff);
    return_notes(staff);
    leave_lists(staff);
    delete_own_records(staff);
    return true;
}
