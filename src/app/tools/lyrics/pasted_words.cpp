#include "app/tools/lyrics/pasted_words.h"

#include <unicode/uchar.h>

#include <algorithm>
#include <utility>

#include "app/tools/lyrics/typed_syllable.h"
#include "engine/score/marks/sung_notes.h"
#include "engine/store/undo/edits.h"
#include "engine/utility/texts/unicode.h"
#include "texts/2900-lyric-edits.h"

namespace {

// What stands between blanks: a word, or something that nobody sings, which stays with one.
enum class Sung { kYes, kWithNext, kWithLast };

Sung how_sung(std::u16string_view word) {
    if (IsVerseNumber(word)) return Sung::kWithNext;
    const bool signs = !word.empty() && std::ranges::all_of(word, [](char16_t c) { return u_ispunct(c); });
    if (!signs || word == u"&") return Sung::kYes;
    const int type = u_charType(word[0]);
    const bool opens = type == U_START_PUNCTUATION || type == U_INITIAL_PUNCTUATION;
    return opens ? Sung::kWithNext : Sung::kWithLast;  // a dash, or a French exclamation mark
}

std::vector<PastedSyllable> with_signs_joined(const std::vector<PastedSyllable>& syllables) {
    std::vector<PastedSyllable> joined;
    bool opened = false;  // the last one waits for its word
    for (const auto& [text, ending] : syllables) {
        const Sung sung = how_sung(text);
        const bool closes = sung == Sung::kWithLast && !joined.empty() && joined.back().ending == kEndInBlank;
        if (opened || closes)
            joined.back() = {joined.back().text + kNoBreakSpace + text, ending};
        else
            joined.push_back({text, ending});
        opened = sung != Sung::kYes && (opened || !closes);
    }
    return joined;
}

}  // namespace

bool EndsTypedSyllable(char16_t character) {
    return character <= u' ' || character == u'\u3000' || character == u'-' || isunderscore(character);
}

bool IsVerseNumber(std::u16string_view word) {
    return word.size() > 1 && word.find_first_not_of(u"0123456789") == word.size() - 1 && word.ends_with(u'.');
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

std::string WithPlainHyphens(const std::string& text) {
    constexpr char16_t kHyphen = u'\u2010', kNoBreakHyphen = u'\u2011', kSoftHyphen = u'\u00AD';
    std::u16string plain = to_utf16(text);
    for (char16_t& sign : plain)
        if (sign == kHyphen || sign == kNoBreakHyphen || sign == kSoftHyphen) sign = u'-';
    return to_utf8(plain);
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
    Edit edit(kUndoPasteWords, TTID_Lyric);
    std::optional<EntryPlace> at = first;
    for (const auto& [text, ending] : syllables) {
        const auto change = TypedSyllable(staff, at->measure, at->entry, lyric).Write(text, ending, true);
        if (!change) return {};
        lines = std::max(lines, *change);
        notes.push_back(*at);
        at = NextSungNote(staff, *at, 1);
        if (!at) break;
    }
    FinishSyllables(staff, first.measure, notes.back().measure, lines);
    edit.end();
    return notes;
}
