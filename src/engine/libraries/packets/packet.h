#pragma once

#include <cstdint>
#include <cstring>
#include <memory>
#include <span>
#include <string>
#include <type_traits>

#include "engine/records/tags.h"
#include "engine/store/tables/keys.h"
#include "engine/utility/errors.h"
#include "engine/utility/files/byte_order.h"

class LIBFILE;

// Libraries and clips are streams of packets: an id, then the fields that belong to it, without a length.
// Packets that carry a record have its tag as their id; these are the others.
enum PacketId : int16_t {
    kNullPacket = 0,  // ends a list
    kFretInstrumentPacket = 150,
    kPageFormat2Packet = 9010,
    kClipHeaderPacket = 9027,
    kDurationPacket = 9028,
    kOldEntryPacket = 9029,
    kFontNamePacket = 9030,
    kCellPacket = 9031,
    kLayerPacket = 9036,
    kLayoutOptionsPacket = 9039,
    kPageFormatPacket = 9040,
    kPercussionMapPacket = 9042,
    kStyleAssignmentPacket = 9043,
    kCutHeaderPacket = 9048,  // the header of a clip that was made by Cut
    kEntryPacket = 9061,
    kFirstClefPacket = 9062,
    kExtractionPacket = 9072,
    kChorusSyllablePacket = 11875,
    kSectionSyllablePacket = 11891,
    kVerseSyllablePacket = 11894,
};

// Which 16-bit words of a record travel: a bit for each, the first one lowest.
using WordChoice = uint64_t;
inline constexpr WordChoice kAllWords = ~WordChoice(0);
constexpr WordChoice words_from_to(int first, int last) {
    return (WordChoice(2) << last) - (WordChoice(1) << first);
}

// Goes through the fields of a packet, in the file's byte order. The same list of calls reads and writes:
//
//     void fields(PacketFields& f) override {
//         f(cmper, duration);
//         f.words(record);
//     }
//
// After the first failure nothing is read or written any more. While writing, no field may be changed.
class PacketFields {
public:
    enum Direction { kReading, kWriting };
    PacketFields(LIBFILE& file, Direction direction);
    // Reads from the converted body of a very old file; behind it come zeros.
    PacketFields(LIBFILE& file, std::span<const uint8_t> old_body);

    LIBFILE& file;
    const uint32_t version;  // of the file
    const bool reading, swapped, is_old_body;
    ORVENA_ERROR error = 0;

    template <std::integral... Number>
    void operator()(Number&... numbers) {
        uint8_t all[(sizeof(Number) + ...)] = {};
        uint8_t* at = all;
        if (!reading) (put(numbers, at), ...);
        bytes(all, sizeof all);
        if (reading) (take(numbers, at), ...);
    }
    void bytes(void* data, size_t count);

    template <class Record>
    void words(Record& record, WordChoice which = kAllWords) {
        static_assert(std::is_trivially_copyable_v<Record> && sizeof record <= 128);
        some_words(&record, sizeof record / 2, which);
    }
    // One with longer numbers or texts in it, which knows its byte order itself.
    template <class Record>
    void record(Record& record) {
        Record copy = record;
        if (swapped && !reading) copy.ReverseBytes();
        bytes(&copy, sizeof copy);
        if (swapped && reading) copy.ReverseBytes();
        if (reading) record = copy;
    }

    // So many bytes of a text, whose length came before. A length beyond `most` or the file's end is damage.
    void text(std::string& text, int64_t length, size_t most = INT32_MAX);
    // With a 16-bit length in front.
    void counted_text(std::string& text, size_t most = INT16_MAX);
    // Whether so many bytes can follow; when not, the packet is damaged.
    bool has_room_for(int64_t count);
    void refuse();

private:
    template <class Number>
    void put(Number number, uint8_t*& at) const {
        if (swapped) number = reversed_bytes(number);
        std::memcpy(at, &number, sizeof number), at += sizeof number;
    }
    template <class Number>
    void take(Number& number, uint8_t*& at) const {
        std::memcpy(&number, at, sizeof number), at += sizeof number;
        if (swapped) number = reversed_bytes(number);
    }
    void some_words(void* record, size_t count, WordChoice which);

    std::span<const uint8_t> old_body_;
};

struct LIBPACKET {
    int16_t id = kNullPacket;
    // What its record is filed under, as far as it has such numbers. An entry's number takes both.
    uint16_t cmper = 0, cmper2 = 0;

    explicit LIBPACKET(int16_t id = kNullPacket, int cmper = 0, int cmper2 = 0)
        : id(id), cmper(uint16_t(cmper)), cmper2(uint16_t(cmper2)) {}
    virtual ~LIBPACKET() = default;

    void SetEntryNumber(int32_t entry) { cmper = uint16_t(uint32_t(entry) >> 16), cmper2 = uint16_t(entry); }
    int32_t GetEntryNumber() const { return int32_t(uint32_t(cmper) << 16 | cmper2); }

    // Its record as the store keeps it, one inci after the other; empty when it carries something else.
    virtual std::span<uint8_t> stored() { return {}; }
    std::span<const uint8_t> stored() const { return const_cast<LIBPACKET*>(this)->stored(); }

    virtual void fields(PacketFields&) {}
    // What follows the id, and the id with it. A failure also stays in the file, which then takes no more.
    ORVENA_ERROR ReadLibRecord(LIBFILE& file);
    ORVENA_ERROR WriteLibRecord(LIBFILE& file) const;

    // The next packet of a file, whole; none after a failure.
    static std::shared_ptr<LIBPACKET> GetNextLibPacket(LIBFILE& file, ORVENA_ERROR& error);
};

using NULLPACKET = LIBPACKET;

// An empty packet of the class that goes with an id; none when no class does.
std::shared_ptr<LIBPACKET> MakeLibPacket(int16_t id);

// One inci of any other record, or of any detail record, whose tag has no class of its own.
struct OTLIB : LIBPACKET {
    OTHERBLOCK record;

    explicit OTLIB(int16_t tag = 0, int cmper = 0, const OTHERBLOCK& record = {})
        : LIBPACKET(tag, cmper), record(record) {}
    std::span<uint8_t> stored() override { return {reinterpret_cast<uint8_t*>(&record), sizeof record}; }
    void fields(PacketFields& f) override;
    // The numbers inside the record, which can lie otherwise in each inci: the file counts those.
    void ConvertByteOrder(LIBFILE& file, OTHERBLOCK& data) const;
};

struct DTLIB : LIBPACKET {
    DETAILBLOCK record;

    explicit DTLIB(int16_t tag = 0, int cmper1 = 0, int cmper2 = 0, const DETAILBLOCK& record = {})
        : LIBPACKET(tag, cmper1, cmper2), record(record) {}
    std::span<uint8_t> stored() override { return {reinterpret_cast<uint8_t*>(&record), sizeof record}; }
    void fields(PacketFields& f) override;
    void ConvertByteOrder(LIBFILE& file, DETAILBLOCK& data) const;
};

// The packet of most records: one number, or two for a detail, then the words of the record that travel.
// The others keep their defaults.
inline constexpr WordChoice kAsOneRecord = 0;  // see PacketFields::record
template <int16_t kTag, class Record, WordChoice kWords = kAllWords>
struct RecordPacket : LIBPACKET {
    static constexpr int16_t kId = kTag;
    Record record;

    explicit RecordPacket(int cmper = 0, int cmper2 = 0) : LIBPACKET(kTag, cmper, cmper2), record() {}
    RecordPacket(const Record& record, int cmper, int cmper2 = 0)
        : LIBPACKET(kTag, cmper, cmper2), record(record) {}

    std::span<uint8_t> stored() override { return {reinterpret_cast<uint8_t*>(&record), sizeof record}; }
    void fields(PacketFields& f) override {
        if constexpr (kTag >= 1000)
            f(cmper, cmper2);
        else
            f(cmper);
        if constexpr (kWords == kAsOneRecord)
            f.record(record);
        else
            f.words(record, kWords);
    }
};
