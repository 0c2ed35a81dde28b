#include "engine/engraving/expressions/tempo_marks.h"

#include "engine/engraving/expressions/text_expression.h"
#include "engine/graphics/fonts/typed_text.h"
#include "engine/score/entries/durations.h"
#include "engine/score/marks/expression_assignments.h"
#include "engine/score/measures/measure.h"
#include "engine/score/staves/staff_lists.h"
#include "engine/store/notices.h"
#include "engine/store/options/option_variables.h"
#include "engine/store/options/options.h"
#include "engine/text/caret_text.h"

namespace {

constexpr int16_t kSlowest = 20, kFastest = 1000;

// In the music font, from the whole note down to the sixteenth.
constexpr std::string_view kBeatNotes = "whqex";
constexpr char kBeatDot = 'k';
constexpr int kBeatPercent = 150;  // of the text's size

std::string metronome_text(ODU beat) {
    size_t note = 0;
    while (note + 1 < kBeatNotes.size() && StripDots(beat) < kWholeNote / (1 << note)) ++note;
    const ORVENAFONT& font = OrvenaFonts[kFontExpressions];
    return CreateFontFormatString(kMusicFontID) +
           CreateSizeFormatString(int16_t(font.size * kBeatPercent / 100)) + CreateEfxFormatString(0) +
           kBeatNotes[note] + std::string(size_t(CountDots(beat)), kBeatDot) +
           CreateFontFormatString(font.id) + CreateSizeFormatString(font.size) +
           CreateEfxFormatString(font.effects) + " = ^value()";
}

// The number of an equal one that the document has, or of a new one. 0 beats a minute change no tempo.
int16_t tempo_expression(std::string_view text, ODU beat, int16_t bpm) {
    TextExpression mark;
    mark.SetExprPlaySettings(
        {.type = kPlayTempo, .value = bpm, .second = int16_t(beat.value), .hasSecond = true});
    mark.exprFlags |= kTextBreaksRests;
    mark.measVertRef = kFromUpperBaseline;
    ORVENAFONT font = OrvenaFonts[kFontExpressions];
    if (!text.empty()) font.effects |= kFontBold;  // as printed music has it
    mark.SetText(font,
                 text.empty() ? metronome_text(beat) : with_carets_doubled(ToDocumentText(text, font.id)));
    mark.SaveTextExpression(TextExprDef::GetNewTextExpressionCmper());

    TextExpression other;
    for (int16_t number = 0; mark.number && TextExprDef::Sweep(number);)
        if (number != mark.number && other.LoadTextExpressionForDiffing(number) &&
            TextExpression::IsEquivalent(mark, other)) {
            TextExpression::Delete(mark.number);
            return number;
        }
    return mark.number;
}

int16_t top_staff_list() {
    ShowStaffList list;
    list.score.AddItem(SHOW_ON_TOP_STAFF);
    list.parts.AddItem(SHOW_ON_TOP_STAFF);
    return list.FindOrCreateStaffList(true);
}

}  // namespace

bool IsTempoMark(const MeasExprAssign& assignment) {
    ExpressionDefinition definition;
    definition.LoadDefinition(assignment.has(kExpressionIsShape) ? kShapeExpressionTag : kTextExpressionTag,
                              assignment.exprID);
    return definition.playback_type() == kPlayTempo || definition.playback_type() == kPlayRelativeTempo;
}

int16_t SetTempoMark(int16_t measure, ODU position, std::string_view text, ODU beat, int16_t bpm) {
    if (beat < 1) beat = kQuarterNote;
    if (!MSPEC::Exist(measure) || bpm < kSlowest || bpm > kFastest || beat > INT16_MAX || position < 0 ||
        position > INT16_MAX)
        return 0;
    const bool is_start = measure == 1 && position == 0;
    MeasExprAssign assignment;
    assignment.exprID = tempo_expression(text, beat, is_start && !text.empty() ? int16_t(0) : bpm);
    if (!assignment.exprID) return 0;
    assignment.horzOffset = int16_t(position.value);
    assignment.staffOrList = top_staff_list();
    assignment.assignFlags = kExpressionPlaceIsHeard;
    assignment.CreateExprAssignAndUpdateMeasFlag(measure);
    if (is_start) {
        uDefTempo = {bpm, beat};
        PackGlobals();
        notices::times_changed(false);
    }
    return assignment.exprID;
}

bool RemoveTempoMarks(int16_t measure) {
    bool any = false;
    for (int16_t inci = MeasExprAssign::CountMeasExprAssignIncis(measure); inci-- > 0;)
        if (IsTempoMark(MeasExprAssign(measure, inci)))
            any |= MeasExprAssign::DeleteMeasExprAssign(measure, inci);
    if (any && !MeasExprAssign::ExistMeasExprAssigns(measure)) {
        MSPEC record(measure);
        set_bits(record.flags2, kHasMeasureExpressions, false);
        record.SaveMSPEC();
    }
    return any;
}
