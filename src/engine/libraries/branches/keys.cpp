#include "engine/libraries/branches/definitions.h"
#include "engine/libraries/branches/record_trees.h"
#include "engine/libraries/branches/texts.h"
#include "engine/libraries/packets/library_file.h"
#include "engine/records/clef_chart.h"
#include "engine/score/pitch/key.h"
#include "engine/store/tables/details.h"
#include "engine/store/tables/others.h"
#include "engine/store/tags.h"

namespace {

// In the order in which they travel. The details have one list for each clef.
constexpr int16_t kTablesOfAKey[] = {
    kKeyFormatTag,     kKeyFlatTonicsTag,  kKeySharpTonicsTag,  kKeyMapTag,         kKeyFlatOrderTag,
    kKeySharpOrderTag, kKeyFlatOctavesTag, kKeySharpOctavesTag, kKeyFlatAmountsTag, kKeySharpAmountsTag};
constexpr int kKeyFontWord = 2, kKeySymbolsWord = 4;  // of its attributes
constexpr uint16_t kLastBuiltInMode = 1, kLastModeNumber = 63;

template <class Visit>
void for_each_detail_under(int16_t tag, uint16_t number, Visit visit) {
    DETAILBLOCK record;
    for (eDetailKey key{tag, number, 0, kBeforeFirstInci};
         key.SweepDetails(tag, number) && key.cmper1 == number;)
        if (LoadDetail(key, &record)) visit(key.cmper2, record);
}

// All that tells one key from another, as words.
std::vector<uint16_t> contents_of_key(uint16_t number) {
    std::vector<uint16_t> all;
    const auto add = [&](uint16_t what, const auto& record) {
        all.push_back(what);
        all.insert(all.end(), std::begin(record.words), std::end(record.words));
    };
    OTHERBLOCK record;
    for (const int16_t tag : kTablesOfAKey) {
        if (tag > kFirstDetailTag) for_each_detail_under(tag, number, add);
        for (int16_t inci = 0; tag < kFirstDetailTag && LoadOther(tag, number, inci, &record); ++inci)
            add(uint16_t(tag), record);
    }
    LoadOther(kKeyAttributesTag, number, 0, &record);
    if (const uint16_t symbols = std::exchange(record.words[kKeySymbolsWord], 0))
        for_each_detail_under(kAccidentalSymbolTag, symbols, add);
    add(kKeyAttributesTag, record);
    return all;
}

void delete_key_table(int16_t tag, uint16_t number) {
    if (tag < kFirstDetailTag) DeleteOthersMultiple(tag, number);
    for (uint16_t clef = 0; tag > kFirstDetailTag && clef < kClefs; ++clef)
        DeleteDetailsMultiple(tag, number, clef);
}

bool names_symbols(uint16_t list) {
    KEYSATTRIB attributes;
    for (eOtherKey key; key.SweepOthers(kKeyAttributesTag);)
        if (attributes.Load(key.cmper) && attributes.symbolList == list) return true;
    return false;
}

uint16_t read_key_symbols(LIBFILE& file) {
    if (file.current_id() != kAccidentalSymbolTag) return 0;
    uint16_t list = 1;
    while (list && eDetailKey().SweepDetails(kAccidentalSymbolTag, list)) ++list;
    file.claim(list);
    while (const auto symbol = file.take<DTLIB>(kAccidentalSymbolTag))
        CreateDetail(kAccidentalSymbolTag, list, symbol->cmper2, &symbol->record);
    return list;
}

}  // namespace

void DeleteKeyAttributes(uint16_t number) {
    KEYSATTRIB attributes;
    if (!attributes.Load(number)) return;
    DeleteOthersMultiple(kKeyAttributesTag, number);
    if (attributes.symbolList && !names_symbols(attributes.symbolList))
        SweepDeleteDetails(kAccidentalSymbolTag, attributes.symbolList);
}

bool WriteKeyAttributes(LIBFILE& file, uint16_t number) {
    OTHERBLOCK attributes;
    if (!LoadOther(kKeyAttributesTag, number, 0, &attributes)) return !file.error;
    file.write(OTLIB(kKeyAttributesTag, number, attributes));
    if (const uint16_t font = attributes.words[kKeyFontWord]) WriteFontName(file, int16_t(font));
    if (const uint16_t symbols = attributes.words[kKeySymbolsWord])
        for_each_detail_under(kAccidentalSymbolTag, symbols, [&](uint16_t second, const DETAILBLOCK& record) {
            file.write(DTLIB(kAccidentalSymbolTag, symbols, second, record));
        });
    return !file.error;
}

bool ReadKeyAttributes(LIBFILE& file, uint16_t number) {
    const auto packet = file.take<OTLIB>(kKeyAttributesTag);
    if (!packet) return false;
    DeleteKeyAttributes(number);
    OTHERBLOCK attributes = packet->record;
    uint16_t& font = attributes.words[kKeyFontWord];
    font = uint16_t(ReadFontLibraryBranch(file, font).value_or(font));
    attributes.words[kKeySymbolsWord] = read_key_symbols(file);
    SaveOther(kKeyAttributesTag, number, 0, &attributes);
    return true;
}

bool WriteKeySigLibraryBranch(LIBFILE& file, uint16_t number) {
    if (!ExistOther(kKeyFormatTag, number)) return false;
    for (const int16_t tag : kTablesOfAKey) {
        if (tag < kFirstDetailTag) WriteLibOthersBasic(file, tag, number);
        for (uint16_t clef = 0; tag > kFirstDetailTag && clef < kClefs; ++clef)
            WriteLibDetails(file, tag, number, clef);
    }
    return WriteKeyAttributes(file, number);
}

std::optional<uint16_t> ReadKeySigLibraryBranch(LIBFILE& file) {
    const OTLIB* first = file.peek<OTLIB>(kKeyFormatTag);
    if (!first) return {};
    const uint16_t old = first->cmper;
    const uint16_t number = old <= kLastBuiltInMode  ? old
                            : old <= kLastModeNumber ? file.claim(EKeySig::GetNewLinearKey())
                                                     : file.claim(EKeySig::GetNewNonLinearKey());
    for (const int16_t tag : kTablesOfAKey) {
        if (file.current_id() == tag) delete_key_table(tag, number);
        while (const auto packet = file.take<OTLIB>(tag, old)) CreateOther(tag, number, &packet->record);
        while (const auto packet = file.take<DTLIB>(tag, old))
            CreateDetail(tag, number, packet->cmper2, &packet->record);
    }
    ReadKeyAttributes(file, number);
    return file.error ? std::nullopt : std::optional(number);
}

uint16_t GiveWayToEqualKey(uint16_t number) {
    const std::vector<uint16_t> made = contents_of_key(number);
    for (eOtherKey key; key.SweepOthers(kKeyFormatTag); key.inci = kAfterLastInci) {
        if (key.cmper == number || key.cmper <= kLastBuiltInMode ||
            (key.cmper <= kLastModeNumber) != (number <= kLastModeNumber) ||
            contents_of_key(key.cmper) != made)
            continue;
        DeleteKeyAttributes(number);
        for (const int16_t tag : kTablesOfAKey) delete_key_table(tag, number);
        return key.cmper;
    }
    return number;
}
