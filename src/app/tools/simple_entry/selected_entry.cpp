#include "app/tools/simple_entry/selected_entry.h"

#include <algorithm>
#include <functional>
#include <ranges>
#include <string>
#include <utility>

#include "app/shell/current_view.h"
#include "app/shell/music_view.h"
#include "app/shell/per_view.h"
#include "app/tools/simple_entry/command_numbers.h"
#include "app/tools/simple_entry/edited_entry.h"
#include "app/tools/simple_entry/entering.h"
#include "app/tools/simple_entry/navigation.h"
#include "app/tools/simple_entry/new_entries.h"
#include "app/tools/simple_entry/overwriting.h"
#include "app/tools/simple_entry/tie_flipping.h"
#include "app/tools/simple_entry/tool_state.h"
#include "app/tools/simple_entry/typed_pieces.h"
#include "app/tools/simple_entry/view_state.h"
#include "engine/reports/entry_report.h"
#include "engine/reports/find_entries.h"
#include "engine/reports/page.h"
#include "engine/score/entries/durations.h"
#include "engine/score/entries/entry_details.h"
#include "engine/score/entries/tie_alterations.h"
#include "engine/score/marks/articulations.h"
#include "engine/score/marks/lyrics.h"
#include "engine/store/tables/lyric_assignments.h"
#include "engine/store/undo/edits.h"
#include "engine/text/syllable_edits.h"
#include "platform/event.h"
#include "texts/1600-simple-entry.h"

namespace {

using simple_entry::caret;

struct Change {
    Change() = default;
    template <class Act>
    Change(Act does) : act(does) {}

    std::function<bool(EditedEntry&)> act;  // answers whether it changed the entry
    // What a note needs that was typed in several pieces.
    bool of_notes = false;               // all pieces get the same ones
    std::function<ODU(ODU)> duration{};  // of all pieces together
};

// What was changed to a rest just now, and comes back when that is changed to a note.
struct SilencedNotes {
    int32_t entnum = 0;
    CopiedNotes notes;
    std::vector<ArticAssign> articulations;
    std::vector<std::pair<LYRICS, std::u16string>> words;
};
PerView<SilencedNotes> silenced;

uint32_t g_SimpleEnharmonicStage = 0;
std::optional<uint32_t> first_digit_ticks;  // when a fret was typed that another digit can follow

// ---- as things were drawn

// With all changes so far.
EPage& DrawnPage() {
    MusicView* view = GetCurrentMusicView();
    return view ? view->page_cache() : *GetCurrentEPagePtr();
}

bool FlipStem(EditedEntry& entry) {
    DrawnPage();
    ENTREPORT drawn;
    const bool free = !(entry->flags & kStemFrozen) &&
                      GetOrCalcEntryReport(entry.frame.staff, entry.frame.measure, entry->entnum, drawn);
    set_bits(entry->flags, kStemUp, !((free ? drawn.entryFlags : entry->flags) & kStemUp));
    entry->flags |= kStemFrozen;
    return true;
}

TIEDIR DrawnTieDirection(int32_t entry, int16_t note_id) {
    Tie_Object probe;
    probe.start = {.entry = entry, .note = note_id};
    const Tie_Object* tie = DrawnPage().spanning.FindItem(probe);
    if (!tie) return kTieGoesAutomatic;
    const TIEREPORT& curve = tie->curve;
    return curve.control1.y + curve.control2.y > curve.start.y + curve.end.y ? kTieGoesOver : kTieGoesUnder;
}

// ---- ties

bool SetTieDirections(EditedEntry& entry, bool frozen) {
    bool changed = false;
    for (const int16_t note : entry.SelectedNotes()) {
        if (!entry->notes[note].has(kTieStart)) continue;
        const auto id = int16_t(entry->notes[note].id());
        TIESPEC tie;
        tie.LoadTIESPEC(entry->entnum, id, kTieStarts);
        const TIEDIR direction = frozen ? DrawnTieDirection(entry->entnum, id) : kTieGoesAutomatic;
        if (direction == tie.GetTieDirection() || (frozen && direction == kTieGoesAutomatic)) continue;
        tie.SetTieDirection(direction);
        if (tie.IsDefaultTie()) {
            TIESPEC::Delete(entry->entnum, id, kTieStarts);
            ClearEmptyDetailFlags(entry->entnum, entry->flags, entry->flags2, kHasDotOrTieAlterations, 0);
        } else {
            tie.SaveTIESPEC(entry->entnum, id, kTieStarts);
            entry->flags |= kHasDotOrTieAlterations;
        }
        changed = true;
    }
    return changed;
}

// Ties the notes that aren't tied; when all are, unties them.
bool TieChord(EditedEntry& entry, TieSide side) {
    std::vector<int16_t> all, untied;
    for (int16_t note = 0; entry->is_note() && note < entry->numNotes; ++note) {
        all.push_back(note);
        if (!entry->notes[note].has(side == kTieStarts ? kTieStart : kTieEnd)) untied.push_back(note);
    }
    return entry.FlipTies(untied.empty() ? all : untied, side);
}

// ---- pitches

// One that is hidden by hand, or not decided by hand, is shown; one that is shown by hand is left to the
// rules.
bool ToggleAccidentals(EditedEntry& entry) {
    if (entry.staff.is_tablature() || entry->is_rest()) return false;
    for (const int16_t index : entry.SelectedNotes()) {
        ENOTE& note = entry->notes[index];
        if (!note.has(kAccidentalFrozen) || !note.has(kAccidentalShown)) {
            note.set(kAccidentalFrozen | kAccidentalShown, true);
            continue;
        }
        note.set(kAccidentalFrozen, false);
        if (!note.has(kAccidentalForced)) continue;
        // Parentheses alone would keep it in sight.
        note.set(kAccidentalForced, false);
        entry.frame.harm_const(entry.frame.staff, entry.frame.measure, false, &entry.frame.key, true);
        note.set(kAccidentalFrozen, !note.has(kAccidentalShown));
        note.set(kAccidentalForced, true);
    }
    return true;
}

// Each selected note is a bit of the stage, which counts up.
bool Respell(EditedEntry& entry) {
    uint32_t changing = g_SimpleEnharmonicStage ^ (g_SimpleEnharmonicStage + 1);
    ++g_SimpleEnharmonicStage;
    for (const int16_t note : entry.SelectedNotes()) {
        if (entry.staff.is_percussion()) {
            RotateNotesAtScaleDegree(*entry, note, GlobalKey_CMajor());
        } else if (changing & 1) {
            RespellWithTiedNotes(entry.frame, entry.index, note);
        }
        changing >>= 1;
    }
    return entry->is_note();
}

bool TypeFret(EditedEntry& entry, int fret) {
    constexpr int kHighestDigit = 9;
    const uint32_t now = platform::ticks();
    const bool is_digit = fret <= kHighestDigit && !entry.staff.has(kTabShowsLetters);
    const bool appends =
        is_digit && first_digit_ticks && now - *first_digit_ticks < platform::double_click_ticks();
    first_digit_ticks = is_digit && !appends ? std::optional(now) : std::nullopt;
    return entry.SetFret(fret, appends);
}

// Key and clef are those of the entry: behind a full measure the caret stands in the next one.
WrittenPitch CaretPitchAt(const EditedEntry& entry, std::optional<int> letter) {
    const int16_t staff = caret.inst(), measure = caret.meas();
    const ODU position = caret.odu();
    caret.SetCaretLocation(entry.frame.staff, entry.frame.measure, entry->elldur);
    if (letter) caret.SetCaretPitch(*letter);
    const WrittenPitch pitch = caret.GetCaretPitch();
    caret.SetCaretLocation(staff, measure, position);
    return pitch;
}

// ---- the whole entry

std::u16string WordOf(const LYRICS& syllable) {
    const LyricData& data = syllable.data;
    return GetLyricBlock(lyric_text_kind(syllable.tag), uint16_t(data.lyric_number()), data.syllable).read();
}

// Unless their syllables have got other numbers since.
void GiveWordsBack(TENTRY& note) {
    for (const auto& [syllable, word] : silenced->words) {
        if (WordOf(syllable) != word) continue;
        LYRDATA(syllable.data).SaveLyricData(syllable.tag, note.entnum, -1);
        note.flags |= kHasLyrics;
    }
}

bool ExchangeNoteAndRest(EditedEntry& entry) {
    const int32_t number = entry->entnum;
    if (entry->is_note()) {
        silenced = SilencedNotes{number, CopiedNotes::Of(entry.frame, entry.index), {}, {}};
        for (ArticAssign mark; mark.LoadArticAssign(number, int16_t(silenced->articulations.size()));)
            silenced->articulations.push_back(mark);
        for (LYRICS syllable; syllable.GetLyricAssignment(number, int16_t(silenced->words.size()));)
            silenced->words.emplace_back(syllable, WordOf(syllable));
        entry.MakeRest();
    } else if (number == silenced->entnum) {
        silenced->notes.GiveTo(entry.frame, entry.index);
        ArticAssign::DeleteArticAssigns(number);
        for (const ArticAssign& mark : silenced->articulations) mark.CreateArticAssign(number);
        if (!silenced->articulations.empty()) entry->flags |= kHasArticulations;
        if (!(entry->flags & kHasLyrics)) GiveWordsBack(*entry);
        entry.Select();
    } else {
        entry.MakeNote();
    }
    return true;
}

bool DeleteSelectedNotes(EditedEntry& entry) {
    const std::vector<int16_t> notes = entry.SelectedNotes();
    for (const int16_t note : notes | std::views::reverse) entry.DeleteNote(note);
    entry.Select(std::min(notes.front(), int16_t(entry->numNotes - 1)));
    return true;
}

// ---- commands

Change Sounding(auto does) {
    Change change = [does](EditedEntry& entry) { return does(entry) && (entry.PlayNotesOnEntry(), true); };
    change.of_notes = true;
    return change;
}

Change Lasting(std::function<ODU(ODU)> duration) {
    Change change = [duration](EditedEntry& entry) { return entry.SetDuration(duration(entry->duration)); };
    change.duration = duration;
    return change;
}

Change Moving(int steps) {
    return Sounding([steps](EditedEntry& entry) { return entry.Move(steps); });
}

Change Altering(SimpleMode accidental) {
    return Sounding([accidental](EditedEntry& entry) { return entry.ApplyAccidental(accidental); });
}

Change AddingInterval(int steps) {
    return Sounding([steps](EditedEntry& entry) {
        return entry->is_note() && !entry.staff.is_tablature() && entry.AddInterval(steps);
    });
}

Change NumberedChange(uint32_t command) {
    if (kSetDuration.Holds(command))
        return Lasting([=](ODU) { return ODU(kWholeNote.value >> kSetDuration.NumberOf(command)); });
    if (kAddStepsAbove.Holds(command)) return AddingInterval(kAddStepsAbove.NumberOf(command));
    if (kAddStepsBelow.Holds(command)) return AddingInterval(-1 - kAddStepsBelow.NumberOf(command));
    for (const CommandRow& frets : {kSetFret, kEnterFret})
        if (frets.Holds(command))
            return Sounding([=](EditedEntry& entry) { return TypeFret(entry, frets.NumberOf(command)); });
    if (kAddNoteOnString.Holds(command))
        return Sounding([=](EditedEntry& entry) {
            return entry.staff.is_tablature() &&
                   entry.AddPitch(PitchAtStaffPos(entry.frame.staff, entry.frame.measure, entry->elldur,
                                                  2 * kAddNoteOnString.NumberOf(command)));
        });
    return {};
}

// Empty for a command that changes no entry.
Change ChangeOf(uint32_t command) {
    using Entry = EditedEntry&;
    switch (command) {
        case kAddDot:
            return Lasting(AddDurationDot);
        case kDefaultTuplet:
            return [](Entry e) { return e.ToggleTuplet(false); };
        case kOtherTuplet:
            return [](Entry e) { return e.ToggleTuplet(true); };
        case kDeleteSelected:
            return Sounding(DeleteSelectedNotes);
        case kNoteOrRest:
            return Sounding(ExchangeNoteAndRest);

        case kStepUp:
        case kCaretStepUp:
            return Moving(1);
        case kStepDown:
        case kCaretStepDown:
            return Moving(-1);
        case kOctaveUp:
        case kCaretOctaveUp:
            return Moving(kStepsOfOctave);
        case kOctaveDown:
        case kCaretOctaveDown:
            return Moving(-kStepsOfOctave);
        case kMakeSharp:
            return Altering(kSharpMode);
        case kMakeFlat:
            return Altering(kFlatMode);
        case kMakeNatural:
            return Altering(kNaturalMode);
        case kMakeDoubleSharp:
            return Altering(kDoubleSharpMode);
        case kMakeDoubleFlat:
            return Altering(kDoubleFlatMode);
        case kShowAccidental:
            return ToggleAccidentals;
        case kRespell:
            return Respell;

        case kBreakOrJoinBeam:
            return [](Entry e) { return e->flags2 |= kBeamStartProtected, e->flags ^= kBeamStart, true; };
        case kAutomaticBeam:
            return [](Entry e) { return set_bits(e->flags2, kBeamStartProtected, false), true; };
        case kFlipStem:
            return FlipStem;
        case kAutomaticStem:
            return
                [](Entry e) { return (std::exchange(e->flags, e->flags & ~kStemFrozen) & kStemFrozen) != 0; };

        case kTieToNext:
            return [](Entry e) { return e.FlipTies(e.SelectedNotes(), kTieStarts); };
        case kTieChordToNext:
            return [](Entry e) { return TieChord(e, kTieStarts); };
        case kTieChordToPrevious:
            return [](Entry e) { return TieChord(e, kTieEnds); };
        case kFreezeTie:
            return [](Entry e) { return SetTieDirections(e, true); };
        case kAutomaticTie:
            return [](Entry e) { return SetTieDirections(e, false); };
        default:
            return NumberedChange(command);
    }
}

using Pieces = std::vector<TypedPiece>;

// Hands the selected entry over within a step, with all pieces of its note. What fails is taken back. False
// without a selection.
bool EditSelected(const std::function<bool(EditedEntry&, const Pieces&)>& edit_and_save) {
    if (!HasSimpleSelection()) return false;
    EditedFrame frame(gSimpleSelInst, gSimpleSelMeas);
    int16_t index;
    if (!frame.FindFirstSelectedEntry(&index)) return false;
    Edit edit(kUndoSimpleEntry, TTID_SimpleEntry);
    EditedEntry entry(frame, index);
    const Pieces pieces = PiecesOfTypedNote(frame, index);
    if (!edit_and_save(entry, pieces)) return true;
    FinishSimpleEdit(frame.staff, pieces.front().measure, std::max(frame.measure, gSimpleSelMeas));
    edit.end();
    return true;
}

// They are decided where the note begins, since the accidentals in force there count.
bool ChangeNotes(const Change& change, const Pieces& pieces) {
    SimpleSelection selected = SimpleSelection::Current();
    const ODU end = gSimpleToolState.selectionEndPos;
    std::optional<CopiedNotes> notes;
    for (const TypedPiece& piece : pieces) {
        EditedFrame frame(selected.staff, piece.measure);
        EditedEntry entry(frame, frame.IndexOf(piece.entnum));
        if (notes) {
            notes->GiveTo(frame, entry.index);
        } else {
            SimpleSelection{piece.entnum, selected.notes, selected.staff, piece.measure}.MakeCurrent();
            if (!change.act(entry)) break;
            notes = CopiedNotes::Of(frame, entry.index);
        }
        if (&piece != &pieces.back()) SetTies(&*entry, nullptr, true);
        entry.Save();
    }
    selected.notes = TENTRY::selNotes;
    selected.MakeCurrent();
    gSimpleToolState.selectionEndPos = end;
    return notes.has_value();
}

// As if it had been typed in its new length: over what is behind it.
bool ChangeTypedDuration(EditedEntry& entry, const Change& change, const Pieces& pieces) {
    ODU whole;
    for (const TypedPiece& piece : pieces) whole += piece.duration;
    const ODU duration = change.duration(whole);
    if (pieces.size() > 1 || duration > RoomFrom(entry.frame, entry.index))
        return RewriteTypedNote(pieces, duration);
    entry.OverwriteFor(duration);
    entry.Save();
    PutCaretBehindSelection();
    return true;
}

// A shorter one at the end of the music needs no rest behind it. In a tuplet it gets one anyway, and a longer
// one ends with that.
bool IsBeingTyped(const EditedEntry& entry, const Change& change) {
    if (!caret.shown() || entry->IsGraceNote()) return false;
    const ODU duration = change.duration(entry->duration);
    if (entry.frame.EntryIsInTuplet(entry.index))
        return duration > entry->duration && duration <= RoomFrom(entry.frame, entry.index);
    return duration > entry->duration || entry.frame.NextEntryVoice(entry.index) >= 0;
}

bool ChangeSelected(const Change& change) {
    return EditSelected([&change](EditedEntry& entry, const Pieces& pieces) {
        if (pieces.size() > 1 && change.of_notes) return ChangeNotes(change, pieces);
        if (change.duration && (pieces.size() > 1 || IsBeingTyped(entry, change)))
            return ChangeTypedDuration(entry, change, pieces);
        const ODU old_end = entry->end();
        if (!change.act(entry)) return false;
        entry.Save();
        if (entry->end() != old_end || !caret.shown()) PutCaretBehindSelection();
        return true;
    });
}

// The one with this index, or the last one before it. False when there is none.
bool SelectEntryOrEarlier(int16_t staff, int16_t measure, int16_t index) {
    for (; measure >= 1; --measure, index = INT16_MAX) {
        EditedFrame frame(staff, measure);
        index = std::min(index, frame.LastIndex());
        if (index >= 0) return EditedEntry(frame, index).Select(), true;
    }
    return false;
}

// The entry that takes its place is selected, else the one before it.
bool DeleteWholeEntry(EditedEntry& entry, const Pieces& pieces) {
    int16_t index = entry.Delete();
    const int16_t staff = entry.frame.staff;
    for (const TypedPiece& piece : pieces | std::views::reverse | std::views::drop(1)) {
        EditedFrame frame(staff, piece.measure);
        const int16_t before = EditedEntry(frame, frame.IndexOf(piece.entnum)).Delete();
        if (piece.measure == entry.frame.measure) index = before;
    }
    if (SelectEntryOrEarlier(staff, entry.frame.measure, index)) return PutCaretBehindSelection(), true;
    SimpleClearSelection(kForgetSelection);
    caret.SetCaretLocation(staff, pieces.front().measure, 0);
    caret.SetHideCaret(false);
    return true;
}

// The next letter comes near the last note before the caret, as if what stood between had never been typed.
void BringCaretNearNoteBefore() {
    if (gSimpleToolState.tabMode) return;
    for (int16_t measure = caret.meas(); measure >= 1; --measure) {
        EditedFrame frame(caret.inst(), measure);
        int16_t index = measure == caret.meas() ? FindEntryAt(frame, caret.odu()) : frame.CountEntries();
        while (index > 0 && frame.entry(int16_t(index - 1))->is_rest()) --index;
        if (index == 0) continue;
        const EditedEntry chord(frame, int16_t(index - 1));
        std::vector<int> positions;
        for (int16_t note = 0; note < chord->numNotes; ++note)
            positions.push_back(StaffPosOf(frame.staff, measure, chord->elldur, chord.PitchOf(note)));
        const auto away = [](int position) { return std::abs(position - caret.staffPos()); };
        return caret.SetStaffPos(*std::ranges::min_element(positions, {}, away));
    }
}

// While one types, what stands before the caret goes, and the caret to its place.
bool TakeBackTypedEntry(EditedEntry& entry, const Pieces& pieces) {
    const int16_t staff = entry.frame.staff, measure = pieces.front().measure;
    ODU began;
    for (const TypedPiece& piece : pieces | std::views::reverse) {
        EditedFrame frame(staff, piece.measure);
        began = EditedEntry(frame, frame.IndexOf(piece.entnum)).TakeBack();
    }
    const int16_t before = int16_t(FindEntryAt(EditedFrame(staff, measure), began) - 1);
    if (!SelectEntryOrEarlier(staff, measure, before)) SimpleClearSelection(kForgetSelection);
    caret.SetCaretLocation(staff, measure, began);
    BringCaretNearNoteBefore();
    caret.ScrollToCaret();
    return true;
}

int StepsUp(uint32_t command) {
    return command == kStepUp       ? 1
           : command == kStepDown   ? -1
           : command == kOctaveUp   ? kStepsOfOctave
           : command == kOctaveDown ? -kStepsOfOctave
                                    : 0;
}

bool IsWholeEntrySelected() {
    EditedFrame frame(gSimpleSelInst, gSimpleSelMeas);
    const TENTRY* entry = frame.FindFirstSelectedEntry();
    return entry && (entry->is_rest() || entry->GetAllNotesSelected());
}

}  // namespace

bool ModifySelectedEntries(uint32_t command) {
    if (!HasSimpleSelection()) return false;
    if (command == kDeleteSelected && IsWholeEntrySelected())
        return EditSelected(caret.shown() ? TakeBackTypedEntry : DeleteWholeEntry);
    const Change change = ChangeOf(command);
    if (!change.act || !ChangeSelected(change)) return false;
    if (!caret.shown()) return true;
    if (command == kDeleteSelected) BringCaretNearNoteBefore();
    const bool moves_notes = TENTRY::selNotes != TENTRY::kRestSelected && !gSimpleToolState.tabMode;
    if (moves_notes) caret.AdjustCaretPitch(StepsUp(command));
    return true;
}

void MoveSelectedNotes(int steps) { ChangeSelected(Moving(steps)); }

void AddNoteToPreviousEntry(std::optional<int> letter) {
    ChangeSelected(Sounding([=](EditedEntry& entry) { return entry.AddPitch(CaretPitchAt(entry, letter)); }));
}

void RepitchSelectedEntry(int letter) {
    ChangeSelected(Sounding([=](EditedEntry& entry) {
        entry.Repitch(CaretPitchAt(entry, letter), true);
        return true;
    }));
}

void EndRepeatsOtherThan(uint32_t command) {
    if (command != kRespell) g_SimpleEnharmonicStage = 0;
    if (command != kNoteOrRest) silenced->entnum = 0;
    if (!kSetFret.Holds(command) && !(kEnterFret.Holds(command) && !caret.shown())) first_digit_ticks.reset();
}
