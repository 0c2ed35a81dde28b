#include <string>

#include "engine/files/conversion/options/standard_fonts.h"
#include "engine/files/conversion/texts/text_steps.h"
#include "engine/graphics/fonts/default_fonts.h"
#include "engine/graphics/fonts/document_fonts.h"
#include "engine/records/text_kinds.h"
#include "engine/store/caret_commands.h"
#include "engine/store/tables/raw_texts.h"
#include "engine/text/caret_text.h"
#include "engine/text/styled_text.h"
#include "engine/utility/scoped_value.h"

namespace {

// What a text says of its font before its first letter.
struct LeadingCommands {
    size_t length = 0;
    bool font = false, size = false, effects = false;

    explicit LeadingCommands(std::string_view text) {
        std::string_view rest = text;
        while (const int16_t code = BinaryTagToAsciiTag(DecodeCaret(rest))) {
            font |= code == kCaretFont;
            size |= code == kCaretSize;
            effects |= code == kCaretEffect || code == kCaretEffects;
            const std::string_view behind = proc_caret(rest);
            if (behind.size() >= rest.size()) break;
            rest = behind;
        }
        length = text.size() - rest.size();
    }
};

// Texts began in the font of their kind; now each says it.
void ConvertTextDefaultFonts(TextKind kind, const ORVENAFONT& font) {
    const std::string font_command = CreateFontFormatString(
        ExistOrvenaFont(font.id) || font.id == kMusicFontID ? font.id : DefaultFont_Serif());
    const std::string size_command = CreateSizeFormatString(font.size);
    const std::string effects_command = CreateEfxFormatString(font.effects);
    for (uint16_t number = 0; (number = next_text(kind, number));) {
        std::string text(get_text(kind, number));
        const LeadingCommands commands(text);
        text.insert(commands.length, (commands.font ? "" : font_command) +
                                         (commands.size ? "" : size_command) +
                                         (commands.effects ? "" : effects_command));
        put_text(kind, number, text);
    }
}

}  // namespace

void ConvertTextBlockDefaultFonts(Conversion&) {
    const StStandardFonts fonts;
    ConvertTextDefaultFonts(kBlockText, OrvenaFonts[kFontTextBlocks]);
}

void ConvertTextDefaultFonts(Conversion&) {
    const StStandardFonts fonts;
    ConvertTextDefaultFonts(kVerseText, OrvenaFonts[kFontVerses]);
    ConvertTextDefaultFonts(kChorusText, OrvenaFonts[kFontChoruses]);
    ConvertTextDefaultFonts(kSectionText, OrvenaFonts[kFontSections]);
    ConvertTextDefaultFonts(kBlockText, OrvenaFonts[kFontTextBlocks]);
}

namespace {

// Loads and stores the texts of a kind, which writes their commands in today's form.
void ConvertTextTag_R11v14(TextKind kind, EFONTIDX font) {
    using namespace option_places;
    STYLED_TEXT_STREAM text;
    TEXTSTYLE& style = text.m_DefaultStyle;
    style.font = OrvenaFonts[font];
    load(wide(95, 0), style.tracking);
    load(wide(95, 2), style.baselineShift);
    load(wide(95, 4), style.superscript);
    for (uint16_t number = 0; (number = next_text(kind, number));)
        if (text.LoadRawTextBlock(kind, number)) text.SaveRawTextBlock(kind, number);
}

}  // namespace

void ConvertTextBlocks_R11v14(Conversion&) {
    const StStandardFonts fonts;
    const StValue quotes(SmartQuotes, false);  // they stay as they were typed
    ConvertTextTag_R11v14(kBlockText, kFontTextBlocks);
    ConvertTextTag_R11v14(kVerseText, kFontVerses);
    ConvertTextTag_R11v14(kChorusText, kFontChoruses);
    ConvertTextTag_R11v14(kSectionText, kFontSections);
    ConvertTextTag_R11v14(kSmartShapeText, kFontTextBlocks);
    ConvertTextTag_R11v14(kExpressionText, kFontExpressions);
}
