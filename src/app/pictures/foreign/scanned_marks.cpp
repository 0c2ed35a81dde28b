#include "app/pictures/foreign/scanned_marks.h"

#include <algorithm>
#include <utility>

#include "app/pictures/foreign/foreign_texts.h"
#include "app/tools/lyrics/current_lyric.h"
#include "engine/engraving/items/chord_text.h"
#include "engine/layout/asks.h"
#include "engine/layout/spacing/spacing.h"
#include "engine/score/entries/entry.h"
#include "engine/score/entries/tuplets.h"
#include "engine/score/marks/chords.h"
#include "engine/score/marks/expressions.h"
#include "engine/score/marks/smart_shape_kinds.h"
#include "engine/score/measures/beat_chart.h"
#include "engine/score/pitch/pitch.h"
#include "engine/store/options/option_variables.h"

bool SSPostItem::Execute(ImportDocumentLibrary::ImportDocument& document, bool last_time) {
    auto* score = dynamic_cast<SmartScoreDocument*>(&document);
    if (!score) return true;
    if (last_time) finish(*score);
    return last_time || apply(*score);
}

namespace {

constexpr char kDeleted = '\xFF';

// Characters that the file writes otherwise.
template <size_t N>
std::string converted(std::string_view text, const std::pair<char, char> (&map)[N]) {
    std::string result(text);
    for (const auto& [from, to] : map) {
        if (to == kDeleted)
            std::erase(result, from);
        else
            std::ranges::replace(result, from, to);
    }
    return result;
}

}  // namespace

// ---- on single notes

bool SSPostItemAccidental::apply(SmartScoreDocument& score) {
    ENOTE* note = score.GetCurrentNote();
    if (!note) return false;
    const EKeySig key(score.staves.Staff2Inst(score.staff), score.measure);
    const int step = pitch_step(note->tcd);
    const bool is_known = sign >= kDoubleFlat && sign <= kDoubleSharp;
    PackTCD(*note, step,
            pitch_alteration(note->tcd) - key.GetAlteration(step + key.tonic_offset()) +
                (is_known ? sign - kNatural : 0));
    note->set(kAccidentalShown, true);
    if (in_parentheses) note->set(kAccidentalForced, true);
    return true;
}

bool SSPostItemArtic::apply(SmartScoreDocument& score) {
    TENTRY* entry = score.current_entry();
    if (entry) score.NewArticulation(*entry, definition, x, y);
    return entry;
}

bool SSPostItemBeam::apply(SmartScoreDocument& score) {
    TENTRY* entry = score.current_entry();
    if (entry) set_bits(entry->flags, kBeamStart, false);
    return entry;
}

bool SSPostItemTie::apply(SmartScoreDocument& score) {
    ENOTE* note = score.GetCurrentNote();
    if (note) note->set(kTieStart, true);
    return note;
}

// ---- texts

SSPostItemChord::SSPostItemChord(std::string_view text)
    : text_(converted(text, {{'@', 'b'}, {'*', '\xF7'}, {'%', '\xBF'}})) {}

bool SSPostItemChord::apply(SmartScoreDocument& score) {
    constexpr int16_t kIndent = 12;
    TENTRY* entry = score.current_entry();
    if (!entry) return false;
    const int16_t staff = score.staves.Staff2Inst(score.staff);
    ChordAssign chord;
    if (ChordStringToChord(chord, nullptr, text_, EKeySig(staff, score.measure)) == kNoChordText) return true;
    chord.chordHorz = chord.fretHorz = kIndent;
    chord.chordVert = ImportGetLineaddForNewChord(entry->entnum, chord.chordVert, false);
    chord.fretVert = ImportGetLineaddForNewChord(entry->entnum, chord.fretVert, true);
    chord.CreateChordAssign(entry->entnum);
    entry->flags |= kHasChords;
    if (ApplyAutomaticSpacing(score.measure, score.measure, staff)) NewUpdateMusicView(kUpdateSoon);
    return true;
}

SSPostItemLyric::SSPostItemLyric(std::string_view text, int16_t font, int16_t verse)
    : text_(converted(text, {{'\\', kDeleted}})), font_(font), verse_(verse) {}

bool SSPostItemLyric::apply(SmartScoreDocument& score) {
    if (verse_ < 0 || verse_ >= LyricData::kMostLyrics) return true;
    TENTRY* entry = score.current_entry();
    if (!entry || entry->entnum == last_entry_) return false;
    last_entry_ = entry->entnum;
    const size_t hyphen = text_.find('-'), end = hyphen == text_.npos ? text_.size() : hyphen + 1;
    ImportLyricSyllable(*entry, std::string_view(text_).substr(0, end),
                        score.GetOrvenaFont(font_, false).value_or(OrvenaFonts[kFontVerses]),
                        {kVerseTag, int16_t(verse_ + 1)});
    text_.erase(0, end);
    return text_.empty();
}

// ---- over several notes

bool SSPostItemTuplet::apply(SmartScoreDocument& score) {
    if (notes <= 0 || in_time_of <= 0) return true;
    if (first_entry_ && is_open) return false;
    const TENTRY* last = score.current_entry();
    if (!last) return false;
    if (!first_entry_) first_entry_ = last->entnum, start_ = last->elldur;
    if (is_open) return false;
    TUPLETDEF tuplet(DefaultTuplet);
    tuplet.symbolicNum = uint16_t(notes);
    tuplet.refNum = uint16_t(in_time_of);
    tuplet.symbolicDur = tuplet.refDur =
        saturated<int16_t>(((last->elldur + last->duration - start_) / notes).value);
    TENTRY* first = score.FindEntryByNumber(score.staff, score.measure, first_entry_);
    if (first && tuplet.symbolicDur > 0) score.MakeTuplet(*first, tuplet);
    return true;
}

bool SSPostItemSmartShape::is_slur() const { return GetShapeKind(kind).has(kKindIsSlur); }

bool SSPostItemSmartShape::apply(SmartScoreDocument& score) {
    if (first_entry_ && last_entry_) return false;
    const TENTRY* entry = score.current_entry();
    if (!entry) return false;
    if (!first_entry_) first_entry_ = entry->entnum;
    if (!end.measure || end.measure != score.measure) return false;
    last_entry_ = entry->entnum;
    return is_slur() && last_entry_ != first_entry_ &&
           score.CreateEntryBasedSmartShape(staff, start.measure, first_entry_, end.measure, last_entry_,
                                            kind);
}

void SSPostItemSmartShape::finish(SmartScoreDocument& score) {
    constexpr OVPU kUnderItsPlace = 96;
    if (end.measure <= 0) return;
    const int16_t on = score.staves.Staff2Inst(staff);
    const auto x = [&](const End& of) {
        return OduToOvpu(on, of.measure, of.time, 0, kFromMusicStart | kAlsoBeforeMeasure) +
               score.to_ovpu(of.x);
    };
    const bool is_hairpin = GetShapeKind(kind).has(kKindIsHairpin);
    const OVPU lower = is_slur() ? kUnderItsPlace : OVPU(0);
    score.CreateOduBasedSmartShape(staff, start.measure, x(start), -score.to_ovpu(start.y) - lower,
                                   end.measure, x(end), -score.to_ovpu(is_hairpin ? start.y : end.y) - lower,
                                   kind);
}

// ---- over a staff

namespace {

// A metronome mark's characters of the music font.
std::string note_text(ODU beat) {
    constexpr std::pair<int, char> kNotes[] = {{256, 'x'}, {512, 'e'}, {1024, 'q'}, {2048, 'h'}, {4096, 'w'}};
    constexpr char kDot = 'k';
    const auto is_within = [&](const auto& note) { return beat >= note.first && beat < 2 * note.first; };
    const auto note = std::ranges::find_if(kNotes, is_within);
    if (note == std::end(kNotes)) return "q";
    std::string text(1, note->second);
    int rest = beat.value - note->first;
    for (int dot = note->first / 2; dot && rest >= dot; rest -= dot, dot /= 2) text += kDot;
    return text;
}

std::string number_text(int16_t number) {
    constexpr char kDigits[] = "\xBC\xC1\xAA\xA3\xA2\xB0\xA4\xA6\xA5\xBB";
    std::string text = std::to_string(number);
    for (char& digit : text) digit = kDigits[digit - '0'];
    return text;
}

}  // namespace

bool SSPostItemDynamicTempoMarking::apply(SmartScoreDocument& score) {
    constexpr char kEquals = '\xC8';
    constexpr int16_t kMetronomeSize = 24;
    constexpr size_t kMostCharacters = 96;
    ORVENAFONT font = OrvenaFonts[kFontExpressions];
    ExprPlay play;
    std::string text(score.text_at(marking.text).value_or(""));
    if (marking.text < 0) {
        font = OrvenaFonts[kFontMusic];
        font.size = kMetronomeSize;
        const ODU beat = SmartScoreDocument::Rational2Odus(marking.beat);
        text = note_text(beat) + kEquals;
        if (marking.tempo > 0) {
            text += number_text(marking.tempo);
            play = {.type = kPlayTempo, .value = marking.tempo};
            if (beat > 0 && beat != kQuarterNote)
                play.second = saturated<int16_t>(beat.value), play.hasSecond = true;
        }
    }
    if (text.empty()) return true;
    const int16_t expression = CreateForeignExpression(text.substr(0, kMostCharacters), font, play);
    const bool has_place = staff >= 1 && staff <= SmartScoreDocument::kStaves;
    const SSStaffPlace place = has_place ? score.staff_places[staff - 1] : SSStaffPlace();
    const ODU at(time >= 0 && time < int16_t(std::size(place.times)) ? place.times[time] : 0);
    score.CreateDynamic(expression, staff, measure, at, -score.to_ovpu(marking.height + place.height));
    return true;
}
