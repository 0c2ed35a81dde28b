#pragma once

#include <cstdint>
#include <map>

struct ENOTE;

// The order in which entries have their notes.
bool is_lower_note(const ENOTE& a, const ENOTE& b);

// A piece of an entry in documents of the first releases: its head with two notes, or two more notes.
struct OLDENTRY {
    int32_t prev = 0, next = 0;
    int32_t is_continuation = 0;
    int32_t more_notes = 0;  // the number of the piece that goes on; 0 = none
    int16_t duration = 0, posOffset = 0;
    uint32_t flags = 0;
    uint32_t notes[2] = {};

    void ReverseBytes();
};
static_assert(sizeof(OLDENTRY) == 32);

// Collects the pieces that such a file has, and makes the document's entries of them.
class OldEntries {
public:
    // The first piece of a file has number 0: it tells which ones are free.
    void take(int32_t number, const OLDENTRY& piece) { pieces_[number] = piece; }
    // The document then has these entries and no others.
    void ConvertEntryPool_Tmx30a1();

private:
    void drop_free_pieces();

    std::map<int32_t, OLDENTRY> pieces_;
};
