// What the shape editor does to paths, without its window.

#include <gmock/gmock.h>

#include <sstream>

#include "app/tools/shape_editor/path_edits.h"
#include "app/tools/shape_editor/path_handles.h"
#include "app/tools/shape_editor/path_objects.h"
#include "support/drawing.h"
#include "tools/shape_codes.h"

using testing::ElementsAre;

namespace {

uint16_t code_of(const std::string& letters) { return uint16_t(letters[0] << 8 | letters[1]); }

// Of the codes of its instructions; all values are 0, but objects have their whole size.
EGraphicsPath path_of(const std::string& codes) {
    EGraphicsPath path;
    std::istringstream in(codes);
    for (std::string letters; in >> letters;) {
        const uint16_t code = code_of(letters);
        const int32_t i = path.AppendPathInst({.code = code, .count = uint8_t(PathValueCount(code))});
        if (!StartsPathLevel(code)) continue;
        path.GetPathData(i)[kPathStartXScale] = path.GetPathData(i)[kPathStartYScale] = kPathFullScale;
    }
    path.Append_End();
    return path;
}

EGraphicsPath curve() {
    EGraphicsPath path;
    path.Append_st_startobject(OVPU(100), OVPU(50));
    path.Append_st_rmoveto(0, 0);
    path.Append_st_curve(OVPU(40), OVPU(30), OVPU(60), OVPU(0), OVPU(40), OVPU(-30));
    path.Append_st_stroke();
    path.Append_End();
    return path;
}

}  // namespace

TEST(ShapePaths, the_kind_of_an_object_follows_from_what_it_draws) {
    using enum PathObjectKind;
    const struct {
        const char* codes;
        PathObjectKind kind;
        std::vector<int> modes;  // as they follow each other, from none
    } cases[] = {
        {"so rm lw sd rl st", line, {kPathPointMode, kPathPointMode}},
        {"so rm rl rl st", polyline, {kPathFrameMode, kPathPointMode, kPathFrameMode}},
        {"so rm rl rl cp fs", polygon, {kPathFrameMode, kPathPointMode}},
        {"so rm cv st", curve, {kPathCurveMode, kPathPointMode, kPathCurveMode}},
        {"so lw el st", ellipse, {kPathFrameMode, kPathFrameMode}},
        {"so sf dc dc st", text, {kPathFrameMode}},
        {"sr so el st so rl st er", group, {kPathFrameMode}},
        {"sr so br st er", bracket, {kPathFrameMode, kPathPointMode}},
        {"so lw st", none, {kPathFrameMode}},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(c.codes);
        EGraphicsPath path = path_of(c.codes);
        EXPECT_EQ(GetObjectType(path, 1), c.kind);
        for (int mode : c.modes) {
            EXPECT_EQ(GetNextEditMode(path, 0), mode);
            path.instructions[0].flags = uint16_t(mode);
        }
    }
}

TEST(ShapePaths, a_mode_that_the_kind_refuses_gives_way) {
    EGraphicsPath path = path_of("so re st sr so rl st er so rm cv st");
    EXPECT_EQ(SelectPathObject(path, -1, 0, true, kPathCurveMode), -1);
    EXPECT_EQ(path.instructions[0].flags, kPathSelected | kPathFrameMode);
    EXPECT_EQ(path.instructions[4].flags, 0);  // within the group
    EXPECT_EQ(path.instructions[8].flags, kPathSelected | kPathCurveMode);

    SelectPathObject(path, -1, 0, false, 0);
    EXPECT_EQ(SelectPathObject(path, 10, 2, true, kPathPointMode), 8);
    EXPECT_EQ(path.instructions[0].flags, 0);
    EXPECT_TRUE(IsPointSelected(path.instructions[10].flags, 2));
    EXPECT_FALSE(IsPointSelected(path.instructions[10].flags, 1));
}

TEST(ShapePaths, selected_objects_are_duplicated_and_deleted) {
    EGraphicsPath path = path_of("so re st so el st so rl st");
    path.shape_type = 4;
    SelectPathObject(path, 0, 0, true, kPathFrameMode);
    SelectPathObject(path, 6, 0, true, kPathFrameMode);
    ASSERT_TRUE(DuplicateSelectedObjects(path));
    EXPECT_EQ(codes_of(path), "so re st so re st so el st so rl st so rl st");
    std::vector<int32_t> selected;
    for (const PathObjectSpan& object : ObjectsOf(path))
        if (IsSelected(path, object.start)) selected.push_back(object.start);
    EXPECT_THAT(selected, ElementsAre(3, 12));
    EXPECT_EQ(path.shape_type, 4);

    MoveSelectedObjects(path, {7, -7});
    EXPECT_EQ(path.GetPathData(0)[kPathStartX].whole, 0);
    EXPECT_EQ(path.GetPathData(3)[kPathStartX].whole, 7);
    DeleteSelectedObjects(path);
    EXPECT_EQ(codes_of(path), "so re st so el st so rl st");

    // A path that is nearly full stays as it is.
    EGraphicsPath full;
    while (full.CountShapeData() < 20000) full.AppendPath(path);
    SelectPathObject(full, -1, 0, true, kPathFrameMode);
    const EGraphicsPath before = full;
    EXPECT_FALSE(DuplicateSelectedObjects(full));
    EXPECT_TRUE(full == before);
}

TEST(ShapePaths, what_draws_nothing_goes) {
    const struct {
        const char *before, *after;
    } cases[] = {
        {"so rm lw sd st so dc st", "so dc st"},
        {"sr er so dc st", "so dc st"},
        {"sr so lw st er so dc st", "so dc st"},
        {"sr so lw st so br st er", "sr so br st er"},
        {"ah sr so lw st", "ah sr"},  // of a damaged file
    };
    for (const auto& c : cases) {
        EGraphicsPath path = path_of(c.before);
        DeleteEmptyPathObjects(path);
        EXPECT_EQ(codes_of(path), c.after);
    }
}

TEST(ShapePaths, a_curve_shows_its_ends_and_its_middle_or_all_its_points) {
    const support::Drawing drawing(400, 200);
    for (const auto& [mode, visible] : {std::pair(kPathCurveMode, std::vector<int>{0, 2, 3}),
                                        std::pair(kPathPointMode, std::vector<int>{0, 0, 1, 2})}) {
        EGraphicsPath path = curve();
        SelectPathObject(path, 0, 0, true, mode);
        SELTABLE table;
        BuildShapeSelectionHandles(path, table);
        EXPECT_EQ(table.all().size(), 5);
        std::vector<int> shown;
        for (const SELECTIONS& handle : table.active())
            if (!handle.locked) shown.push_back(handle.inci);
        EXPECT_EQ(shown, visible);
    }
}

TEST(ShapePaths, points_follow_the_mouse_in_turned_and_scaled_objects) {
    const support::Drawing drawing(400, 200);
    const struct {
        EROTATION rotation;
        int32_t x_scale, y_scale;
    } objects[] = {{{}, 1000, 1000}, {EROTATION(1.5707963), 1000, 1000}, {EROTATION(0.6), -2000, 500}};
    for (const auto& object : objects) {
        EGraphicsPath path = curve();
        PATHDATA* v = path.GetPathData(0);
        v[kPathStartRotation] = object.rotation.stored();
        v[kPathStartXScale] = object.x_scale;
        v[kPathStartYScale] = object.y_scale;
        SelectPathObject(path, 2, 1, true, kPathPointMode);
        const auto places = [&path] {
            SELTABLE table;
            BuildShapeSelectionHandles(path, table);
            std::vector<EPOINT> points;
            for (const SELECTIONS& handle : table.active())
                if (handle.inci != kMiddleOfCurve) points.push_back(handle.position);
            return points;
        };
        std::vector<EPOINT> expected = places();
        SELTABLE table;
        BuildShapeSelectionHandles(path, table);
        MoveSelections(path, table, {30, 20});
        expected[2].x += 30;
        expected[2].y += 20;
        const std::vector<EPOINT> moved = places();
        for (size_t i = 0; i < 4; ++i) {
            EXPECT_NEAR(moved[i].x.value, expected[i].x.value, 2) << i;
            EXPECT_NEAR(moved[i].y.value, expected[i].y.value, 2) << i;
        }
    }
}

TEST(ShapePaths, the_middle_of_a_curve_only_rises) {
    const support::Drawing drawing(400, 200);
    EGraphicsPath path = curve();
    SelectPathObject(path, 2, kMiddleOfCurve, true, kPathCurveMode);
    SELTABLE table;
    BuildShapeSelectionHandles(path, table);
    MoveSelections(path, table, {50, 12});
    std::vector<int32_t> values;
    for (int i = 0; i < 6; ++i) values.push_back(path.GetPathData(2)[i].whole);
    EXPECT_THAT(values, ElementsAre(40, 42, 60, 0, 40, -42));
}

TEST(ShapePaths, a_mirrored_object_has_mirrored_handles) {
    const support::Drawing drawing(400, 200);
    EGraphicsPath path = path_of("so re st ah");
    path.GetPathData(0)[kPathStartX] = 200;
    path.GetPathData(0)[kPathStartXScale] = -kPathFullScale;
    path.GetPathData(1)[0] = path.GetPathData(1)[1] = 100;
    path.GetPathData(3)[0] = 640;
    SelectPathObject(path, 0, 0, true, 0);
    SELTABLE table;
    BuildShapeSelectionHandles(path, table);
    const SELECTIONS *lower_left = table.Find({.tag = kFrameHandle, .inci = 0}),
                     *upper_right = table.Find({.tag = kFrameHandle, .inci = 4});
    ASSERT_TRUE(lower_left && upper_right);
    EXPECT_NEAR(lower_left->position.x.value, 200, 5);
    EXPECT_NEAR(upper_right->position.x.value, 100, 5);
    EXPECT_LT(lower_left->position.y, upper_right->position.y);

    SELECTIONS* distance = table.Find({.tag = kDistanceHandle});
    ASSERT_TRUE(distance);
    EXPECT_EQ(distance->position.x, -10);
    MovePointHandle(path, *distance, kAxisHorizontal, {-5, 9});
    EXPECT_EQ(path.GetPathData(3)->whole, 960);
}
