#include <gmock/gmock.h>

#include "engine/graphics/asks.h"
#include "engine/graphics/contexts/bounds.h"
#include "engine/graphics/paths/shape_path.h"
#include "engine/graphics/paths/shape_records.h"
#include "engine/records/far_limits.h"
#include "engine/records/tags.h"
#include "engine/store/current_document.h"
#include "engine/store/document_store.h"
#include "engine/store/tables/others.h"
#include "support/drawing.h"

namespace {

constexpr auto kBothArrows = [](int32_t start, int32_t end) {
    return LINECAP{kCapArrow, kCapArrow, start, end};
};

// Lines with arrowheads, curves, fills, characters and a turned group with a group inside.
EGraphicsPath sample() {
    EGraphicsPath path;
    path.SetPathFloat(true);

    path.Append_st_startobject(OVPU(20), OVPU(20));
    path.Append_st_setarrowhead(kBothArrows(1, 3));
    path.Append_st_rlineto(OVPU(120), OVPU(30));
    path.Append_st_stroke();

    path.Append_st_startobject(OVPU(20), OVPU(70));
    path.Append_st_linewidth(OFIX(128));
    path.Append_st_setarrowhead(kBothArrows(0, 2));
    path.Append_st_curve(OVPU(30), OVPU(50), OVPU(60), OVPU(0), OVPU(30), OVPU(-50));
    path.Append_st_stroke();

    path.Append_st_startobject(OVPU(170), OVPU(20));
    path.Append_st_setdash(12, 8);
    path.Append_st_linewidth(OFIX(192));
    path.Append_st_rlineto(OVPU(80), OVPU(0));
    path.Append_st_rlineto(OVPU(0), OVPU(40));
    path.Append_st_rlineto(OVPU(-80), OVPU(0));
    path.Append_st_closepath();
    path.Append_st_stroke();

    path.Append_st_startobject(OVPU(170), OVPU(80));
    path.Append_st_tie(OVPU(25), OVPU(25), OVPU(40), OVPU(0), OVPU(25), OVPU(-25), OVPU(7), OVPU(7));
    path.Append_st_fillsolid();

    // A house with a window, turned and twice as wide.
    path.Append_st_startgroup(OVPU(330), OVPU(20), EROTATION(0.5), 2000, 1000);
    path.Append_st_startobject(0, 0);
    path.Append_st_setgray(80);
    path.Append_st_linewidth(OFIX(128));
    path.Append_st_rlineto(OVPU(30), OVPU(0));
    path.Append_st_rlineto(OVPU(0), OVPU(40));
    path.Append_st_rlineto(OVPU(-15), OVPU(20));
    path.Append_st_rlineto(OVPU(-15), OVPU(-20));
    path.Append_st_closepath();
    path.Append_st_fill();
    path.Append_st_startgroup(OVPU(15), OVPU(20), EROTATION(0.785398));
    path.Append_st_startobject(OVPU(-6), OVPU(-6));
    path.Append_st_rectangle(OVPU(12), OVPU(12));
    path.Append_st_fillsolid();
    path.Append_st_endgroup();
    path.Append_st_startobject(OVPU(15), OVPU(46));
    path.Append_st_ellipse(OVPU(6), OVPU(6));
    path.Append_st_stroke();
    path.Append_st_endgroup();

    path.Append_st_startobject(OVPU(20), OVPU(150));
    path.Append_st_setfont({1, 10, kFontItalic});
    for (char c : std::string("Two\nlines")) path.Append_st_drawchar(uint8_t(c));
    path.Append_st_stroke();

    path.Append_st_startobject(OVPU(150), OVPU(150));
    path.Append_st_setfont({kMusicFontID, 24, 0});
    path.Append_st_setarrowhead(kBothArrows(0, 1));
    path.Append_st_clonechar(OVPU(170), OVPU(30), 0, 0, 126);
    path.Append_st_stroke();
    path.Append_End();
    return path;
}

// Lines, fills and curves whose ink is whole.
EGraphicsPath without_texts() {
    EGraphicsPath path;
    path.Append_st_startobject(OVPU(20), OVPU(20));
    path.Append_st_linewidth(OFIX(256));
    path.Append_st_curve(OVPU(30), OVPU(100), OVPU(40), OVPU(-60), OVPU(40), OVPU(20));
    path.Append_st_stroke();
    // A star: its middle is painted, though the outline runs around it twice.
    path.Append_st_startobject(OVPU(150), OVPU(20));
    path.Append_st_rlineto(OVPU(30), OVPU(90));
    path.Append_st_rlineto(OVPU(30), OVPU(-90));
    path.Append_st_rlineto(OVPU(-78), OVPU(56));
    path.Append_st_rlineto(OVPU(96), OVPU(0));
    path.Append_st_fill();
    path.Append_st_startgroup(OVPU(300), OVPU(20), EROTATION(0.5), -1000, 1500);
    path.Append_st_startobject(0, 0);
    path.Append_st_ellipse(OVPU(60), OVPU(40));
    path.Append_st_fillsolid();
    path.Append_st_endgroup();
    path.Append_st_startobject(OVPU(330), OVPU(30));
    path.Append_st_linewidth(OFIX(320));
    path.Append_st_rectangle(OVPU(60), OVPU(40));
    path.Append_st_stroke();
    path.Append_End();
    return path;
}

}  // namespace

TEST(Shapes, measuring_finds_what_drawing_covers) {
    for (int percent : {100, 200, 1000}) {
        const support::Drawing drawing(430, 200, float(percent));
        const auto painted_dots = [&drawing] {
            int n = 0;
            for (int y = 0; y < drawing.image().height(); ++y)
                for (int x = 0; x < drawing.image().width(); ++x)
                    n += drawing.image().dot(x, y) != platform::kWhite;
            return n;
        };
        EGraphicsPath measured = sample(), drawn = sample();
        measured.ProcessPath(0, 0, false);
        EXPECT_EQ(painted_dots(), 0);
        drawn.ProcessPath(0, 0, true);
        EXPECT_GT(painted_dots(), 0);
        EXPECT_EQ(drawn, measured);  // all bounds lie in the path
        drawing.save("shapes_" + std::to_string(percent));
    }
}

TEST(Shapes, hits_agree_with_what_is_painted) {
    EGraphicsPath path = without_texts();
    const support::Drawing drawing(430, 130, 400);
    path.ProcessPath(0, 0, true);
    drawing.save("shapes_hit");
    int painted = 0;
    for (int y = 3; y < 127; y += 2) {
        for (int x = 3; x < 427; x += 2) {
            // Whether the dots around are all of one kind.
            const auto around = [&](bool ink) {
                const int away = ink ? 1 : 2, bottom = drawing.image().height() - 1;
                for (int dx = -away; dx <= away; ++dx)
                    for (int dy = -away; dy <= away; ++dy)
                        if ((drawing.image().dot(x + dx, bottom - y - dy).red < 100) != ink) return false;
                return true;
            };
            const bool ink = around(true), paper = around(false);
            painted += ink;
            if (ink || paper) {
                EXPECT_EQ(path.HitTestPath(EPOINT{OVPU(x), OVPU(y)}, 0) >= 0, ink) << x << ' ' << y;
            }
        }
    }
    EXPECT_GT(painted, 500);
}

TEST(Shapes, turned_and_grouped_ones_look_the_same) {
    const auto picture = [](EGraphicsPath path) {
        const support::Drawing drawing(430, 200, 400);
        path.ProcessPath(0, 0, true);
        return drawing.image().encode("png");
    };
    EGraphicsPath grouped = sample();
    grouped.GroupPath();
    EXPECT_EQ(grouped.GetEndGroupOrObject(0), grouped.CountShapeInstructions() - 1);
    EXPECT_EQ(picture(grouped), picture(sample()));
}

TEST(Shapes, filled_ones_hold_lines_of_text) {
    // A ring: two squares within each other, the inner one the other way round.
    EGraphicsPath path;
    path.Append_st_startobject(0, 0);
    const auto square = [&path](int32_t dx, int32_t dy, int32_t size) {
        path.Append_st_rlineto(OVPU(dx * size), OVPU(dy * size));
    };
    for (const auto& [dx, dy] : {std::pair(1, 0), {0, 1}, {-1, 0}, {0, -1}}) square(dx, dy, 100);
    path.Append_st_rmoveto(OVPU(40), OVPU(40));
    for (const auto& [dx, dy] : {std::pair(0, 1), {1, 0}, {0, -1}, {-1, 0}}) square(dx, dy, 20);
    path.Append_st_closepath();
    path.Append_st_fillsolid();
    path.Append_End();
    path.ProcessPath(0, 0, false);

    const auto spans = [&path](OVPU y, OVPU margin) {
        TMXLIST<EGraphicsPath::TEXTISECT> list;
        path.PackTextLineIntersections(y, margin, list);
        return std::vector(list.begin(), list.end());
    };
    using Spans = std::vector<EGraphicsPath::TEXTISECT>;
    EXPECT_EQ(spans(20, 0), (Spans{{0, 100}}));
    EXPECT_EQ(spans(100, 10), (Spans{{10, 90}}));
    EXPECT_EQ(spans(50, 0), (Spans{{0, 40}, {60, 100}}));
    EXPECT_EQ(spans(50, 25), Spans());
    EXPECT_EQ(spans(101, 0), Spans());

    EXPECT_EQ(path.HitTestPath(EPOINT{50, 50}, 0), -1);
    EXPECT_EQ(path.HitTestPath(EPOINT{50, 20}, 0), 0);
    EXPECT_TRUE(path.HitTestPath(ERECT{10, 20, 15, 10}));    // inside, without a line
    EXPECT_TRUE(path.HitTestPath(ERECT{-10, 52, 110, 48}));  // across
    EXPECT_FALSE(path.HitTestPath(ERECT{45, 55, 55, 45}));   // in the hole
    OVPU y;
    EXPECT_TRUE(path.GetPlayPathIntersection(-1, y));
    EXPECT_EQ(y, 0);
    EXPECT_FALSE(path.GetPlayPathIntersection(101, y));
}

TEST(Shapes, moving_a_point_leaves_the_next_ones) {
    EGraphicsPath path;
    path.Append_st_startobject(0, 0);
    path.Append_st_rmoveto(OVPU(10), OVPU(10));
    path.Append_st_linewidth(OFIX(64));
    path.Append_st_curve(OVPU(1), OVPU(2), OVPU(3), OVPU(4), OVPU(5), OVPU(6));
    path.Append_st_rlineto(OVPU(7), OVPU(8));
    const auto values = [&path] {
        std::vector<int32_t> v;
        for (int32_t i = path.GetPathInst(1)->data; i < path.values.count(); ++i)
            v.push_back(path.values[i].whole);
        return v;
    };
    path.SetShapePoint(1, 0, OVPU(12), OVPU(10));
    EXPECT_THAT(values(), testing::ElementsAre(12, 10, 64, -1, 2, 3, 4, 5, 6, 7, 8));
    path.SetShapePoint(3, 2, OVPU(5), OVPU(0));
    EXPECT_THAT(values(), testing::ElementsAre(12, 10, 64, -1, 2, 3, 4, 5, 0, 7, 14));
}

namespace {

class StoredShapes : public testing::Test {
protected:
    StoredShapes() { DeleteAllDocumentRecords(); }
    StCurrentDocument document_{1};

    struct Words {
        int32_t words[3];
    };
    // Shape 1, of these instructions and values.
    static void store(std::vector<Words> instructions, std::vector<Words> values) {
        SaveAllOthers(kShapeInstructionsTag, 5, instructions.data(), int(instructions.size()));
        SaveAllOthers(kShapeDataTag, 6, values.data(), int(values.size()));
        const SHAPEDEF definition{.instructions = 5, .data = 6};
        definition.SaveShapeDef(1);
    }
    static constexpr int32_t word(const char (&letters)[3], int count, int version = 2) {
        return path_code(letters) | count << 16 | version << 24;
    }
};

TEST_F(StoredShapes, come_back_and_are_drawn_at_any_size) {
    EGraphicsPath path = sample();
    const int16_t id = path.SaveShape(0);
    ASSERT_EQ(id, 1);
    path.SetPathFloat(false);
    EGraphicsPath loaded(id);
    EXPECT_EQ(loaded.instructions, path.instructions);
    EXPECT_EQ(CountOtherIncis(kShapeInstructionsTag, 1), path.CountShapeInstructions() / 3 + 1);

    const int16_t copy = SHAPEDEF::DuplicateShape(id, 0);
    SHAPEDEF::DeleteDeep(id);
    EXPECT_FALSE(loaded.LoadShape(id));
    EXPECT_EQ(CountOtherCmpers(kShapeDataTag, 0, false), 1);

    const support::Drawing drawing(100, 100);
    const ERECT full = drawshape(40, 20, copy, nullptr, false);
    const ERECT twice = drawshape(40, 20, copy, nullptr, false, 200, 100);
    EXPECT_EQ(twice.right - twice.left, full.right - full.left);
    EXPECT_NEAR(twice.left.value, full.left.value - 20, 1);  // the same place, in larger units
    EXPECT_EQ(drawshape(0, 0, 99, nullptr, true), ERECT());
}

TEST_F(StoredShapes, of_older_documents_are_read_and_not_rewritten) {
    store({{word("sw", 1, 1), word("sd", 2, 1), word("sd", 2, 1)}, {word("rl", 2, 1), word("st", 0, 1), 0}},
          {{100, 100, 100}, {100, -5, 30}, {40, 0, 0}});
    const EGraphicsPath path(1);
    ASSERT_EQ(path.CountShapeInstructions(), 6);
    EXPECT_EQ(path.instructions[0].code, kPathObject);
    EXPECT_EQ(path.instructions[1].code, kPathLineWidth);
    std::vector<int32_t> values;
    for (int32_t i = path.instructions[1].data; i < path.values.count(); ++i)
        values.push_back(path.values[i].whole);
    EXPECT_THAT(values, testing::ElementsAre(256, 4, 4, 18, -1, 30, 40));
    Words first;
    LoadOther(kShapeInstructionsTag, 5, 0, &first);
    EXPECT_EQ(first.words[0], word("sw", 1, 1));
}

TEST_F(StoredShapes, that_are_broken_are_not_drawn) {
    std::vector<Words> deep(30, {word("sr", 11), word("sr", 11), word("sr", 11)});
    std::vector<Words> long_one(9000, {word("cv", 6), word("cv", 6), word("cv", 6)});
    const std::pair<const char*, std::vector<Words>> cases[] = {
        {"unknown instruction", {{word("so", 11), word("qq", 0), word("st", 0)}}},
        {"too few values", {{word("so", 2), word("rl", 2), word("st", 0)}}},
        {"groups without end", deep},
        {"more values than can be counted", long_one},
    };
    for (const auto& [name, instructions] : cases) {
        store(instructions, {{1, 2, 3}});
        EXPECT_FALSE(EGraphicsPath().LoadShape(1)) << name;
    }
    // Missing values are zeros, a length can't ask for endless characters, and distances have a limit.
    store({{word("so", 11), word("cc", 5), word("st", 0)}},
          {{INT32_MAX, 0, 0}, {0, 0, 0}, {1000, 1000, 0}, {0, 0, INT32_MAX}});
    EGraphicsPath row;
    ASSERT_TRUE(row.LoadShape(1));
    EXPECT_EQ(row.GetPathData(0)[kPathStartX].whole, kFarthestDistance.value);
    row.ProcessPath(0, 0, false);
}

}  // namespace
