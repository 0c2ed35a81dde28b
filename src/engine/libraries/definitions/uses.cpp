#include "engine/libraries/definitions/uses.h"

#include <ranges>
#include <vector>

#include "engine/libraries/definitions/font_uses.h"
#include "engine/libraries/definitions/presets.h"
#include "engine/libraries/definitions/record_changes.h"
#include "engine/libraries/definitions/shape_changes.h"
#include "engine/records/fret_style.h"
#include "engine/score/entries/entry_details.h"
#include "engine/score/entries/note_details.h"
#include "engine/score/marks/articulations.h"
#include "engine/score/marks/chords.h"
#include "engine/score/marks/expression_assignments.h"
#include "engine/score/marks/expressions.h"
#include "engine/score/marks/line_styles.h"
#include "engine/score/marks/smart_shape.h"
#include "engine/score/marks/text_blocks.h"
#include "engine/score/measures/measure.h"
#include "engine/score/measures/text_repeats.h"
#include "engine/score/performance/exec_shape.h"
#include "engine/score/pitch/percussion.h"
#include "engine/score/staves/staff_groups.h"
#include "engine/score/staves/staff_styles.h"
#include "engine/store/notices.h"
#include "engine/store/options/option_variables.h"
#include "engine/store/options/options.h"
#include "engine/store/tables/entries.h"

namespace {

// Gives uses their new numbers; one function for each kind tells where they lie.
class UseWalk {
public:
    explicit UseWalk(const NewNumber& new_number) : new_number_(new_number) {}

    void of_articulations();
    void of_chord_suffixes();
    void of_percussion_maps();
    void of_executable_shapes();
    void of_fonts();
    void of_fretted_instruments();
    void of_fret_styles();
    void of_shapes();
    void of_line_styles();
    void of_shape_expressions() { of_expressions(true); }
    void of_text_expressions() { of_expressions(false); }
    void of_text_repeats();

    void inside_shapes(int16_t kind);

    bool changed_any() const { return changes_ > 0; }

private:
    void of_expressions(bool shapes);
    void of_shapes_in_measures();
    void of_shapes_in_definitions();
    void of_shapes_in_options();

    // Answers whether the use is removed by that. Number 0 is no use.
    template <class Number>
    bool renumber(Number& number) {
        if (!number) return false;
        const auto wanted = Number(new_number_(uint16_t(number)));
        changes_ += wanted != number;
        number = wanted;
        return !wanted;
    }

    template <class... Numbers>
    void renumber_options(Numbers&... numbers) {
        const int before = changes_;
        (renumber(numbers), ...);
        if (changes_ != before) PackGlobals();
    }

    void renumber_font(FontUse& use) { use.font.id = int16_t(new_number_(uint16_t(use.font.id))); }

    const NewNumber& new_number_;
    int changes_ = 0;
};

// ---- Assignments that lost their definition. They go from the last one on: later ones move down.

template <class Assignment, class Block>
int16_t index_of_assignment(int16_t inci) {
    return int16_t(inci / int(sizeof(Assignment) / sizeof(Block)));
}

template <class Assignment>
void delete_from_entries(const std::vector<eDetailKey>& keys, bool (*erase)(int32_t, int16_t), uint32_t flag,
                         uint16_t flag2) {
    for (const eDetailKey& key : keys | std::views::reverse) {
        erase(key.GetEntryNumber(), index_of_assignment<Assignment, DETAILBLOCK>(key.inci));
        HENTRY entry;
        if (!entry.LoadEntry(key.GetEntryNumber())) continue;
        ClearEmptyDetailFlags(entry.entnum, entry.flags, entry.flags2, flag, flag2);
        entry.SaveEntry();
    }
}

template <class Assignment>
void delete_from_measures(const std::vector<eOtherKey>& keys, bool (*erase)(int16_t, int16_t),
                          MeasureFlag2 flag) {
    const StCurrentPart score(0);
    for (const eOtherKey& key : keys | std::views::reverse) {
        erase(int16_t(key.cmper), index_of_assignment<Assignment, OTHERBLOCK>(key.inci));
        MSPEC measure;
        if (ExistOther(key.tag, key.cmper) || !measure.LoadMSPEC(int16_t(key.cmper))) continue;
        set_bits(measure.flags2, flag, false);
        measure.SaveMSPEC();
    }
}

// ---- Marks

void UseWalk::of_articulations() {
    std::vector<eDetailKey> removed;
    ChangeRecords<ArticAssign>(kArticulationAssignmentTag, kRecordsInARow,
                               [&](ArticAssign& assignment, const eDetailKey& key) {
                                   if (renumber(assignment.articNum)) removed.push_back(key);
                               });
    delete_from_entries<ArticAssign>(removed, ArticAssign::DeleteArticAssign, kHasArticulations, 0);
}

void UseWalk::of_expressions(bool shapes) {
    std::vector<eOtherKey> in_measures;
    ChangeRecords<MeasExprAssign>(
        kMeasureExpressionTag, kRecordsInARow, [&](MeasExprAssign& assignment, const eOtherKey& key) {
            if (assignment.has(kExpressionIsShape) == shapes && renumber(assignment.exprID))
                in_measures.push_back(key);
        });
    delete_from_measures<MeasExprAssign>(in_measures, MeasExprAssign::DeleteMeasExprAssign,
                                         kHasMeasureExpressions);
    std::vector<eDetailKey> on_notes;
    ChangeRecords<NoteExprAssign>(
        kNoteExpressionTag, kRecordsInARow, [&](NoteExprAssign& assignment, const eDetailKey& key) {
            if (assignment.has(kNoteExpressionIsText) != shapes && renumber(assignment.exprID))
                on_notes.push_back(key);
        });
    delete_from_entries<NoteExprAssign>(on_notes, NoteExprAssign::Delete, 0, kHasNoteExpressions);
}

void UseWalk::of_executable_shapes() {
    for (const OtherTag tag : {kTextExpressionTag, kShapeExpressionTag})
        ChangeRecords<ExpressionDefinition>(tag, kFirstRecordOnly, [&](ExpressionDefinition& expression) {
            if (expression.has(kHasExecShape) && renumber(expression.playValue))
                set_bits(expression.exprFlags, kHasExecShape, false);
        });
}

void UseWalk::of_text_repeats() {
    const auto renumber_target = [this](auto& repeat, int16_t& target) {
        if (repeat.GetRepeatAction() == kRepeatToText && renumber(target))
            repeat.SetRepeatAction(kRepeatDoesNothing);
    };
    std::vector<eOtherKey> removed;
    ChangeRecords<TextRepeatAssign>(kTextRepeatTag, kRecordsInARow,
                                    [&](TextRepeatAssign& assignment, const eOtherKey& key) {
                                        if (renumber(assignment.defNum)) removed.push_back(key);
                                        renumber_target(assignment, assignment.target);
                                    });
    delete_from_measures<TextRepeatAssign>(removed, TextRepeatAssign::Delete, kHasTextRepeats);
    ChangeRecords<RepeatBack>(kBackwardRepeatTag, kFirstRecordOnly,
                              [&](RepeatBack& repeat) { renumber_target(repeat, repeat.target); });
    ChangeRecords<RepeatEndingStart>(kEndingTag, kFirstRecordOnly, [&](RepeatEndingStart& ending) {
        renumber_target(ending, ending.nextEnd);
    });
}

void UseWalk::of_line_styles() {
    renumber_options(gSSLineStyleCmp_Custom, gSSLineStyleCmp_Glissando, gSSLineStyleCmp_TabSlide,
                     gSSLineStyleCmp_TabBendCurve);
    const StCurrentPart score(0);
    for (uint16_t number = 0; SMARTSHAPE::Sweep(number);) {
        SMARTSHAPE shape(number);
        const int before = changes_;
        renumber(shape.lineStyle);
        if (changes_ != before) shape.Save();
    }
}

// ---- Chords, frets and percussion

void UseWalk::of_chord_suffixes() {
    ChangeRecords<ChordAssign>(kChordTag, kRecordsInARow,
                               [&](ChordAssign& chord) { renumber(chord.suffix); });
    ChangeRecords<LearnedChordDef>(kLearnedChordTag, kRecordsInARow,
                                   [&](LearnedChordDef& chord) { renumber(chord.suffix); });
}

void UseWalk::of_fret_styles() {
    ChangeRecords<ChordAssign>(kChordTag, kRecordsInARow,
                               [&](ChordAssign& chord) { renumber(chord.fretStyle); });
    renumber_options(gDefFretStyleID);
}

void UseWalk::of_fretted_instruments() {
    struct FretGroup {
        uint16_t instrument;
        char rest[58];
    };
    ChangeRecords<FretGroup>(kFretGroupTag, kRecordsInARow,
                             [&](FretGroup& group) { renumber(group.instrument); });
    ChangeRecords<STAFFSTYLE>(kStaffStyleTag, kFirstRecordOnly, [&](STAFFSTYLE& style) {
        if (style.styleItems & kStyleSetsNotation && style.is_tablature()) renumber(style.fretInstrument);
    });
    ChangeRecords<STAFFSPEC_BASE>(kStaffTag, kFirstRecordOnly, [&](STAFFSPEC_BASE& staff) {
        if (staff.is_tablature()) renumber(staff.fretInstrument);
    });
    renumber_options(gDefFretInstID);
}

void UseWalk::of_percussion_maps() {
    for (const OtherTag tag : {kStaffPercussionTag, kStylePercussionTag})
        ChangeRecords<DRUMSTAFF>(tag, kFirstRecordOnly, [&](DRUMSTAFF& staff) { renumber(staff.map); });
}

// ---- Shapes and fonts

void UseWalk::of_shapes() {
    of_shapes_in_measures();
    of_shapes_in_definitions();
    of_shapes_in_options();
}

void UseWalk::of_shapes_in_measures() {
    const StCurrentPart score(0);
    MSPEC measure;
    for (int16_t number = 1; measure.LoadMSPEC(number); ++number) {
        const int before = changes_;
        renumber(measure.barShape);
        renumber(measure.leftBarShape);
        if (changes_ != before) measure.SaveMSPEC();
    }
    ChangeRecords<MeasureRestData>(kMeasureRestTag, kFirstRecordOnly,
                                   [&](MeasureRestData& rest) { renumber(rest.shapeID); });
    ChangeRecords<NEWGROUP>(kStaffGroupTag, kFirstRecordOnly,
                            [&](NEWGROUP& group) { renumber(group.customBarShape); });
    for (const DetailTag tag : {kCustomDownStemTag, kCustomUpStemTag})
        ChangeRecords<CustomStem>(tag, kRecordsInARow, [&](CustomStem& stem) { renumber(stem.shape); });
}

void UseWalk::of_shapes_in_definitions() {
    for (uint16_t number = 0; SSLINESTYLE::Sweep(number);) {
        SSLINESTYLE style(number);
        LINECAP& caps = style.caps;
        const int before = changes_;
        if (caps.start == kCapCustomArrow) renumber(caps.start_value);
        if (caps.end == kCapCustomArrow) renumber(caps.end_value);
        if (changes_ != before) style.SaveSmartShapeLineStyle(number);
    }
    ChangeRecords<ARTICULATION>(kArticulationTag, kFirstRecordOnly, [&](ARTICULATION& articulation) {
        renumber(articulation.mainShape);
        renumber(articulation.altShape);
    });
    ChangeRecords<EXECSHAPE>(kExecShapeTag, kFirstRecordOnly,
                             [&](EXECSHAPE& played) { renumber(played.shape); });
    ChangeRecords<FretStyleData>(kFretStyleTag, kFirstRecordOnly, [&](FretStyleData& style) {
        for (int16_t* shape :
             {&style.closedShape, &style.openShape, &style.mutedShape, &style.barreShape, &style.customShape})
            renumber(*shape);
    });
    ChangeRecords<NEWTEXTBLOCK>(kTextBlockTag, kFirstRecordOnly,
                                [&](NEWTEXTBLOCK& block) { renumber(block.shape); });
    ChangeRecords<ExpressionDefinition>(kShapeExpressionTag, kFirstRecordOnly,
                                        [&](ExpressionDefinition& expression) {
                                            if (!expression.has(kShapeIsBrackets))
                                                renumber(expression.content);
                                        });
}

void UseWalk::of_shapes_in_options() {
    const int before = changes_;
    for (CLEFDEF& clef : ClefChart)
        if (renumber(clef.shape)) set_bits(clef.flags, kClefIsShape, false);
    renumber(DefaultMultiMeasRest.shapeID);
    if (changes_ != before) PackGlobals();
}

void UseWalk::of_fonts() {
    ChangeFontUses([this](FontUse& use) { renumber_font(use); }, false);
}

void UseWalk::inside_shapes(int16_t kind) {
    if (kind == kFontTag) ChangeFontsInShapes([this](FontUse& use) { renumber_font(use); });
    if (kind != kShapeTag) return;
    ChangeShapeInstructions(kPathLineCaps, [this](PATHDATA* values) {
        constexpr int kStartValue = 1, kEndValue = 2;
        LINECAP caps = LineCapsOf(values);
        const int before = changes_;
        if (caps.start == kCapCustomArrow) renumber(caps.start_value);
        if (caps.end == kCapCustomArrow) renumber(caps.end_value);
        if (changes_ != before) values[kStartValue] = caps.start_value, values[kEndValue] = caps.end_value;
    });
}

struct WalkOfKind {
    int16_t kind;
    void (UseWalk::*walk)();
    bool is_heard = false;  // in the times and the order of the music
};
constexpr WalkOfKind kWalksOfKinds[] = {
    {kArticulationTag, &UseWalk::of_articulations, true},
    {kChordSuffixTag, &UseWalk::of_chord_suffixes},
    {kPercussionMapTag, &UseWalk::of_percussion_maps},
    {kExecShapeTag, &UseWalk::of_executable_shapes, true},
    {kFontTag, &UseWalk::of_fonts},
    {kFrettedInstrumentTag, &UseWalk::of_fretted_instruments},
    {kFretStyleTag, &UseWalk::of_fret_styles},
    {kShapeTag, &UseWalk::of_shapes, true},
    {kLineStyleTag, &UseWalk::of_line_styles},
    {kShapeExpressionTag, &UseWalk::of_shape_expressions, true},
    {kTextExpressionTag, &UseWalk::of_text_expressions, true},
    {kTextRepeatDefinitionTag, &UseWalk::of_text_repeats, true},
};

const WalkOfKind* walk_of_kind(int16_t kind) {
    const WalkOfKind* row = std::ranges::find(kWalksOfKinds, kind, &WalkOfKind::kind);
    return row == std::end(kWalksOfKinds) ? nullptr : row;
}

// What an operation does to a use. `found` tells that one had the number.
NewNumber numbers_after(LIBOP operation, uint16_t number, int16_t argument, bool& found) {
    return [=, &found](uint16_t used) {
        found |= used == number;
        if (operation == kShiftUses && used >= number) return uint16_t(used + argument);
        if (operation == kReplaceUses && used == number) return uint16_t(argument);
        if (operation == kDeleteUses && used == number) return uint16_t(0);
        return used;
    };
}

}  // namespace

bool IsLibraryKind(int16_t kind) { return walk_of_kind(kind) != nullptr; }

void RenumberUses(int16_t kind, const NewNumber& new_number, bool in_shapes) {
    const WalkOfKind* row = walk_of_kind(kind);
    if (!row) return;
    UseWalk uses(new_number);
    (uses.*row->walk)();
    if (in_shapes) uses.inside_shapes(kind);
    RenumberPresets(kind, new_number);
    if (row->is_heard && uses.changed_any()) notices::times_changed(kind == kTextRepeatDefinitionTag);
}

bool FindLibraryAssignment(int16_t kind, uint16_t number, LIBOP operation, int16_t argument, bool in_shapes) {
    if (!IsLibraryKind(kind)) return false;
    if (operation == kCanDeleteUses) return !in_shapes || FindInShapes(kind, number, operation);
    bool found = false;
    RenumberUses(kind, numbers_after(operation, number, argument, found),
                 in_shapes && operation != kDeleteUses);
    return found;
}

bool FindInShapes(int16_t kind, uint16_t number, LIBOP operation, int16_t argument) {
    if (operation == kDeleteUses) return false;
    bool found = false;
    UseWalk(numbers_after(operation, number, argument, found)).inside_shapes(kind);
    return operation == kCanDeleteUses ? !found : found;
}
