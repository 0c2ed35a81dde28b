// The dialog of the shape editor, with real clicks: no command opens it.
#include <gmock/gmock.h>

#include "app/dialogs/dialog.h"
#include "app/dialogs/items/items.h"
#include "app/shell/current_view.h"
#include "app/shell/documents/document.h"
#include "app/shell/music_view.h"
#include "app/tools/shape_editor/shape_designer.h"
#include "engine/engraving/expressions/shape_expression.h"
#include "engine/files/document_saving.h"
#include "engine/score/entries/entry.h"
#include "engine/score/marks/expression_assignments.h"
#include "engine/store/tables/entries.h"
#include "engine/store/undo/edits.h"
#include "platform/controls/drawn.h"
#include "platform/controls/form.h"
#include "platform/drawing/images.h"
#include "platform/event.h"
#include "platform/event_loop.h"
#include "platform/files/file_dialogs.h"
#include "platform/robot.h"
#include "support/edit_checks.h"
#include "support/pictures.h"
#include "support/support.h"
#include "tools/region_test.h"
#include "tools/shape_codes.h"

using namespace platform;

namespace {

enum Item : int16_t { kOK = 1, kCancel = 2, kArea = 3, kGrid = 12, kRulers = 13, kStaff = 14, kUndo = 16 };

class ShapeDesigners : public RegionTest {
protected:
    static void settle() { run_waiting(); }
    static View& area(EDLG dialog) {
        return *dynamic_cast<DrawnControl&>(*dialog.form()->item(kArea)).view();
    }
    static void save_picture(EDLG dialog, const std::string& name) {
        settle();
        dialog.form()->picture().save(support::picture_path("shape-" + name));
    }
    static void draw(EDLG dialog, ShapeTool tool, Point from, Point to) {
        SendDlgMessage(dialog, WM_COMMAND, tool, 0);
        robot::drag(area(dialog), from, to);
        settle();
    }
    static void draw_all(EDLG dialog) {
        draw(dialog, kShapeLineTool, {40, 40}, {120, 20});
        draw(dialog, kShapeRectangleTool, {150, 20}, {210, 60});
        draw(dialog, kShapeEllipseTool, {240, 20}, {320, 60});
        draw(dialog, kShapeCurveTool, {40, 110}, {130, 110});
        draw(dialog, kShapeSlurTool, {150, 110}, {260, 100});
        SendDlgMessage(dialog, WM_COMMAND, kShapePolygonTool, 0);
        for (const Point corner : {Point{40, 180}, Point{90, 150}, Point{120, 200}})
            robot::click(area(dialog), corner), settle();
        robot::click(area(dialog), {70, 220}, 0, 2), settle();
        draw(dialog, kShapeBracketTool, {180, 150}, {180, 150});
        draw(dialog, kShapeTextTool, {220, 180}, {220, 180});
        robot::type(U"poco");
        settle();
    }
};

}  // namespace

TEST_F(ShapeDesigners, a_drawn_shape_shows_on_the_page) {
    write("4/4\ntreble: 4c5 4d5 4e5 4f5");
    int16_t shape = 0;
    const std::string before = support::records_of_all_parts();
    const auto design = [&](const DialogScripts::Script& script) {
        const DialogScripts scripts({script});
        return ShapeDesigner(shape, kExpressionShape).DoModal();
    };
    EXPECT_FALSE(design([](EDLG dialog) { draw_all(dialog), press(dialog, kCancel); }));
    EXPECT_EQ(support::records_of_all_parts(), before);

    EXPECT_TRUE(design([](EDLG dialog) {
        for (const int16_t item : {kGrid, kRulers, kStaff}) press(dialog, item);
        draw_all(dialog);
        save_picture(dialog, "all-tools");
        SendDlgMessage(dialog, WM_COMMAND, kShapeSelectTool, 0);
        robot::click(area(dialog), {150, 40}), settle();  // the edge of the rectangle
        save_picture(dialog, "selected");
        robot::press_key(kBackspaceKey), settle();
        press(dialog, kUndo);
        press(dialog, kOK);
    }));
    ASSERT_NE(shape, 0);
    const std::string codes = codes_of(EGraphicsPath(shape));
    EXPECT_THAT(codes, testing::HasSubstr("sf dc dc dc dc st"));

    {
        Edit edit(0);
        ShapeExprDef sign;
        sign.content = shape;
        sign.SaveShapeExpression(1);
        HENTRY note(GetNextEntryNumber(0));
        note.flags2 |= kHasNoteExpressions;
        note.SaveEntry();
        NoteExprAssign{1, 0, -300}.SaveExprAssign(note.entnum, -1);
        edit.end();
    }
    NewUpdateMusicView(0);
    program.picture("shape-on-page");

    ORVENAFILE file(program.home() / "shape.tqs");
    ASSERT_EQ(SaveMusicFile(file), 0);
    ASSERT_TRUE(Document::OpenDocument(file, kOpenFile));
    EXPECT_EQ(codes_of(EGraphicsPath(shape)), codes);
    program.picture("shape-opened-again");
}

TEST_F(ShapeDesigners, a_picture_is_chosen_and_stands_where_it_was_clicked) {
    const FilePath red = support::write_tiff(program.home() / "red.tif", {255, 0, 0});
    int asked = 0;
    replace_file_dialogs(
        [&](const FileQuestion&) { return ++asked == 1 ? FileAnswer() : FileAnswer{{red}}; });
    const std::string before = support::records_of_all_parts();
    int16_t shape = 0;
    const auto place = [](EDLG dialog) {
        SendDlgMessage(dialog, WM_COMMAND, kShapeGraphicTool, 0);
        robot::click(area(dialog), {100, 150}), settle();
    };
    const DialogScripts scripts({[&](EDLG dialog) {
                                     place(dialog), place(dialog);
                                     save_picture(dialog, "picture");
                                     press(dialog, kCancel);
                                 },
                                 [&](EDLG dialog) { place(dialog), press(dialog, kOK); }});
    EXPECT_FALSE(ShapeDesigner(shape, kExpressionShape).DoModal());
    EXPECT_EQ(support::records_of_all_parts(), before);
    EXPECT_TRUE(ShapeDesigner(shape, kExpressionShape).DoModal());
    EXPECT_EQ(codes_of(EGraphicsPath(shape)), "so xg fs");
    replace_file_dialogs({});
}
