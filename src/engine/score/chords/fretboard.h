#pragma once

#include <cstdint>
#include <vector>

#include "engine/records/bits.h"

class KCFretInst;

enum FretMark : uint16_t { kNoMark = 0, kClosedMark = 1, kOpenMark = 2, kMutedMark = 4, kCustomMark = 8 };
inline constexpr int kThumb = 5;  // the fingers are 1 to 4

// What stands on a string in a row of a diagram. String 1 is the highest, and is drawn on the right. Row 0
// lies above the top line, and the row behind the last fret below the grid.
struct KCFretCell {
    uint16_t position = 0, flags = 0;

    int string() const { return get_field<11, 5>(position); }
    int row() const { return get_field<0, 11>(position); }
    void set_row(int row) { set_field<0, 11>(position, row); }
    int finger() const { return get_field<13, 3>(flags); }  // 0: none
    void set_finger(int finger) { set_field<13, 3>(flags, finger); }
    int marks() const { return get_field<0, 13>(flags); }
    void set_marks(int marks) { set_field<0, 13>(flags, marks); }
    bool operator==(const KCFretCell&) const = default;
};

// Its arc stands in the row above the fret that it stops.
struct KCFretBarre {
    uint16_t row = 0, strings = 0;

    int first_string() const { return get_field<8, 8>(strings); }  // the smaller number
    int last_string() const { return get_field<0, 8>(strings); }
    bool operator==(const KCFretBarre&) const = default;
};

// KCFretboard::flags.
enum FretboardFlag : uint16_t {
    kFretboardLocked = 0x0001,      // a person made it: generating leaves it alone
    kFretboardUpTheNeck = 0x0004,   // it begins at fretNumber, and has no nut
    kFretboardShowsNumber = 0x0008  // also at the nut
};

// What a string does where it isn't stopped in a row.
enum FretOffset : int16_t { STRING_NOT_USED = -1, STRING_MUTED_BY_SHAPE = -2, STRING_OPEN_SHAPE = -3 };

// The diagram of one grip.
class KCFretboard {
public:
    static constexpr int kMostFrets = 63;

    KCFretboard() { Init(); }
    bool operator==(const KCFretboard&) const = default;

    uint16_t fretNumber = 1;  // of the first row
    uint16_t flags = 0;
    std::vector<KCFretCell> cells;
    std::vector<KCFretBarre> barres;

    void Init();  // empty, with as many frets as the document's style says
    // `key` counts within the groups of one number, see KCFretGroup. False: it is as after Init.
    bool LoadFretboard(uint16_t number, uint16_t key);
    void SaveFretboard(uint16_t number, uint16_t key) const;

    int GetNumFrets() const { return frets_; }  // rows of the grid
    void SetNumFrets(int frets);
    bool is_locked() const { return flags & kFretboardLocked; }
    bool is_up_the_neck() const { return flags & kFretboardUpTheNeck; }
    int frets_above() const { return is_up_the_neck() ? fretNumber - 1 : 0; }  // between nut and grid

    int AddFretCell(int string, int row, int finger, int marks);  // answers its index
    void AddFretBarre(int string, int other_string, int row);
    void ClearCells();  // the barres too, and it is unlocked
    void RemoveEmptyCells();
    void RemoveOutOfRangeItems(int strings, int frets);  // of an instrument

    struct FretOffsets {
        std::vector<int16_t> rows;  // that sound, from string 1 on; or a FretOffset
        int open = 0;               // strings
        int below = 0, above = 0;   // free rows of the grid
    };
    FretOffsets GetFretOffsets(int strings) const;
    // What it sounds, from the lowest string on.
    std::vector<int16_t> GetMIDINotes(const KCFretInst& instrument, int capo) const;
    // The same grip so many frets up the neck, maybe an octave off. False, and it is as before, when there is
    // none.
    bool ShiftBoard(int frets, const KCFretInst& instrument);

private:
    uint16_t frets_ = 0;
};
