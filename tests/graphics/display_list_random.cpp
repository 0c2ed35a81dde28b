#include <gmock/gmock.h>

#include <chrono>
#include <map>
#include <random>
#include <set>

#include "engine/graphics/contexts/gstate.h"
#include "engine/graphics/display/display_list.h"
#include "support/drawing.h"
#include "support/support.h"

namespace {

constexpr int kSide = 20, kCells = kSide * kSide,
              kMeasures = 6;  // a picture of 20 by 20 dots, a note on each
constexpr OVPU kDot = 4;

struct Note {
    int cell;
    int measure = 0;  // 0: in none
    bool selected = false;
};

// A list beside a plain account of what it must show.
class Page {
public:
    explicit Page(unsigned seed) : random_(seed) {}

    void change() {
        list_.StartRecording(10000);
        switch (pick(6)) {
            case 0:
                draw_measure(1 + pick(kMeasures));
                break;
            case 1:
                if (!notes_.empty()) draw_note(any()->first);
                break;
            default:
                draw_note(0);
                break;
        }
        list_.StopRecording();
        if (notes_.empty()) return;
        const auto note = any();
        switch (pick(8)) {
            case 0:
                EXPECT_EQ(list_.DeleteObject(note->first), note->second.selected);
                notes_.erase(note);
                break;
            case 1: {
                const int measure = 1 + pick(kMeasures);
                const bool moves = drawn_.contains(measure) && note->second.measure != measure;
                EXPECT_EQ(list_.MoveObjectIntoParentObject(note->first, 0, int16_t(measure), -1), moves);
                if (moves) note->second.measure = measure;
                break;
            }
            case 2:
                if (pick(20) == 0) {
                    list_.DeleteSelectedObjects();
                    std::erase_if(notes_, [](const auto& entry) { return entry.second.selected; });
                }
                break;
            case 3:
                list_.DeselectObject(note->first);
                note->second.selected = false;
                break;
            case 4: {
                list_.SelectObject(note->first);
                note->second.selected = true;
                const int cell = free_cell(), from = note->second.cell;
                EXPECT_TRUE(list_.OffsetObject(note->first, DUNIT(cell % kSide - from % kSide),
                                               DUNIT(from / kSide - cell / kSide)));
                note->second.cell = cell;
                break;
            }
        }
    }

    void check() {
        for (const PDL_MODE mode : {PDL_ALL, PDL_SELECTED, PDL_UNSELECTED}) {
            const support::Drawing drawing(kDot * kSide, kDot * kSide);
            list_.PlayDisplayList(10000, mode);
            std::set<int> shown, expected;
            for (int cell = 0; cell < kCells; ++cell)
                if (drawing.image().dot(cell % kSide, kSide - 1 - cell / kSide) != platform::kWhite)
                    shown.insert(cell);
            for (const auto& [id, note] : notes_)
                if (mode == PDL_ALL || note.selected == (mode == PDL_SELECTED)) expected.insert(note.cell);
            ASSERT_EQ(shown, expected) << mode;
        }
    }

private:
    int pick(int count) { return int(random_() % unsigned(count)); }
    std::map<uint32_t, Note>::iterator any() { return std::next(notes_.begin(), pick(int(notes_.size()))); }

    int free_cell() {
        for (;;) {
            const int cell = pick(kCells);
            if (std::ranges::none_of(notes_, [cell](const auto& n) { return n.second.cell == cell; }))
                return cell;
        }
    }

    void draw_note(uint32_t id, int measure = 0) {
        if (notes_.size() > kCells / 2 && id == 0) return;
        Note note{free_cell(), measure, id && notes_[id].selected};
        const OBJECT_MARKER_ADDER mark(DLOBJ_ENTRY, id);
        GetGraphicsContext().EGC_Rectangle(kDot * (note.cell % kSide), kDot * (note.cell / kSide), kDot, kDot,
                                           0, true);
        notes_[mark.id()] = note;
    }

    // Drawn again, a measure takes the place of the one before with all that was in it.
    void draw_measure(int measure) {
        ObjInfo before;
        if (const uint32_t id = list_.GetParentObject(0, int16_t(measure), -1, before))
            list_.DeleteObject(id);
        std::erase_if(notes_, [measure](const auto& entry) { return entry.second.measure == measure; });
        drawn_.insert(measure);
        const MEAS_MARKER_ADDER mark{int16_t(measure)};
        for (int i = pick(20); i > 0; --i) draw_note(0, measure);
    }

    std::mt19937 random_;
    DISPLIST list_;
    std::map<uint32_t, Note> notes_;
    std::set<int> drawn_;
};

}  // namespace

TEST(DisplayList, shows_what_a_random_run_of_edits_leaves) {
    const auto end = std::chrono::steady_clock::now() + support::soak_time();
    unsigned seed = 917;  // this run gives the index of boxes a new level right at the edge of a group
    do {
        SCOPED_TRACE(seed);
        const support::Drawing drawing(kDot * kSide, kDot * kSide);
        Page page(seed++);
        for (int i = 0; i < 400 && !testing::Test::HasFailure(); ++i) {
            page.change();
            if (i % 8 == 0) page.check();
        }
    } while (std::chrono::steady_clock::now() < end && !testing::Test::HasFailure());
}
