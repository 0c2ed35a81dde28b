#include "engine/score/marks/expressions.h"

#include <tuple>

#include "engine/records/tags.h"
#include "engine/score/asks.h"
#include "engine/score/marks/text_blocks.h"
#include "engine/score/performance/exec_shape.h"
#include "engine/store/notices.h"
#include "engine/store/tables/arrays.h"
#include "engine/store/tables/others.h"
#include "engine/store/tables/raw_texts.h"
#include "engine/utility/files/byte_order.h"

// ---- texts and shapes

bool ExpressionDefinition::LoadDefinition(int16_t tag, int16_t number) {
    if (number > 0 && LoadArrayFromOthers(tag, uint16_t(number), 0, this, sizeof *this)) return true;
    *this = {};
    return false;
}
// A description can follow in the incis behind it.
void ExpressionDefinition::SaveDefinition(int16_t tag, int16_t number) const {
    if (number <= 0) return;
    SaveArrayToOthers(tag, uint16_t(number), 0, this, sizeof *this, false);
    if (IsPlaybackTypeForTimeChanged()) notices::times_changed(false);
}

void ExpressionDefinition::SetPlaybackType(PP_TYPE type) {
    const bool had_time = IsPlaybackTypeForTimeChanged(), changed = playback_type() != type;
    set_field<0, 8>(exprFlags, type);
    if (changed && (had_time || changes_time(type))) notices::times_changed(false);
}

ExprPlay ExpressionDefinition::GetExprPlaySettings() const {
    return {.type = playback_type(),
            .value = playValue,
            .second = playValue2,
            .pass = playValue3,
            .hasExecShape = has(kHasExecShape),
            .hasSecond = has(kHasSecondValue)};
}
void ExpressionDefinition::SetExprPlaySettings(const ExprPlay& play) {
    SetPlaybackType(play.type);
    playValue = play.value, playValue2 = play.second, playValue3 = play.pass;
    set_bits(exprFlags, kHasExecShape, play.hasExecShape);
    set_bits(exprFlags, kHasSecondValue, play.hasSecond);
}

MeasExprAlign ExpressionDefinition::GetMeasExprAlign() const {
    return {measAlignType, measJustify, measHorzOffset, measVertRef, measVertOffset};
}
void ExpressionDefinition::SetMeasExprAlign(const MeasExprAlign& align) {
    measAlignType = align.type, measJustify = align.justify, measHorzOffset = align.horzOffset;
    measVertRef = align.vertRef, measVertOffset = align.vertOffset;
}
NoteExprAlign ExpressionDefinition::GetNoteExprAlign() const {
    return {noteAlignType, noteJustify, noteHorzOffset, noteVertRef, noteVertOffset, noteEntryOffset};
}
void ExpressionDefinition::SetNoteExprAlign(const NoteExprAlign& align) {
    noteAlignType = align.type, noteJustify = align.justify, noteHorzOffset = align.horzOffset;
    noteVertRef = align.vertRef, noteVertOffset = align.vertOffset, noteEntryOffset = align.entryOffset;
}

void ExpressionDefinition::ReverseBytes() { reverse_words(*this); }

// ---- texts

bool TextExprDef::LoadTextExpression(int16_t number) { return LoadDefinition(kTextExpressionTag, number); }
void TextExprDef::SaveTextExpression(int16_t number) const { SaveDefinition(kTextExpressionTag, number); }
bool TextExprDef::Exist(int16_t number) {
    return number > 0 && ExistOther(kTextExpressionTag, uint16_t(number));
}

bool TextExprDef::Sweep(int16_t& number, bool forward) {
    eOtherKey key{kTextExpressionTag, uint16_t(number), forward ? kAfterLastInci : kBeforeFirstInci};
    if (!number && !forward) key = {kTextExpressionTag, 0xFFFF, kAfterLastInci};
    const bool found = key.SweepOthers(kTextExpressionTag, 0, forward);
    number = found ? int16_t(key.cmper) : int16_t(0);
    return found;
}

int16_t TextExprDef::GetNewTextExpressionCmper() {
    return int16_t(GetNewOthersCmper(kTextExpressionTag, 1, INT16_MAX, true));
}

int16_t TextExprDef::GetValueDisplay() const {
    constexpr int16_t kWheelAtRest = 8192;
    switch (playback_type()) {
        case kPlayFromZero:
            return int16_t(playValue + 1);
        case kPlayPatch:
            return int16_t(get_field<0, 8>(playValue) +
                           1);  // the program; the byte above says how it is sent
        case kPlayPitchWheel:
            return int16_t(playValue - kWheelAtRest);
        default:
            return playValue;
    }
}

bool TextExprDef::IsEquivalent(const TextExprDef& a, const TextExprDef& b) {
    const auto settings = [](const TextExprDef& e) {
        return std::tuple(e.kept, e.playValue2, e.playValue3, e.exprFlags, e.GetMeasExprAlign(),
                          e.GetNoteExprAlign());
    };
    if (settings(a) != settings(b)) return false;
    if (a.playValue != b.playValue &&
        !(a.has(kHasExecShape) && EXECSHAPE::PlayAlike(a.playValue, b.playValue)))
        return false;
    return a.content == b.content ||
           CompareRawText(kExpressionText, NEWTEXTBLOCK(a.content).rawText, NEWTEXTBLOCK(b.content).rawText);
}

// ---- older documents

template <class Change>
static void change_all(Change change) {
    for (int16_t number = 0; TextExprDef::Sweep(number);) {
        TextExprDef definition(number);
        change(definition);
        definition.SaveTextExpression(number);
    }
}

void TextExprDef::ConvertTextExpressionAlignment_TmxR9a2() {
    change_all([](TextExprDef& definition) {
        const int16_t entry_offset = definition.noteEntryOffset;
        definition.SetMeasExprAlign({});
        definition.SetNoteExprAlign({.entryOffset = entry_offset});
    });
}
void TextExprDef::ConvertTextExpressionAlignment_TmxR9b22() {
    change_all([](TextExprDef& definition) { definition.noteEntryOffset = 0; });
}
