#include "engine/libraries/definitions/font_uses.h"

#include "engine/libraries/definitions/record_changes.h"
#include "engine/libraries/definitions/shape_changes.h"
#include "engine/records/fret_style.h"
#include "engine/records/text_kinds.h"
#include "engine/score/entries/note_alterations.h"
#include "engine/score/marks/articulations.h"
#include "engine/score/marks/chords.h"
#include "engine/score/marks/line_styles.h"
#include "engine/score/measures/measure_numbers.h"
#include "engine/score/measures/text_repeats.h"
#include "engine/score/pitch/key.h"
#include "engine/score/staves/staff_styles.h"
#include "engine/store/caret_commands.h"
#include "engine/store/options/option_variables.h"
#include "engine/store/options/options.h"
#include "engine/store/tables/raw_texts.h"
#include "engine/text/caret_text.h"
#include "engine/text/style_list.h"
#include "engine/text/syllables.h"

namespace {

ORVENAFONT changed_font(const FontChange& change, const ORVENAFONT& font, int16_t usual_size = 0) {
    FontUse use{.font = font, .usual_size = usual_size};
    change(use);
    return use.font;
}

void change_font_fields(const FontChange& change, int16_t& id, int16_t& size, uint16_t& effects,
                        int16_t usual_size = 0) {
    const ORVENAFONT font = changed_font(change, {id, size, effects}, usual_size);
    id = font.id, size = font.size, effects = font.effects;
}

void change_font_number(const FontChange& change, int16_t& id) {
    FontUse use{.font = {id}, .has_size = false, .has_effects = false};
    change(use);
    id = use.font.id;
}

// ---- Records

void change_fonts_of_definitions(const FontChange& change) {
    const auto in_fields = [&](auto& record) {
        change_font_fields(change, record.fontID, record.fontSize, record.fontEffects);
    };
    ChangeRecords<TextRepeatDef>(kTextRepeatDefinitionTag, kFirstRecordOnly, in_fields);
    ChangeRecords<REHEARSALMARK>(kRehearsalMarkTag, kFirstRecordOnly, in_fields);
    ChangeRecords<MeasNumbRegion>(kMeasureNumberRegionTag, kFirstRecordOnly, in_fields);
    ChangeRecords<ARTICULATION>(kArticulationTag, kFirstRecordOnly, [&](ARTICULATION& articulation) {
        articulation.SetOrvenaFontMain(changed_font(change, articulation.GetOrvenaFontMain()));
        articulation.SetOrvenaFontAlt(changed_font(change, articulation.GetOrvenaFontAlt()));
    });
    for (const OtherTag tag : {kChordSuffixTag, kFretSuffixTag})
        ChangeRecords<CHSUFFIX>(tag, kRecordsInARow, [&](CHSUFFIX& character) {
            character.SetOrvenaFont(changed_font(change, character.GetOrvenaFont()));
        });
    ChangeRecords<KEYSATTRIB>(kKeyAttributesTag, kFirstRecordOnly,
                              [&](KEYSATTRIB& key) { change_font_number(change, key.symbolFont); });
    ChangeRecords<FretStyleData>(kFretStyleTag, kFirstRecordOnly, [&](FretStyleData& style) {
        style.fretNumberFont = changed_font(change, style.fretNumberFont);
        style.fingerNumberFont = changed_font(change, style.fingerNumberFont);
    });
    for (uint16_t number = 0; SSLINESTYLE::Sweep(number);) {
        SSLINESTYLE style(number);
        if (style.kind != kCharacterLineStyle) continue;
        SSLINESTYLE_CHAR_PARAMS line = style.characters();
        line.font = changed_font(change, line.font);
        if (line.font == style.characters().font) continue;
        style.set_characters(line);
        style.SaveSmartShapeLineStyle(number);
    }
}

void change_fonts_of_notes(const FontChange& change) {
    for (const OtherTag tag : {kStaffTag, kStaffStyleTag})
        ChangeRecords<STAFFSPEC_BASE>(tag, kFirstRecordOnly, [&](STAFFSPEC_BASE& staff) {
            staff.SetOrvenaFont(changed_font(change, staff.GetOrvenaFont()));
        });
    ChangeRecords<NOTEALTER>(kNoteAlterationTag, kRecordsInARow, [&](NOTEALTER& head) {
        if (head.flags & kNoteheadHasFont)
            change_font_fields(change, head.fontID, head.fontSize, head.fontEffects);
    });
    ChangeRecords<ACCIALTER>(kAccidentalAlterationTag, kRecordsInARow, [&](ACCIALTER& sign) {
        if (sign.flags & kAccidentalHasFont)
            change_font_fields(change, sign.fontID, sign.fontSize, sign.fontEffects);
    });
}

// ---- Options

int16_t usual_size_of_standard_font(int slot) {
    constexpr std::pair<int, int> kLarge[] = {{0, 3}, {5, 5}, {7, 7}, {12, 12}, {16, 29}, {34, 38}, {43, 44}};
    for (const auto& [first, last] : kLarge)
        if (slot >= first && slot <= last) return kUsualMusicSize;
    return kUsualTextSize;
}

void change_fonts_of_options(const FontChange& change) {
    const auto tables = [] { return std::tuple(OrvenaFonts, gInsertSymInfo, ClefChart, StemConnections); };
    const auto before = tables();
    for (int slot = 0; ORVENAFONT & font : OrvenaFonts)
        font = changed_font(change, font, usual_size_of_standard_font(slot++));
    for (NewInsertSymInfo& symbol : gInsertSymInfo) {
        FontUse use{.font = {symbol.fontID, 0, symbol.effects}, .has_size = false};
        change(use);
        symbol.fontID = use.font.id, symbol.effects = use.font.effects;
    }
    for (CLEFDEF& clef : ClefChart)
        if (clef.flags & kClefHasOwnFont)
            change_font_fields(change, clef.font, clef.fontSize, clef.fontEffects, kUsualMusicSize);
    for (STEMCONNECT& connection : StemConnections)
        if (connection.character) change_font_number(change, connection.font);
    if (tables() != before) PackGlobals();
}

// ---- Texts

// Writes a text anew in which each piece has the font that the change makes of its own. What is right as it
// stands keeps its bytes.
class TextFontChanger {
public:
    TextFontChanger(const FontChange& change, const ORVENAFONT& begins_in) : change_(change) {
        written_.font = begins_in;
    }

    std::string rewrite(std::string_view text, const ORVENAFONT& began_in) {
        for (CaretTextReader piece(text, {.font = began_in}); piece.next();) {
            const bool is_seen = !piece.characters.empty() || piece.insert.tag;
            const CaretCommand* command = is_seen ? nullptr : FindCaretCommand(DecodeCaret(piece.source));
            const int16_t code = command ? command->code : 0;
            if (is_seen) {
                const ORVENAFONT font = wanted(piece.style.font);
                for (const CaretCode part : {kCaretFont, kCaretSize, kCaretEffects})
                    if (value_of(part, font) != value_of(part, written_.font)) write(part, font);
                result_ += piece.source;
            } else if (code == kCaretFont || code == kCaretSize || code == kCaretEffects ||
                       code == kCaretEffect) {
                rewrite_command(code, piece.source, piece.style.font);
            } else {
                result_ += piece.source;
            }
        }
        return std::move(result_);
    }

private:
    static int value_of(int16_t code, const ORVENAFONT& font) {
        return code == kCaretFont ? font.id : code == kCaretSize ? font.size : font.effects;
    }

    ORVENAFONT wanted(const ORVENAFONT& font) const {
        return font.id < 0 ? font : changed_font(change_, font);
    }

    void rewrite_command(int16_t code, std::string_view source, const ORVENAFONT& after) {
        const ORVENAFONT font = wanted(after);
        if (value_of(code, font) == value_of(code, after)) {
            append_command(source);
        } else {
            write(code == kCaretEffect ? int16_t(kCaretEffects) : code, font);
        }
    }

    void write(int16_t code, const ORVENAFONT& font) {
        TEXTSTYLE_LISTELEM element;
        element.style.font = font;
        append_command(GetCaret(code, element, false));
    }

    void append_command(std::string_view command) {
        result_ += command;
        proc_caret(written_, command);
    }

    const FontChange& change_;
    TEXTSTYLE written_;  // at the end of the result
    std::string result_;
};

void change_fonts_of_texts(const FontChange& change, int16_t kind) {
    // The file's own texts have no looks; they name a font only for its letters.
    const ORVENAFONT before = kind == kFileInfoText ? ORVENAFONT{-1} : GetDefaultSyllFont(kind);
    const bool begins_in_option = kind != kFileInfoText && kind != kSmartShapeText;
    const ORVENAFONT after = begins_in_option ? changed_font(change, before) : before;
    const FontChange only_letters = [&](FontUse& use) { change_font_number(change, use.font.id); };
    for (uint16_t number = 0; (number = next_text(kind, number));) {
        TextFontChanger changer(kind == kFileInfoText ? only_letters : change, after);
        put_text(kind, number, changer.rewrite(get_text(kind, number), before));
    }
}

}  // namespace

void ChangeFontUses(const FontChange& change, bool in_shapes) {
    change_fonts_of_definitions(change);
    change_fonts_of_notes(change);
    if (in_shapes) ChangeFontsInShapes(change);
    // Before the options, which tell the fonts that texts begin in.
    for (int16_t kind = kVerseText; kind <= kFileInfoText; ++kind) change_fonts_of_texts(change, kind);
    change_fonts_of_options(change);
}

void ChangeFontsInShapes(const FontChange& change) {
    ChangeShapeInstructions(kPathFont, [&](PATHDATA* values) {
        const ORVENAFONT before{int16_t(values[0].whole), int16_t(values[1].whole),
                                uint16_t(values[2].whole)};
        const ORVENAFONT font = changed_font(change, before, kUsualTextSize);
        if (font == before) return;
        values[0] = int32_t(font.id), values[1] = int32_t(font.size), values[2] = int32_t(font.effects);
    });
}
