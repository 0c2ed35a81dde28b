#pragma once

#include <array>
#include <optional>
#include <string>
#include <string_view>

#include "engine/score/chords/fretboard.h"
#include "engine/score/pitch/fretted_instruments.h"

struct ChordAssign;

// The diagrams of one kind of chord on one instrument: one for each root, from A upwards. Under a number
// (ChordAssign::GetFretGroupNumber) groups are counted from 0, and each chord names one of them.
class KCFretGroup {
public:
    static constexpr int kBoards = 12, kBoardOfC = 3;
    static constexpr int kMostGroups = 4096;  // of one number

    KCFretGroup() { Init(); }
    bool operator==(const KCFretGroup& other) const;

    void Init();  // for the document's instrument
    // Without `with_diagrams` each one is read when it is first used. False: it is as after Init.
    bool LoadFretGroup(uint16_t number, int16_t index, bool with_diagrams);
    // The chord's group, and its diagram becomes the active one. Keys without twelve tones have none.
    bool LoadFretGroup(const ChordAssign& chord, bool with_diagrams, const EKeySig& key);
    // Where it was loaded from, or elsewhere; an index of -1 appends. False when there is no such place.
    bool SaveFretGroup();
    bool SaveFretGroup(uint16_t number, int16_t index);

    int16_t index() const { return index_; }
    std::string GetName() const;  // the document's bytes
    void SetName(std::string_view text);
    uint16_t GetInstID() const { return record_.instrument; }
    const KCFretInst& instrument() const { return instrument_; }
    void SetInstID(uint16_t instrument, bool trim);  // `trim` drops what it has no string or fret for

    // ---- its diagrams, from 0 to kBoards - 1

    const KCFretboard& board(int board) const;
    KCFretboard& board(int board);
    int GetActiveFretBoard() const { return active_; }
    void SetActiveFretBoard(int board);
    KCFretboard& active() { return board(active_); }
    const KCFretboard& active() const { return board(active_); }
    // That of the chord's root; with a capo, of the grip that is so much lower.
    static int GetFretboardIndex(const ChordAssign& chord, const EKeySig& key);

    bool GetLockFretboard(int index) const { return board(index).is_locked(); }
    void SetLockFretboard(bool lock, int index) { set_bits(board(index).flags, kFretboardLocked, lock); }
    void ClearFretboard() { active().ClearCells(); }
    void ClearAllFretboards();  // but for the locked ones
    // Each that isn't locked becomes the nearest locked one that can be moved there.
    void GenerateFretBoards();
    std::vector<int16_t> GetFretBoardMIDINotes(int capo) const {
        return active().GetMIDINotes(instrument_, capo);
    }

    // ---- the groups of the document. Chords follow the groups that they name.

    static bool Exist(uint16_t number, int16_t index);
    static int16_t CountIncidents(uint16_t number);
    static int16_t CountIncidents(const ChordAssign& chord);
    static bool Sweep(uint16_t& number, int16_t& index);  // from number 0 on
    static uint16_t LoadGetFretInstID(uint16_t number, int16_t index);

    static void Delete(uint16_t number);                 // all
    static bool IsUsed(uint16_t number, int16_t index);  // by a chord
    // Its chords take the first group.
    static bool Delete(uint16_t number, int16_t index);
    static void SwapIncidents(const ChordAssign& chord, int16_t a, int16_t b);
    static int16_t Duplicate(const ChordAssign& chord, int16_t index);  // the index of the copy, or -1
    // Copies of another number's groups are added to the chord's, as an undoable step.
    static bool DuplicateAll(const ChordAssign& chord, uint16_t source);
    static void Copy(uint16_t source, uint16_t target);  // they take the place of the target's
    // Moves the groups to another number, but for those that it has already; with `reassign` their chords
    // too.
    static void AppendFretGroups(uint16_t target, uint16_t source, bool reassign);

private:
    struct Record {
        uint16_t instrument = 0;
        uint16_t reserved[5] = {};
        char name[48] = {};
    };
    static constexpr int kIncis = 5;
    static_assert(sizeof(Record) == kIncis * 12);

    static uint16_t board_key(int index, int board) { return uint16_t(index * 16 + board); }
    void read_boards() const;

    Record record_;
    uint16_t number_ = 0;  // 0: it isn't stored
    int16_t index_ = -1;
    int active_ = 0;
    mutable std::array<std::optional<KCFretboard>, kBoards> boards_;
    KCFretInst instrument_;
};
