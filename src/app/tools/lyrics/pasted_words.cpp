#include "app/tools/lyrics/pasted_words.h"

#include <algorithm>
#include <utility>

#include "app/tools/lyrics/typed_syllable.h"
#include "engine/score/frames/layers.h"
#include "engine/score/marks/sung_notes.h"
#include "engine/store/undo/edits.h"
#include "texts/2900-lyric-edits.h"

bool EndsTypedSyllable(char16_t character) {
    return character <= u' ' || character == u'\u3000' || character == u'-' || isunderscore(character);
}

std::vector<PastedSyllable> DivideWords(std::u16string_view text) {
    std::vector<PastedSyllable> syllables;
    bool open = false;
    for (const char16_t character : text) {
        if (!EndsTypedSyllable(character)) {
            if (!std::exchange(open, true)) syllables.emplace_back();
            syllables.back().text += character;
            continue;
        }
        const bool blank = character != u'-' && character != u'_';
        if (syllables.empty() || (blank && !open)) continue;
        open = false;
        SyllableEnding& ending = syllables.back().ending;
        if (!blank && ending != kEndAsItIs && ending != kEndInBlank) syllables.emplace_back();
        syllables.back().ending = blank ? kEndInBlank : SyllableEnding(character);
    }
    return syllables;
}

int CountWords(std::span<const PastedSyllable> syllables) {
    int words = 0;
    bool goes_on = false;
    for (const auto& [text, ending] : syllables) {
        words += !text.empty() && !goes_on;
        goes_on = ending == kEndInHyphen;
    }
    return words;
}

std::vector<EntryPlace> LayWords(int16_t staff, EntryPlace first, LyricName lyric,
                                 std::span<const PastedSyllable> syllables) {
    std::vector<EntryPlace> notes;
    LinesChange lines = LinesChange::kNone;
    Edit edit(kUndoPasteWords);
    std::optional<EntryPlace> at = first;
    for (const auto& [text, ending] : syllables) {
        const auto change = TypedSyllable(staff, at->measure, at->entry, lyric).Write(text, ending, true);
        if (!change) return {};
        lines = std::max(lines, *change);
        notes.push_back(*at);
        at = NextSungNote(staff, GetCurrentLayer(), *at, 1);
        if (!at) break;
    }
    FinishSyllables(staff, first, notes.back().measure, lyric, lines);
    edit.end();
    return notes;
}
