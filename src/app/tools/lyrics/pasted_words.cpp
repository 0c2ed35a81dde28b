#include "app/tools/lyrics/pasted_words.h"

#include <unicode/uchar.h>

#include <algorithm>
#include <utility>

#include "app/tools/lyrics/typed_syllable.h"
#include "engine/score/frames/layers.h"
#include "engine/score/marks/sung_notes.h"
#include "engine/store/undo/edits.h"
#include "texts/2900-lyric-edits.h"

namespace {

constexpr char16_t kNoBreakSpace = u'\u00A0';

// Signs that nobody sings, such as a dash between blanks or a French exclamation mark.
bool is_silent(std::u16string_view word) {
    return !word.empty() && word != u"&" &&
           std::ranges::all_of(word, [](char16_t c) { return u_ispunct(c); });
}
bool opens_quotation(char16_t character) {
    const int type = u_charType(character);
    return type == U_START_PUNCTUATION || type == U_INITIAL_PUNCTUATION;
}

// Silent signs stay with the word before them, or with the next one where they open it.
std::vector<PastedSyllable> with_signs_joined(const std::vector<PastedSyllable>& syllables) {
    std::vector<PastedSyllable> joined;
    bool opened = false;  // the last one waits for its word
    for (const auto& [text, ending] : syllables) {
        const bool silent = is_silent(text);
        const bool closes =
            silent && !opens_quotation(text[0]) && !joined.empty() && joined.back().ending == kEndInBlank;
        if (opened || closes)
            joined.back() = {joined.back().text + kNoBreakSpace + text, ending};
        else
            joined.push_back({text, ending});
        opened = silent && (opened || !closes);
    }
    return joined;
}

}  // namespace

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
    return with_signs_joined(syllables);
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
