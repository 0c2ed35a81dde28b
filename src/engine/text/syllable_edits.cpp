#include "engine/text/syllable_edits.h"

#include "engine/graphics/fonts/typed_text.h"
#include "engine/store/tables/raw_texts.h"
#include "engine/text/lyric_walk.h"
#include "engine/text/syllables.h"

namespace {

// Where the syllable at a block's place ends.
struct SyllableExtent {
    explicit SyllableExtent(const LyricBlock& block) : end(block.offset), font_behind(block.style.font) {
        TEXTSTYLE style = block.style;
        LyricWalk walk(std::string_view(block.text).substr(block.offset), style);
        while (!IsSyllBreak(walk.sign)) {
            const bool seen = walk.sign != LyricSign::kCommand;
            walk.step();
            if (seen) end = block.text.size() - walk.rest.size(), font_behind = style.font;
        }
        separator = block.text.size() - walk.rest.size();
    }

    size_t end;  // behind its last character; commands may follow
    ORVENAFONT font_behind;
    size_t separator;  // or the text's end
};

char separator_for(SyllableEnding ending) {
    return ending == kEndInHyphen || isunderscore(char32_t(ending)) ? char(ending) : ' ';
}

// A line break is as good as a blank.
void set_separator(std::string& text, size_t at, SyllableEnding ending) {
    if (ending == kEndAsItIs) return;
    const char wanted = separator_for(ending);
    if (at == text.size())
        text += wanted == ' ' ? std::string(" ") : std::string{wanted, ' '};
    else if (wanted != ' ' || uint8_t(text[at]) > ' ')
        text[at] = wanted;
}

// Typed text as it is stored behind text in one font, and before text in another.
std::optional<std::string> PrepOnPageSyll(std::string_view typed, const ORVENAFONT& font,
                                          const ORVENAFONT& behind) {
    const TypedText stored = StoreTypedText(typed, font.id);
    if (!stored.missing.empty()) return {};
    std::string text = MakeCaretText(stored.runs, font.id, behind.id);
    if (behind.size != font.size) text += CreateSizeFormatString(behind.size);
    if (behind.effects != font.effects) text += CreateEfxFormatString(behind.effects);
    return text;
}

bool insert_syllable(LyricBlock& block, std::string_view typed, SyllableEnding ending) {
    std::optional<std::string> text = PrepOnPageSyll(typed, block.style.font, block.style.font);
    if (!text) return false;
    if (ending != kEndAsItIs || block.offset < block.text.size()) *text += separator_for(ending);
    block.text.insert(block.offset, *text);
    return true;
}

bool replace_syllable(LyricBlock& block, std::string_view typed, SyllableEnding ending) {
    const SyllableExtent old(block);
    const std::optional<std::string> text = PrepOnPageSyll(typed, block.style.font, old.font_behind);
    if (!text) return false;
    if (typed.empty())
        block.text.erase(old.separator, 1);
    else
        set_separator(block.text, old.separator, ending);
    block.text.replace(block.offset, old.end - block.offset, *text);
    return true;
}

}  // namespace

std::u16string LyricBlock::read() const {
    TEXTSTYLE now = style;
    std::u16string characters;
    for (LyricWalk walk(std::string_view(text).substr(offset), now); !IsSyllBreak(walk.sign); walk.step())
        characters += walk.character_set().to_unicode(walk.characters());
    return characters;
}

SyllableEnding LyricBlock::ending() const {
    const char separator = text[SyllableExtent(*this).separator];
    return uint8_t(separator) > ' ' ? SyllableEnding(separator) : kEndInBlank;
}

LyricBlock GetLyricBlock(int16_t kind, uint16_t number, int32_t syllable) {
    if (const auto found = syllable > 0 ? LockSyllable(kind, number, syllable) : std::nullopt)
        return {kind,
                number,
                std::string(found->text),
                syllable,
                found->text.size() - found->syllable.size(),
                found->style};

    const ORVENAFONT font = GetDefaultSyllFont(kind);
    LyricBlock block{
        kind, number,        std::string(get_text(kind, number)), CountSyllables(kind, number) + 1,
        0,    {.font = font}};
    if (block.text.empty())
        block.text = CreateFontFormatString(font.id) + CreateSizeFormatString(font.size) +
                     CreateEfxFormatString(font.effects);
    bool separated = true;
    for (LyricWalk walk(block.text, block.style); walk.sign != LyricSign::kEnd; walk.step())
        if (walk.sign != LyricSign::kCommand) separated = IsSyllBreak(walk.sign);
    if (!separated) block.text += ' ';
    block.offset = block.text.size();
    return block;
}

bool isunderscore(char32_t character) { return character == U'_' && UseSmartWordExtensions; }

bool ReplaceOnPageSyll(LyricBlock block, std::optional<std::string_view> syllable, SyllableEnding ending,
                       bool insert) {
    if (insert && syllable.value_or("").empty()) return true;
    if (!syllable)
        set_separator(block.text, SyllableExtent(block).separator, ending);
    else if (!(insert ? insert_syllable : replace_syllable)(block, *syllable, ending))
        return false;
    return put_text(block.kind, block.number, block.text);
}
