#include "libraries/score_of_uses.h"

#include <cctype>
#include <map>
#include "engine/engraving/expressions/shape_expression.h"
#include "engine/engraving/expressions/text_expression.h"
#include "engine/graphics/fonts/document_fonts.h"
#include "engine/libraries/definitions/duplicates.h"
#include "engine/libraries/definitions/elements.h"
#include "engine/records/fret_style.h"
#include "engine/records/text_kinds.h"
#include "engine/reports/page.h"
#include "engine/score/chords/fret_group.h"
#include "engine/score/entries/note_alterations.h"
#include "engine/score/entries/note_details.h"
#include "engine/score/marks/articulations.h"
#include "engine/score/marks/chords.h"
#include "engine/score/marks/expression_assignments.h"
#include "engine/score/marks/line_styles.h"
#include "engine/score/marks/metatools.h"
#include "engine/score/marks/smart_shape.h"
#include "engine/score/measures/measure.h"
#include "engine/score/measures/measure_numbers.h"
#include "engine/score/measures/measure_rests.h"
#include "engine/score/measures/text_repeats.h"
#include "engine/score/performance/exec_shape.h"
#include "engine/score/pitch/fretted_instruments.h"
#include "engine/score/pitch/key.h"
#include "engine/score/pitch/percussion.h"
#include "engine/score/staves/staff.h"
#include "engine/score/staves/staff_groups.h"
#include "engine/score/staves/staff_styles.h"
#include "engine/store/caret_commands.h"
#include "engine/store/options/option_variables.h"
#include "engine/store/options/options.h"
#include "engine/store/parts/part_definition.h"
#include "engine/store/tables/arrays.h"
#include "engine/store/tables/details.h"
#include "engine/store/tables/entries.h"
#include "engine/store/tables/entry_details.h"
#include "engine/store/tables/others.h"
#include "engine/store/tables/raw_texts.h"
#include "engine/text/caret_text.h"
#include "engine/text/style_list.h"
#include "platform/drawing/images.h"
#include "support/edit_checks.h"
#include "support/records.h"
#include "support/score_picture.h"
#include "support/score_text.h"
#include "support/support.h"

namespace {

using Order = std::string;

class BuiltScore {
public:
    BuiltScore(int16_t kind, const Order& order) : varied_(kind), order_(order) {
        define_all();
        use_on_notes();
        use_in_measures();
        use_on_staves();
        use_elsewhere();
        PackGlobals();
    }

private:
    Order order_of(int16_t kind) const { return kind == varied_ ? order_ : "ab"; }

    uint16_t number(int16_t kind, char look) const {
        const Order order = order_of(kind);
        size_t at = order.find(char(std::toupper(look)));
        if (at == order.npos) at = order.find(look);
        return uint16_t(at + 1 + (kind == kFontTag ? kOwnFonts : 0));
    }
    uint16_t a(int16_t kind) const { return number(kind, 'a'); }
    uint16_t b(int16_t kind) const { return number(kind, 'b'); }
    ORVENAFONT font(char look) const { return {int16_t(number(kFontTag, look)), 14, 0}; }

    static std::string font_command(const ORVENAFONT& font) {
        TEXTSTYLE_LISTELEM element;
        element.style.font = font;
        return GetCaret(kCaretFont, element, false);
    }

    // Texts and lists are numbered as they are made: by look, so that the order doesn't change them.
    void define_all() {
        for (const char look : {'a', 'b', 'u', 'A', 'B'})
            for (const int16_t kind : {kFontTag, kShapeTag, kLineStyleTag, kArticulationTag, kChordSuffixTag,
                                       kPercussionMapTag, kExecShapeTag, kFrettedInstrumentTag, kFretStyleTag,
                                       kShapeExpressionTag, kTextExpressionTag, kTextRepeatDefinitionTag})
                if (const size_t at = order_of(kind).find(look); at != Order::npos)
                    define(kind, int16_t(at + 1), char(std::tolower(look)));
    }

    void define(int16_t kind, int16_t at, char look) const {
        const auto id = uint16_t(at);
        const auto mark = int16_t(look == 'u' ? 3 : look - 'a' + 1);
        const char named = look == 'b' ? 'b' : 'a';  // what it uses itself
        const uint16_t shape = number(kShapeTag, named);
        const std::string word(2, look);
        if (kind == kFontTag) {
            const char* names[] = {"", "Liberation Sans", "Liberation Mono", "Unused"};
            SetOrvenaFontInfo(int16_t(kOwnFonts + at), names[mark], {});
        } else if (kind == kShapeTag) {
            EGraphicsPath path;
            path.Append_st_startobject(0, 0);
            path.Append_st_linewidth(OFIX(224));
            if (look == 'b')
                path.Append_st_setarrowhead({kCapCustomArrow, kCapCustomArrow, a(kind), a(kind)});
            path.Append_st_rlineto(OVPU(40 * mark), OVPU(30));
            path.Append_st_setfont(font(named));
            path.Append_st_drawchar(uint8_t(look));
            path.Append_st_stroke();
            path.Append_End();
            path.SaveShape(at);
        } else if (kind == kLineStyleTag) {
            SSLINESTYLE style;
            style.set_characters({uint16_t(look), font(named)});
            style.caps = {kCapCustomArrow, kCapCustomArrow, shape, b(kShapeTag)};
            style.texts[kLeftStartText] = CreateRawTextBlock(font_command(font('b')) + word, kSmartShapeText);
            style.SaveSmartShapeLineStyle(id);
        } else if (kind == kArticulationTag) {
            ARTICULATION articulation;
            articulation.set_main_character(uint8_t(look));
            articulation.SetOrvenaFontMain(font('a'));
            articulation.SetOrvenaFontAlt(font('b'));
            articulation.mainShape = shape, articulation.altShape = b(kShapeTag);
            articulation.shapeFlags = look == 'b' ? kMainSymbolIsShape : 0;
            articulation.SaveArticulation(at);
        } else if (kind == kChordSuffixTag) {
            CHSUFFIX character;
            character.character = uint16_t(look);
            character.SetOrvenaFont(font(named));
            character.SaveChordSuffix(id, 0);
            character.horz = 30;
            character.SaveChordSuffix(id, 1);
            const OTHERBLOCK tones{{uint16_t(mark)}};
            SaveOther(kSuffixPlaybackTag, id, 0, &tones);
            const uint16_t groups[2][30] = {{a(kFrettedInstrumentTag)}, {b(kFrettedInstrumentTag)}};
            SaveArrayToOthers(kFretGroupTag, id, 0, groups, sizeof groups);
            const DETAILBLOCK board{{uint16_t(mark)}};
            SaveDetail(kFretboardTag, id, 0, 0, &board);
        } else if (kind == kPercussionMapTag) {
            DRUMLIB map;
            DRUMITEM drum{.key = 60, .info = {.level = int16_t(2 * mark)}};
            drum.name[0] = look;
            map.AddDrumItem(drum);
            map.SaveDrumLib(id);
            SaveDrumLibName(id, word.c_str());
        } else if (kind == kExecShapeTag) {
            EXECSHAPE played;
            played.shape = int16_t(shape), played.step = mark, played.flags = kHasSampleList;
            played.SaveExecShape(at);
            const EXECLIST samples{{mark}};
            SaveOther(kExecShapeListTag, id, 0, &samples);
        } else if (kind == kFrettedInstrumentTag) {
            KCFretInst instrument;
            instrument.SetStringPitch(1, int16_t(60 + mark));
            instrument.SaveFretInst(id, true);
        } else if (kind == kFretStyleTag) {
            FretStyleData style;
            style.frets = int16_t(3 + mark);
            style.closedShape = style.openShape = style.mutedShape = int16_t(shape);
            style.barreShape = style.customShape = int16_t(b(kShapeTag));
            style.fretNumberFont = font('a'), style.fingerNumberFont = font('b');
            SaveArrayToOthers(kFretStyleTag, id, 0, &style, sizeof style);
        } else if (kind == kShapeExpressionTag) {
            ShapeExprDef expression;
            expression.content = shape, expression.playValue2 = mark, expression.exprFlags = kHasOwnShape;
            if (look == 'a')
                expression.exprFlags |= kHasExecShape, expression.playValue = int16_t(a(kExecShapeTag));
            expression.SaveShapeExpression(at);
            const PLAYDUMP data{{1, mark}};
            SaveOther(kShapeExpressionPlaybackTag, id, 0, &data);
        } else if (kind == kTextExpressionTag) {
            TextExpression expression;
            expression.SetCaretText(font_command(font(named)) + word);
            expression.exprFlags = kTextHasEnclosure, expression.enclosure.horzMargin = int16_t(10 * mark);
            if (look == 'b')
                expression.exprFlags |= kHasExecShape, expression.playValue = int16_t(b(kExecShapeTag));
            expression.SetDescription(word);
            expression.SaveTextExpression(at);
            NEWTEXTBLOCK block(expression.text_block());
            block.shape = shape;
            block.SaveNEWTEXTBLOCK(expression.text_block());
        } else {
            TextRepeatDef sign;
            sign.SetOrvenaFont(font(named));
            sign.SaveTextRepeatDef(at);
            TextRepeatDef::SaveText(at, word);
        }
    }

    void use_on_notes() const {
        int32_t entry = 0;
        for (const char look : {'a', 'b'}) {
            HENTRY note(entry = GetNextEntryNumber(entry));
            note.flags |= kHasArticulations | kHasChords | kHasNoteAlterations | kHasBeamAlterations;
            note.flags2 |= kHasNoteExpressions;
            note.SaveEntry();
            ArticAssign articulation;
            articulation.articNum = number(kArticulationTag, look), articulation.vertOffset = 90;
            articulation.CreateArticAssign(entry);
            ChordAssign chord;
            chord.suffix = number(kChordSuffixTag, look), chord.fretStyle = number(kFretStyleTag, look);
            chord.CreateChordAssign(entry);
            SaveArrayToOthers(kChordKeyTag, uint16_t(look), 0, &chord, sizeof chord);
            NoteExprAssign{int16_t(number(kTextExpressionTag, look)), 0, -200, 0, kNoteExpressionIsText}
                .SaveExprAssign(entry, -1);
            NoteExprAssign{int16_t(number(kShapeExpressionTag, look)), 0, -280}.SaveExprAssign(entry, -1);
            const CustomStem stem{number(kShapeTag, look)};
            for (const int16_t tag : {kCustomDownStemTag, kCustomUpStemTag})
                SaveEntryDetail(tag, entry, 0, &stem);
            NOTEALTER head;
            head.character = 'x', head.flags = kNoteheadHasFont, head.fontID = font(look).id,
            head.fontSize = 12;
            head.SaveNoteAlter(entry, 1, false);
            ACCIALTER sign;
            sign.character = 's', sign.flags = kAccidentalHasFont, sign.fontID = font(look).id,
            sign.fontSize = 9;
            sign.SaveAcciAlter(entry, 1);
        }
        for (uint16_t line = 0; SMARTSHAPE::Sweep(line);) {
            SMARTSHAPE shape(line);
            if (shape.preset() != kCustomLineShape) continue;
            shape.lineStyle = b(kLineStyleTag);
            shape.Save();
        }
        put_text(kVerseText, 1, "one " + font_command(font('b')) + "two");
    }

    void use_in_measures() const {
        for (int16_t at = 1; const char look : {'a', 'b'}) {
            MSPEC measure(++at);
            measure.SetBarline(false, kCustomBarline, number(kShapeTag, look));
            measure.SetBarline(true, kCustomBarline, b(kShapeTag));
            measure.flags2 |= kHasTextRepeats;
            measure.SaveMSPEC();
            for (const int16_t kind : {kTextExpressionTag, kShapeExpressionTag}) {
                MeasExprAssign expression;
                expression.exprID = int16_t(number(kind, look));
                expression.vertOffset = kind == kTextExpressionTag ? 60 : 140;
                expression.assignFlags = kind == kShapeExpressionTag ? kExpressionIsShape : 0;
                expression.CreateExprAssignAndUpdateMeasFlag(at);
            }
            TextRepeatAssign jump;
            jump.defNum = int16_t(number(kTextRepeatDefinitionTag, look)), jump.vertOffset = 220;
            jump.target = int16_t(a(kTextRepeatDefinitionTag));
            jump.SetRepeatAction(kRepeatToText);
            jump.SaveTextRepeatAssign(at, -1);
        }
        MeasNumbRegion numbers = MeasNumbRegion::new_region();
        numbers.fontID = font('a').id;
        numbers.SaveMeasNumbRegion(0);
    }

    void use_on_staves() const {
        STAFFSPEC tablature(2);
        tablature.fretInstrument = int16_t(a(kFrettedInstrumentTag));
        tablature.SetOrvenaFont(font('b'));
        tablature.SaveStaffSpec(2);
        STAFFSTYLE style;
        style.styleItems = kStyleSetsNotation, style.staffFlags = kStaffIsTablature;
        style.fretInstrument = int16_t(b(kFrettedInstrumentTag));
        style.SetOrvenaFont(font('a'));
        style.SaveStaffStyle(1);
        STAFFSPEC drums(3);
        drums.staffFlags |= kStaffIsPercussion;
        drums.SaveStaffSpec(3);
        for (const bool of_style : {false, true}) {
            DRUMSTAFF assignment;
            assignment.map = number(kPercussionMapTag, of_style ? 'b' : 'a');
            assignment.SaveDrumStaffAssignment(of_style, of_style ? 1 : 3);
        }
        KCPartDefinition().SavePartDefinition(1);
        for (const int16_t part : {0, 1}) {
            const StCurrentPart shown(part);
            MULTIMEASREST rest;
            rest.endMeasure = 6, rest.shapeID = int16_t(number(kShapeTag, part ? 'a' : 'b'));
            rest.Save(4);
            NEWGROUP group;
            group.firstStaff = 1, group.lastStaff = 2, group.customBarShape = uint16_t(rest.shapeID);
            group.SaveNewGroup(0, 1);
        }
    }

    void use_elsewhere() const {
        const auto preset = [](int16_t tag, uint16_t key, OTHERBLOCK words) {
            SaveOther(tag, key, 0, &words);
        };
        preset(kArticulationKeyTag, 'A', {{a(kArticulationTag)}});
        preset(kExpressionKeyTag, 'T', {{a(kTextExpressionTag), 1}});
        preset(kExpressionKeyTag, 'S', {{b(kShapeExpressionTag), 0}});
        preset(kRepeatKeyTag, 'R', {{b(kTextRepeatDefinitionTag)}});
        preset(kSmartShapeKeyTag, 'L', {{15, a(kLineStyleTag)}});
        LearnedChordDef{.suffix = b(kChordSuffixTag)}.CreateLearnedChord(1, 1);
        const OTHERBLOCK key{{12, 7}};
        SaveOther(kKeyFormatTag, 2, 0, &key);
        KEYSATTRIB{.symbolFont = font('b').id}.Save(0x0200);
        CHSUFFIX character;
        character.SetOrvenaFont(font('b'));
        character.SaveFretSuffix(1, 0);
        put_text(kFileInfoText, 1, font_command(font('a')) + "Title");

        gSSLineStyleCmp_Custom = gSSLineStyleCmp_Glissando = a(kLineStyleTag);
        gSSLineStyleCmp_TabSlide = gSSLineStyleCmp_TabBendCurve = b(kLineStyleTag);
        gDefFretStyleID = a(kFretStyleTag), gDefFretInstID = b(kFrettedInstrumentTag);
        DefaultMultiMeasRest.shapeID = int16_t(a(kShapeTag));
        ClefChart[kTrebleClef].shape = b(kShapeTag), ClefChart[kTrebleClef].flags = kClefIsShape;
        ClefChart[kBassClef].font = font('a').id, ClefChart[kBassClef].flags = kClefHasOwnFont;
        ClefChart[kBassClef].fontSize = 12;
        OrvenaFonts[kFontVerses] = font('a');
        gInsertSymInfo[0].fontID = StemConnections[0].font = font('b').id;
    }

    struct FactoryOptions {
        FactoryOptions() { ResetGlobals(); }
        ~FactoryOptions() { ResetGlobals(); }
    } options_;
    const support::Score score_{
        "4/4 C | | | |\n"
        "treble: 2c#5 2f#5 | 1g5 | 1a5\n  shapes: custom 1 2.1-3.1@-150\n  verse 1: one two\n"
        "tab: 1e4\nbass: 1c4\ntablature 2\ndistances 500 300\ntop 300"};
    int16_t varied_;
    Order order_;
};

}  // namespace

ScoreOfUses::ScoreOfUses(int16_t kind, const std::string& order)
    : score_(std::make_shared<BuiltScore>(kind, order)) {}
