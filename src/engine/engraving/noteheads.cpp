#include "engine/engraving/noteheads.h"

#include <algorithm>
#include <cstdlib>

#include "engine/engraving/staff_frames.h"
#include "engine/graphics/bounds.h"
#include "engine/graphics/context.h"
#include "engine/graphics/gstate.h"
#include "engine/graphics/scaling.h"
#include "engine/reports/drawing_state.h"
#include "engine/score/pitch.h"
#include "engine/store/option_variables.h"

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

void fill(NOTEINFO& info, const TENTRY& entry, const ENOTE& note, const FETCH_TCD_PARAMS& params) {
    info = NOTEINFO();
    info.step = fetch_tcd(note, params, &info.alteration);
    info.character = info.ordinaryCharacter = GetNoteheadChar(entry);
    if (entry.noteheadMode == kSlashes || entry.noteheadMode == kRhythmicNotes)
        info.character = MusicSymbols[size_t(replaced_symbol(entry))];
    info.noteAlterIndex = info.acciAlterIndex = -1;
    info.size = 100;
    if (entry.flags & kHasNoteAlterations) {
        info.noteAlterIndex = info.noteAlter.LoadNoteAlter(entry.entnum, int16_t(note.id()));
        info.acciAlterIndex = info.acciAlter.LoadAcciAlter(entry.entnum, int16_t(note.id()));
        if (info.noteAlter.character) info.character = info.noteAlter.character;
        if (info.noteAlter.size) info.size = int16_t(info.noteAlter.size);
    }
    const OFIX width = GetGraphicsContext().EGC_CharWidthOFIX(info.character) * info.size / 100;
    info.width = saturated<int16_t>(width.value);
    info.x = saturated<int16_t>(entry.hpos.value);
}

ORVENAFONT head_font(const TENTRY& entry) {
    return entry.noteheadFont.size ? entry.noteheadFont : OrvenaFonts[kFontNoteheads];
}

// The ledger lines of a note, from its height.
void draw_ledger_lines(const TENTRY& entry, int note, const ORVENASTATE& state) {
    const OVPU space = to_ovpu(entry.lineSpacing);
    if (space == 0 || entry.noteheadMode == kTablature || (entry.flags2 & kNoLedgerLines)) return;
    const OVPU top = to_ovpu(entry.staffTop);
    const OVPU height = entry.staffBase + entry.noteOffsets[note] - top;
    const NOTEINFO& info = entry.noteInfo[size_t(note)];
    const int32_t lines = height > 0 ? height / space : (to_ovpu(entry.staffBottom) - top - height) / space;
    if (lines > 0)
        doledg(int16_t(lines), height > 0, top, GState::CurGState.music_left + OVPU(info.x),
               to_ovpu(OFIX(info.width)), space, state.staff, state);
}

OVPU donote(const TENTRY& entry, int note, const EntryPass& pass, EBOUNDRECT& drawn) {
    const NOTEINFO& info = entry.noteInfo[size_t(note)];
    draw_ledger_lines(entry, note, pass.state);

    EGraphicsContext& context = GetGraphicsContext();
    const SAVEFONT font;
    const ESCALING scaling;
    if (info.size != 100) GState::CurGState.SetFontScalingRelative_Float(info.size);
    if (info.noteAlter.flags & kNoteheadHasFont) context.font.SetFont(info.noteAlter.font());
    const OVPU x = OVPU(info.x) + OVPU(info.noteAlter.horzOffset);
    OVPU y = entry.staffBase + entry.noteOffsets[note];
    if (info.noteAlter.flags & kNoteheadHasHeight) y += OVPU(info.noteAlter.vertOffset);

    EOBJDATA head;
    head.StartOrvenaObject(kObjectNotehead);
    context.EGC_CharOVPU(info.character, x + GState::CurGState.music_left, y,
                         entry.notes[note].has(kNoteMeasuredOnly));
    head.EndOrvenaObject();
    drawn = head.GetBoundRect();
    return x;
}

}  // namespace

uint16_t GetNoteheadChar(const TENTRY& entry) {
    return MusicSymbols[size_t(entry.is_note() ? head_symbol(entry.duration) : rest_symbol(entry.duration))];
}

void set_STROKES(TENTRY& entry, const EKeySig& key) {
    entry.AllocNoteInfo();
    const SAVEFONT font;
    GetGraphicsContext().font.SetFont(head_font(entry));
    const FETCH_TCD_PARAMS params(key, entry);
    for (size_t i = 0; i < entry.noteInfo.size(); ++i) fill(entry.noteInfo[i], entry, entry.notes[i], params);

    entry.upStemX = OFIX(GetGraphicsContext().GetStroke() * 64);
    entry.downStemX = 0;
    if (!entry.is_note() || entry.noteInfo.empty()) return;
    int widest = 0;
    for (const NOTEINFO& info : entry.noteInfo) widest = std::max(widest, info.width + info.upStemHorz);
    entry.upStemX = OFIX(widest);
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

OVPU doent(LTGRAF& frame, int16_t index, const EntryPass& pass, ENTRYBOUNDRECTS& drawn) {
    const TENTRY& entry = *frame.entry(index);
    const SAVEFONT font;
    GetGraphicsContext().font.SetFont(head_font(entry));
    OVPU left = entry.numNotes ? OVPU::max() : entry.hpos;
    for (int note = entry.numNotes; note-- > 0;) {
        left = std::min(left, donote(entry, note, pass, drawn.noteheads[note]));
        Union(drawn.notes, drawn.noteheads[note]);
    }
    return left;
}
