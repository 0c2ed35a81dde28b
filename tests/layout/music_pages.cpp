#include <gtest/gtest.h>

#include <algorithm>
#include <map>

#include "engine/layout/pages/page_layout.h"
#include "engine/reports/find_cells.h"
#include "engine/reports/page.h"
#include "engine/score/staves/staff_slots.h"
#include "engine/store/options/option_variables.h"
#include "support/score_picture.h"
#include "support/score_text.h"

// Whole pages of five kinds of music. Their pictures are to be looked at; what can be told without looking is
// that nothing meets.

namespace {

struct Kind {
    const char* name;
    int16_t systemPercent;
    OVPU staffDistance;
    int16_t indent, firstIndent;  // room for names
};

class MusicPages : public testing::TestWithParam<Kind> {
protected:
    MusicPages() {
        uPageFormat.systemPercent = GetParam().systemPercent;
        uPageFormat.firstSystemTop = -330;
        uPageFormat.systemLeft = GetParam().indent;
        uPageFormat.firstSystemLeft = GetParam().firstIndent;
        uPageFormat.systemDistance = -90;
        SetDefaultStaffSepar(-GetParam().staffDistance);
    }
    ~MusicPages() override {
        uPageFormat = format_;
        SetDefaultStaffSepar(distance_);
    }

private:
    const support::StPaperLook look_;
    const PAGEFORMAT format_ = uPageFormat;
    const OVPU distance_ = GetDefaultStaffSepar();
};

// What stands in one line, by its left edge: each thing ends before the next one begins.
using Line = std::multimap<OFIX, OFIX>;
void expect_apart(const Line& line, const std::string& where) {
    OFIX end = OFIX::min();
    for (const auto& [left, right] : line) {
        EXPECT_LE(end, left) << where;
        end = std::max(end, right);
    }
}

bool meet(const EBOUNDRECT& a, const EBOUNDRECT& b) {
    return a.left < b.right && b.left < a.right && a.bottom < b.top && b.bottom < a.top;
}

void expect_nothing_meets(const EPage& page) {
    std::map<std::tuple<int, int, int, int>, Line> syllables;
    for (const IMTREPORT& cell : page.cells) {
        const std::string where =
            "staff " + std::to_string(cell.cell.staff) + ", measure " + std::to_string(cell.cell.measure);
        std::map<int, Line> layers;
        for (const ENTREPORT& entry : cell.entries) {
            const OFIX left = std::min(entry.bounds.left, OFIX(entry.accidentalsX));
            const OFIX right = std::max(entry.bounds.right, OFIX(entry.dotsX));
            layers[entry.layer].emplace(entry.bounds.left, right);
            // Accidentals may reach over or under the note before.
            for (const NOTEREPORT& note : entry.notes)
                for (const ENTREPORT& other : cell.entries)
                    EXPECT_FALSE(other.layer == entry.layer && meet(note.accidental, other.bounds)) << where;
            EXPECT_GT(left, cell.cell.bounds.left) << where;
            EXPECT_LT(right, cell.cell.bounds.right) << where;
            for (const Lyric_Object& lyric : entry.attached.list<Lyric_Object>())
                syllables[{cell.cell.system, cell.cell.staff, lyric.tag, lyric.lyric}].emplace(
                    lyric.bounds.left, lyric.bounds.right);
        }
        for (const auto& [layer, line] : layers) expect_apart(line, where);
    }
    for (const auto& [verse, line] : syllables)
        expect_apart(line, "verse " + std::to_string(std::get<3>(verse)));
}

TEST_P(MusicPages, NothingMeets) {
    const std::string text = support::read_score("tests/scores/" + std::string(GetParam().name) + ".txt");
    for (const int percent : {100, 80}) {
        uPageFormat.pageWidth = PAGEFORMAT().pageWidth * percent / 100;
        const support::Score score(text);
        support::space_music();
        EPage page;
        const char* suffix = percent == 100 ? "" : "-narrow";
        ASSERT_TRUE(support::draw_page(page, 1, 400, std::string(GetParam().name) + suffix));
        expect_nothing_meets(page);
        if (percent == 100) support::draw_page(page, 0, 100, std::string(GetParam().name) + "-scroll");
    }
}

INSTANTIATE_TEST_SUITE_P(, MusicPages,
                         testing::Values(Kind{"invention", 85, 300, 0, 144}, Kind{"song", 85, 340, 0, 200},
                                         Kind{"dense", 85, 320, 0, 144}, Kind{"orchestra", 35, 280, 70, 150},
                                         Kind{"signs", 75, 240, 0, 0}),
                         [](const auto& info) { return std::string(info.param.name); });

}  // namespace
