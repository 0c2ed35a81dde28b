#pragma once

#include <span>
#include <string>
#include <string_view>
#include <vector>

#include "app/tools/lyrics/current_lyric.h"
#include "engine/score/entries/layer_walk.h"
#include "engine/text/syllable_edits.h"

// Words that are laid under the notes of the current layer, a syllable for each.

struct PastedSyllable {
    std::u16string text{};  // empty where the one before is held
    SyllableEnding ending = kEndAsItIs;
};

// Blanks and line ends count as one, and not at all beside a hyphen or an underscore. Each further one of
// those holds the syllable for another note.
std::vector<PastedSyllable> DivideWords(std::u16string_view text);
// Texts from books and web pages have other signs for them.
std::string WithPlainHyphens(const std::string& text);
int CountWords(std::span<const PastedSyllable> syllables);

bool EndsTypedSyllable(char16_t character);
// As in "2.": it stays with the word behind it, with a blank that ends no syllable.
bool IsVerseNumber(std::u16string_view word);
inline constexpr char16_t kNoBreakSpace = u'\u00A0';

// From a note on, in the place of the syllables there, as one step. Answers the notes that got one each;
// none, and nothing changes, when the lyric has no room for them.
std::vector<EntryPlace> LayWords(int16_t staff, EntryPlace first, LyricName lyric,
                                 std::span<const PastedSyllable> syllables);
