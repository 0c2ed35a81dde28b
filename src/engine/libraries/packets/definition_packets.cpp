#include "engine/libraries/packets/definition_packets.h"

#include <algorithm>

#include "engine/libraries/packets/library_file.h"
#include "engine/score/marks/smart_shape_fields.h"
#include "engine/score/pitch/fretted_instruments.h"
#include "engine/score/stored_words.h"
#include "engine/store/tables/arrays.h"

namespace {

constexpr uint32_t kLastVersionOfShortStyles = 0x08000001, kLastVersionOfOldShapeExpressions = 0x08FFFFFF,
                   kLastVersionOfOldTexts = 0x09000009, kLastVersionOfArticulationIncis = 0x0C000204;

// The words of an articulation that hold numbers; the others are single bytes.
constexpr WordChoice kArticulationNumbers =
    words_from_to(0, 1) | words_from_to(5, 11) | words_from_to(14, 23);
constexpr int kArticulationIncis = 4, kWordsOfAnInci = kOtherSize / 2;

constexpr int kStringsWord = 3;  // of a fretted instrument
constexpr int16_t kFirstStringInci = 5;

}  // namespace

void STAFFSTYLELIB::fields(PacketFields& f) {
    if (f.version > kLastVersionOfShortStyles) return RecordPacket::fields(f);
    struct {
        uint16_t words[STAFFSPEC_BASE::kOldBytes / 2 + 6];
        char name[STAFFSTYLE::kNameSize];
    } old{};
    f(cmper), f.words(old.words), f.bytes(old.name, sizeof old.name);
    std::memcpy(static_cast<void*>(&record), &old, sizeof old);
    if (!f.error) record.ConvertToTmxR8v2(-1);
}

SSASSIGNLIB::SSASSIGNLIB(int16_t staff, const STAFFSTYLE_ASSIGN& assignment)
    : LIBPACKET(kId, staff), record(assignment), duration(MEASRANGE(assignment.range).CalcRangeDuration()) {}

void SSLINESTYLELIB::fields(PacketFields& f) {
    auto words = ToStoredWords<kLineStyleWords>(record, kLineStyleFields);
    f(cmper), f.words(words);
    if (f.reading) FromStoredWords(words, record, kLineStyleFields);
}

void TEXTBLOCKLIB::fields(PacketFields& f) {
    RecordPacket::fields(f);
    if (f.version <= kLastVersionOfOldTexts) {
        char unused[22];
        f.bytes(unused, sizeof unused);
        record.textTag = kBlockText;
    }
    f.counted_text(text, UINT16_MAX);
}

void FONTNAMELIB::LoadFontInfo() {
    GetOrvenaFontInfo(int16_t(cmper), record);
    name = LoadStringFromOthers(kFontTag, cmper, 1).substr(0, kLongestName);
}

DRUMMAPLIB::DRUMMAPLIB(uint16_t number) : LIBPACKET(kId, number) {
    const DRUMLIB map(number);
    name = std::string(map.GetDrumLibName()) + '\0';
    items.resize(size_t(map.GetDrumItemCount()));
    for (int32_t i = 0; DRUMITEM & item : items) map.GetDrumItem(i++, item);
}

void DRUMMAPLIB::fields(PacketFields& f) {
    const bool padded = f.file.platform == 1;
    auto count = int32_t(items.size());
    f(cmper), f.counted_text(name, DRUMITEM::kNameSize), f(count);
    if (!f.has_room_for(count * int64_t(sizeof(DRUMITEM) - !padded))) return;
    items.resize(size_t(count));
    for (DRUMITEM& item : items) {
        f(item.key), f.bytes(item.name, sizeof item.name), f.bytes(&item.reserved, padded),
            f.words(item.info);
        if (f.reading) item.name[DRUMITEM::kNameSize - 1] = 0, item.reserved = 0;
    }
}

void DRUMMAPLIB::Save(uint16_t number) const {
    DRUMLIB map;
    for (const DRUMITEM& item : items) map.AddDrumItem(item);
    map.SaveDrumLib(number);
    SaveDrumLibName(number, name.substr(0, DRUMITEM::kNameSize - 1).c_str());
}

FRETINSTLIB::FRETINSTLIB(uint16_t number) : LIBPACKET(kId) {
    // What is missing or damaged in the store is made good by the instrument.
    const KCFretInst instrument(number);
    LoadArrayFromOthers(kFrettedInstrumentTag, number, 0, words, sizeof words);
    words[kStringsWord - 1] = uint16_t(instrument.GetNumFrets());
    words[kStringsWord] = uint16_t(instrument.GetNumStrings());
    instrument.GetName(name, sizeof name);
    strings.resize(words[kStringsWord] * sizeof(KCStringData));
    LoadArrayFromOthers(kFrettedInstrumentTag, number, kFirstStringInci, strings.data(), strings.size());
    for (int16_t i = 0; i < instrument.GetNumStrings(); ++i)
        strings[size_t(i) * sizeof(KCStringData)] = char(instrument.GetStringPitch(int16_t(i + 1)));
}

void FRETINSTLIB::fields(PacketFields& f) {
    f.words(words), f.bytes(name, sizeof name);
    f.text(strings, words[kStringsWord] * int(sizeof(KCStringData)),
           KCFretInst::kMostStrings * sizeof(KCStringData));
}

bool FRETINSTLIB::Equals(uint16_t number) const {
    const FRETINSTLIB other(number);
    return std::ranges::equal(words, other.words) && !std::strncmp(name, other.name, sizeof name) &&
           strings == other.strings;
}

void FRETINSTLIB::Save(uint16_t number) const {
    SaveArrayToOthers(kFrettedInstrumentTag, number, 0, words, sizeof words);
    SaveArrayToOthers(kFrettedInstrumentTag, number, 1, name, sizeof name);
    SaveArrayToOthers(kFrettedInstrumentTag, number, kFirstStringInci, strings.data(), strings.size());
}

void ArticDefLib::fields(PacketFields& f) {
    f(cmper);
    if (f.version > kLastVersionOfArticulationIncis) return f.words(record, kArticulationNumbers);
    auto& counters = f.file.counters;
    if (std::exchange(counters.articulation, cmper) != cmper) counters.articulationInci = -1;
    incident = int16_t(counters.articulationInci = (counters.articulationInci + 1) % kArticulationIncis);
    f.bytes(stored().data() + incident * kOtherSize, kWordsOfAnInci * 2);
    if (f.swapped) record.ReverseBytes();
}

void ExpressionPacket::fields(PacketFields& f) {
    f(cmper), f.words(record, words_from_to(1, 16)), f.counted_text(description, kLongestDescription);
}

void TEXTEXPRLIB::fields(PacketFields& f) {
    if (f.version > kLastVersionOfOldTexts) return ExpressionPacket::fields(f);
    f(cmper);
    form = std::exchange(f.file.counters.LastLibCmper, cmper) == cmper ? kOldText : kOldRecord;
    if (form == kOldText)
        f.bytes(&old, sizeof old);
    else
        f.words(old);
}

void SHAPEEXPRLIB::fields(PacketFields& f) {
    if (f.version > kLastVersionOfOldShapeExpressions) return ExpressionPacket::fields(f);
    f(cmper), f.words(record, words_from_to(0, kWordsOfAnInci - 1));
}
