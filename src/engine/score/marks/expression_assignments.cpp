#include "engine/score/marks/expression_assignments.h"

#include <algorithm>
#include <set>

#include "engine/records/tags.h"
#include "engine/score/marks/expressions.h"
#include "engine/score/marks/separates.h"
#include "engine/score/measures/measure.h"
#include "engine/store/asks.h"
#include "engine/store/current_document.h"
#include "engine/store/notices.h"
#include "engine/store/parts/linked_fields.h"
#include "engine/store/tables/entry_details.h"
#include "engine/store/tables/others.h"
#include "engine/utility/files/byte_order.h"

namespace {

constexpr LinkedFields kMeasureFields[] = {
    {offsetof(MeasExprAssign, horzOffset), offsetof(MeasExprAssign, vertOffset), 1},
    {offsetof(MeasExprAssign, assignFlags), offsetof(MeasExprAssign, assignFlags), 1, kLinkPositions,
     kExpressionPlacedPerStaff},
    {offsetof(MeasExprAssign, assignFlags), offsetof(MeasExprAssign, assignFlags), 2, kLinkHiddenFlags,
     kExpressionIsHidden},
};
constexpr LinkedFields kNoteFields[] = {
    {offsetof(NoteExprAssign, horzOffset), offsetof(NoteExprAssign, vertOffset), 1},
    {offsetof(NoteExprAssign, noteAssignFlags), offsetof(NoteExprAssign, noteAssignFlags), 2,
     kLinkHiddenFlags, kNoteExpressionIsHidden},
};

constexpr int16_t definition_tag(bool is_shape) {
    return is_shape ? kShapeExpressionTag : kTextExpressionTag;
}

bool changes_time(int16_t expression, bool is_shape) {
    ExpressionDefinition definition;
    return definition.LoadDefinition(definition_tag(is_shape), expression) &&
           definition.IsPlaybackTypeForTimeChanged();
}

void tell_playback(bool time_changed) {
    if (time_changed) notices::times_changed(false);
}

eOtherKey key_of(int16_t measure, int16_t inci) { return {kMeasureExpressionTag, uint16_t(measure), inci}; }
eDetailKey key_of(int32_t entry, int16_t inci) {
    return eDetailKey::of_entry(kNoteExpressionTag, entry, inci);
}

// Calls `visit` with each place that an expression has on a single staff, from the last to the first.
template <class Visit>
void visit_places(int16_t measure, int16_t pos_id, Visit visit) {
    SEPARATES_DYNAMIC place;
    for (int16_t inci = CountOtherIncis(kExpressionPlacesTag, uint16_t(measure)); inci-- > 0;)
        if (place.LoadSEPARATES(measure, inci) && place.words[1] == pos_id) visit(place, inci);
}

LINK_STATE combined(LINK_STATE a, LINK_STATE b) {
    if (a == kNoLink || b == kNoLink) return a == kNoLink ? b : a;
    return a == b ? a : kPartlyLinked;
}

}  // namespace

// ---- in measures

bool MeasExprAssign::LoadExprAssign(int16_t measure, int16_t inci, int16_t* count) {
    if (count) *count = CountMeasExprAssignIncis(measure);
    return LoadOther(kMeasureExpressionTag, uint16_t(measure), inci, this);
}

int16_t MeasExprAssign::SaveExprAssign(int16_t measure, int16_t inci, bool force, LINK_ITEMS_TYPE items) {
    if (measure <= 0) return -1;
    if (inci < 0) {
        posID = FreePosID(measure);
        inci = CreateOther(kMeasureExpressionTag, uint16_t(measure), this);
        tell_playback(inci >= 0 && IsPlaybackTypeForTimeChanged());
        return inci;
    }
    if (ExistOther(kMeasureExpressionTag, uint16_t(measure), inci))
        UnlinkChangedFields(key_of(measure, inci), this, kMeasureFields, force, items);
    return SaveOther(kMeasureExpressionTag, uint16_t(measure), inci, this) ? inci : int16_t(-1);
}

int16_t MeasExprAssign::CreateExprAssignAndUpdateMeasFlag(int16_t measure) {
    MSPEC record;
    const int16_t inci = record.LoadMSPEC(measure) ? SaveExprAssign(measure, -1) : int16_t(-1);
    if (inci < 0) return inci;
    record.flags2 |= kHasMeasureExpressions;
    record.SaveMSPEC();
    return inci;
}

bool MeasExprAssign::DeleteMeasExprAssigns(int16_t measure) {
    SEPARATES_DYNAMIC::Delete(measure);
    if (!DeleteOthersMultiple(kMeasureExpressionTag, uint16_t(measure))) return false;
    notices::times_changed(false);
    return true;
}

bool MeasExprAssign::DeleteMeasExprAssign(int16_t measure, int16_t inci) {
    MeasExprAssign gone, other;
    if (!gone.LoadExprAssign(measure, inci)) return false;
    const bool has_time = gone.IsPlaybackTypeForTimeChanged();
    if (!DeleteOther(kMeasureExpressionTag, uint16_t(measure), inci)) return false;
    // In older documents others can have the same places.
    bool is_shared = false;
    for (int16_t i = 0; other.LoadExprAssign(measure, i); ++i) is_shared |= other.posID == gone.posID;
    if (!is_shared)
        visit_places(measure, gone.posID,
                     [&](const SEPARATES_DYNAMIC&, int16_t i) { SEPARATES_DYNAMIC::Delete(measure, i); });
    tell_playback(has_time);
    return true;
}

bool MeasExprAssign::ExistMeasExprAssigns(int16_t measure) { return CountMeasExprAssignIncis(measure) > 0; }
int16_t MeasExprAssign::CountMeasExprAssignIncis(int16_t measure) {
    return CountOtherIncis(kMeasureExpressionTag, uint16_t(measure));
}

bool MeasExprAssign::SweepMeasExprAssigns(int16_t& measure, int16_t& inci) {
    eOtherKey key = key_of(measure, measure ? inci : kAfterLastInci);
    const bool found = key.SweepOthers(kMeasureExpressionTag);
    measure = found ? int16_t(key.cmper) : int16_t(0);
    inci = found ? key.inci : int16_t(0);
    return found;
}

// With what linked parts have set in it, unless it is copied within its measure.
template <class Record>
static int16_t copy_record(int16_t tag, int16_t measure, int16_t inci, int16_t to_measure,
                           const Record& changed) {
    const uint16_t from = uint16_t(measure), to = uint16_t(to_measure);
    const int16_t copy = from == to ? CreateOther(tag, to, &changed) : CopyOther(tag, from, inci, to);
    if (copy >= 0) SaveOther(tag, to, copy, &changed);
    return copy;
}

int16_t MeasExprAssign::FreePosID(int16_t measure, int16_t wanted) {
    std::set<int16_t> used{0};
    MeasExprAssign other;
    for (int16_t inci = 0; other.LoadExprAssign(measure, inci); ++inci) used.insert(other.posID);
    SEPARATES_DYNAMIC place;
    for (int16_t inci = 0; place.LoadSEPARATES(measure, inci); ++inci) used.insert(place.words[1]);
    while (used.contains(wanted)) wanted = wanted == INT16_MAX ? int16_t(1) : int16_t(wanted + 1);
    return wanted;
}

int16_t MeasExprAssign::CopyInci(int16_t measure, int16_t inci, int16_t to_measure) {
    MeasExprAssign copy;
    if (to_measure <= 0 || !copy.LoadExprAssign(measure, inci)) return -1;
    const int16_t old_id = copy.posID;
    copy.posID = FreePosID(to_measure, old_id);
    const int16_t to = copy_record(kMeasureExpressionTag, measure, inci, to_measure, copy);
    if (to < 0) return to;
    visit_places(measure, old_id, [&](SEPARATES_DYNAMIC place, int16_t i) {
        place.words[1] = copy.posID;
        copy_record(kExpressionPlacesTag, measure, i, to_measure, place.words);
    });
    notices::times_changed(false);
    return to;
}

void MeasExprAssign::SetExprDefID(int16_t number) {
    const bool had_time = IsPlaybackTypeForTimeChanged();
    exprID = number;
    tell_playback(had_time != IsPlaybackTypeForTimeChanged());
}
void MeasExprAssign::SetHorzOffset(int16_t offset) {
    const bool changed = offset != horzOffset;
    horzOffset = offset;
    tell_playback(changed && has(kExpressionPlaceIsHeard) && IsPlaybackTypeForTimeChanged());
}
bool MeasExprAssign::IsPlaybackTypeForTimeChanged() const {
    return changes_time(exprID, has(kExpressionIsShape));
}
bool MeasExprAssign::MeasExprAssignIsTimeType(int16_t measure, int16_t inci) {
    return measure > 0 && MeasExprAssign(measure, inci).IsPlaybackTypeForTimeChanged();
}

bool MeasExprAssign::IsHorzOffsetODU(bool negative_is_ovpu) const {
    ExpressionDefinition definition;
    return exprID && !(negative_is_ovpu && horzOffset < 0) &&
           definition.LoadDefinition(definition_tag(has(kExpressionIsShape)), exprID) &&
           is_time_based(definition.measAlignType);
}

bool MeasExprAssign::GetHidden(int16_t measure, int16_t staff) const {
    if (!has(kExpressionPlacedPerStaff)) return has(kExpressionIsHidden);
    SEPARATES_DYNAMIC place;
    return place.FindSEPARATES(measure, staff, posID) >= 0 && place.hidden();
}

LINK_STATE MeasExprAssign::GetLinkState(int16_t measure, int16_t inci) const {
    LINK_STATE state = GetFieldsLinkState(key_of(measure, inci), kMeasureFields);
    if (has(kExpressionPlacedPerStaff))
        visit_places(measure, posID, [&](const SEPARATES_DYNAMIC& place, int16_t i) {
            state = combined(state, place.GetLinkState(measure, i));
        });
    return state;
}
void MeasExprAssign::SetLinkState(LINK_STATE state, int16_t measure, int16_t inci,
                                  LINK_ITEMS_TYPE items) const {
    SetFieldsLinkState(state, key_of(measure, inci), kMeasureFields, items);
    if (has(kExpressionPlacedPerStaff))
        visit_places(measure, posID, [&](const SEPARATES_DYNAMIC& place, int16_t i) {
            place.SetLinkState(state, measure, i, kLinkAll);
        });
}
bool MeasExprAssign::IsIndividualPositioningLinked(int16_t measure, int16_t inci) {
    return !HasOwnField(key_of(measure, inci), offsetof(MeasExprAssign, assignFlags),
                        kExpressionPlacedPerStaff);
}

int16_t MeasExprAssign::CheckMeasExprAssignCorruption(bool repair) {
    int16_t damaged = 0;
    for (int16_t measure = 0, inci = 0; SweepMeasExprAssigns(measure, inci);) {
        MeasExprAssign assignment(measure, inci);
        assignment.staffOrList = 0;
        if (!(assignment == MeasExprAssign())) continue;
        if (repair) DeleteMeasExprAssign(measure, inci--);
        ++damaged;
    }
    return damaged;
}

void MeasExprAssign::ReverseBytes() { reverse_words(*this); }

// ---- on entries

bool NoteExprAssign::LoadExprAssign(int32_t entry, int16_t inci, int16_t* count) {
    if (count) *count = CountEntryDetailIncis(kNoteExpressionTag, entry);
    return LoadEntryDetail(kNoteExpressionTag, entry, inci, this);
}

int16_t NoteExprAssign::SaveExprAssign(int32_t entry, int16_t inci, bool force, LINK_ITEMS_TYPE items) {
    if (entry <= 0) return -1;
    if (inci < 0) {
        inci = CreateEntryDetail(kNoteExpressionTag, entry, this);
        tell_playback(inci >= 0 && IsPlaybackTypeForTimeChanged());
        return inci;
    }
    if (Exist(entry, inci)) UnlinkChangedFields(key_of(entry, inci), this, kNoteFields, force, items);
    return SaveEntryDetail(kNoteExpressionTag, entry, inci, this) ? inci : int16_t(-1);
}

bool NoteExprAssign::Delete(int32_t entry) {
    if (!DeleteEntryDetailsMultiple(kNoteExpressionTag, entry)) return false;
    notices::times_changed(false);
    return true;
}
bool NoteExprAssign::Delete(int32_t entry, int16_t inci) {
    const bool has_time = NoteExprAssignIsTimeType(entry, inci);
    if (!DeleteEntryDetail(kNoteExpressionTag, entry, inci)) return false;
    tell_playback(has_time);
    return true;
}
bool NoteExprAssign::Exist(int32_t entry, int16_t inci) {
    return entry > 0 && ExistEntryDetail(kNoteExpressionTag, entry, inci);
}

bool NoteExprAssign::SweepOnEntry(int32_t entry, int16_t& inci) {
    if (Exist(entry, ++inci)) return true;
    inci = -1;
    return false;
}
bool NoteExprAssign::Sweep(int32_t& entry, int16_t& inci) {
    eDetailKey key = key_of(entry, entry ? inci : kAfterLastInci);
    const bool found = key.SweepEntryDetails(kNoteExpressionTag);
    entry = found ? key.GetEntryNumber() : 0;
    inci = found ? key.inci : int16_t(0);
    return found;
}

void NoteExprAssign::SetExprDefID(int16_t number) {
    const bool had_time = IsPlaybackTypeForTimeChanged();
    exprID = number;
    tell_playback(had_time != IsPlaybackTypeForTimeChanged());
}
void NoteExprAssign::SetHorzOffset(int16_t offset) {
    const bool changed = offset != horzOffset;
    horzOffset = offset;
    tell_playback(changed && has(kNoteExpressionPlaceIsHeard) && IsPlaybackTypeForTimeChanged());
}
void NoteExprAssign::SetUsePositionInPlayback(bool on) {
    const bool changed = on != has(kNoteExpressionPlaceIsHeard);
    set_bits(noteAssignFlags, kNoteExpressionPlaceIsHeard, on);
    tell_playback(changed && IsPlaybackTypeForTimeChanged());
}
bool NoteExprAssign::IsPlaybackTypeForTimeChanged() const {
    return changes_time(exprID, !has(kNoteExpressionIsText));
}
bool NoteExprAssign::NoteExprAssignIsTimeType(int32_t entry, int16_t inci) {
    NoteExprAssign assignment;
    return assignment.LoadExprAssign(entry, inci) && assignment.IsPlaybackTypeForTimeChanged();
}
bool NoteExprAssign::HasPlaybackTypeForTimeChanged(int32_t entry) {
    for (int16_t inci = -1; SweepOnEntry(entry, inci);)
        if (NoteExprAssignIsTimeType(entry, inci)) return true;
    return false;
}
bool HasTimedExpression(int32_t entry) { return NoteExprAssign::HasPlaybackTypeForTimeChanged(entry); }

LINK_STATE NoteExprAssign::GetLinkState(int32_t entry, int16_t inci) {
    return GetFieldsLinkState(key_of(entry, inci), kNoteFields);
}
void NoteExprAssign::SetLinkState(LINK_STATE state, int32_t entry, int16_t inci, LINK_ITEMS_TYPE items) {
    SetFieldsLinkState(state, key_of(entry, inci), kNoteFields, items);
}
void NoteExprAssign::ReverseBytes() { reverse_words(*this); }
