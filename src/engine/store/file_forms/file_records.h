#pragma once

#include <cstdint>
#include <vector>

#include "engine/store/tables/keys.h"

// The records of the current document in the two forms that files have them in. Reading logs nothing as long
// as undo is suspended. Files go by tag, number and part: what is read in this order is stored as it was.
//
//     for (OtherRecR12 block; block.NextOther();) ... write the block ...
//
//     block.key.tag = ...; block.data = ...; when the file has the other byte order: ConvertOtherWordOrder
//     if (!block.CreateFromFile()) ... the file is damaged ...
//     DropUnknownParts();  after all blocks of the file

// ---- Today's form: all records that one part keeps under a number, and their mask for linked parts

struct RecordBlockR12 {
    int16_t part = 0;
    std::vector<uint8_t> data, mask;
};

struct OtherRecR12 : RecordBlockR12 {
    eOtherKey key;

    // Steps to the next block of the document, from a new one to the first.
    bool NextOther();
    // Turns the numbers inside of data and mask; tag, cmper and part are read as numbers of the file.
    void ConvertOtherWordOrder(uint32_t file_version, uint32_t program_version);
    // False when no document can hold such a block. One whose kind of records has no place for it is left
    // out.
    bool CreateFromFile() const;
};

struct DetailRecR12 : RecordBlockR12 {
    eDetailKey key;

    bool NextDetail();
    void ConvertDetailWordOrder();
    bool CreateFromFile() const;
};

// Parts are defined after most of what they keep. What came for parts that a file doesn't define goes.
void DropUnknownParts();

// ---- The older form: 16 bytes for each record of the score, as they stand here. The place of a record among
// those of its number follows from their order. Files have two-character codes as tags.

struct OtherRec {
    uint16_t cmper = 0;
    int16_t tag = 0;
    OTHERBLOCK record;

    // Turns all numbers and makes today's tag of the code, 0 when there is none. `inci` is for records that
    // aren't stored one after another.
    void ConvertOtherWordOrder(uint32_t file_version, uint32_t program_version, int16_t inci = -1);
    // Stores the record behind those of its number and answers its inci; -1 when it can't be.
    int16_t CreateFromFile() const;
};
static_assert(sizeof(OtherRec) == 16);

struct DetailRec {
    uint16_t cmper1 = 0, cmper2 = 0;
    int16_t tag = 0;
    DETAILBLOCK record;

    void ConvertDetailWordOrder(int16_t inci = -1);
    int16_t CreateFromFile() const;
};
static_assert(sizeof(DetailRec) == 16);

// The next record of the score after one with this inci, from a new one to the first. Answers its inci, -1 at
// the end.
int16_t NextOther(OtherRec& record, int16_t inci);
int16_t NextDetail(DetailRec& record, int16_t inci);
