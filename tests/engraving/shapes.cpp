#include <gmock/gmock.h>

#include <algorithm>
#include <fstream>
#include <iterator>
#include <set>

#include "engine/engraving/shapes/kinds.h"
#include "engine/engraving/shapes/segment_drawing.h"
#include "engine/engraving/shapes/shape_list.h"
#include "engine/engraving/shapes/slurs.h"
#include "engine/engraving/system_shapes.h"
#include "engine/graphics/contexts/bounds.h"
#include "engine/graphics/paths/shape_path.h"
#include "engine/layout/passes/drawing.h"
#include "engine/records/callbacks.h"
#include "engine/reports/find_cells.h"
#include "engine/reports/hit_tests.h"
#include "engine/reports/page.h"
#include "engine/reports/page_space.h"
#include "engine/score/frames/cells.h"
#include "engine/score/frames/frame_records.h"
#include "engine/score/marks/articulations.h"
#include "engine/score/marks/line_styles.h"
#include "engine/score/marks/smart_shape_marks.h"
#include "engine/score/measures/measure.h"
#include "engine/score/measures/measure_rests.h"
#include "engine/score/pages/systems.h"
#include "engine/score/staves/staff_styles.h"
#include "engine/store/options/option_variables.h"
#include "engine/store/tables/entries.h"
#include "engine/store/tables/others.h"
#include "engine/store/tables/raw_texts.h"
#include "support/drawing.h"
#include "support/score_picture.h"
#include "support/score_text.h"

namespace {

using testing::ElementsAre;

constexpr int16_t kScrollView = 0;

// A drawn segment, in OVPU.
struct Piece {
    ERECT bounds;
    SMARTDIR direction;
    std::vector<EPOINT> handles;

    EPOINT start() const { return handles.back(); }
    EPOINT end() const { return handles[1]; }
    double crest() const;  // of a slur above
    int height() const { return (bounds.top - bounds.bottom).value; }
};

class Shapes : public testing::Test {
protected:
    void open(const std::string& text) {
        score_.reset();
        score_.emplace(text);
        support::space_music();
    }
    // Measures of four quarters, so many on each system.
    void open_systems(int systems, int measures, const std::string& shapes) {
        std::string bars = "4/4", music = "treble: 4c5 4d5 4e5 4c5";
        for (int i = 1; i < systems * measures; ++i) bars += " |", music += " | 4c5 4d5 4e5 4c5";
        open(bars + '\n' + music + "\nshapes:" + shapes);
        for (int i = 1; i < systems; ++i) {
            MSPEC record(int16_t(1 + i * measures));
            record.flags2 |= kSystemBreak;
            record.SaveMSPEC();
        }
    }
    void draw(int16_t page, float percent = 100, const std::string& name = "shapes") {
        ASSERT_TRUE(support::draw_page(page_, page, percent, name));
    }
    template <class Change>
    static void change(uint16_t number, Change change) {
        SMARTSHAPE shape(number);
        change(shape);
        shape.Save();
    }

    std::vector<Piece> pieces(uint16_t number) const {
        std::vector<Piece> found;
        const auto add = [&](const auto& reports) {
            for (const auto& report : reports)
                if (report.shape.shape == number)
                    found.push_back({GetRectOVPU(report.bounds),
                                     report.shape.direction,
                                     {report.shape.points.begin(), report.shape.points.end()}});
        };
        add(page_.spanning.list<Meas_Att_Smartshape_Object>());
        add(page_.spanning.list<Note_Att_Smartshape_Object>());
        return found;
    }
    Piece piece(uint16_t number = 1) const { return pieces(number).at(0); }
    const IMTREPORT& cell(int16_t measure) const { return *GetIMTReport(find_imt(1, measure, nullptr)); }
    SSYSDISPINFO system(int16_t number) const {
        SSYSDISPINFO shown;
        GetDispSSys(number, shown);
        return shown;
    }

    std::optional<support::Score> score_;
    EPage page_;
    const StCurrentEPage current_{page_};
};

std::vector<DPOINT> line_of(const Piece& slur) {
    const EPOINT four[] = {slur.handles[5], slur.handles[4], slur.handles[2], slur.handles[1]};
    std::vector<DPOINT> line;
    FBezier(four, FBezier::kAbsolute).GetPointList(line, 128);
    return line;
}

double Piece::crest() const { return std::ranges::max(line_of(*this), {}, &DPOINT::y).y; }

bool passes_through(const std::vector<DPOINT>& line, const EBOUNDRECT& box) {
    const EFRECT r(box);
    return !IsEmpty(box) && std::ranges::any_of(line, [&](DPOINT p) {
        return p.x >= r.left && p.x <= r.right && p.y >= r.bottom && p.y <= r.top;
    });
}

TEST_F(Shapes, SlursTakeTheSideOfTheHeadsOrOfTheirVoice) {
    const std::pair<const char*, SMARTDIR> kCases[] = {
        {"4c5 4d5 4e5\nshapes: slur 1.1-1.3", kShapeAbove},
        {"4e4 4r 4g4\nshapes: slur 1.1-1.3", kShapeBelow},
        {"4e4 4e5 4g4\nshapes: slur 1.1-1.3", kShapeAbove},
        {"4c5 4d5 4e5\nshapes: slur-below 1.1-1.3", kShapeBelow},
        {"g8d5 4c5\nshapes: slur 1.1-1.2", kShapeBelow},
        {"4g4 4a4\nshapes: slur 1.1-1.2\nlayer 2: 2c4", kShapeAbove},
        {"2g5\nlayer 2: 4c5 4d5\nshapes: slur 1.1-1.2", kShapeBelow},
    };
    for (const auto& [music, side] : kCases) {
        open(std::string("4/4\ntreble: ") + music);
        draw(kScrollView);
        const Piece slur = piece();
        EXPECT_EQ(slur.direction, side) << music;
        EXPECT_GT((slur.handles[3].y - slur.handles[0].y) * int(side), 0) << music;
    }
}

TEST_F(Shapes, NoSlurTouchesANoteOnPagesOrInScrollView) {
    std::ifstream file("tests/scores/slurs.txt");
    const std::string text(std::istreambuf_iterator<char>(file), {});
    open(text);
    EXPECT_EQ(score_->text().substr(score_->text().find('\n')) + '\n', text.substr(text.find('\n')));
    std::set<uint16_t> seen;
    for (const int16_t page : {0, 1, 2}) {
        draw(page);
        for (uint16_t number = 0; SMARTSHAPE::Sweep(number);)
            for (const Piece& slur : pieces(number)) {
                if (page) seen.insert(number);
                const std::vector<DPOINT> line = line_of(slur);
                for (const IMTREPORT& cell : page_.cells)
                    for (const ENTREPORT& entry : cell.entries) {
                        bool touches = passes_through(line, entry.stem);
                        for (const NOTEREPORT& note : entry.notes)
                            touches |=
                                passes_through(line, note.bounds) || passes_through(line, note.accidental);
                        EXPECT_FALSE(touches)
                            << "page " << page << ", slur " << number << ", entry " << entry.entnum;
                    }
            }
    }
    EXPECT_EQ(seen.size(), SMARTSHAPE::NewSmartShapeNum() - 1u);
}

TEST_F(Shapes, ASlurGivesWayUnlessItIsToldNotToAndLooksTheSameAtAnyZoom) {
    open("4/4\ntreble: 4c5 4c6 4c5\nshapes: slur 1.1-1.3");
    draw(1);
    const Piece shaped = piece();
    const OVPU high_note = to_ovpu(cell(1).entries[1].bounds.top);
    EXPECT_GT(shaped.crest(), high_note.value + 12);
    draw(1, 35);
    for (size_t i = 0; i < shaped.handles.size(); ++i) {
        EXPECT_NEAR(piece().handles[i].x.value, shaped.handles[i].x.value, 2);
        EXPECT_NEAR(piece().handles[i].y.value, shaped.handles[i].y.value, 2);
    }
    change(1, [](SMARTSHAPE& slur) { slur.SetEngraverSlurStatus(kEngraverSlurOff); });
    draw(1);
    const Piece plain = piece();
    EXPECT_LT(plain.crest(), high_note.value);

    const support::Drawing drawing(1, 1);
    const auto from = [](EPOINT a, EPOINT b) { return EPOINT{b.x - a.x, b.y - a.y}; };
    EGraphicsPath path = BuildSlur(plain.start(), plain.end(), from(plain.start(), plain.handles[4]),
                                   from(plain.end(), plain.handles[2]), true, false);
    path.ProcessPath(plain.start().x, plain.start().y, false);
    EXPECT_NEAR(GetRectOVPU(path.bounds).top.value, plain.crest(), 2) << "the same as a path";
}

TEST_F(Shapes, ASteepSlurLiftsItsLowerEndAndStaysAtTheOtherOne) {
    for (const bool stretch_first : {true, false}) {
        open("4/4\ntreble: g16d5 g16e5 16f5 16g5 16a5 16b5\nshapes: slur 1.1-1.6\nlayer 2: 4c4");
        const bool before = std::exchange(SlurDoStretchFirst, stretch_first);
        draw(kScrollView);
        SlurDoStretchFirst = before;
        EXPECT_LE(piece().end().y, to_ovpu(cell(1).entries[5].stem.top) + OVPU(stretch_first ? 12 : 36));
        EXPECT_FALSE(passes_through(line_of(piece()), cell(1).entries[2].stem));
    }
}

TEST_F(Shapes, EndsOfSlursStayNearTheirNotes) {
    open("3/4\ntreble: 4c5 8c5 8c6 8d6 8c6\nshapes: slur 1.2-1.5");
    draw(1);
    EXPECT_LE(piece().start().y - to_ovpu(cell(1).entries[1].bounds.top), 3 * kStaffSpace);
    EXPECT_FALSE(passes_through(line_of(piece()), cell(1).entries[2].bounds));

    open("4/4 |\ntreble: 2.g5 4c4 | 1g5\nshapes: slur-above 1.2-2.1\nbreak 2");
    draw(1);
    EXPECT_LE(piece().end().y - piece().start().y, piece().end().x - piece().start().x);

    open("4/4\ntreble: 4e4U 4f4 4g4 4e4\nshapes: slur 1.1-1.4");
    ARTICULATION dynamic(1);
    set_field<0, 3>(dynamic.articFlags, kArticulationBelow);
    dynamic.SaveArticulation(1);
    draw(1);
    EXPECT_GT(piece().start().y, to_ovpu(cell(1).entries[0].bounds.bottom) - kStaffSpace);
}

TEST_F(Shapes, ASlurLiesOverThoseUnderIt) {
    open("4/4\ntreble: 4c5 4d5 4e5 4f5\nshapes: slur 1.1-1.4, slur 1.1-1.2, slur 1.2-1.4");
    draw(1);
    for (const uint16_t inner : {2, 3})
        EXPECT_FALSE(std::ranges::any_of(line_of(piece(inner)), [&](DPOINT p) {
            const std::vector<DPOINT> outer = line_of(piece(1));
            const auto over = std::ranges::lower_bound(outer, p.x, {}, &DPOINT::x);
            return over != outer.end() && over->y < p.y + 4;
        })) << inner;
}

TEST_F(Shapes, ABrokenSlurStartsClearOfItsNotesAndStaysLow) {
    const support::StNewDocumentOptions options;
    for (const std::string first : {"4a3", "4f4"}) {
        open("4/4 | |\ntreble: 1c5 | " + first +
             " 4f4 4c4 4f4 | 4a3 4f4 4a3 4f4\n"
             "shapes: slur-below 1.1-3.4\nbreak 2");
        draw(1);
        const Piece slur = pieces(1).at(1);
        EXPECT_GT(slur.start().x, cell(2).cell.x);
        EXPECT_LT(slur.start().y, cell(2).entries[0].GetHVal(0) - kStaffSpace / 2);
        const double lowest = std::ranges::min(line_of(slur), {}, &DPOINT::y).y;
        EXPECT_LT(double(cell(2).cell.bottomLine) - lowest, 7 * kStaffSpace.value);
    }
}

TEST_F(Shapes, ShortSlursAreNoHooksAndNoneCutsATupletsNumber) {
    open(
        "3/4\ntreble: 3:2/8(8a4 8b4 8a4) 8.c#4 16f#4 4a4\nshapes: slur 1.1-1.3, slur 1.5-1.6\nlayer 2: 2.a3");
    draw(1);
    EXPECT_FALSE(passes_through(line_of(piece(1)), page_.spanning.list<Tuplet_Object>()[0].bounds));
    const EPOINT start = piece(2).start(), end = piece(2).end();
    EXPECT_GT((end.x - start.x).value, std::max(std::abs((end.y - start.y).value), 36));
}

TEST_F(Shapes, SlursOverALeapAreRoundAndClearOfItsAccidental) {
    const support::StNewDocumentOptions options;
    open("2/4\ntreble: 8gb4 8gb5 16f#4 16f#5 16c5 16c5\nshapes: slur 1.1-1.2, slur 1.3-1.5");
    draw(1);
    for (const auto& [slur, high] : {std::pair(piece(1), 1), std::pair(piece(2), 3)}) {
        const EPOINT start = slur.start(), control = slur.handles[4];
        EXPECT_LT(control.y - start.y, (control.x - start.x) * 4);
        EXPECT_FALSE(passes_through(line_of(slur), cell(1).entries[high].notes[0].accidental));
    }
}

TEST_F(Shapes, ShortSlursLieUnderATupletsNumber) {
    open(
        "2/4\ntreble: 2g5\nlayer 2: 3:2/8(8e4 8a4 8g4) 3:2/8(8c5 8a4 8g4)\nshapes: slur 1.1-1.2, slur "
        "1.5-1.6");
    draw(1);
    for (const uint16_t number : {1, 2}) {
        const ERECT sign = GetRectOVPU(page_.spanning.list<Tuplet_Object>()[number - 1].bounds);
        EXPECT_GT(piece(number).bounds.bottom, (sign.top + sign.bottom) / 2);
        EXPECT_LT(piece(number).height(), kStaffSpace.value);
    }
}

TEST_F(Shapes, SlursGoOverTheMarksOfTheirStems) {
    for (const std::string music : {"4a4 4b4 2a4>", "4a4 4b4 2a4U", "4a4> 4b4 2a4"}) {
        open("4/4\ntreble: " + music + "\nshapes: slur 1.1-1.3\nlayer 2: 1d4");
        draw(1);
        for (const ENTREPORT& entry : cell(1).entries)
            for (const Articulation_Object& mark : entry.attached.list<Articulation_Object>())
                EXPECT_FALSE(passes_through(line_of(piece()), mark.bounds)) << music;
    }
}

TEST_F(Shapes, WhatWasDoneByHandTurnsOverWithTheSlurOrIsLeftOut) {
    open("4/4\ntreble: 4c5 4c5 | 4g4 4g4\nshapes: slur 1.1-1.2");
    change(1, [](SMARTSHAPE& slur) {
        slur.start.adjustment = {5, 40};
        slur.controls = {512, 100, -512, 100};
        for (AdjustmentFlags* flags : {&slur.start.adjustment.flags, &slur.controls.flags}) {
            flags->set_on(true);
            flags->SetContext({kShapeAbove, kEntryTopRight});
        }
    });
    const auto head = [&] { return GetRectOVPU(cell(1).entries[0].bounds); };
    draw(kScrollView);
    EXPECT_EQ(piece().start().y, head().top + 40);

    change(1, [](SMARTSHAPE& slur) { slur.set_slur_direction(kShapeBelow); });
    draw(kScrollView);
    EXPECT_LT(piece().start().x, head().right) << "at the stem, for which nothing was done";
    EXPECT_NEAR((piece().handles[3].y - piece().handles[0].y).value, -100, 2);

    HENTRY first(cell(1).entries[0].entnum);
    first.flags |= kStemFrozen | kStemUp;
    first.SaveEntry();
    draw(kScrollView);
    EXPECT_EQ(piece().start().y, head().bottom - 40);
}

TEST_F(Shapes, EndsThatCoincideAndStavesWithoutLinesAreDrawn) {
    for (const int lines : {0, 1, 5}) {
        open(
            "4/4\ntreble: 4c5 4g5 4c5\nshapes: slur 1.1-1.1, slur 1.1-1.3, crescendo 1.2-1.2, "
            "dashed-bracket-above 1.2-1.2, 8va 1.2-1.2, trill 1.2-1.2, slur 1.3-1.1");
        STAFFSPEC staff(1);
        staff.SetNormalStaffLines(int16_t(lines));
        staff.SaveStaffSpec(1);
        draw(kScrollView);
        for (uint16_t number = 1; number <= 6; ++number) {
            EXPECT_GT(piece(number).height(), 0) << number;
            EXPECT_LT(piece(number).bounds.right - piece(number).bounds.left, 300) << number;
        }
        EXPECT_THAT(pieces(7), testing::IsEmpty()) << "it ends before it starts";
    }
}

TEST_F(Shapes, EachSystemShowsItsPieceAndAClickFindsIt) {
    open_systems(3, 3,
                 "crescendo 2.1-8.3, slur 2.2-8.2, 8va 1.1-7.5@100, trill 3.1-7.2@150, "
                 "bracket-below 2.1-8.3@-210, decrescendo 3.1-7.3@-250");
    draw(1, 400, "shapes-over-systems");
    draw(1);
    for (uint16_t number = 1; number <= 6; ++number) {
        const std::vector<Piece> drawn = pieces(number);
        ASSERT_EQ(drawn.size(), 3u) << number;
        EXPECT_EQ(drawn[0].end().x, system(1).right) << number;
        const OVPU behind_signs(number == 2 ? 6 : 0);  // the slur
        EXPECT_EQ(drawn[1].start().x, cell(4).cell.x + behind_signs) << number;
        EXPECT_EQ(drawn[1].end().x, system(2).right) << number;
        EXPECT_EQ(drawn[2].start().x, cell(7).cell.x + behind_signs) << number;
    }
    EXPECT_EQ(pieces(1)[0].start().x, to_ovpu(cell(2).entries[0].bounds.left));
    EXPECT_EQ(pieces(1)[1].start().y, cell(4).cell.topLine - 156);
    EXPECT_GT(pieces(2)[1].start().y, cell(4).cell.topLine);
    EXPECT_LT(pieces(5)[1].height(), 10) << "no hooks in the middle";
    EXPECT_GT(pieces(5)[2].height(), 14);

    const support::Drawing window(1, 1);
    const EHPOINT at = page_to_device(pieces(1)[1].handles[0]);
    const EHRECT click{at.v, at.h, at.v, at.h};
    HitList hits;
    ASSERT_TRUE(HitTestEPage(click, kReportSmartShape, 0, hits));
    const auto& hit = dynamic_cast<const Meas_Att_Smartshape_Object&>(*hits[0].report());
    EXPECT_THAT((std::array<int, 3>{hit.shape.shape, hit.shape.system, hit.GetObjectTool()}),
                ElementsAre(1, 2, SmartCrescendoTool));
    SMARTSHAPE::DeleteSmartShape(1);
    EXPECT_FALSE(HitTestEPage(click, kReportSmartShape, 0, hits));
}

TEST_F(Shapes, WhatLeadsUpToASystemsFirstNoteEndsBeforeIt) {
    open_systems(2, 1, "decrescendo 1.2-2.1, trill 1.2-2.1@60, 8va 1.2-2.1@90");
    draw(1);
    const auto up_to_first_notes = [&] {
        const PAGESPEC& paper = page_.record;
        const support::Drawing drawing(OVPU(paper.pageWidth), OVPU(paper.pageHeight));
        DrawPage(page_, kScoreStaves, nullptr, true);
        const platform::Image& image = drawing.image();
        const int width =
            image.width() * to_ovpu(cell(2).entries[0].bounds.right).value / int(paper.pageWidth);
        std::vector<platform::Color> dots;
        for (int y = 0; y < image.height(); ++y)
            for (int x = 0; x < width; ++x) dots.push_back(image.dot(x, y));
        return dots;
    };
    for (const uint16_t shape : {1, 2, 3}) {
        const auto with_it = up_to_first_notes();
        SMARTSHAPE::DeleteSmartShape(shape);
        EXPECT_EQ(up_to_first_notes() == with_it, shape < 3) << shape;
    }
}

TEST_F(Shapes, ALongRestHidesNoPiece) {
    open(
        "4/4 | | | | |\ntreble: 4c5 4d5 4e5 4f5 | | | | 4c5 4d5 4e5 4f5 | 1c5\n"
        "  shapes: 8va 1.1-5.4@60, line 1.1-1.4@90, crescendo 1.1-1.4\nbreak 5");
    change(2, [](SMARTSHAPE& line) { line.end.point = {1, 3, 1024}; });
    change(3, [](SMARTSHAPE& hairpin) { hairpin.start.point.measure = 2, hairpin.end.point.measure = 3; });
    CreateMultiMeasureRests(kScoreStaves, 1, 6);
    draw(1);
    EXPECT_EQ(pieces(1).size(), 2u);
    EXPECT_EQ(piece(2).end().x, cell(2).cell.x + cell(2).cell.width);
    EXPECT_EQ(pieces(3).size(), 0u) << "within the rest";
}

TEST_F(Shapes, TheyShrinkWithTheirStaffAndReachOthers) {
    const std::string music =
        "4c5 4c6 4c5 4e4 | 8f4 8a4 8c5 8f5 2a5 | 1c5 | 4c5 4d5 4e5 4f5\nshapes: slur 1.1-1.3, "
        "slur 2.1-2.5, trill 3.1-3.2, 8va 4.1-4.5, crescendo 1.1-2.5, dashed-slur 4.1-4.4\n";
    open("4/4 | | |\ntreble: " + music + "treble: " + music);
    draw(1);
    SetStaffPerc(1, 1, 60);
    const auto entry = [](int16_t staff, int index) {
        return GetIMTReport(find_imt(staff, 1, nullptr))->entries[index];
    };
    SMARTSHAPE across(1);
    across.SetEntryStartPt({2, 1, entry(2, 3).entnum});
    across.SetEntryEndPt({1, 2, cell(2).entries[4].entnum});
    const uint16_t between_staves = CreateSmartShape(across);
    draw(1, 400, "shapes-on-a-small-staff");
    draw(1);
    for (uint16_t number = 1; number <= 6; ++number)
        EXPECT_NEAR(piece(number).height(), piece(number + 6).height() * 0.6, piece(number).height() * 0.25)
            << number;
    const ERECT head = GetRectOVPU(entry(1, 0).bounds), last = GetRectOVPU(cell(2).entries[4].bounds);
    EXPECT_NEAR(piece(1).start().x.value, (head.left + head.right).value / 2, 1);
    EXPECT_NEAR(piece(between_staves).end().y.value, last.top.value + 12, 12);
}

TEST_F(Shapes, InASplitMeasureAnEndBelongsToTheSystemThatShowsIt) {
    std::string music;
    for (int i = 0; i < 7; ++i) music += " 4c5 4d5 4e5 4f5";
    open("4/4 | 28/4\ntreble: 1c5 |" + music +
         "\nshapes: slur 2.1-2.12, slur 2.11-2.14, slur 2.13-2.16, "
         "crescendo 2.2-2.10, decrescendo 2.11-2.16, crescendo 2.17-2.20");
    MSPEC record(2);
    record.flags1 |= kHasSplitPoints;
    record.SaveMSPEC();
    const OTHERBLOCK at{{12 * 1024}};
    SaveOther(kSplitPointsTag, 2, 0, &at);
    draw(1, 200, "shapes-in-a-split-measure");
    std::vector<size_t> counts;
    for (uint16_t number = 1; number <= 6; ++number) counts.push_back(pieces(number).size());
    EXPECT_THAT(counts, ElementsAre(1, 2, 1, 1, 2, 1));
}

TEST_F(Shapes, AMiddlePieceHasAdjustmentsOfItsOwn) {
    open_systems(3, 2, "line 1.1-6.1@40/80");
    CENTERSHAPE centre{.start = {10, 200}};
    centre.start.flags.set_on(true);
    centre.SaveCenterSmartShape(1, 7);
    SMARTSHAPEMEASMARK{1, 7}.SaveSmartShapeMeasMark(3);
    draw(1);
    EXPECT_EQ(pieces(1)[1].start().y, cell(3).cell.topLine + 40) << "not all marks of the system name it";
    SMARTSHAPEMEASMARK{1, 7}.SaveSmartShapeMeasMark(4);
    SMARTSHAPEMEASMARK{99}.SaveSmartShapeMeasMark(4);
    draw(1);
    EXPECT_EQ(CreateSSysSmartShapeList(system(2)).size(), 1u);
    EXPECT_EQ(pieces(1)[1].start(), (EPOINT{cell(3).cell.x + 10, cell(3).cell.topLine + 200}));
    EXPECT_EQ(pieces(1)[1].end().y, cell(3).cell.topLine + 80);
}

TEST_F(Shapes, TheStaffIsTakenAsItIsAtTheEntry) {
    open("4/4\ntreble: 4c5 4d5 4e5 4f5\nshapes: slur 1.1-1.2, slur 1.2-1.3, slur 1.3-1.4");
    STAFFSTYLE hides;
    hides.staffOptions = hides.staffOptionsMask = kStaffIsHidden;
    hides.SaveStaffStyle(1);
    STAFFSTYLE_ASSIGN_LIST styles;
    styles.AddItem({STAFFSTYLE_ASSIGN(1, {1, 2048, 1, kMeasureEnd})});
    styles.SaveStaffStyleAssignmentList(1);
    draw(kScrollView);
    EXPECT_THAT((std::array{pieces(1).size(), pieces(2).size(), pieces(3).size()}), ElementsAre(1, 1, 0));
}

TEST_F(Shapes, HiddenOnesShowOnScreenAloneAndToolsAreTold) {
    open("4/4\ntreble: 1c5\nshapes: line 1.1-1.2");
    change(1, [](SMARTSHAPE& line) { line.properties |= kShapeHidden; });
    draw(kScrollView);
    static int told;
    told = 0;
    OrvenaCallBacks.smartShapeDrawn = [](const DrawnSmartShape& shape) { told += shape.count; };
    const EPOINT middle = piece().handles[0];
    for (const OutputState output : {kOutputScreen, kOutputPreview}) {
        const support::Drawing drawing(1000, 500);
        GState::CurGState.output_state =
            uint16_t((GState::CurGState.output_state & ~kOutputKindBits) | output);
        EXPECT_TRUE(DrawSmartShapeSegment({SMARTSHAPE(1), system(cell(1).cell.system)}));
        EXPECT_EQ(drawing.dot(middle.x, middle.y) != drawing.dot(5, 5), output == kOutputScreen);
    }
    OrvenaCallBacks.smartShapeDrawn = nullptr;
    EXPECT_EQ(told, 6);
}

TEST_F(Shapes, AMirrorShowsTheSlursOfItsEntries) {
    open("4/4 | |\ntreble: 4c5 4d5 2e5 | | 1c5\nshapes: slur 1.1-1.3");
    constexpr uint16_t kFrame = 20;
    FRAMESPEC shown;
    shown.LoadFrameSpec(GFHOLD(1, 1).frames[0], 0);
    shown.SaveFrameSpec(kFrame, 0);
    FRAMEATTS().Save(kFrame);
    GFHOLD mirror(1, 2);
    mirror.flags |= kMirrorCell;
    mirror.frames[0] = kFrame;
    mirror.SaveGFHOLD(1, 2);
    draw(kScrollView, 100, "mirrored-slur");
    const Piece own = piece();
    const support::Drawing drawing(2000, 500);
    EOBJDATA copies;
    copies.StartOrvenaObject(kObjectAny);
    DrawMirrorSmartShapes(system(cell(1).cell.system));
    copies.EndOrvenaObject();
    EXPECT_GT(copies.GetERECT().left, cell(2).cell.x);
    EXPECT_LT(copies.GetERECT().right, cell(3).cell.x);
    EXPECT_LT(own.bounds.right, cell(2).cell.x) << "the report is still that of the slur itself";
}

TEST_F(Shapes, LinesOfAllKinds) {
    open_systems(
        4, 4,
        "line 1.1-1.4@30/70, dashed-line 2.1-2.4@70/30, hook-above 3.1-3.4, dashed-hook-above 4.1-4.4, "
        "hook-below 1.1-1.4, dashed-hook-below 2.1-2.4, bracket-below 3.1-3.4, dashed-bracket-below 4.1-4.4, "
        "bracket-above 5.1-5.4, dashed-bracket-above 6.1-6.4, 15ma 7.1-9.4, 8vb 5.1-6.4@-180, "
        "15mb 7.1-8.4@-180, custom 1 10.1-11.4, custom 2 11.1-14.1@-170, custom 3 9.1-10.4@-220/-190, "
        "custom 3 12.1-12.3@20/70, custom 3 13.4-13.5, custom 4 14.1-15.4@30/70, waves 16.1-16.4");
    const auto text = [](const char* words) { return CreateRawTextBlock(words, kSmartShapeText); };
    SSLINESTYLE arrows, ritardando, slide, hooks;
    arrows.set_solid(200);
    arrows.caps = {kCapArrow, kCapArrow, 2, 3};
    arrows.SaveSmartShapeLineStyle(1);
    ritardando.set_dashed(160, OVPU(12), OVPU(18));
    ritardando.flags =
        SLS_LINE_AFTER_LEFT_START_TEXT | SLS_LINE_AFTER_LEFT_CONT_TEXT | SLS_LINE_BEFORE_RIGHT_END_TEXT;
    ritardando.texts[kLeftStartText] = text("rit.");
    ritardando.texts[kLeftContinuationText] = text("(rit.)");
    ritardando.texts[kRightEndText] = text("a tempo");
    ritardando.lineStartX = ritardando.lineContinuationX = ritardando.lineY = 12, ritardando.lineEndX = -12;
    ritardando.SaveSmartShapeLineStyle(2);
    slide.set_characters({'~', OrvenaFonts[kFontWavyLines], 0});
    slide.texts[kCentreFullText] = text("molto glissando");
    slide.texts[kCentreShortText] = text("glissando");
    slide.textOffsets[kCentreFullText] = slide.textOffsets[kCentreShortText] = {0, 30};
    slide.SaveSmartShapeLineStyle(3);
    hooks.set_solid(200);
    hooks.caps = {kCapHook, kCapHook, -24 * 64, 24 * 64};
    hooks.SaveSmartShapeLineStyle(4);
    draw(1, 400, "lines");
    draw(kScrollView, 200, "lines-scrolled");
    draw(1);

    // Hooks point to the staff.
    const auto hook = [&](uint16_t number) {
        const Piece line = piece(number);
        return (line.bounds.top + line.bounds.bottom - line.start().y * 2) / OVPU(8);
    };
    for (const uint16_t above : {3, 4, 9, 10}) EXPECT_EQ(hook(above), -1) << above;
    for (const uint16_t below : {5, 6, 7, 8}) EXPECT_EQ(hook(below), 1) << below;
    EXPECT_EQ(piece(1).end().y - piece(1).start().y, 40);
    EXPECT_GT(pieces(15).at(1).height(), 30) << "texts count";
    EXPECT_LT(piece(17).bounds.right, piece(17).end().x + 20)
        << "the short text has room, the full one hasn't";
    EXPECT_GT(piece(17).bounds.top, piece(17).end().y + 30);
    EXPECT_LT(piece(18).height(), 30) << "neither has";
}

}  // namespace
