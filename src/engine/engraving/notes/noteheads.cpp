#include "engine/engraving/notes/noteheads.h"

#include <algorithm>
#include <climits>

#include "engine/graphics/contexts/context.h"
#include "engine/graphics/contexts/gstate.h"
#include "engine/graphics/contexts/scaling.h"
#include "engine/graphics/fonts/default_fonts.h"
#include "engine/score/entries/note_shapes.h"
#include "engine/score/frames/frame.h"
#include "engine/score/pitch/percussion.h"
#include "engine/score/pitch/pitch.h"
#include "engine/store/options/option_variables.h"

namespace {

constexpr OVPU kStemlessSecond = 5;  // how far the heads of a second overlap without a stem between them

int16_t head_symbol(ODU duration) {
    return duration >= 2 * kWholeNote ? kSymbolDoubleWholeHead
           : duration >= kWholeNote   ? kSymbolWholeHead
           : duration >= 2048         ? kSymbolHalfHead
                                      : kSymbolQuarterHead;
}
// Of slashes and rhythms that stand in the place of notes.
int16_t replaced_symbol(const TENTRY& entry) {
    if (entry.noteheadMode == kSlashes) return kSymbolSlashHead;
    return entry.duration >= 2 * kWholeNote ? kSymbolRhythmicDoubleWholeHead
           : entry.duration >= kWholeNote   ? kSymbolRhythmicWholeHead
           : entry.duration >= 2048         ? kSymbolRhythmicHalfHead
                                            : kSymbolRhythmicQuarterHead;
}
int16_t rest_symbol(ODU duration) {
    constexpr int16_t kRests[] = {kSymbolWholeRest, kSymbolHalfRest, kSymbolQuarterRest, kSymbolEighthRest,
                                  kSymbol16thRest,  kSymbol32ndRest, kSymbol64thRest,    kSymbol128thRest};
    if (duration >= 2 * kWholeNote) return kSymbolDoubleWholeRest;
    size_t i = 0;
    for (ODU shortest = kWholeNote; i + 1 < std::size(kRests) && duration < shortest; ++i) shortest /= 2;
    return kRests[i];
}

uint16_t shape_character(const TENTRY& entry, int step, const EKeySig& key) {
    const int degree = (step % key.scaleTones + key.scaleTones) % key.scaleTones;
    return entry.duration >= 2 * kWholeNote ? ShapeNotes.GetDoubleWholeNoteHead(int16_t(degree))
           : entry.duration >= kWholeNote   ? ShapeNotes.GetWholeNoteHead(int16_t(degree))
           : entry.duration >= 2048         ? ShapeNotes.GetHalfNoteHead(int16_t(degree))
                                            : ShapeNotes.GetQuarterNoteHead(int16_t(degree));
}

uint16_t character_of(const TENTRY& entry, const ENOTE& note, int step, const FETCH_TCD_PARAMS& params) {
    uint16_t character = GetNoteheadChar(entry);
    if (entry.is_rest()) return character;
    if (entry.noteheadMode == kSlashes || entry.noteheadMode == kRhythmicNotes)
        return MusicSymbols[size_t(replaced_symbol(entry))];
    if (entry.noteheadMode == kShapeNotes) return shape_character(entry, step, params.key);
    if (GetPercussionOn())
        GetPercussionTmxChar(params.key.ConvertNoteToMIDIKeyNumber(note, params), entry.duration, character);
    return character;
}

// Where stems meet the notehead, at 100 %. All 0 for a character that the document's table lacks.
STEMCONNECT find_connection(uint16_t character, int16_t font) {
    if (!doSTEMCONNECT) return {};
    const auto is_music = [](int16_t id) { return id == kMusicFontID || id == DefaultFont_Music(); };
    for (const STEMCONNECT& connection :
         std::span(StemConnections).first(CountDefinedStemConnections(StemConnections))) {
        if (uint8_t(connection.character) == uint8_t(character) &&
            (connection.font == font || (is_music(connection.font) && is_music(font))))
            return connection;
    }
    return {};
}

void fill(NOTEINFO& info, const TENTRY& entry, const ENOTE& note, const FETCH_TCD_PARAMS& params) {
    info = NOTEINFO();
    info.step = fetch_tcd(note, params, &info.alteration);
    info.character = character_of(entry, note, info.step, params);
    info.ordinaryCharacter = GetNoteheadChar(entry);
    info.noteAlterIndex = info.acciAlterIndex = -1;
    info.size = 100;
    info.x = saturated<int16_t>(entry.hpos.value);
    EGraphicsContext& context = GetGraphicsContext();
    const SAVEFONT font;
    if (entry.flags & kHasNoteAlterations) {
        info.noteAlterIndex = info.noteAlter.LoadNoteAlter(entry.entnum, int16_t(note.id()));
        info.acciAlterIndex = info.acciAlter.LoadAcciAlter(entry.entnum, int16_t(note.id()));
        if (info.noteAlter.character) info.character = info.noteAlter.character;
        if (info.noteAlter.size) info.size = int16_t(info.noteAlter.size);
        if (info.noteAlter.flags & kNoteheadHasFont) context.font.SetFont(info.noteAlter.font());
    }
    const auto at_size = [&](OFIX length) {
        return saturated<int16_t>(scaled(length.value, info.size, 100));
    };
    info.width = at_size(context.EGC_CharWidthOFIX(info.character));
    if (entry.is_rest()) return;
    const STEMCONNECT connection = find_connection(info.character, context.font.GetRequestedFontID());
    const auto with_fonts = [&](int16_t length) { return at_size(ScaledWithFonts(OFIX(length))); };
    info.upStemVert = with_fonts(connection.upStemVert);
    info.downStemVert = with_fonts(connection.downStemVert);
    info.upStemHorz = with_fonts(connection.upStemHorz);
    info.downStemHorz = with_fonts(connection.downStemHorz);
}

// Two voices that cross on one stem line: their heads hang on both sides of it.
void cross_stems(TENTRY& entry, OFIX head) {
    if (!(entry.flags & (kSplitStem | kDoubleStem)) || entry.numNotes != 2 ||
        !entry.notes[0].has(kLeftOfDownStem) || !entry.notes[1].has(kRightOfUpStem))
        return;
    const bool first_up = entry.notes[0].has(kOnUpStem), second_up = entry.notes[1].has(kOnUpStem);
    if (entry.flags & kDoubleStem || (!first_up && !second_up))
        entry.upStemX = 0;
    else if (first_up && second_up)
        entry.downStemX += head;
}

}  // namespace

uint16_t GetNoteheadChar(const TENTRY& entry) {
    return MusicSymbols[size_t(entry.is_note() ? head_symbol(entry.duration) : rest_symbol(entry.duration))];
}

ORVENAFONT NoteheadFont(const TENTRY& entry) {
    return entry.noteheadFont.size ? entry.noteheadFont : OrvenaFonts[kFontNoteheads];
}

void set_STROKES(TENTRY& entry, const EKeySig& key) {
    entry.AllocNoteInfo();
    const SAVEFONT font;
    GetGraphicsContext().font.SetFont(NoteheadFont(entry));
    const FETCH_TCD_PARAMS params(key, entry);
    for (size_t i = 0; i < entry.noteInfo.size(); ++i) fill(entry.noteInfo[i], entry, entry.notes[i], params);

    const OFIX head = to_ofix(GetGraphicsContext().GetStroke());
    entry.upStemX = head;
    entry.downStemX = 0;
    if (!entry.is_note() || entry.noteInfo.empty()) return;
    int widest = INT_MIN, leftmost = INT_MAX;
    for (const NOTEINFO& info : entry.noteInfo) {
        widest = std::max(widest, info.width + info.upStemHorz);
        leftmost = std::min<int>(leftmost, info.downStemHorz);
    }
    entry.upStemX = OFIX(widest);
    entry.downStemX = OFIX(leftmost);
    cross_stems(entry, head);
}

void SetStrokeExtra(LTGRAF& frame, int16_t first, int16_t last, const EKeySig& key) {
    for (int16_t i = first; i <= last; ++i) set_STROKES(*frame.entry(i), key);
}
void SetStrokeExtra(LTGRAF& frame, const EKeySig& key) {
    SetStrokeExtra(frame, 0, int16_t(frame.CountEntries() - 1), key);
}

OVPU UpdateNoteStemInfo(TENTRY& entry) {
    if (entry.noteInfo.empty()) return entry.hpos;
    const OFIX stem = ScaledWithFonts(DefStemWidth);
    const bool has_stem = entry.duration < kWholeNote;
    OVPU left = OVPU::max(), right = OVPU::min();
    for (size_t i = 0; i < entry.noteInfo.size(); ++i) {
        NOTEINFO& info = entry.noteInfo[i];
        const ENOTE& note = entry.notes[i];
        const OFIX width = OFIX(info.width), up = OFIX(info.upStemHorz), down = OFIX(info.downStemHorz);
        OVPU x = entry.hpos;
        info.onUpStem =
            entry.is_note() && (entry.flags & kSplitStem ? note.has(kOnUpStem) : entry.IsUpstem());
        if (entry.is_rest()) {
            // rests have no stem to stand at
        } else if (info.onUpStem && note.has(kRightOfUpStem)) {
            x += has_stem ? to_ovpu(entry.upStemX - down - stem)
                          : to_ovpu(entry.upStemX - down) - kStemlessSecond;
        } else if (info.onUpStem) {
            x += to_ovpu(entry.upStemX - width - up);
        } else if (note.has(kLeftOfDownStem)) {
            x += has_stem ? to_ovpu(entry.downStemX + stem - width - up)
                          : to_ovpu(entry.downStemX - width - up) + kStemlessSecond;
        } else {
            x += to_ovpu(entry.downStemX - down);
        }
        info.x = saturated<int16_t>(x.value);
        left = std::min(left, x);
        right = std::max(right, x + to_ovpu(width));
    }
    entry.notesLeft = left;
    entry.notesRight = right;
    return right;
}

size_t CountDefinedStemConnections(std::span<const STEMCONNECT> table) {
    return size_t(std::ranges::find(table, 0, &STEMCONNECT::character) - table.begin());
}
