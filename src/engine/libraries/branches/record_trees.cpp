#include "engine/libraries/branches/record_trees.h"

#include <algorithm>
#include <bit>
#include <vector>

#include "engine/libraries/branches/shapes.h"
#include "engine/libraries/branches/texts.h"
#include "engine/libraries/packets/library_file.h"
#include "engine/score/marks/chords.h"
#include "engine/store/tables/details.h"
#include "engine/store/tables/others.h"
#include "engine/store/tags.h"

namespace {

struct Companion {
    static constexpr int kSameNumber = -1;
    int16_t tag;
    int word = kSameNumber;  // of the record, that holds its number; 0 there means none
    uint16_t mask = 0xFFFF;

    bool is_detail() const { return tag > kFirstDetailTag; }
    uint16_t number(const OTHERBLOCK& record, uint16_t of_record) const {
        return word == kSameNumber ? of_record : uint16_t(record.words[word] & mask);
    }
};
constexpr uint16_t kLowByte = 0x00FF;

// For the inci `first`, and with a step for every so many after it.
struct TreeRow {
    int16_t tag;
    int first, step;
    std::vector<Companion> companions;
};

const TreeRow LibTree[] = {
    {kArticulationTag, 0, 0, {{kFontTag, 1, kLowByte}}},
    {kArticulationTag, 1, 0, {{kFontTag, 1, kLowByte}}},
    {kArticulationTag, 2, 0, {{kShapeTag, 4}, {kShapeTag, 5}}},
    {kChordSuffixTag, 0, 0, {{kFontTag, 3, kLowByte}, {kSuffixPlaybackTag}, {kFretGroupTag}}},
    {kFretSuffixTag, 0, 0, {{kFontTag, 3, kLowByte}}},
    {kPercussionMapTag, 0, 0, {{kPercussionNoteTag}, {kPercussionNoteNameTag}}},
    {kShapeGraphicTag, 0, 0, {{kFileDescriptorTag, 5}}},
    {kFileDescriptorTag, 0, 0, {{kFileNameTag, kFileNameWord}, {kFileAliasTag, kFileNameWord}}},
    {kFretGroupTag, 0, 0, {{kFrettedInstrumentTag, 0}, {kFretboardTag}}},
    {kFretGroupTag, 5, 5, {{kFrettedInstrumentTag, 0}}},
    {kFretStyleTag, 0, 0, {{kShapeTag, 3}, {kShapeTag, 4}, {kShapeTag, 5}}},
    {kFretStyleTag, 1, 0, {{kShapeTag, 0}, {kShapeTag, 1}}},
    {kFretStyleTag, 4, 0, {{kFontTag, 5}}},
    {kFretStyleTag, 5, 0, {{kFontTag, 2}}},
};

std::span<const Companion> companions_of(int16_t tag, int inci) {
    for (const TreeRow& row : LibTree)
        if (row.tag == tag &&
            (row.step ? inci >= row.first && (inci - row.first) % row.step == 0 : inci == row.first))
            return row.companions;
    return {};
}

bool travels_inci_by_inci(int16_t tag) { return dynamic_cast<const OTLIB*>(MakeLibPacket(tag).get()); }

void write_companion(LIBFILE& file, int16_t tag, uint16_t number) {
    if (tag == kFontTag) {
        WriteFontName(file, int16_t(number));
    } else if (tag == kShapeTag) {
        WriteShapeDefLibraryBranch(file, number);
    } else if (tag > kFirstDetailTag) {
        DETAILBLOCK record;
        for (eDetailKey key{tag, number, 0, kBeforeFirstInci};
             key.SweepDetails(tag, number) && LoadDetail(key, &record);)
            file.write(DTLIB(tag, key.cmper1, key.cmper2, record));
    } else if (tag != kFrettedInstrumentTag || !file.used.LibraryHasBeenWritten(tag, number)) {
        WriteLibOthers(file, tag, number);
    }
}

// It stands in a file only once, and in a clip that can be with music that isn't pasted.
uint16_t read_instrument(LIBFILE& file, uint16_t number) {
    const uint16_t* known = file.used.SearchLibrUsed(kFrettedInstrumentTag, number);
    uint16_t made = 0;
    if (known) {
        while (file.take<OTLIB>(kFrettedInstrumentTag, number)) continue;
        return *known;
    }
    if (!(made = ReadLibOtherBasic(file, kFrettedInstrumentTag, number))) {
        const READLIB here = file.reader;
        if (file.reader.seek(kFrettedInstrumentTag, number))
            made = ReadLibOtherBasic(file, kFrettedInstrumentTag, number);
        file.reader = here;
    }
    if (made && file.reusesEqual) made = GiveWayToEqualOthers(kFrettedInstrumentTag, made);
    file.used.LibraryHasBeenRead(kFrettedInstrumentTag, number, made);
    return made;
}

void read_under(LIBFILE& file, int16_t tag, uint16_t number, uint16_t new_number) {
    TreeReading tree{.tag = tag, .number = number, .allocate = false, .new_number = new_number};
    if (tag < kFirstDetailTag)
        while (ReadLibTreeOther(file, tree)) continue;
    else
        while (const auto packet = file.take<DTLIB>(tag, number))
            CreateDetail(tag, new_number, packet->cmper2, &packet->record);
}

void read_companion(LIBFILE& file, const Companion& companion, const OTLIB& packet, uint16_t new_number,
                    OTHERBLOCK& record) {
    const uint16_t number = companion.number(packet.record, packet.cmper);
    if (companion.word == Companion::kSameNumber) return read_under(file, companion.tag, number, new_number);
    if (!number) return;
    uint16_t& word = record.words[companion.word];
    if (companion.tag == kFontTag && companion.mask == kLowByte)
        ReadPackedFont(file, word);
    else if (companion.tag == kFontTag)
        word = uint16_t(ReadFontLibraryBranch(file, number).value_or(word));
    else if (companion.tag == kShapeTag)
        word = ReadShapeDefLibraryBranch(file, number);
    else if (companion.tag == kFrettedInstrumentTag)
        word = read_instrument(file, number);
    else if (companion.tag == kFileAliasTag && word)
        read_under(file, companion.tag, number, word);
    else
        word = ReadLibTree(file, companion.tag, number);
}

}  // namespace

int16_t ReturnCompanionTag(int16_t tag, int16_t& position, LibTagType& kind) {
    if (position < 0) {
        position = 0, kind = kOtherRecords;
        return tag;
    }
    for (const std::span companions = companions_of(tag, 0); position < std::ssize(companions);) {
        const Companion& companion = companions[size_t(position++)];
        if (companion.word != Companion::kSameNumber) continue;
        kind = companion.is_detail() ? kDetailRecords : kOtherRecords;
        return companion.tag;
    }
    return 0;
}

bool WriteLibOthers(LIBFILE& file, int16_t tag, uint16_t number, bool first_row) {
    if (!travels_inci_by_inci(tag) || tag == kFontTag || !ExistOther(tag, number)) return false;
    if (tag == kShapeTag) return WriteShapeDefLibraryBranch(file, number);
    OTHERBLOCK record;
    for (int16_t inci = 0; inci < kMaxIncis && LoadOther(tag, number, inci, &record); ++inci) {
        file.write(OTLIB(tag, number, record));
        for (const Companion& companion : companions_of(tag, first_row ? 0 : inci))
            if (companion.word == Companion::kSameNumber ? inci == 0 : companion.number(record, number) != 0)
                write_companion(file, companion.tag, companion.number(record, number));
    }
    return !file.error;
}

bool WriteLibOthersBasic(LIBFILE& file, int16_t tag, uint16_t number) {
    if (ExistOther(tag, number) && !travels_inci_by_inci(tag)) return false;
    OTHERBLOCK record;
    for (int16_t inci = 0; inci < kMaxIncis && LoadOther(tag, number, inci, &record); ++inci)
        file.write(OTLIB(tag, number, record));
    return !file.error;
}

bool WriteLibDetails(LIBFILE& file, int16_t tag, uint16_t number, uint16_t number2) {
    DETAILBLOCK record;
    for (int16_t inci = 0; inci < kMaxIncis && LoadDetail(tag, number, number2, inci, &record); ++inci)
        file.write(DTLIB(tag, number, number2, record));
    return !file.error;
}

bool WriteChordSuffixLibraryBranch(LIBFILE& file, uint16_t suffix) {
    // The numbers above those of suffixes only carry the fretboards of chords that have none.
    const int16_t most = suffix > CHSUFFIX::kHighestNumber ? 1 : kMaxIncis;
    CHSUFFIX character;
    for (int16_t inci = 0; inci < most && LoadOther(kChordSuffixTag, suffix, inci, &character); ++inci) {
        file.write(OTLIB(kChordSuffixTag, suffix, std::bit_cast<OTHERBLOCK>(character)));
        if (const int16_t font = character.GetOrvenaFont().id) WriteFontName(file, font);
    }
    WriteLibOthersBasic(file, kSuffixPlaybackTag, suffix);
    WriteLibOthers(file, kFretGroupTag, suffix);
    return !file.error;
}

bool ReadLibTreeOther(LIBFILE& file, TreeReading& tree) {
    const auto packet = file.take<OTLIB>(tree.tag, tree.number);
    if (!packet) return false;
    if (tree.allocate && !tree.count)
        tree.new_number = file.claim(GetNewOthersCmper(tree.tag, tree.new_number, UINT16_MAX, true));
    OTHERBLOCK record = packet->record;
    for (const Companion& companion : companions_of(tree.tag, tree.first_row ? 0 : tree.count))
        read_companion(file, companion, *packet, tree.new_number, record);
    if (file.error) return false;
    ++tree.count;
    tree.inci = CreateOther(tree.tag, tree.new_number, &record);
    return file.claim(tree.inci + 1);
}

bool ReadLibTreeDetail(LIBFILE& file, TreeReading& tree) {
    const DTLIB* next = file.peek<DTLIB>(tree.tag);
    if (!next || next->cmper != tree.number || (next->cmper2 != tree.number2 && tree.tag != kFretboardTag))
        return false;
    const auto packet = file.take<DTLIB>(tree.tag);
    if (tree.allocate && !tree.count)
        tree.new_number = file.claim(GetNewDetailsCmp1(tree.tag, tree.new_number, packet->cmper2));
    if (file.error) return false;
    ++tree.count;
    tree.inci = CreateDetail(tree.tag, tree.new_number, packet->cmper2, &packet->record);
    return file.claim(tree.inci + 1);
}

uint16_t ReadLibTree(LIBFILE& file, int16_t tag, uint16_t number, bool first_row) {
    TreeReading tree{.tag = tag, .number = number, .first_row = first_row};
    while (ReadLibTreeOther(file, tree)) continue;
    return tree.count && !file.error ? tree.new_number : 0;
}

uint16_t ReadLibOtherBasic(LIBFILE& file, int16_t tag, uint16_t number) {
    uint16_t made = 0;
    while (const auto packet = file.take<OTLIB>(tag, number)) {
        if (!made) made = file.claim(GetNewOthersCmper(tag, 1, UINT16_MAX, true));
        if (made) CreateOther(tag, made, &packet->record);
    }
    return made;
}

bool AreOthersEqual(int16_t tag, uint16_t a, uint16_t b) {
    const int16_t count = CountOtherIncis(tag, a);
    if (count != CountOtherIncis(tag, b)) return false;
    OTHERBLOCK first, second;
    for (int16_t inci = 0; inci < count; ++inci) {
        LoadOther(tag, a, inci, &first), LoadOther(tag, b, inci, &second);
        if (!std::ranges::equal(first.words, second.words)) return false;
    }
    return true;
}

uint16_t GiveWayToEqualOthers(int16_t tag, uint16_t number) {
    for (eOtherKey key; number && key.SweepOthers(tag); key.inci = kAfterLastInci)
        if (key.cmper != number && AreOthersEqual(tag, number, key.cmper)) {
            DeleteOthersMultiple(tag, number);
            return key.cmper;
        }
    return number;
}
