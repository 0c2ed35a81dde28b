#include "support/score_marks.h"

#include <algorithm>
#include <cctype>
#include <iomanip>
#include <map>
#include <sstream>
#include <stdexcept>

#include "engine/engraving/expressions/text_expression.h"
#include "engine/engraving/items/lyric_lines.h"
#include "engine/graphics/fonts/document_fonts.h"
#include "engine/graphics/fonts/font_annotation.h"
#include "engine/graphics/fonts/font_metrics.h"
#include "engine/graphics/fonts/typed_text.h"
#include "engine/records/tags.h"
#include "engine/score/frames/frame.h"
#include "engine/score/marks/articulations.h"
#include "engine/score/marks/baselines.h"
#include "engine/score/marks/chords.h"
#include "engine/score/marks/expression_assignments.h"
#include "engine/score/marks/expressions.h"
#include "engine/score/marks/lyrics.h"
#include "engine/score/marks/text_blocks.h"
#include "engine/score/measures/measure.h"
#include "engine/score/pitch/key.h"
#include "engine/score/staves/staff_lists.h"
#include "engine/store/options/option_variables.h"
#include "engine/store/tables/entries.h"
#include "engine/store/tables/others.h"
#include "engine/store/tables/raw_texts.h"
#include "engine/text/caret_text.h"
#include "engine/text/stored_texts.h"
#include "engine/text/syllables.h"

namespace support {
namespace {

constexpr std::string_view kLetters = "CDEFGAB";

bool take(std::istream& in, char wanted) { return in.peek() == wanted && in.get(); }

// ---- articulations

// Their characters in the music font, over and under the notes.
struct ArticulationKind {
    char mark;
    uint8_t above, below;
    ArticulationPlace place;
    int16_t distance;
    uint16_t flags;
};
constexpr ArticulationKind kArticulations[] = {
    {'.', 111, 153, kArticulationNoteSide, 12, 0},
    {'-', 45, 95, kArticulationNoteSide, 12, 0},
    {'>', 62, 154, kArticulationByLayer, 12, kArticulationOutsideStaff},
    {'^', 94, 118, kArticulationAbove, 12, kArticulationOutsideStaff},
    {'U', 85, 117, kArticulationByLayer, 12, kArticulationOutsideStaff},
};

ARTICULATION definition_of(const ArticulationKind& kind) {
    ARTICULATION definition;
    definition.SetOrvenaFontMain(OrvenaFonts[kFontMusic]);
    definition.SetOrvenaFontAlt(OrvenaFonts[kFontMusic]);
    definition.set_main_character(kind.above);
    definition.set_alt_character(kind.below);
    definition.articFlags = uint16_t(int(kind.place) | kArticulationAutoHeight | kArticulationCentred |
                                     kAltSymbolBelow | kind.flags);
    if (!kind.flags) definition.shapeFlags = kArticulationInSpace;
    definition.defVert = kind.distance;
    return definition;
}

ArticAssign new_articulation(const ArticulationKind& kind) {
    constexpr int16_t kNotehead = 28;  // OVPU
    const ARTICULATION wanted = definition_of(kind);
    int16_t number = 0;
    while (ARTICULATION::SweepArticulations(number) && !(ARTICULATION(number) == wanted)) {
    }
    if (!number) wanted.SaveArticulation(number = ARTICULATION::GetNewArticCmper());
    const ORVENAFONT& font = OrvenaFonts[kFontMusic];
    const EFRECT box = GetCharBox(MetricsOf(font), kind.above, float(font.size * kOvpuPerPoint));
    ArticAssign assignment;
    assignment.articNum = uint16_t(number);
    assignment.horzOffset = int16_t((kNotehead - box.left - box.right) / 2);
    assignment.vertOffset = kind.distance;
    return assignment;
}

// ---- chord symbols

void set_tone(std::istream& in, const EKeySig& key, int& degree, int& alteration, bool& lowercase) {
    const char letter = char(in.get());
    lowercase = std::islower(letter);
    const size_t step = kLetters.find(char(std::toupper(letter)));
    if (step == std::string_view::npos) throw std::invalid_argument("a chord begins with a letter");
    alteration = -key.GetAlteration(int(step));
    while (take(in, '#')) ++alteration;
    while (take(in, 'b')) --alteration;
    degree = int(step + 14 - size_t(key.tonic_offset() + 7)) % 7;
}
std::string tone_text(const EKeySig& key, int degree, int alteration, bool lowercase) {
    const int step = (degree + key.tonic_offset() + 14) % 7,
              accidental = alteration + key.GetAlteration(step);
    const char letter = kLetters[size_t(step)];
    return char(lowercase ? std::tolower(letter) : letter) +
           std::string(size_t(std::abs(accidental)), accidental < 0 ? 'b' : '#');
}

std::string suffix_text(uint16_t number) {
    std::string text;
    CHSUFFIX character;
    for (int16_t i = 0; number && character.LoadChordSuffix(number, i); ++i)
        text += char(character.character);
    return text;
}
uint16_t suffix_number(const std::string& text) {
    if (text.empty()) return 0;
    uint16_t number = 0;
    for (int16_t inci = 0; CHSUFFIX::SweepChordSuffix(number, inci);)
        if (suffix_text(number) == text) return number;
    number = CHSUFFIX::GetNewChordSuffixID();
    const ORVENAFONT& font = OrvenaFonts[kFontChordSuffixes];
    float x = 0;
    for (const char c : text) {
        CHSUFFIX character;
        character.character = uint8_t(c);
        character.horz = int16_t(x);
        character.SetOrvenaFont(font);
        character.SaveChordSuffix(number, -1);
        x += MetricsOf(font).GetCharWidth(uint8_t(c), float(font.size * kOvpuPerPoint));
    }
    return number;
}

ChordAssign read_chord(const std::string& text, const EKeySig& key) {
    std::istringstream in(text);
    ChordAssign chord;
    chord.chordVert = 0;  // on the baseline
    int degree, alteration;
    bool lowercase;
    set_tone(in, key, degree, alteration, lowercase);
    chord.set_root_degree(degree);
    chord.set_root_alteration(alteration);
    set_bits(chord.rootWord, kChordRootLowercase, lowercase);
    std::string suffix;
    std::getline(in, suffix, '/');
    chord.suffix = suffix_number(suffix);
    if (in.peek() != EOF) {
        set_tone(in, key, degree, alteration, lowercase);
        chord.set_bass_degree(degree);
        chord.set_bass_alteration(alteration);
        set_bits(chord.bassWord, kChordBassLowercase, lowercase);
        chord.bassWord |= kChordPlaysBass | kChordShowsBass;
    }
    return chord;
}
std::string chord_text(const ChordAssign& chord, const EKeySig& key) {
    std::string text =
        tone_text(key, chord.root_degree(), chord.root_alteration(), chord.rootWord & kChordRootLowercase) +
        suffix_text(chord.suffix);
    if (chord.bassWord & kChordShowsBass)
        text += '/' + tone_text(key, chord.bass_degree(), chord.bass_alteration(),
                                chord.bassWord & kChordBassLowercase);
    return text;
}

// ---- expressions

// Dynamics are characters of the music font.
constexpr std::pair<std::string_view, uint8_t> kDynamics[] = {
    {"ppp", 141}, {"pp", 142},  {"p", 112},  {"mp", 143}, {"mf", 144}, {"f", 102},
    {"ff", 70},   {"fff", 149}, {"fp", 150}, {"sf", 151}, {"sfz", 90},
};

constexpr char kDynamicAbove = '^';

std::string expression_text(int16_t number) {
    const TextExprDef definition(number);
    std::string text;
    for (CaretTextReader piece(get_text(kExpressionText, NEWTEXTBLOCK(definition.text_block()).rawText),
                               {.font = GetDefaultSyllFont(kExpressionText)});
         piece.next();) {
        const auto dynamic = std::ranges::find_if(kDynamics, [&](const auto& known) {
            return piece.characters == std::string_view(reinterpret_cast<const char*>(&known.second), 1);
        });
        if (piece.style.font.id != kMusicFontID || dynamic == std::end(kDynamics)) {
            text += FromDocumentText(piece.characters, piece.style.font.id);
            continue;
        }
        if (definition.measVertRef == kFromUpperBaseline) text += kDynamicAbove;
        text += dynamic->first;
    }
    TextExpression whole;
    if (!whole.LoadTextExpressionForDiffing(number) || !whole.has(kTextHasEnclosure)) return text;
    return whole.enclosure.shape() == kEnclosedInEllipse ? '(' + text + ')' : '[' + text + ']';
}

// Answers its text.
std::string make_dynamic(TextExprDef& definition, uint8_t character, bool above) {
    constexpr int16_t kHalfHead = 14, kOverEntry = 36, kUnderEntry = -60, kCloser = -36;
    const int16_t lift = above ? kCloser : int16_t(0);
    definition.SetMeasExprAlign(
        {kAtTime, kExprCentre, kHalfHead, above ? kFromUpperBaseline : kFromLowerBaseline, lift});
    definition.SetNoteExprAlign({kCentredOnHeads, kExprCentre, 0,
                                 above ? kAboveBaselineAndEntry : kBelowBaselineAndEntry, lift,
                                 above ? kOverEntry : kUnderEntry});
    return CreateFontFormatString(kMusicFontID) + CreateSizeFormatString(OrvenaFonts[kFontMusic].size) +
           char(character);
}

// Tempo words and rehearsal marks are bold, other words italic.
std::string make_words(TextExprDef& definition, const std::string& words) {
    constexpr int16_t kOverEntry = 24, kCloser = -36;
    const bool bold = !std::islower(uint8_t(words[0]));
    definition.measVertRef = kFromUpperBaseline;
    definition.noteVertRef = kAboveBaselineAndEntry, definition.noteEntryOffset = kOverEntry;
    if (!bold) definition.measVertOffset = definition.noteVertOffset = kCloser;
    return CreateEfxFormatString(bold ? kFontBold : kFontItalic) +
           ToDocumentText(words, OrvenaFonts[kFontExpressions].id);
}

void enclose(TextExprDef& definition, int16_t number, bool round) {
    constexpr int16_t kCircle = 3, kMargin = 14;
    definition.exprFlags |= kTextHasEnclosure;
    definition.measAlignType = kAtBarline, definition.measJustify = kExprCentre;
    ENCLSPEC enclosure;
    enclosure.ResetEnclosure();
    if (round) enclosure.SetEnclosureType(kCircle);
    if (!round) enclosure.horzMargin = enclosure.vertMargin = kMargin;
    SaveOther(kTextExpressionEnclosureTag, uint16_t(number), 0, &enclosure);
}

int16_t expression_number(const std::string& text) {
    for (int16_t number = 0; TextExprDef::Sweep(number);)
        if (expression_text(number) == text) return number;
    const int16_t number = TextExprDef::GetNewTextExpressionCmper();
    const bool above = text.starts_with(kDynamicAbove), round = text.starts_with('(');
    const bool enclosed = round || text.starts_with('[');
    const auto dynamic =
        std::ranges::find(kDynamics, text.substr(above), &std::pair<std::string_view, uint8_t>::first);
    TextExprDef definition;
    NEWTEXTBLOCK block;
    block.SetTextTag(kExpressionText);
    block.rawText =
        CreateRawTextBlock(dynamic != std::end(kDynamics)
                               ? make_dynamic(definition, dynamic->second, above)
                               : make_words(definition, enclosed ? text.substr(1, text.size() - 2) : text),
                           kExpressionText);
    if (enclosed) enclose(definition, number, round);
    definition.content = block.SaveNEWTEXTBLOCK(0);
    definition.SaveTextExpression(number);
    return number;
}

std::string quoted(const std::string& text) { return '"' + text + '"'; }

int16_t top_staff_list() {
    ShowStaffList list;
    list.score.AddItem(SHOW_ON_TOP_STAFF);
    list.parts.AddItem(SHOW_ON_TOP_STAFF);
    return list.FindOrCreateStaffList(true);
}

// ---- lyrics

const std::pair<std::string_view, int16_t> kLyrics[] = {
    {"verse", kVerseTag}, {"chorus", kChorusTag}, {"section", kSectionTag}};

// Calls with each note of the first layer that can have a syllable.
template <class Visit>
void visit_sung(int16_t staff, Visit visit) {
    for (int16_t measure = 1; measure <= CountMeasures(); ++measure) {
        TGRAF frame;
        frame.fetch_GHFRAME(staff, measure, 0, true);
        for (int16_t i = 0; i < frame.CountEntries(); ++i) {
            const TENTRY& entry = *frame.entry(i);
            const bool is_tied = std::all_of(entry.notes, entry.notes + entry.numNotes,
                                             [](const ENOTE& note) { return note.has(kTieEnd); });
            if (entry.is_note() && !entry.IsGraceNote() && !entry.IsVoice2() && !is_tied) visit(entry.entnum);
        }
    }
}

// "le-", when the word goes on
std::string syllable_text(int16_t tag, const LYRDATA& lyric) {
    const auto found = LockSyllable(lyric_text_kind(tag), uint16_t(lyric.lyric_number()), lyric.syllable);
    if (!found) return "?";
    TEXTSTYLE style = found->style;
    SyllableEnd end;
    const std::string_view rest = NextSyllable(found->syllable, style, &end);
    std::string text(found->syllable.substr(0, found->syllable.size() - rest.size()));
    text.erase(text.find_last_not_of(" -_") + 1);
    return text + (end.hyphen ? "-" : "");
}

}  // namespace

std::string read_quoted(std::istream& in) {
    std::string text;
    if (!take(in, '"') || !std::getline(in, text, '"') || in.eof())
        throw std::invalid_argument("a text without an end: " + text);
    return text;
}

void EntryMarks::read(std::istream& in) {
    while (in.good()) {
        if (in.peek() == '"') {
            expressions.push_back(read_quoted(in));
        } else if (take(in, '[')) {
            std::getline(in, chord, ']');
        } else if (std::ranges::count(kArticulations, char(in.peek()), &ArticulationKind::mark)) {
            articulations += char(in.get());
        } else {
            break;
        }
    }
}

void EntryMarks::announce(TENTRY& entry) const {
    if (!articulations.empty()) entry.flags |= kHasArticulations;
    if (!chord.empty()) entry.flags |= kHasChords;
    if (!expressions.empty()) entry.flags2 |= kHasNoteExpressions;
}

void EntryMarks::save(int32_t entry, const EKeySig& key) const {
    for (const char mark : articulations)
        new_articulation(*std::ranges::find(kArticulations, mark, &ArticulationKind::mark))
            .CreateArticAssign(entry);
    if (!chord.empty()) {
        SetStandardBaselines();
        read_chord(chord, key).CreateChordAssign(entry);
    }
    for (const std::string& text : expressions) {
        NoteExprAssign assignment;
        assignment.exprID = expression_number(text);
        assignment.noteAssignFlags = kNoteExpressionIsText;
        assignment.SaveExprAssign(entry, -1);
    }
}

std::string marks_text(const TENTRY& entry, const EKeySig& key) {
    std::string text;
    ArticAssign articulation;
    for (int16_t i = 0; articulation.LoadArticAssign(entry.entnum, i); ++i) {
        const uint8_t character = ARTICULATION(int16_t(articulation.articNum)).main_character();
        const auto kind = std::ranges::find(kArticulations, character, &ArticulationKind::above);
        text += kind == std::end(kArticulations) ? '?' : kind->mark;
    }
    ChordAssign chord;
    for (int16_t i = 0; chord.LoadChordAssign(entry.entnum, i); ++i)
        text += '[' + chord_text(chord, key) + ']';
    NoteExprAssign expression;
    for (int16_t i = 0; expression.LoadExprAssign(entry.entnum, i); ++i)
        text += quoted(expression_text(expression.exprID));
    return text;
}

void add_expression(int16_t measure, int16_t staff, ODU position, const std::string& text) {
    MeasExprAssign assignment;
    assignment.exprID = expression_number(text);
    assignment.horzOffset = int16_t(position.value);
    assignment.staffOrList = staff ? staff : top_staff_list();
    if (staff) assignment.assignFlags = kExpressionOnOneStaff;
    assignment.CreateExprAssignAndUpdateMeasFlag(measure);
}

std::string expressions_text(int16_t measure, int16_t staff, ODU from, ODU to) {
    std::string text;
    MeasExprAssign assignment;
    for (int16_t i = 0; assignment.LoadExprAssign(measure, i); ++i) {
        const ODU at(assignment.horzOffset);
        if ((assignment.has(kExpressionOnOneStaff) ? assignment.staffOrList : 0) == staff && at >= from &&
            at < to)
            text += ' ' + quoted(expression_text(assignment.exprID));
    }
    return text;
}

bool is_lyric(const std::string& name) {
    return std::ranges::any_of(kLyrics, [&](const auto& kind) { return kind.first == name; });
}

void add_lyric(int16_t staff, const std::string& name, int number, const std::string& syllables) {
    const int16_t tag =
        std::ranges::find(kLyrics, name, &std::pair<std::string_view, int16_t>::first)->second;
    std::istringstream in(syllables);
    std::vector<std::string> words;
    std::string text;
    for (std::string word; in >> word;) {
        words.push_back(word);
        if (word != "_") text += word + (word.ends_with('-') ? "" : " ");
    }
    if (!text.empty() && text.back() == ' ') text.pop_back();
    LYRDATA lyric;
    lyric.set_lyric_number(number);
    lyric.syllable = int16_t(append_text(lyric_text_kind(tag), uint16_t(number), ToDocumentText(text)));
    SetStandardBaselines();
    size_t next = 0;
    visit_sung(staff, [&](int32_t number) {
        if (next == words.size() || words[next++] == "_") return;
        HENTRY entry(number);
        entry.flags |= kHasLyrics;
        entry.SaveEntry();
        lyric.SaveLyricData(tag, number, -1);
        ++lyric.syllable;
    });
    UpdateHyphensAndWordExtensions(true, true, staff, true);
}

std::vector<std::string> lyrics_text(int16_t staff) {
    std::map<std::pair<size_t, int>, std::string> lines;  // by kind and number
    int sung = 0;
    visit_sung(staff, [&](int32_t entry) {
        for (size_t kind = 0; kind < std::size(kLyrics); ++kind) {
            const int16_t tag = kLyrics[kind].second;
            LYRDATA lyric;
            for (int16_t i = 0; lyric.LoadLyricData(tag, entry, i); ++i) {
                std::string& line = lines[{kind, lyric.lyric_number()}];
                for (auto words = std::ranges::count(line, ' '); words < sung; ++words) line += " _";
                line += ' ' + syllable_text(tag, lyric);
            }
        }
        ++sung;
    });
    std::vector<std::string> text;
    for (const auto& [kind, line] : lines)
        text.push_back(std::string(kLyrics[kind.first].first) + ' ' + std::to_string(kind.second) + ':' +
                       line);
    return text;
}

}  // namespace support
