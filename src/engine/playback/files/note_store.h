#pragma once

#include <array>
#include <cstdint>
#include <map>

// Note and beat records in the order of their keys. Nothing in this edition puts any there.

struct VNOTEKEY {
    int32_t time = 0;
    uint32_t second = 0;
    auto operator<=>(const VNOTEKEY&) const = default;

    // To the form whose bytes sort as the key does, or back.
    void TransformNoteKey(bool to_stored);
};

struct BeatRecord {
    int32_t key = 0;
    int16_t words[2] = {};
    bool operator==(const BeatRecord&) const = default;
};

// A beat record that is being worked on.
struct BT_POOL {
    bool active = false;
    BeatRecord current, written;
};

struct NoteStore {
    std::multimap<VNOTEKEY, std::array<uint8_t, 18>> notes;
    std::map<int32_t, BeatRecord> beats;
    std::array<BT_POOL, 6> pools;

    // False, and nothing changes, when another record has its new key.
    bool WriteBeatPool(BT_POOL& pool);
    // Whether all pools could be written back. The store is empty afterwards.
    bool close_nvMEM();
};
