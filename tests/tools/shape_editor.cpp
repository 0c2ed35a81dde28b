// The tools of the shape editor, without its dialog.

#include <gmock/gmock.h>

#include <chrono>
#include <random>

#include "app/tools/shape_editor/path_objects.h"
#include "app/tools/shape_editor/shape_editor.h"
#include "engine/graphics/contexts/bounds.h"
#include "engine/graphics/contexts/gstate.h"
#include "platform/event.h"
#include "support/drawing.h"
#include "support/support.h"
#include "tools/shape_codes.h"

using testing::ElementsAre;

namespace {

struct ShapeTools : testing::Test {
    support::Drawing drawing{600, 400, 400};  // a dot is one OVPU
    ShapeEditor editor{EGraphicsPath()};

    using Keys = ShapeEditor::Click;
    void drag(EPOINT from, EPOINT to, Keys keys = {}) {
        keys.at = GState::CurGState.EPOINTtoEHPOINT(from);
        editor.Press(keys);
        if (!(from == to)) editor.Drag(GState::CurGState.EPOINTtoEHPOINT({(from.x + to.x) / 2, to.y}));
        if (!(from == to)) editor.Drag(GState::CurGState.EPOINTtoEHPOINT(to));
        editor.Release();
    }
    void click(EPOINT at, Keys keys = {}) { drag(at, at, keys); }
    void draw(ShapeTool tool, EPOINT from, EPOINT to, Keys keys = {}) {
        editor.SetTool(tool);
        drag(from, to, keys);
        editor.SetTool(kShapeSelectTool);
    }
    // Left, top, right and bottom of the object that begins with this instruction.
    std::vector<int32_t> box(int32_t object) {
        const ERECT r = GetRectOVPU(editor.path().Get_st_startGroupOrObject(object));
        return {r.left.value, r.top.value, r.right.value, r.bottom.value};
    }
    std::string codes() { return codes_of(editor.path()); }
};

constexpr int kLine = 5;  // OVPU that half a line may reach beyond its figure
testing::Matcher<std::vector<int32_t>> near_box(int l, int t, int r, int b) {
    const auto is = [](int v) { return testing::AllOf(testing::Ge(v - kLine), testing::Le(v + kLine)); };
    return ElementsAre(is(l), is(t), is(r), is(b));
}

}  // namespace

TEST_F(ShapeTools, each_draws_what_is_dragged) {
    const struct {
        ShapeTool tool;
        EPOINT to;
        const char* codes;
        testing::Matcher<std::vector<int32_t>> box;
    } cases[] = {
        {kShapeLineTool, {300, 160}, "so rm lw sd rl st", near_box(100, 160, 300, 100)},
        {kShapeRectangleTool, {60, 40}, "so lw sd re st", near_box(60, 100, 100, 40)},
        {kShapeEllipseTool, {300, 160}, "so lw sd el st", near_box(100, 160, 300, 100)},
        {kShapeCurveTool, {388, 100}, "so rm lw sd cv st", near_box(100, 154, 388, 100)},
        {kShapeSlurTool, {388, 100}, "so rm sl fs", near_box(100, 154, 388, 100)},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(c.codes);
        editor = ShapeEditor(EGraphicsPath());
        draw(c.tool, {100, 100}, {100, 100});
        EXPECT_EQ(codes(), "");  // a click leaves nothing
        EXPECT_FALSE(editor.CanUndo());
        draw(c.tool, {100, 100}, c.to);
        EXPECT_EQ(codes(), c.codes);
        EXPECT_THAT(box(0), c.box);
        editor.Undo();
        EXPECT_EQ(codes(), "");
        editor.Redo();
        EXPECT_EQ(codes(), c.codes);
    }
}

TEST_F(ShapeTools, shift_makes_squares_and_slants) {
    draw(kShapeRectangleTool, {100, 100}, {200, 40}, {.at = {}, .shift = true});
    EXPECT_THAT(box(0), near_box(100, 100, 160, 40));
    editor.SetTool(kShapeCurveTool);
    drag({100, 200}, {200, 220}, {.at = {}, .shift = true});
    const PATHDATA* v = editor.path().GetPathData(5);
    EXPECT_NEAR(EROTATION(v[kPathStartRotation].whole).GetDegrees(), 45, 0.1);
}

TEST_F(ShapeTools, a_polygon_gets_a_corner_with_each_click) {
    SD_DefGray = 50;
    for (const ShapeTool tool : {kShapePolylineTool, kShapePolygonTool}) {
        editor = ShapeEditor(EGraphicsPath());
        editor.SetTool(tool);
        drag({100, 100}, {200, 100}), click({200, 200}), click({100, 200});
        click({100, 200}, {.at = {}, .again = true});
        EXPECT_EQ(codes(),
                  tool == kShapePolylineTool ? "so rm lw sd rl rl rl st" : "so rm lw sd sg rl rl rl cp fs");
        EXPECT_THAT(box(0), near_box(100, 200, 200, 100));
        // Another tool ends a figure, too.
        drag({300, 100}, {350, 100});
        editor.SetTool(kShapeLineTool), editor.SetTool(tool);
        drag({400, 100}, {450, 100});
        EXPECT_EQ(ObjectsOf(editor.path()).size(), 3u);
        click({500, 100}), editor.SetTool(kShapeSelectTool);
        EXPECT_EQ(ObjectsOf(editor.path()).size(), 3u);
    }
    SD_DefGray = -1;
}

TEST_F(ShapeTools, objects_are_moved_resized_copied_and_deleted) {
    draw(kShapeRectangleTool, {100, 100}, {200, 160});
    draw(kShapeEllipseTool, {300, 100}, {400, 160});
    click({100, 130});  // its edge
    drag({150, 130}, {170, 140});
    EXPECT_THAT(box(0), near_box(120, 170, 220, 110));
    EXPECT_THAT(box(5), near_box(300, 160, 400, 100));
    drag({227, 177}, {277, 197});  // the handle of its upper right corner
    EXPECT_THAT(box(0), near_box(120, 190, 270, 110));
    drag({150, 130}, {150, 180}, {.at = {}, .option = true});
    EXPECT_EQ(codes(), "so lw sd re st so lw sd re st so lw sd el st");
    EXPECT_THAT(box(0), near_box(120, 190, 270, 110));
    EXPECT_THAT(box(5), near_box(120, 240, 270, 160));
    ASSERT_TRUE(editor.Key(platform::kBackspaceKey));
    EXPECT_EQ(codes(), "so lw sd re st so lw sd el st");
    // A band takes what lies in it as a whole.
    drag({290, 50}, {350, 300}), editor.Key(platform::kBackspaceKey);
    EXPECT_EQ(ObjectsOf(editor.path()).size(), 2u);
    drag({290, 50}, {450, 300}), editor.Key(platform::kBackspaceKey);
    EXPECT_EQ(codes(), "so lw sd re st");
    click({120, 150});
    const std::vector<int32_t> before = box(0);
    ASSERT_TRUE(editor.Key(platform::kRightKey));
    EXPECT_EQ(box(0)[0], before[0] + 1);
    int steps = 0;
    for (; editor.CanUndo(); ++steps) editor.Undo();
    EXPECT_EQ(steps, 8);
    EXPECT_EQ(codes(), "");
}

TEST_F(ShapeTools, a_curve_is_bent_by_its_points) {
    draw(kShapeCurveTool, {100, 100}, {388, 100});
    click({100, 100});
    drag({388, 100}, {388, 160});  // its end
    EXPECT_THAT(box(0)[1], testing::Gt(170));
    editor.Undo();
    click({100, 100}), click({100, 100}, {.at = {}, .again = true});  // now by all its points
    EXPECT_TRUE(editor.path().instructions[0].flags & kPathPointMode);
    drag({172, 172}, {172, 272});
    const PATHDATA* v = editor.path().GetPathData(4);
    EXPECT_THAT((std::vector{v[0].whole, v[1].whole, v[2].whole, v[3].whole}),
                ElementsAre(72, 172, 144, -100));
}

TEST_F(ShapeTools, texts_are_typed_where_the_caret_is) {
    SD_DefFont = {1, 24, 0};
    editor.SetTool(kShapeTextTool);
    EXPECT_FALSE(editor.Type('x'));
    click({100, 100});
    for (const char c : std::string("dlce")) editor.Type(uint8_t(c));
    const OVPU end = editor.caret()->foot.x;
    for (const int key : {platform::kLeftKey, platform::kLeftKey, platform::kBackspaceKey}) editor.Key(key);
    editor.Type('o');
    EXPECT_LT(editor.caret()->foot.x, end);
    const auto text = [this] {
        std::string text;
        for (int32_t i = 0; i < editor.path().CountShapeInstructions(); ++i)
            if (editor.path().instructions[i].code == kPathCharacter)
                text += char(editor.path().GetPathData(i)->whole);
        return text;
    };
    EXPECT_EQ(text(), "doce");
    editor.Undo();
    EXPECT_EQ(text(), "dce");
    editor.Key(platform::kEnterKey);
    EXPECT_FALSE(editor.Type('x'));
    click({102, 105});
    editor.Type('>');
    EXPECT_EQ(text(), ">dce");
    click({300, 300}), editor.SetTool(kShapeLineTool);
    EXPECT_EQ(ObjectsOf(editor.path()).size(), 1u);
}

// Groups without an end, ends without a start, objects that draw nothing.
TEST_F(ShapeTools, damaged_paths_can_be_edited) {
    constexpr PathCode codes[] = {kPathObject,   kPathObject,      kPathGroup,     kPathGroupEnd,
                                  kPathStroke,   kPathFill,        kPathMove,      kPathLine,
                                  kPathCurve,    kPathSlur,        kPathTie,       kPathCharacter,
                                  kPathDistance, kPathCloseFigure, kPathRectangle, kPathFont,
                                  kPathBracket,  kPathRepeat,      kPathLineWidth, kPathToOrigin};
    std::mt19937 random(7);
    const auto below = [&](int n) { return int(random() % unsigned(n)); };
    const auto until = std::chrono::steady_clock::now() + support::soak_time();
    while (std::chrono::steady_clock::now() < until) {
        EGraphicsPath path;
        for (int n = below(30); n > 0; --n) {
            const PathCode code = codes[below(std::size(codes))];
            const int32_t i = path.AppendPathInst({.code = code, .count = uint8_t(PathValueCount(code))});
            for (int v = 0; v < PathValueCount(code); ++v)
                path.GetPathData(i)[v] = below(20) ? below(600) - 100 : int32_t(random());
        }
        ShapeEditor editor(path);
        editor.Refresh();
        for (int n = 0; n < 12; ++n) {
            if (below(3) == 0) editor.SetTool(ShapeTool(kShapeSelectTool + below(12)));
            const auto place = [&] { return EPOINT{OVPU(below(600)), OVPU(below(400))}; };
            drag(place(), place(), {{}, below(2) == 0, below(4) == 0, below(3) == 0});
            constexpr int keys[] = {platform::kBackspaceKey, platform::kLeftKey, platform::kRightKey,
                                    platform::kDeleteKey, platform::kUpKey};
            editor.Key(keys[below(std::size(keys))]);
            editor.Type('a');
            if (below(4) == 0) editor.Undo();
            if (below(4) == 0) editor.Redo();
        }
    }
}
