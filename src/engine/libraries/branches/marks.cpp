#include <bit>

#include "engine/engraving/expressions/old_expressions.h"
#include "engine/engraving/expressions/text_expression.h"
#include "engine/files/conversion/early/old_articulations.h"
#include "engine/files/conversion/early/old_enclosures.h"
#include "engine/files/conversion/early/old_shapes.h"
#include "engine/files/conversion/early/record_moves.h"
#include "engine/graphics/paths/shape_records.h"
#include "engine/libraries/branches/definitions.h"
#include "engine/libraries/branches/record_trees.h"
#include "engine/libraries/branches/shapes.h"
#include "engine/libraries/branches/texts.h"
#include "engine/libraries/packets/definition_packets.h"
#include "engine/libraries/packets/library_file.h"
#include "engine/libraries/packets/old_packets.h"
#include "engine/store/tables/arrays.h"
#include "engine/store/tables/details.h"
#include "engine/store/tables/others.h"
#include "engine/store/tables/raw_texts.h"

// The branches of what marks the music: articulations, expressions, text repeats and lines.

namespace {

constexpr int16_t kInciOfDescription = 3;

void write_symbol(LIBFILE& file, bool is_shape, uint16_t shape, int16_t font) {
    if (is_shape && shape) WriteShapeDefLibraryBranch(file, shape);
    if (!is_shape && font) WriteFontName(file, font);
}

void read_symbol(LIBFILE& file, bool is_shape, uint16_t& shape, uint16_t& font) {
    if (is_shape && shape)
        shape = ReadShapeDefLibraryBranch(file, shape);
    else if (!is_shape)
        ReadPackedFont(file, font);
}

ARTICULATION read_old_articulation(LIBFILE& file, uint16_t number, bool& is_short) {
    ARTICULATION whole;
    for (int16_t last = -1; const ArticDefLib* next = file.peek<ArticDefLib>();) {
        if (next->cmper != number || next->incident <= last) break;
        last = next->incident;
        is_short = last == 0;
        std::memcpy(reinterpret_cast<char*>(&whole) + last * kOtherSize,
                    reinterpret_cast<const char*>(&next->record) + last * kOtherSize, kOtherSize);
        file.next();
        if (last < 2) ReadPackedFont(file, last == 0 ? whole.mainFont : whole.altFont);
        for (uint16_t* shape : {&whole.mainShape, &whole.altShape})
            if (last == 2 && *shape) *shape = ReadShapeDefLibraryBranch(file, *shape);
    }
    return whole;
}

void read_others_under(LIBFILE& file, int16_t tag, int16_t number) {
    if (!tag) return;
    DeleteOthersMultiple(tag, uint16_t(number));
    while (const auto packet = file.take<OTLIB>(tag)) CreateOther(tag, uint16_t(number), &packet->record);
}

// What follows an expression's text or shape. Answers its executable shape.
int16_t read_expression_extras(LIBFILE& file, const ExpressionKind& kind, int16_t number,
                               bool has_exec_shape) {
    read_others_under(file, kind.enclosure, number);
    const int16_t exec_shape = has_exec_shape ? ReadExecShapeLibraryBranch(file) : int16_t(0);
    read_others_under(file, kind.playback, number);
    return exec_shape;
}

void read_old_text_expression(LIBFILE& file, const TEXTEXPRLIB& packet, int16_t number) {
    TextExpressionPreR9 old{std::bit_cast<TextExprDefPreR9>(packet.old), {}};
    ReadPackedFont(file, old.font);
    const bool has_exec_shape = old.flags & kHasExecShape;
    const int16_t exec_shape = read_expression_extras(file, kTextExpressions, number, has_exec_shape);
    if (has_exec_shape) old.playValues[0] = exec_shape;
    for (const TEXTEXPRLIB* piece; (piece = file.peek<TEXTEXPRLIB>()) && piece->form == TEXTEXPRLIB::kOldText;
         file.next())
        old.text.append(reinterpret_cast<const char*>(&piece->old), sizeof piece->old);
    old.text = old.text.substr(0, std::min(old.text.find('\0'), ExpressionPacket::kLongestDescription));
    if (file.error) return;
    if (OLDENCLSPEC enclosure; file.version <= kLastOfReleaseTwo &&
                               LoadOther(kTextExpressionEnclosureTag, uint16_t(number), 0, &enclosure)) {
        old.SaveTextExpression(number);
        ConvertENCLSPECrecord(number, kTextExpressionEnclosureTag, enclosure);
        old.LoadTextExpression(number);
        old.flags |= kTextHasEnclosure;
    }
    const NEWTEXTBLOCK block(old.ConvertTextExpressionPreR9(number).text_block());
    if (file.needs_encoding()) EncodeTextChunk(block.GetTextTag(), block.rawText, file.texts);
}

// In the second release an expression had data of its own for its shape, in further packets.
void take_shape_data(LIBFILE& file, uint16_t number, std::vector<OTHERBLOCK>& data) {
    while (const auto piece = file.take<ExpressionPacket>(kShapeExpressionTag, number))
        std::memcpy(data.emplace_back().words, &piece->record, kOtherSize);
}

ExpressionDefinition with_own_shape(const LIBFILE& file, const ExpressionDefinition& definition,
                                    std::vector<OTHERBLOCK> records, int16_t number) {
    std::memcpy(records.emplace(records.begin())->words, &definition, kOtherSize);
    conversion::save_records(kShapeExpressionTag, uint16_t(number), records);
    ShapeCopies copies;
    copies.reversed = file.swapped;
    ConvertShapeExprDefRecord_Tmx30a1(ShapeExprDefPreR9(number), number, copies);
    const ShapeExprDef converted = ShapeExprDefPreR9(number).converted();
    DeleteOthersMultiple(kShapeExpressionTag, uint16_t(number));
    if (converted.content != definition.content) SHAPEDEF::DeleteDeep(int16_t(definition.content));
    return converted;
}

bool are_bracket_lists_equal(uint16_t a, uint16_t b) {
    TMXLIST<DETAILBLOCK> first, second;
    LoadAllDetails(kBracketListTag, a, 0, first), LoadAllDetails(kBracketListTag, b, 0, second);
    return std::ranges::equal(first, second,
                              [](auto& x, auto& y) { return std::ranges::equal(x.words, y.words); });
}

}  // namespace

bool WriteArticulationLibraryBranch(LIBFILE& file, int16_t number) {
    ARTICULATION symbol;
    if (!symbol.LoadArticulation(number)) return false;
    file.write(ArticDefLib(symbol, number));
    write_symbol(file, symbol.has(kMainSymbolIsShape), symbol.mainShape, symbol.GetOrvenaFontMain().id);
    write_symbol(file, symbol.has(kAltSymbolIsShape), symbol.altShape, symbol.GetOrvenaFontAlt().id);
    return !file.error;
}

int16_t ReadArticulationLibraryBranch(LIBFILE& file) {
    const ArticDefLib* packet = file.peek<ArticDefLib>();
    if (!packet) return 0;
    ARTICULATION symbol = packet->record;
    bool is_short = false;  // the first record alone, of the second release
    if (packet->incident >= 0) {
        symbol = read_old_articulation(file, packet->cmper, is_short);
    } else {
        file.next();
        read_symbol(file, symbol.has(kMainSymbolIsShape), symbol.mainShape, symbol.mainFont);
        read_symbol(file, symbol.has(kAltSymbolIsShape), symbol.altShape, symbol.altFont);
    }
    const auto number = int16_t(file.claim(ARTICULATION::GetNewArticCmper()));
    if (file.error) return 0;
    symbol.SaveArticulation(number);
    constexpr uint32_t kLastWithOldPlayback = 0x03200209;
    if (file.version <= kLastWithOldPlayback) {
        if (is_short) DeleteOthersMultiple(kArticulationTag, uint16_t(number), 1);
        ConvertArticDefBank(number);
    }
    return number;
}

bool WriteExecShapeLibraryBranch(LIBFILE& file, int16_t number) {
    EXECSHAPE shape;
    if (!shape.LoadExecShape(number)) return false;
    file.write(EXECSHAPELIB(shape, number));
    if (shape.shape) WriteShapeDefLibraryBranch(file, uint16_t(shape.shape));
    if (shape.has(kHasSampleList)) WriteLibOthersBasic(file, kExecShapeListTag, uint16_t(number));
    return !file.error;
}

int16_t ReadExecShapeLibraryBranch(LIBFILE& file) {
    const auto packet = file.take<EXECSHAPELIB>();
    if (!packet) return 0;
    const auto number = int16_t(file.claim(EXECSHAPE::GetNewExecShapeCmper()));
    EXECSHAPE shape = packet->record;
    if (shape.shape) shape.shape = int16_t(ReadShapeDefLibraryBranch(file, uint16_t(shape.shape)));
    if (file.error) return 0;
    read_others_under(file, kExecShapeListTag, number);
    shape.SaveExecShape(number);
    return number;
}

bool WriteBracketList(LIBFILE& file, uint16_t number) {
    return number && WriteLibDetails(file, kBracketListTag, number, 0);
}

uint16_t ReadBracketList(LIBFILE& file, uint16_t number) {
    TreeReading list{.tag = kBracketListTag, .number = number};
    while (ReadLibTreeDetail(file, list)) continue;
    if (!list.count) return 0;
    for (eDetailKey key; file.reusesEqual && key.SweepDetails(kBracketListTag); key.inci = kAfterLastInci)
        if (key.cmper1 != list.new_number && are_bracket_lists_equal(key.cmper1, list.new_number)) {
            DeleteDetailsMultiple(kBracketListTag, list.new_number, 0);
            return key.cmper1;
        }
    return list.new_number;
}

bool WriteExpressionLibraryBranch(LIBFILE& file, int16_t tag, int16_t number) {
    const ExpressionKind& kind = tag == kShapeExpressionTag ? kShapeExpressions : kTextExpressions;
    ExpressionPacket packet(tag, number);
    const ExpressionDefinition& definition = packet.record;
    if (!packet.record.LoadDefinition(tag, number)) return false;
    packet.description =
        LoadStringFromOthers(tag, uint16_t(number), kInciOfDescription).substr(0, packet.kLongestDescription);
    file.write(packet);

    if (!kind.is_shape())
        WriteTextBlock(file, definition.content);
    else if (definition.has(kShapeIsBrackets))
        WriteBracketList(file, definition.content);
    else
        WriteShapeDefLibraryBranch(file, definition.content);
    if (!kind.is_shape() && definition.has(kTextHasEnclosure))
        WriteLibOthersBasic(file, kind.enclosure, uint16_t(number));
    if (definition.has(kHasExecShape)) WriteExecShapeLibraryBranch(file, definition.playValue);
    // Also where nothing plays them: expressions with other data aren't taken for the same.
    PLAYDUMP data;
    LoadOther(kind.playback, uint16_t(number), 0, &data);
    if (definition.playback_type() == kPlayMidiData || data.count())
        WriteLibOthersBasic(file, kind.playback, uint16_t(number));
    return !file.error;
}

int16_t ReadExpressionLibraryBranch(LIBFILE& file, int16_t tag) {
    const ExpressionKind& kind = tag == kShapeExpressionTag ? kShapeExpressions : kTextExpressions;
    const auto packet = file.take<ExpressionPacket>(tag);
    if (!packet) return 0;
    const auto number = int16_t(file.claim(kind.is_shape() ? ShapeExprDef::GetNewShapeExpressionCmper()
                                                           : TextExprDef::GetNewTextExpressionCmper()));
    if (file.error) return 0;
    if (const auto* text = dynamic_cast<const TEXTEXPRLIB*>(packet.get());
        text && text->form != text->kWhole) {
        read_old_text_expression(file, *text, number);
        return file.error ? int16_t(0) : number;
    }

    ExpressionDefinition definition = packet->record;
    std::vector<OTHERBLOCK> shape_data;
    const bool has_shape_data = kind.is_shape() && file.version <= kLastOfReleaseTwo;
    if (has_shape_data) take_shape_data(file, packet->cmper, shape_data);
    if (!kind.is_shape())
        definition.content = ReadTextBlock(file);
    else if (const DTLIB* bracket = file.peek<DTLIB>(kBracketListTag))
        definition.content = ReadBracketList(file, bracket->cmper);
    else
        definition.content = definition.has(kShapeIsBrackets) ? uint16_t(0) : ReadShapeDefLibraryBranch(file);
    const int16_t exec_shape = read_expression_extras(file, kind, number, definition.has(kHasExecShape));
    if (definition.has(kHasExecShape)) definition.playValue = exec_shape;
    if (has_shape_data) take_shape_data(file, packet->cmper, shape_data);
    if (file.error) return 0;
    if (has_shape_data) definition = with_own_shape(file, definition, std::move(shape_data), number);
    definition.SaveDefinition(tag, number);
    SaveArrayToOthers(tag, uint16_t(number), kInciOfDescription, packet->description.c_str(),
                      std::max<size_t>(packet->description.size(), 1));
    return number;
}

// Its passes stand in the incis behind the first, and travel in further packets of the same kind.
bool WriteLibTextRepeatDef(LIBFILE& file, int16_t number) {
    TextRepeatDef definition, piece;
    if (!definition.LoadTextRepeatDef(number)) return false;
    for (int16_t inci = 0;
         inci < kMaxIncis && LoadOther(kTextRepeatDefinitionTag, uint16_t(number), inci, &piece); ++inci)
        file.write(TextRepeatDefLib(piece, number));
    if (definition.fontID) WriteFontName(file, definition.fontID);
    if (definition.UseEnclosure()) WriteLibOthersBasic(file, kTextRepeatEnclosureTag, uint16_t(number));
    return WriteLibOthersBasic(file, kTextRepeatTextTag, uint16_t(number));
}

int16_t ReadLibTextRepeatDef(LIBFILE& file) {
    const auto packet = file.take<TextRepeatDefLib>();
    if (!packet) return 0;
    const auto number = int16_t(file.claim(TextRepeatDef::GetNewCmper()));
    if (file.error) return 0;
    TextRepeatDef definition = packet->record;
    definition.SaveTextRepeatDef(number);
    while (const auto passes = file.take<TextRepeatDefLib>(packet->id, packet->cmper))
        CreateOther(kTextRepeatDefinitionTag, uint16_t(number), &passes->record);
    definition.fontID = ReadFontLibraryBranch(file, uint16_t(definition.fontID)).value_or(definition.fontID);
    definition.SaveTextRepeatDef(number);
    read_others_under(file, kTextRepeatEnclosureTag, number);
    read_others_under(file, kTextRepeatTextTag, number);
    if (OLDENCLSPEC enclosure; file.version <= kLastOfReleaseTwo &&
                               LoadOther(kTextRepeatEnclosureTag, uint16_t(number), 0, &enclosure))
        ConvertENCLSPECrecord(number, kTextRepeatEnclosureTag, enclosure);
    return file.error ? int16_t(0) : number;
}

bool WriteLineStyleLibraryBranch(LIBFILE& file, uint16_t number) {
    SSLINESTYLELIB packet;
    const SSLINESTYLE& style = packet.record;
    if (!packet.record.LoadSmartShapeLineStyle(packet.cmper = number)) return false;
    file.write(packet);
    for (const uint16_t its_text : style.texts) {
        if (!its_text) continue;
        SSLINESTYLE_TEXT_LIB text;
        text.text = get_text(kSmartShapeText, text.cmper = its_text);
        file.write(text);
        WriteFontsOfText(file, text.text);
    }
    for (const bool start : {false, true})
        if (const uint16_t head = style.GetCustomArrowID(start)) WriteShapeDefLibraryBranch(file, head);
    if (style.kind == kCharacterLineStyle) WriteFontName(file, style.characters().font.id);
    return !file.error;
}

uint16_t ReadLineStyleLibraryBranch(LIBFILE& file) {
    const auto packet = file.take<SSLINESTYLELIB>();
    if (!packet) return 0;
    SSLINESTYLE style = packet->record;
    for (uint16_t& its_text : style.texts) {
        const auto text = file.take<SSLINESTYLE_TEXT_LIB>(kSmartShapeText, its_text);
        its_text =
            text ? StoreTextOfLibrary(file, kSmartShapeText, ReadFontsOfText(file, text->text)) : uint16_t(0);
    }
    const uint16_t end = style.GetCustomArrowID(false), start = style.GetCustomArrowID(true);
    if (end) style.caps.end_value = ReadShapeDefLibraryBranch(file, end);
    if (start) style.caps.start_value = ReadShapeDefLibraryBranch(file, start);
    if (start && start == end && !style.caps.start_value) style.caps.start_value = style.caps.end_value;
    if (style.kind == kCharacterLineStyle) {
        SSLINESTYLE_CHAR_PARAMS line = style.characters();
        const int16_t font = ReadFontLibraryBranch(file).value_or(1);
        if (std::exchange(line.font.id, font) != font) style.set_characters(line);
    }
    const uint16_t number = file.claim(SSLINESTYLE::GetNewCmper());
    if (file.error) return 0;
    style.SaveSmartShapeLineStyle(number);
    return number;
}
