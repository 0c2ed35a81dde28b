#include "app/editing/care/re_encoding.h"

#include <bit>
#include <cstring>
#include <map>
#include <optional>
#include <set>
#include <span>

#include "app/shell/commands/commands.h"
#include "app/shell/current_view.h"
#include "app/shell/life/preferences.h"
#include "engine/files/conversion.h"
#include "engine/graphics/fonts/default_fonts.h"
#include "engine/graphics/paths/shape_path.h"
#include "engine/graphics/paths/shape_records.h"
#include "engine/libraries/definitions/record_changes.h"
#include "engine/records/fret_style.h"
#include "engine/records/playback_tags.h"
#include "engine/records/text_kinds.h"
#include "engine/score/entries/note_alterations.h"
#include "engine/score/library_asks.h"
#include "engine/score/marks/articulations.h"
#include "engine/score/marks/chords.h"
#include "engine/score/marks/line_styles.h"
#include "engine/score/measures/measure_numbers.h"
#include "engine/score/measures/text_repeats.h"
#include "engine/score/pitch/key.h"
#include "engine/score/staves/staff_styles.h"
#include "engine/store/options/option_variables.h"
#include "engine/store/options/options.h"
#include "engine/store/tables/arrays.h"
#include "engine/store/tables/raw_texts.h"
#include "engine/store/undo/edits.h"
#include "engine/text/stored_texts.h"
#include "engine/utility/message_box.h"
#include "texts/10015-questions-about-files.h"
#include "texts/4900-font-edits.h"

namespace {

// Enough of a record for any name in it.
using RecordBytes = std::array<char, 156>;

// A name without a font in the first record under each number.
struct NamePlace {
    int16_t tag;
    size_t at, size;
    EncodedText kind;
    size_t longest = size;
};
constexpr size_t kBehindExpression = 3 * kOtherSize;
constexpr NamePlace kNamePlaces[] = {
    {kTextExpressionTag, kBehindExpression, 120, kEncodedTextDescriptions, 96},
    {kShapeExpressionTag, kBehindExpression, 120, kEncodedShapeDescriptions, 96},
    {kBookmarkTag, 0, 48, kEncodedBookmarks},
    {kOutputChannelNameTag, 0, 36, kEncodedInstruments, 24},
    {kStaffStyleTag, sizeof(STAFFSTYLE) - STAFFSTYLE::kNameSize, STAFFSTYLE::kNameSize, kEncodedStaffStyles},
    {kPercussionMapTag, 0, 60, kEncodedDrumLibraries, 48},
    {kPercussionNoteNameTag, 0, 60, kEncodedDrumNotes, 48},
    {kStaffListNameTag, 0, 128, kEncodedStaffLists},
    {kFrettedInstrumentTag, kOtherSize, 48, kEncodedFretInstruments, 47},
    {kFretStyleTag, offsetof(FretStyleData, name), 48, kEncodedFretStyles, 47},
};

std::span<char> text_in_field(std::span<char> field) {
    return field.first(strnlen(field.data(), field.size()));
}

// The low byte of a word; a character that needs both is no Roman letter.
template <class Word>
std::span<char> character_in_word(Word& word) {
    static_assert(std::endian::native == std::endian::little);
    return text_in_field({reinterpret_cast<char*>(&word), 1});
}

class DocumentEncoder {
public:
    DocumentEncoder(TEXT_ENCODING source, ENCODETEXT_DATA& data) : source_(source), data_(data) {}

    void run(OrvenaFileHeader& header) {
        CharEncode(kNoFont, "?", kWindowsEncoding);  // a missing converter shows before anything changes
        if (data_.apply) move_uses_to_fonts_of_the_mac();
        for (int16_t kind = kVerseText; kind <= kFileInfoText; ++kind)
            for (uint16_t number = 0; (number = next_text(kind, number));)
                EncodeTextChunk(kind, number, data_);
        encode_names(header);
        encode_texts_of_definitions();
        encode_characters_of_records();
        encode_key_symbols();
        for (int16_t shape = 0; SHAPEDEF::Sweep(shape);) encode_shape(shape);
        encode_options();
    }

private:
    // Also what shows no text yet. Texts that can't be converted go back afterwards.
    static void move_uses_to_fonts_of_the_mac() {
        AddFontsOfTexts();
        SetDefaultOrvenaFonts();
        std::map<uint16_t, uint16_t> twins;
        RenumberUses(kFontTag, [&](uint16_t font) {
            if (!twins.contains(font))
                twins[font] = HoldsRomanLetters(int16_t(font))
                                  ? uint16_t(FontWithRomanLetters(int16_t(font), kMacEncoding))
                                  : font;
            return twins[font];
        });
    }

    // Texts that share a font are converted together, or stay together.
    void encode(EncodedText kind, int16_t& font, const std::vector<std::span<char>>& texts) {
        std::string all;
        for (const std::span<char> text : texts) all.append(text.begin(), text.end());
        if (all.empty()) return;
        const EncodedRun run = CharEncode(font, all, source_);
        data_.count(kind, run.bytes != all);
        if (!data_.apply) return;
        if (run.letters != kUnknownEncoding) font = FontWithRomanLetters(font, run.letters);
        for (size_t at = 0; const std::span<char> text : texts)
            at += run.bytes.copy(text.data(), text.size(), at);
    }

    void encode_name(std::span<char> field, size_t longest, EncodedText kind) {
        data_.overflow[kind] += text_in_field(field).size() > longest;
        EncodeName(field.data(), field.size(), kind, source_, data_);
    }

    void encode_names(OrvenaFileHeader& header) {
        for (const NamePlace& place : kNamePlaces) {
            const auto in_record = [&](RecordBytes& record) {
                encode_name(std::span(record).subspan(place.at, place.size), place.longest, place.kind);
            };
            if (place.tag < kFirstDetailTag) {
                ChangeRecords<RecordBytes>(OtherTag(place.tag), kFirstRecordOnly, in_record);
            } else {
                ChangeRecords<RecordBytes>(DetailTag(place.tag), kFirstRecordOnly, in_record);
            }
        }
        using FretGroup = std::array<char, 5 * kOtherSize>;
        ChangeRecords<FretGroup>(kFretGroupTag, kRecordsInARow, [&](FretGroup& group) {
            encode_name(std::span(group).subspan(kOtherSize), 47, kEncodedFretGroups);
        });
        for (const VersionRecord record : {kCreatedRecord, kLastSavedRecord}) {
            auto& initials = header.versions[record].reserved;
            encode_name({reinterpret_cast<char*>(initials), sizeof initials}, sizeof initials,
                        kEncodedFileInfo);
        }
    }

    // The text stands under another tag than its font.
    template <class Definition>
    void encode_texts_of(OtherTag tag, OtherTag text_tag, EncodedText kind) {
        ChangeRecords<Definition>(tag, kFirstRecordOnly, [&](Definition& definition, const eOtherKey& key) {
            const std::string before = LoadStringFromOthers(text_tag, key.cmper, 0);
            std::string text = before;
            encode(kind, definition.fontID, {text});
            if (text != before) SaveStringToOthers(text_tag, key.cmper, 0, text);
        });
    }

    void encode_texts_of_definitions() {
        encode_texts_of<TextRepeatDef>(kTextRepeatDefinitionTag, kTextRepeatTextTag, kEncodedTextRepeats);
        encode_texts_of<REHEARSALMARK>(kRehearsalMarkTag, kRehearsalMarkTextTag, kEncodedRehearsalMarks);
        ChangeRecords<MeasNumbRegion>(kMeasureNumberRegionTag, kFirstRecordOnly, [&](MeasNumbRegion& region) {
            encode(kEncodedMeasureNumbers, region.fontID,
                   {text_in_field(region.prefix), text_in_field(region.suffix),
                    character_in_word(region.restBefore), character_in_word(region.restAfter)});
        });
        ChangeRecords<FretStyleData>(kFretStyleTag, kFirstRecordOnly, [&](FretStyleData& style) {
            encode(kEncodedFretStyles, style.fretNumberFont.id, {text_in_field(style.fretNumberText)});
        });
    }

    // Answers the font that it is to stand in.
    ORVENAFONT encode_character(EncodedText kind, ORVENAFONT font, uint16_t& character) {
        encode(kind, font.id, {character_in_word(character)});
        return font;
    }

    void encode_suffixes(OtherTag tag, EncodedText kind) {
        ChangeRecords<CHSUFFIX>(tag, kRecordsInARow, [&](CHSUFFIX& sign) {
            if (!(sign.suffixFlags & kSuffixIsNumber))
                sign.SetOrvenaFont(encode_character(kind, sign.GetOrvenaFont(), sign.character));
        });
    }

    void encode_characters_of_records() {
        ChangeRecords<ARTICULATION>(kArticulationTag, kFirstRecordOnly, [&](ARTICULATION& sign) {
            sign.SetOrvenaFontMain(
                encode_character(kEncodedArticulations, sign.GetOrvenaFontMain(), sign.mainChar));
            sign.SetOrvenaFontAlt(
                encode_character(kEncodedArticulations, sign.GetOrvenaFontAlt(), sign.altChar));
        });
        encode_suffixes(kChordSuffixTag, kEncodedChordSuffixes);
        encode_suffixes(kFretSuffixTag, kEncodedFretSuffixes);
        ChangeRecords<ACCIALTER>(kAccidentalAlterationTag, kRecordsInARow, [&](ACCIALTER& sign) {
            encode(kEncodedAccidentals, sign.fontID, {character_in_word(sign.character)});
        });
        ChangeRecords<NOTEALTER>(kNoteAlterationTag, kRecordsInARow, [&](NOTEALTER& head) {
            encode(kEncodedNoteheads, head.fontID, {character_in_word(head.character)});
        });
        for (uint16_t number = 0; SSLINESTYLE::Sweep(number);) {
            SSLINESTYLE style(number);
            if (style.kind != kCharacterLineStyle) continue;
            SSLINESTYLE_CHAR_PARAMS line = style.characters();
            line.font = encode_character(kEncodedLineStyles, line.font, line.character);
            style.set_characters(line);
            if (style != SSLINESTYLE(number)) style.SaveSmartShapeLineStyle(number);
        }
    }

    // Keys can share a list, which is converted once.
    void encode_key_symbols() {
        std::set<uint16_t> done;
        ChangeRecords<KEYSATTRIB>(kKeyAttributesTag, kFirstRecordOnly, [&](KEYSATTRIB& key) {
            if (!key.symbolList || !done.insert(key.symbolList).second) return;
            std::map<uint16_t, std::string> symbols;  // by their alteration
            for (eDetailKey at; at.SweepDetails(kAccidentalSymbolTag, key.symbolList);
                 at.inci = kAfterLastInci)
                symbols[at.cmper2] = LoadStringFromDetails(at.tag, at.cmper1, at.cmper2, 0);
            const auto before = symbols;
            std::vector<std::span<char>> texts;
            for (auto& [alteration, text] : symbols) texts.emplace_back(text);
            encode(kEncodedKeySymbols, key.symbolFont, texts);
            for (const auto& [alteration, text] : symbols)
                if (text != before.at(alteration))
                    SaveStringToDetails(kAccidentalSymbolTag, key.symbolList, alteration, 0, text);
        });
    }

    // The characters from each choice of a font to the next.
    void encode_shape(int16_t shape) {
        constexpr int kCodeOfRepeat = 4;
        const EGraphicsPath before(shape);
        EGraphicsPath path = before;
        std::vector<std::vector<PATHDATA*>> runs;  // the font, then the characters
        for (int32_t index = 0; index < path.instructions.count(); ++index) {
            const uint16_t code = path.instructions[index].code;
            if (code == kPathFont) runs.push_back({path.GetPathData(index)});
            if (runs.empty()) continue;
            if (code == kPathCharacter) runs.back().push_back(path.GetPathData(index));
            if (code == kPathRepeat) runs.back().push_back(path.GetPathData(index) + kCodeOfRepeat);
        }
        for (const std::vector<PATHDATA*>& run : runs) {
            auto font = int16_t(run[0]->whole);
            std::string text;
            for (size_t at = 1; at < run.size(); ++at) text += char(run[at]->whole);
            encode(kEncodedShapes, font, {text});
            if (font != int16_t(run[0]->whole)) *run[0] = int32_t(font);
            for (size_t at = 1; at < run.size(); ++at)
                if (text[at - 1] != char(run[at]->whole)) *run[at] = int32_t(uint8_t(text[at - 1]));
        }
        if (path != before) path.SaveShape(shape);
    }

    void encode_options() {
        for (STEMCONNECT& stem : StemConnections)
            encode(kEncodedMiscellany, stem.font, {character_in_word(stem.character)});
        for (CLEFDEF& clef : ClefChart)
            encode(kEncodedMiscellany, clef.font, {character_in_word(clef.character)});
        if (data_.apply) PackGlobals();
    }

    TEXT_ENCODING source_;
    ENCODETEXT_DATA& data_;
};

const Preferences kEncodingSettings{
    Preference(694, gCharEncode_ShowStatusDialog),
    Preference(702, gCharEncode_AutoConvert),
};
const Commands kEncodingCommands{
    {.code = command("DCEn"), .run = DataCheck_EncodeText, .enabled = DocumentInFront},
};

}  // namespace

bool EncodeText(TEXT_ENCODING source, OrvenaFileHeader& header, ENCODETEXT_DATA& data) {
    try {
        std::optional<Edit> edit;
        if (data.apply) edit.emplace(kUndoConvertText, kNoTool, true);
        OrvenaFileHeader converted = header;
        DocumentEncoder(source, data).run(converted);
        if (!data.apply) return true;
        header = converted;
        header.SetTextEncoding(kMacEncoding);
        header.SaveOrvenaFileHeader();
        edit->end();
    } catch (const CharEncodeException&) {
        if (data.apply) TmxMessageBox(nullptr, kExclamationSign, kNoTextConverter);
        return false;
    }
    if (gCharEncode_ShowStatusDialog) DoCharEncodeStatusDialog(data);
    return true;
}

// While a document is read, the option variables still hold those of another one.

TEXT_ENCODING ConvertFileFromForeignOS(int16_t, TEXT_ENCODING encoding, OrvenaFileHeader& header) {
    if (!gCharEncode_AutoConvert || encoding == kMacEncoding) return encoding;
    UnpackGlobals();
    ENCODETEXT_DATA data;
    return EncodeText(encoding, header, data) ? kMacEncoding : encoding;
}

PreflightResult PreflightEncodeText() {
    UnpackGlobals();
    OrvenaFileHeader header;
    header.GetOrvenaFileHeader();
    ENCODETEXT_DATA data{.apply = false};
    if (!EncodeText(kWindowsEncoding, header, data)) return kNotLookedAt;
    return data.converted == ENCODETEXT_DATA::Counts() ? kTextsUnchanged : kTextsChange;
}

void DataCheck_EncodeText() {
    PackGlobalsUnlogged();
    OrvenaFileHeader header;
    header.GetOrvenaFileHeader();
    TEXT_ENCODING encoding = header.GetTextEncoding();
    if (encoding == kUnknownEncoding) encoding = GetTextEncodingForOldFile(&header, true);
    if (encoding == kMacEncoding && TmxMessageBox(nullptr, kYesNoBox | kCautionSign | kThirdButtonIsDefault,
                                                  kAskToConvertAgain) != kYesAnswer)
        return;
    ENCODETEXT_DATA data;
    if (EncodeText(kWindowsEncoding, header, data)) NewUpdateMusicView(0);
}
