#include "app/editing/clips/syllables.h"

#include "app/editing/clips/pasted_definitions.h"
#include "engine/libraries/branches/texts.h"
#include "engine/libraries/packets/clip_packets.h"
#include "engine/libraries/packets/library_file.h"
#include "engine/score/marks/lyrics.h"
#include "engine/store/caret_commands.h"
#include "engine/store/tables/raw_texts.h"
#include "engine/text/caret_text.h"
#include "engine/text/style_list.h"
#include "engine/text/syllables.h"
#include "engine/utility/message_box.h"
#include "texts/29410-pasting.h"
#include "texts/304-messages.h"

namespace clips {
namespace {

constexpr size_t kLongestSyllable = 0x3FFE;

// A style that no text has, so that all of its font is said.
constexpr TEXTSTYLE kStyleUnknown{.font = {-1, -1, 0xFFFF}};

void change_style(std::string& text, TEXTSTYLE& from, const TEXTSTYLE& to) {
    if (from == to) return;
    const std::pair<CaretCode, bool> changes[] = {
        {kCaretFont, from.font.id != to.font.id},
        {kCaretSize, from.font.size != to.font.size},
        {kCaretEffects, from.font.effects != to.font.effects},
        {kCaretColor, from.color != to.color},
        {kCaretTracking, from.tracking != to.tracking},
        {kCaretBaselineShift, from.baselineShift != to.baselineShift},
        {kCaretSuperscript, from.superscript != to.superscript}};
    for (const auto& [code, differs] : changes)
        if (differs) text += GetCaret(code, {.style = to}, false);
    from = to;
}

// Adds the characters of a text, with commands only where their style is another one.
void append_styled(std::string& text, TEXTSTYLE& at_end, std::string_view added, const TEXTSTYLE& style) {
    for (CaretTextReader piece(added, style); piece.next();) {
        if (piece.characters.empty() && !piece.insert.tag) continue;
        change_style(text, at_end, piece.style);
        text += piece.source;
    }
}

bool leaves_syllable_open(std::string_view text, TEXTSTYLE& style) {
    char last = ' ';
    CaretTextReader piece(text, style);
    while (piece.next())
        if (!piece.characters.empty()) last = piece.characters.back();
    style = piece.style;
    return uint8_t(last) > ' ' && last != '-';
}

}  // namespace

void WriteSyllable(LIBFILE& file, int16_t tag, const LyricData& assignment) {
    const int16_t kind = lyric_text_kind(tag);
    const auto number = uint16_t(assignment.lyric_number());
    const std::optional<TEXTRACK> found = LockSyllable(kind, number, assignment.syllable);
    if (!found || assignment.syllable < 1) return;
    std::string_view text = found->syllable;
    if (const auto next = LockSyllable(kind, number, assignment.syllable + 1))
        text.remove_suffix(next->syllable.size());

    LYRCLIP packet(LYRCLIP::id_of(tag), number);
    TEXTSTYLE style = kStyleUnknown;
    append_styled(packet.text, style, text, found->style);
    packet.text.resize(std::min(packet.text.size(), kLongestSyllable + 1));
    file.write(packet);
    RenumberFonts(packet.text, [&](int16_t font) {
        if (!file.used.LibraryHasBeenWritten(kFontTag, uint16_t(font))) WriteFontName(file, font);
        return font;
    });
}

PastedLyrics::Lyric& PastedLyrics::lyric(int16_t kind, uint16_t number) {
    const auto [place, is_new] = lyrics_.try_emplace({kind, number});
    Lyric& lyric = place->second;
    if (!is_new) return lyric;
    lyric.text = get_text(kind, number);
    lyric.syllables = CountSyllables(kind, number);
    lyric.style.font = GetDefaultSyllFont(kind);
    lyric.is_open = leaves_syllable_open(lyric.text, lyric.style);
    return lyric;
}

int16_t PastedLyrics::append(int16_t tag, const LYRCLIP& syllable, PastedDefinitions& definitions) {
    const int16_t kind = lyric_text_kind(tag);
    if (!syllable.cmper || syllable.cmper > LyricData::kMostLyrics) return 0;
    Lyric& to = lyric(kind, syllable.cmper);
    const bool is_too_long = syllable.text.size() > kLongestSyllable;
    if (is_too_long || to.syllables >= INT16_MAX) {
        if (!std::exchange(has_told_, true))
            TmxMessageBox(nullptr, kExclamationSign, is_too_long ? kSyllableTooLong : kLyricIsFull);
        return 0;
    }
    const std::string text =
        RenumberFonts(syllable.text.c_str(), [&](int16_t font) { return definitions.font(font); });
    TEXTSTYLE style{.font = GetDefaultSyllFont(kind)};
    if (to.is_open) to.text += ' ';
    append_styled(to.text, to.style, text, style);
    to.is_open = leaves_syllable_open(text, style);
    return int16_t(++to.syllables);
}

void PastedLyrics::save() const {
    for (const auto& [name, lyric] : lyrics_) put_text(name.first, name.second, lyric.text);
}

}  // namespace clips
