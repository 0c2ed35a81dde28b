#include "engine/score/chords/fret_group.h"

#include <utility>

#include "engine/records/tags.h"
#include "engine/score/chords/fixed_text.h"
#include "engine/score/marks/chords.h"
#include "engine/score/pitch/key.h"
#include "engine/store/options/option_variables.h"
#include "engine/store/tables/arrays.h"
#include "engine/utility/texts/texts.h"
#include "texts/10245-fretted-instruments.h"

bool KCFretGroup::operator==(const KCFretGroup& other) const {
    read_boards();
    other.read_boards();
    return boards_ == other.boards_ && GetInstID() == other.GetInstID() && GetName() == other.GetName();
}

void KCFretGroup::Init() {
    record_ = {};
    boards_ = {};
    SetName(HardGetString(kNewFretGroupName));
    SetInstID(gDefFretInstID, false);
}

bool KCFretGroup::LoadFretGroup(uint16_t number, int16_t index, bool with_diagrams) {
    const bool exists = Exist(number, index);
    number_ = number, index_ = index;
    if (exists) {
        LoadArrayFromOthers(kFretGroupTag, number, int16_t(index * kIncis), &record_, sizeof record_);
        boards_ = {};
        SetInstID(record_.instrument, false);
    } else {
        Init();
    }
    if (with_diagrams) read_boards();
    return exists;
}

bool KCFretGroup::LoadFretGroup(const ChordAssign& chord, bool with_diagrams, const EKeySig& key) {
    if (key.divisions != kBoards) return false;
    active_ = GetFretboardIndex(chord, key);
    return LoadFretGroup(chord.GetFretGroupNumber(), chord.GetFretGroupInci(), with_diagrams);
}

bool KCFretGroup::SaveFretGroup() { return SaveFretGroup(number_, index_); }

bool KCFretGroup::SaveFretGroup(uint16_t number, int16_t index) {
    if (index < 0) index = CountIncidents(number);
    if (!number || index >= kMostGroups) return false;
    read_boards();
    number_ = number, index_ = index;
    SaveArrayToOthers(kFretGroupTag, number, int16_t(index * kIncis), &record_, sizeof record_, false);
    for (int i = 0; i < kBoards; ++i) board(i).SaveFretboard(number, board_key(index, i));
    return true;
}

std::string KCFretGroup::GetName() const { return text_in(record_.name); }
void KCFretGroup::SetName(std::string_view text) { put_text(record_.name, text); }

void KCFretGroup::SetInstID(uint16_t instrument, bool trim) {
    record_.instrument = instrument;
    instrument_.LoadFretInst(instrument);
    for (int i = 0; trim && i < kBoards; ++i)
        board(i).RemoveOutOfRangeItems(instrument_.GetNumStrings(), instrument_.GetNumFrets());
}

const KCFretboard& KCFretGroup::board(int board) const {
    std::optional<KCFretboard>& diagram = boards_.at(size_t(board));
    if (!diagram) {
        diagram.emplace();
        if (Exist(number_, index_)) diagram->LoadFretboard(number_, board_key(index_, board));
    }
    return *diagram;
}
KCFretboard& KCFretGroup::board(int board) {
    return const_cast<KCFretboard&>(std::as_const(*this).board(board));
}
void KCFretGroup::read_boards() const {
    for (int i = 0; i < kBoards; ++i) board(i);
}

void KCFretGroup::SetActiveFretBoard(int board) {
    if (board >= 0 && board < kBoards) active_ = board;
}

int KCFretGroup::GetFretboardIndex(const ChordAssign& chord, const EKeySig& key) {
    const int capo = chord.GetUseLocalCapo() ? chord.GetLocalCapoFretNum() : 0;
    const int above_c = key.GetScaleToneIndex(chord.root_degree()) + chord.root_alteration() - capo;
    return ((above_c + kBoardOfC) % kBoards + kBoards) % kBoards;
}

void KCFretGroup::ClearAllFretboards() {
    for (int i = 0; i < kBoards; ++i) {
        KCFretboard& diagram = board(i);
        if (diagram.is_locked()) continue;
        diagram.ClearCells();
        set_bits(diagram.flags, kFretboardUpTheNeck, false);
        diagram.fretNumber = 1;
    }
}

void KCFretGroup::GenerateFretBoards() {
    const auto take = [&](int root, int shift) {
        KCFretboard grip = board((root - shift + kBoards) % kBoards);
        if (!grip.is_locked() || !grip.ShiftBoard(shift, instrument_)) return false;
        board(root) = grip;
        return true;
    };
    for (int root = 0; root < kBoards; ++root) {
        if (GetLockFretboard(root)) continue;
        for (int distance = 1; distance < kBoards; ++distance)
            if (take(root, -distance) || take(root, distance)) break;
    }
}
