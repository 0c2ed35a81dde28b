#pragma once

#include <compare>
#include <cstddef>
#include <cstdint>
#include <type_traits>

// The records of a document come in two sizes. "Other" records (tags 1 to 999) are named by one comparison
// number, the cmper, "detail" records (tags from 1000) by two, or by an entry's number. The records of one
// name are counted from 0: that number is the inci.

constexpr int kOtherSize = 12;
constexpr int kDetailSize = 10;
constexpr int kMaxIncis = 0x7FFF;

constexpr int16_t kBeforeFirstInci = -1;
constexpr int16_t kAfterLastInci = 0x7FFF;  // a forward sweep goes on with the next cmper

// Document-wide settings lie under this cmper.
constexpr uint16_t kOptionsCmper = 65534;

struct OTHERBLOCK {
    uint16_t words[6] = {};
};
struct DETAILBLOCK {
    uint16_t words[5] = {};
};
static_assert(sizeof(OTHERBLOCK) == kOtherSize && sizeof(DETAILBLOCK) == kDetailSize);

using OTHER_RECORD = OTHERBLOCK;
using DETAIL_RECORD = DETAILBLOCK;
using ENTRY_DETAIL = DETAILBLOCK;
using NOTE_DETAIL = DETAILBLOCK;  // its first word is the id of a note

// A pointer to any plain record of the right size; everything else fails to compile.
// Six words are passed as `&words`, not as `words`.
template <int kSize>
class RecordOut {
public:
    template <class Record>
    requires(sizeof(Record) == kSize && std::is_trivially_copyable_v<Record>) RecordOut(Record* record)
        : bytes(record) {}

    void* bytes;
};

// The same for reading; a null pointer stands for a record of zeros.
template <int kSize>
class RecordIn {
public:
    RecordIn(std::nullptr_t) : bytes(nullptr) {}
    template <class Record>
    requires(sizeof(Record) == kSize && std::is_trivially_copyable_v<Record>) RecordIn(const Record* record)
        : bytes(record) {}

    const void* bytes;
};

using OtherOut = RecordOut<kOtherSize>;
using OtherIn = RecordIn<kOtherSize>;
using DetailOut = RecordOut<kDetailSize>;
using DetailIn = RecordIn<kDetailSize>;

// Names one other record of the current document, and walks over them:
//
//     for (eOtherKey key; key.SweepOthers(kStaffTag);) LoadOther(key, &staff);
struct eOtherKey {
    int16_t tag = 0;
    uint16_t cmper = 0;
    int16_t inci = 0;

    friend auto operator<=>(const eOtherKey&, const eOtherKey&) = default;

    // Steps to the next record of the tag, of one cmper or of all (0), and answers whether there is one.
    // A key without tag and cmper starts before the first; at the end it stands there again.
    // Backwards, start from {tag, 0xFFFF, kAfterLastInci}.
    bool SweepOthers(int16_t tag, uint16_t cmper = 0, bool forward = true);
};

struct eDetailKey {
    int16_t tag = 0;
    uint16_t cmper1 = 0;
    uint16_t cmper2 = 0;
    int16_t inci = 0;

    friend auto operator<=>(const eDetailKey&, const eDetailKey&) = default;

    static eDetailKey of_entry(int16_t tag, int32_t entry, int inci = 0) {
        eDetailKey key{.tag = tag, .inci = static_cast<int16_t>(inci)};
        key.SetEntryNumber(entry);
        return key;
    }

    void SetEntryNumber(int32_t entry) {
        cmper1 = static_cast<uint16_t>(static_cast<uint32_t>(entry) >> 16);
        cmper2 = static_cast<uint16_t>(entry);
    }
    int32_t GetEntryNumber() const { return static_cast<int32_t>(uint32_t{cmper1} << 16 | cmper2); }

    // As SweepOthers; a number of 0 stands for any.
    bool SweepDetails(int16_t tag, uint16_t cmper1 = 0, uint16_t cmper2 = 0, bool forward = true);
    // All details of the tag for one entry, or for all entries (0).
    bool SweepEntryDetails(int16_t tag, int32_t entry = 0, bool forward = true);
};
