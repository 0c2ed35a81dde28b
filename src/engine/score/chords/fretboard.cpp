#include "engine/score/chords/fretboard.h"

#include <algorithm>
#include <cstring>

#include "engine/records/tags.h"
#include "engine/score/chords/fret_style.h"
#include "engine/store/options/option_variables.h"
#include "engine/store/tables/details.h"

namespace {

// The first inci of a diagram. Its cells follow, two in each inci, and then its barres.
struct FretboardHeader {
    uint16_t frets, fretNumber, flags, cells, barres;
};
template <class Item>
struct ItemPair {
    Item items[2] = {};
    uint16_t unused = 0;
};

template <class Item>
std::vector<Item> load_pairs(eDetailKey& key, size_t count) {
    std::vector<Item> items;
    for (ItemPair<Item> pair; items.size() < count && LoadDetail(key, &pair); ++key.inci)
        for (const Item& item : pair.items)
            if (items.size() < count) items.push_back(item);
    return items;
}

template <class Record>
void append_inci(std::vector<DETAILBLOCK>& incis, const Record& record) {
    static_assert(sizeof record == kDetailSize);
    std::memcpy(incis.emplace_back().words, &record, sizeof record);
}

template <class Item>
void append_pairs(std::vector<DETAILBLOCK>& incis, const std::vector<Item>& items) {
    for (size_t i = 0; i < items.size(); i += 2)
        append_inci(incis, ItemPair<Item>{{items[i], i + 1 < items.size() ? items[i + 1] : Item()}});
}

}  // namespace

void KCFretboard::Init() {
    SetNumFrets(KCFretStyle(gDefFretStyleID).GetDefNumFrets());
    fretNumber = 1;
    flags = 0;
    ClearCells();
}

bool KCFretboard::LoadFretboard(uint16_t number, uint16_t key) {
    FretboardHeader header;
    if (!LoadDetail(kFretboardTag, number, key, 0, &header)) {
        Init();
        return false;
    }
    SetNumFrets(header.frets);
    fretNumber = header.fretNumber;
    flags = header.flags;
    eDetailKey next{kFretboardTag, number, key, 1};
    cells = load_pairs<KCFretCell>(next, header.cells);
    barres = load_pairs<KCFretBarre>(next, header.barres);
    return true;
}

void KCFretboard::SaveFretboard(uint16_t number, uint16_t key) const {
    std::vector<DETAILBLOCK> incis;
    append_inci(incis,
                FretboardHeader{frets_, fretNumber, flags, uint16_t(cells.size()), uint16_t(barres.size())});
    append_pairs(incis, cells);
    append_pairs(incis, barres);
    SaveAllDetails(kFretboardTag, number, key, incis.data(), int(incis.size()));
}

void KCFretboard::SetNumFrets(int frets) { frets_ = uint16_t(std::clamp(frets, 1, kMostFrets)); }

int KCFretboard::AddFretCell(int string, int row, int finger, int marks) {
    KCFretCell& cell = cells.emplace_back();
    set_field<11, 5>(cell.position, string);
    cell.set_row(row);
    cell.set_finger(finger);
    cell.set_marks(marks);
    return int(cells.size()) - 1;
}

void KCFretboard::AddFretBarre(int string, int other_string, int row) {
    barres.push_back(
        {uint16_t(row), uint16_t(std::min(string, other_string) << 8 | std::max(string, other_string))});
}

void KCFretboard::ClearCells() {
    cells.clear();
    barres.clear();
    set_bits(flags, kFretboardLocked, false);
}

void KCFretboard::RemoveEmptyCells() {
    std::erase_if(cells, [](KCFretCell cell) { return cell.flags == 0; });
}

void KCFretboard::RemoveOutOfRangeItems(int strings, int frets) {
    std::erase_if(cells, [&](KCFretCell cell) {
        return cell.string() > strings || (cell.row() != frets_ + 1 && cell.row() + frets_above() > frets);
    });
    std::erase_if(barres, [&](KCFretBarre barre) {
        return barre.last_string() > strings || barre.row + frets_above() >= frets;
    });
}
