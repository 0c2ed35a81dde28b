#include "engine/engraving/expressions/stored_expression.h"

#include <algorithm>

#include "engine/score/marks/definition_numbers.h"
#include "engine/score/marks/expression_assignments.h"
#include "engine/store/tables/arrays.h"
#include "engine/store/tables/others.h"

namespace {

constexpr int16_t kDescriptionInci = 3;

// Calls with each assignment to an expression of the kind, and stores those that were changed.
template <class Change>
void change_in_measures(const ExpressionKind& kind, Change change) {
    for (int16_t measure = 0, inci = 0; MeasExprAssign::SweepMeasExprAssigns(measure, inci);) {
        const MeasExprAssign before(measure, inci);
        MeasExprAssign after = before;
        if (before.has(kExpressionIsShape) == kind.is_shape()) change(after);
        if (after != before) after.SaveExprAssign(measure, inci);
    }
}

template <class Change>
void change_on_notes(const ExpressionKind& kind, Change change) {
    int32_t entry = 0;
    for (int16_t inci = 0; NoteExprAssign::Sweep(entry, inci);) {
        NoteExprAssign before;
        before.LoadExprAssign(entry, inci);
        NoteExprAssign after = before;
        if (before.has(kNoteExpressionIsText) != kind.is_shape()) change(after);
        if (after != before) after.SaveExprAssign(entry, inci);
    }
}

template <class Align>
auto offset_clearer(const Align& before, const Align& after, int16_t number) {
    return [=](auto& assignment) {
        if (assignment.exprID != number) return;
        if (before.type != after.type) assignment.SetHorzOffset(0);
        if (before.vertRef != after.vertRef) assignment.vertOffset = 0;
    };
}

}  // namespace

bool ExpressionKind::delete_records(int16_t number) const {
    return DeleteDefinitionRecords(definition, uint16_t(number));
}

bool ExpressionKind::move_records(int16_t from, int16_t to) const {
    return MoveDefinitionRecords(definition, uint16_t(from), uint16_t(to));
}

void ExpressionKind::copy_records(int16_t from, int16_t to) const {
    CopyDefinitionRecords(definition, uint16_t(from), uint16_t(to));
}

void ExpressionKind::close_gap(int16_t deleted) const { CloseDefinitionGap(definition, uint16_t(deleted)); }

void ExpressionKind::ClearManualPosIfDifferent(const ExpressionDefinition& before,
                                               const ExpressionDefinition& after, int16_t number) const {
    change_in_measures(*this, offset_clearer(before.GetMeasExprAlign(), after.GetMeasExprAlign(), number));
    change_on_notes(*this, offset_clearer(before.GetNoteExprAlign(), after.GetNoteExprAlign(), number));
}

void ExpressionExtras::load_extras(const ExpressionKind& kind, int16_t from) {
    SetDescription(LoadStringFromOthers(kind.definition, uint16_t(from), kDescriptionInci));
    LoadOther(kind.playback, uint16_t(from), 0, &playData);
    playData.words[0] = playData.count();
}

void ExpressionExtras::save_extras(const ExpressionKind& kind, int16_t to) const {
    SaveOther(kind.playback, uint16_t(to), 0, &playData);
    SaveArrayToOthers(kind.definition, uint16_t(to), kDescriptionInci, description_.c_str(),
                      std::max<size_t>(description_.size(), 1));
}

bool ExpressionExtras::has_extras_of(const ExpressionExtras& other) const {
    return description_ == other.description_ &&
           std::equal(playData.words, playData.words + 1 + playData.count(), other.playData.words);
}
