// What a drawn page keeps through edits and zooms is what drawing it anew would give.
#include <gtest/gtest.h>

#include <map>
#include <random>

#include "engine/graphics/display/display_list.h"
#include "engine/layout/passes/drawing.h"
#include "engine/layout/passes/kept_systems.h"
#include "engine/layout/spacing/spacing.h"
#include "engine/layout/update.h"
#include "engine/records/staff_lists.h"
#include "engine/reports/page.h"
#include "engine/reports/zooming.h"
#include "engine/score/frames/frame.h"
#include "engine/score/marks/lyrics.h"
#include "engine/score/marks/smart_shape_marks.h"
#include "engine/score/marks/text_blocks.h"
#include "engine/score/measures/measure.h"
#include "engine/store/tables/raw_texts.h"
#include "engine/store/undo/edits.h"
#include "engine/store/undo/undo_steps.h"
#include "engine/text/measure_texts.h"
#include "engine/text/page_texts.h"
#include "engine/text/stored_texts.h"
#include "engine/text/syllables.h"
#include "support/drawing.h"
#include "support/score_picture.h"
#include "support/score_text.h"
#include "support/support.h"

namespace {

// Shapes, ties, syllables and clefs reach over every place where a system may end.
std::string entangled_score() {
    constexpr int kMeasures = 20;
    std::string metres = "4/4 D",
                treble = "treble:", words = "  verse 1:", bass = "bass:", shapes = "  shapes: ";
    for (int m = 1; m <= kMeasures; m += 2) {
        metres += m > 1 ? " | |" : " |";
        treble += " 4d5. 8e5 8f#5 3:2/8(8a5 8g5 8f#5) 4e5~ | 4~e5 4c#5\"p\" 2d5 |";
        words += " la- la- la la _ _ lo- la- li";
        bass += m % 3 ? " 2~d3 2a2+c#3 | 2g2 2d3~ |" : " 2~d3 treble 2a4 | 2g4 bass 2d3~ |";
    }
    for (int m = 1; m + 5 <= kMeasures; m += 9) {
        const std::string first = std::to_string(m);
        shapes += (m > 1 ? ", slur-above " : "slur-above ") + first + ".1-" + std::to_string(m + 5) + ".1";
        shapes += ", slur-above " + first + ".1-" + first + ".2";
    }
    return metres + "\n" + treble + "\n" + words + "\n" + bass + "\n" + shapes +
           "\nossia 1 18 200 60 1 1\npage-ossia 700 -2600 70 1 1 2 9";
}

support::Drawing sheet(float percent) {
    ERECT paper;
    PAGESPEC(1).GetPageRect(paper);
    return {paper.right, paper.top, percent};
}

void record(EPage& page, KeptSystems& kept, float percent = 100) {
    const support::Drawing drawing = sheet(percent);
    EnsureLayout(kScoreStaves, 1);
    if (!kept.hold_on(page)) page.ClearEPage(), page.SetPageNum(1);
    page.list().StartRecording(int32_t(percent * 100));
    DrawPage(page, kScoreStaves, kept);
    page.list().StopRecording();
}

// Ink that overlaps is mixed in another order. In one colour nobody sees that a system which was drawn again
// lies over the next one, where its hairpins reach into that.
int differing_dots(EPage& a, EPage& b, const ECOLOR* color = nullptr) {
    const auto played = [color](EPage& page) {
        const support::Drawing drawing = sheet(100);
        page.list().PlayDisplayList(10000, PDL_ALL, color);
        return drawing.image().encode("bmp");
    };
    const std::vector<std::byte> one = played(a), other = played(b);
    int count = 0;
    for (size_t i = 0; i < one.size(); ++i) count += std::abs(int(one[i]) - int(other[i])) > 8;
    return count;
}

// The edges of all reports, by their kind.
using Edges = std::map<std::string, std::vector<double>>;
Edges edges_of(EPage& page, bool any_order = false) {
    Edges edges;
    const auto add = [&](const std::string& kind, const EBOUNDRECT& r) {
        for (const OFIX edge : {r.left, r.top, r.right, r.bottom}) edges[kind].push_back(edge.value / 64.0);
    };
    const auto add_all = [&](auto& reports) {
        for (const Report_Object& report : reports) add(typeid(report).name(), report.bounds);
    };
    for (IMTREPORT& report : page.cells) {
        add("cell", report.cell.bounds);
        edges["dots"].push_back(report.cell.hard.left.value);
        edges["dots"].push_back(report.cell.hard.topLine.value);
        report.attached.for_each_list(add_all);
        for (ENTREPORT& entry : report.entries) {
            add("entry", entry.bounds), add("stem", entry.stem), add_all(entry.notes);
            edges["accidentals"].push_back(entry.accidentalsX.value);
            entry.attached.for_each_list(add_all);
        }
    }
    for (const SSYSINFO& system : page.systems) edges["dots"].push_back(system.staves[1].top.value);
    edges["dots"].push_back(page.paper.right.value);
    page.spanning.for_each_list(add_all);
    page.items.for_each_list(add_all);
    for (auto& [kind, values] : edges)
        if (any_order) std::ranges::sort(values);
    return edges;
}

void change_a_note(int16_t staff, int16_t measure, uint32_t how) {
    Edit edit(1);
    TGRAF frame;
    if (!frame.fetch_GHFRAME(staff, measure, 0) || !frame.CountEntries()) return;
    const auto index = int16_t(how / 4 % uint32_t(frame.CountEntries()));
    TENTRY& entry = *frame.entry(index);
    if (how % 4 == 0)
        frame.DeleteTGFEntry(index, true, true, true);
    else if (how % 4 == 1)
        entry.duration = ODU(entry.duration == 512 ? 256 : 512);
    else
        entry.notes[0].tcd = pitch_code(int(how / 64 % 24) - 12, 0);
    frame.SaveTGRAF(staff, measure, 0, nullptr, kLeaveTies, false, true, false);
    ApplyAutomaticSpacing(measure);
    edit.end();
}

// Changes that a system mends in itself.
void change_words_or_shapes(int16_t staff, int16_t measure, uint32_t how) {
    Edit edit(1);
    const auto amount = int16_t(how / 8 % 90);
    const auto new_block = [] { return CreateTextBlock("Largo", GetDefaultSyllFont(kBlockText)); };
    uint16_t number = 0;
    for (uint32_t i = how / 720 % 80; SMARTSHAPE::Sweep(number) && i > 0;) --i;
    SMARTSHAPE shape(number);
    TGRAF frame;
    LYRDATA syllable;
    MSPEC record(measure);
    switch (how % 8) {
        case 0:
            put_text(kVerseText, 1,
                     std::string(size_t(amount % 3), 'o') + " " + std::string(get_text(kVerseText, 1)));
            break;
        case 1:
            if (!frame.fetch_GHFRAME(1, measure, 0) || !frame.CountEntries()) return;
            if (!syllable.LoadLyricData(kVerseTag, frame.entry(0)->entnum, 0)) return;
            syllable.horzOffset = amount;
            syllable.SaveLyricData(kVerseTag, frame.entry(0)->entnum, 0);
            break;
        case 2:
            MeasTextAssign{new_block(), 0, amount}.SaveMeasTextAssign(staff, measure, -1);
            record.flags2 |= kHasMeasureText;
            record.SaveMSPEC();
            break;
        case 3:
            PageTextAssign{new_block(), amount, 0, 1, 1}.SavePageTextAssign(1, -1);
            break;
        case 4:
            if (const uint16_t last = NEWTEXTBLOCK::Sweep(0xFFFF, false))
                put_text(kBlockText, NEWTEXTBLOCK(last).rawText, std::to_string(how));
            break;
        case 5:
            shape.start.adjustment.y = amount;
            shape.start.adjustment.flags.set_on(true);
            shape.Save();
            break;
        case 6:
            SMARTSHAPE::DeleteSmartShape(number);
            break;
        default:
            shape = SMARTSHAPE(kCrescendoShape, 0);
            shape.SetMeasStartPt({staff, measure, 0});
            shape.SetMeasEndPt({staff, std::min(int16_t(measure + 4), CountMeasures()), 1024});
            shape.start.adjustment.y = shape.end.adjustment.y = -200;
            shape.start.adjustment.flags.set_on(true), shape.end.adjustment.flags.set_on(true);
            CreateSmartShape(shape);
    }
    edit.end();
}

class Keeping : public testing::Test {
protected:
    Keeping() {
        const StUndoOff off;
        support::space_music();
        EnsureLayout(kScoreStaves, 1);
        record(page, kept);
    }

    const support::Drawing device{1, 1};
    const support::Score score{entangled_score()};
    EPage page;
    KeptSystems kept;
};

TEST_F(Keeping, ANoteThatIsNoLongerSelectedLosesItsColour) {
    TGRAF frame;
    frame.fetch_GHFRAME(1, page.cells[page.cells.count() - 1].cell.measure, 0);
    frame.entry(0)->SetAllNotesSelected(true);
    EPage plain;
    KeptSystems none;
    record(page, kept);
    TENTRY::selEntNum = 0;
    record(plain, none);
    ASSERT_GT(differing_dots(page, plain), 0);

    change_a_note(1, 1, 2);
    record(page, kept);
    none.forget();
    record(plain, none);
    EXPECT_EQ(differing_dots(page, plain), 0);
}

TEST_F(Keeping, AnEditLeavesTheObjectsOfDistantSystems) {
    const auto first_object = [&] { return page.cells[0].entries[0].objectID; };
    const int16_t last = page.cells[page.cells.count() - 1].cell.measure;
    change_a_note(1, 1, 2);
    record(page, kept);
    const uint32_t drawn_again = first_object();
    EXPECT_GT(drawn_again, page.cells[page.cells.count() - 1].entries[0].objectID);
    change_a_note(1, int16_t(last - 1), 2);
    record(page, kept);
    EXPECT_EQ(first_object(), drawn_again);
}

TEST_F(Keeping, WordsAndShapesLeaveTheOtherStavesOfTheirSystem) {
    const auto object_on = [&](int staff) { return page.cells[staff - 1].entries[0].objectID; };
    const uint32_t bass = object_on(2);
    for (uint32_t how = 0; how < 8; ++how) {
        const uint32_t treble = object_on(1);
        change_words_or_shapes(1, 1, 80 + how);
        record(page, kept);
        EXPECT_EQ(object_on(2), bass) << how;
        if (how == 3 || how == 4 || how == 5 || how == 7) {
            EXPECT_EQ(object_on(1), treble) << how;
        }
    }
}

TEST_F(Keeping, ASlurFollowsTheOneUnderIt) {
    Edit edit(1);
    SMARTSHAPE inner(page.spanning.list<Note_Att_Smartshape_Object>()[0].shape.shape);
    inner.set_slur_direction(kShapeBelow);
    inner.Save();
    edit.end();
    record(page, kept);
    EPage anew;
    KeptSystems nothing;
    record(anew, nothing);
    EXPECT_EQ(edges_of(page, true), edges_of(anew, true));
}

TEST_F(Keeping, AfterAnyEditsThePageIsAsIfDrawnAnew) {
    std::mt19937 random(1);
    const auto end = std::chrono::steady_clock::now() + support::soak_time();
    for (uint32_t step = 0; step < 24 || std::chrono::steady_clock::now() < end; ++step) {
        const auto staff = int16_t(1 + random() % 2),
                   measure = int16_t(1 + random() % uint32_t(CountMeasures()));
        if (step % 3)
            change_words_or_shapes(staff, measure, uint32_t(random()) * 8 + step % 8);
        else if (random() % 3 == 0)
            UndoOrvenaEdit();
        else
            change_a_note(staff, measure, uint32_t(random()));
        record(page, kept);
        EPage anew;
        KeptSystems nothing;
        record(anew, nothing);
        ASSERT_EQ(edges_of(page, true), edges_of(anew, true)) << "step " << step;
        ASSERT_EQ(differing_dots(page, anew, &ECOLOR_BLACK), 0) << "step " << step;
    }
}

TEST_F(Keeping, ScrollViewKeepsItsStavesToo) {
    const auto draw = [](EPage& stretch, KeptSystems& systems) {
        const support::Drawing drawing = sheet(100);
        const ERECT area{0, 0, 2000, 0};
        if (!systems.hold_on(stretch)) stretch.ClearEPage();
        stretch.list().StartRecording(10000);
        DrawScrollView(stretch, 1, &area, kScoreStaves, 100, &systems);
        stretch.list().StopRecording();
    };
    EPage stretch;
    KeptSystems systems;
    draw(stretch, systems);
    const uint32_t bass = stretch.cells[1].entries[0].objectID;
    for (uint32_t how = 0; how < 8; ++how) {
        change_words_or_shapes(1, 2, 80 + how);
        draw(stretch, systems);
        EPage anew;
        KeptSystems nothing;
        draw(anew, nothing);
        EXPECT_EQ(edges_of(stretch, true), edges_of(anew, true)) << how;
        EXPECT_EQ(stretch.cells[1].entries[0].objectID, bass) << how;
    }
}

TEST_F(Keeping, ZoomedReportsLieWhereDrawingPutsThem) {
    ReportZoom zoom;
    for (const float percent : {5.f, 300.f}) {
        const support::Drawing drawing = sheet(percent);
        zoom.apply(page, int32_t(percent * 100));
    }
    EPage anew;
    KeptSystems nothing;
    record(anew, nothing, 300);
    Edges drawn = edges_of(anew);
    for (const auto& [kind, zoomed] : edges_of(page)) {
        ASSERT_EQ(zoomed.size(), drawn[kind].size()) << kind;
        double most = 0;
        for (size_t i = 0; i < zoomed.size(); ++i)
            most = std::max(most, std::abs(zoomed[i] - drawn[kind][i]));
        EXPECT_LE(most, kind == "dots" ? 0 : 6) << kind;
    }
}

}  // namespace
