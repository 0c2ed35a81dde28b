#include "app/tools/lyrics/typed_syllable.h"

#include "app/tools/lyrics/new_verses.h"
#include "engine/engraving/items/lyric_lines.h"
#include "engine/layout/pages/words_room.h"
#include "engine/store/undo/edits.h"
#include "engine/text/syllables.h"
#include "engine/utility/message_box.h"
#include "engine/utility/texts/unicode.h"
#include "texts/10109-typing.h"
#include "texts/2900-lyric-edits.h"

namespace {

// Behind the syllable before it, else in front of the next one; 0: at the text's end.
int16_t syllable_between_neighbours(int16_t staff, EntryPlace place, LyricName lyric) {
    if (const auto before = AssignmentOf(eEdtscan(staff, place, lyric, -1).entry, lyric))
        return saturated<int16_t>(before->syllable + 1);
    const auto behind = AssignmentOf(eEdtscan(staff, place, lyric, 1).entry, lyric);
    return behind ? behind->syllable : int16_t(0);
}

}  // namespace

TypedSyllable::TypedSyllable(int16_t staff, int16_t measure, int32_t entry, LyricName lyric)
    : staff(staff), measure(measure), entry(entry), lyric(lyric) {
    const std::optional<LYRDATA> stored = AssignmentOf(entry, lyric);
    assignment =
        stored ? *stored
               : LYRDATA({.syllable = syllable_between_neighbours(staff, place(), lyric),
                          .vertOffset = saturated<int16_t>(LyricBaseLine.GetIndividualDisplacement().value)});
    const LyricBlock there = block();
    if (stored) text = there.read();
    font = there.style.font;
    assignment.syllable = saturated<int16_t>(there.syllable);
}

LyricBlock TypedSyllable::block() const {
    return GetLyricBlock(lyric_text_kind(lyric.tag), uint16_t(lyric.number), assignment.syllable);
}

bool TypedSyllable::write(const std::u16string& typed, SyllableEnding ending) const {
    const bool is_new = text.empty();
    if (typed == text) return ReplaceOnPageSyll(block(), std::nullopt, ending, is_new);
    const int32_t count = CountSyllables(lyric_text_kind(lyric.tag), uint16_t(lyric.number));
    if (is_new && count >= INT16_MAX) return false;
    if (!ReplaceOnPageSyll(block(), to_utf8(typed), ending, is_new)) return false;
    if (typed.empty()) {
        mass_LYalt(lyric, assignment.syllable, kUnassignSyllable);
        mass_LYalt(lyric, assignment.syllable, kLowerSyllables);
    } else if (is_new) {
        if (assignment.syllable <= count) mass_LYalt(lyric, assignment.syllable, kRaiseSyllables);
        const bool is_first = !IsSung(staff, lyric);
        if (is_first) PlaceNewLyric(staff, lyric);
        if (!AssignSyllable(entry, lyric, assignment)) return false;
        if (is_first) MakeRoomForWords(staff);
    }
    return true;
}

std::optional<LinesChange> TypedSyllable::Write(const std::u16string& typed, SyllableEnding ending,
                                                bool ends_word) const {
    if (typed.empty() && text.empty()) return LinesChange::kNone;
    const bool comes_or_goes = typed.empty() != text.empty();
    const SyllableEnding ending_before = block().ending();
    // Other staves may sing the same syllable. Few edits change their lines, so only these look.
    const auto is_shared = [this] {
        return !text.empty() && mass_LYalt(lyric, assignment.syllable, kFindSyllable) > 1;
    };
    bool all_staves = comes_or_goes && is_shared();
    if (!write(typed, ending)) return {};
    if (ends_word) ResetWext(entry, lyric);
    const bool ends_anew = !comes_or_goes && ending_before != block().ending();
    all_staves = all_staves || (ends_anew && is_shared());
    return all_staves                   ? LinesChange::kOfAllStaves
           : typed != text || ends_anew ? LinesChange::kOfStaff
                                        : LinesChange::kNone;
}

bool TypedSyllable::SaveOnPageSyll(const std::u16string& typed, SyllableEnding ending, bool ends_word) const {
    if (Edit edit(kUndoTypeSyllable, TTID_Lyric); const auto change = Write(typed, ending, ends_word)) {
        FinishSyllables(staff, measure, measure, *change);
        return edit.end();
    }
    return TellNoRoomForSyllable(), false;
}

void FinishSyllables(int16_t staff, int16_t first_measure, int16_t last_measure, LinesChange change) {
    if (change == LinesChange::kNone) return;
    UpdateAroundSyllables(staff, first_measure, last_measure);
    if (change == LinesChange::kOfAllStaves) UpdateHyphensAndWordExtensions(true, true, 0, false);
}

void TellNoRoomForSyllable() { TmxMessageBox(nullptr, kOkBox | kStopSign, kSyllableNotStored); }
