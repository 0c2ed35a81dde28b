#include "engine/libraries/branches/texts.h"

#include <algorithm>
#include <bit>
#include <map>

#include "engine/graphics/fonts/character_set.h"
#include "engine/libraries/branches/shapes.h"
#include "engine/libraries/packets/asks.h"
#include "engine/libraries/packets/definition_packets.h"
#include "engine/libraries/packets/library_file.h"
#include "engine/store/caret_commands.h"
#include "engine/store/tables/raw_texts.h"
#include "engine/text/caret_text.h"
#include "engine/utility/texts/unicode.h"

namespace {

constexpr uint32_t kLastVersionWithoutFontRecords = 0x03200207;
constexpr size_t kFontCommandHead = 2, kFontCommandSize = 6;  // a caret and a tag, then the number

std::string font_name_of(const EFONTINFO& info, const std::string& bytes) {
    return to_utf8(info.name_letters().to_unicode(bytes.c_str()));
}

int16_t document_font(LIBFILE& file, const FONTNAMELIB& packet) {
    if (packet.cmper == kMusicFontID) return kMusicFontID;
    // Of two fonts that are alike, a copy within one document keeps the one that it had.
    FONTNAMELIB own(int16_t(packet.cmper));
    own.LoadFontInfo();
    if (!own.name.empty() && own.name == packet.name && own.record == packet.record)
        return int16_t(own.cmper);
    return file.ProcessFont(packet.record, font_name_of(packet.record, packet.name));
}

std::vector<int16_t> numbered_fonts_in(std::string_view text) {
    std::vector<int16_t> fonts;
    RenumberFonts(text, [&](int16_t font) {
        if (font != kMusicFontID && !std::ranges::count(fonts, font)) fonts.push_back(font);
        return font;
    });
    return fonts;
}

}  // namespace

bool WriteFontName(LIBFILE& file, int16_t font) {
    FONTNAMELIB packet(font);
    packet.LoadFontInfo();
    return file.write(packet);
}

bool ReadFontLibraryRecords(LIBFILE& file, EFONTINFO& info, std::string& name) {
    const OTLIB* first = file.peek<OTLIB>(kFontTag);
    if (!first) return false;
    const uint16_t number = first->cmper;
    const bool has_record = file.version > kLastVersionWithoutFontRecords;
    info = {};
    if (has_record) info = std::bit_cast<EFONTINFO>(first->record), file.next();
    name = font_name_of(info, ReadLibString(file, kFontTag, number, FONTNAMELIB::kLongestName));
    if (!has_record) info = EFONTINFO::GetOSFontInfo(name);
    return true;
}

std::optional<int16_t> ReadFontLibraryBranch(LIBFILE& file, std::optional<uint16_t> number) {
    int16_t font = -1;
    if (const auto packet = file.take<FONTNAMELIB>(kFontNamePacket, number)) {
        font = document_font(file, *packet);
    } else if (const OTLIB* old = file.peek<OTLIB>(kFontTag);
               old && number.value_or(old->cmper) == old->cmper) {
        EFONTINFO info;
        std::string name;
        ReadFontLibraryRecords(file, info, name);
        font = file.ProcessFont(info, name);
    }
    return font < 0 ? std::nullopt : std::optional(font);
}

void ReadPackedFont(LIBFILE& file, uint16_t& word) {
    constexpr int16_t kAnyTextFont = 1;
    if (const auto font = ReadFontLibraryBranch(file, uint16_t(get_field<0, 8>(word))))
        set_field<0, 8>(word, *font <= UINT8_MAX ? *font : kAnyTextFont);
}

std::string RenumberFonts(std::string_view text, const std::function<int16_t(int16_t)>& renumber) {
    std::string result;
    for (CaretTextReader piece(text, {}); piece.next();) {
        const size_t at = result.size();
        result += piece.source;
        if (piece.is_plain() || piece.source.size() != kFontCommandSize ||
            uint8_t(piece.source[1]) != AsciiTagToBinaryTag(kCaretFont))
            continue;
        // The font tells which bytes belong together.
        piece.style.font.id = renumber(DecodeShort(piece.source.substr(kFontCommandHead)));
        EncodeShort(piece.style.font.id, &result[at + kFontCommandHead]);
    }
    return result;
}

void WriteFontsOfText(LIBFILE& file, std::string_view text) {
    for (const int16_t font : numbered_fonts_in(text)) WriteFontName(file, font);
}

std::string ReadFontsOfText(LIBFILE& file, std::string_view text) {
    text = text.substr(0, text.find('\0'));
    AddFontsNamedIn(text);
    std::map<int16_t, int16_t> fonts{{kMusicFontID, kMusicFontID}};
    return RenumberFonts(text, [&](int16_t font) {
        if (!fonts.contains(font)) fonts[font] = ReadFontLibraryBranch(file, uint16_t(font)).value_or(font);
        return fonts[font];
    });
}

bool WriteTextBlock(LIBFILE& file, uint16_t number, const NEWTEXTBLOCK& block) {
    TEXTBLOCKLIB packet(block, number);
    const std::string_view text = get_text(block.GetTextTag(), block.rawText);
    if (text.data()) packet.text = std::string(text) + '\0';
    file.write(packet);
    WriteFontsOfText(file, text);
    if (block.shape) WriteShapeDefLibraryBranch(file, block.shape);
    return !file.error;
}

bool WriteTextBlock(LIBFILE& file, uint16_t number) {
    return WriteTextBlock(file, number, NEWTEXTBLOCK(number));
}

bool ReadTextBlock(LIBFILE& file, NEWTEXTBLOCK& block, std::string& text) {
    const auto packet = file.take<TEXTBLOCKLIB>();
    if (!packet) return false;
    block = packet->record;
    block.rawText = !packet->text.empty();
    if (!block.GetTextTag()) block.SetTextTag(kBlockText);
    text = ReadFontsOfText(file, packet->text);
    if (block.shape) block.shape = ReadShapeDefLibraryBranch(file, block.shape);
    return !file.error;
}

uint16_t StoreTextOfLibrary(LIBFILE& file, int16_t kind, std::string_view text) {
    const uint16_t number = file.claim(CreateRawTextBlock(text, kind));
    if (number && file.needs_encoding()) EncodeTextChunk(kind, number, file.texts);
    return number;
}

uint16_t StoreTextBlock(LIBFILE& file, NEWTEXTBLOCK block, std::string_view text) {
    if (block.rawText) block.rawText = StoreTextOfLibrary(file, block.GetTextTag(), text);
    return file.claim(block.SaveNEWTEXTBLOCK(0));
}

uint16_t ReadTextBlock(LIBFILE& file) {
    NEWTEXTBLOCK block;
    std::string text;
    return ReadTextBlock(file, block, text) ? StoreTextBlock(file, block, text) : 0;
}
