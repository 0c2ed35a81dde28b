#include "engine/text/file_info.h"

#include "engine/graphics/fonts/default_fonts.h"
#include "engine/graphics/fonts/typed_text.h"
#include "engine/records/text_kinds.h"
#include "engine/store/caret_commands.h"
#include "engine/store/tables/raw_texts.h"
#include "engine/text/caret_text.h"

namespace {

// 0 for inserts that are none of these.
uint16_t text_number(int16_t insert) {
    constexpr CaretCode kOrder[] = {kCaretTitle,    kCaretComposer, kCaretCopyright, kCaretDescription,
                                    kCaretLyricist, kCaretArranger, kCaretSubtitle};
    uint16_t number = 0;
    for (const CaretCode code : kOrder)
        if (++number, code == insert) return number;
    return 0;
}

}  // namespace

bool IsFileInfo(int16_t insert) { return text_number(insert) != 0; }

std::string GetFileInfoString(int16_t insert) {
    // Only fonts count here: a title that is inserted into itself would never end.
    TEXTSTYLE style;
    style.font.id = DefaultFont_Serif();
    std::string text;
    for (CaretTextReader piece(get_text(kFileInfoText, text_number(insert)), style); piece.next();)
        text += FromDocumentText(piece.characters, piece.style.font.id);
    return text;
}

std::string GetFileInfoStringStripped(int16_t insert, int32_t max_bytes) {
    return ToDocumentText(GetFileInfoString(insert)).substr(0, size_t(max_bytes));
}

std::string SaveFileInfoString(std::string_view text, int16_t insert) {
    const TypedText typed = StoreTypedText(text, DefaultFont_Serif());
    if (!typed.missing.empty()) return typed.missing;
    put_text(kFileInfoText, text_number(insert), MakeCaretText(typed.runs, DefaultFont_Serif()));
    return {};
}

void SaveFileInfoStrings(std::string_view title, std::string_view composer, std::string_view copyright,
                         std::string_view subtitle, std::string_view lyricist, std::string_view arranger) {
    const auto save = [](std::string_view text, CaretCode insert) {
        if (!text.empty()) SaveFileInfoString(text, insert);
    };
    save(title, kCaretTitle);
    save(composer, kCaretComposer);
    save(subtitle, kCaretSubtitle);
    save(lyricist, kCaretLyricist);
    save(arranger, kCaretArranger);
    if (copyright != "©") save(copyright, kCaretCopyright);
}
