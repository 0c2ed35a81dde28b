// The tool for placed pictures and its dialogs, which this edition withholds.
#include <stdexcept>

#include "app/dialogs/answers.h"
#include "app/dialogs/dialog_class.h"
#include "app/dialogs/items/popups.h"
#include "app/pictures/editing/all_pictures.h"
#include "app/pictures/editing/check_dialog.h"
#include "app/pictures/editing/selection_group.h"
#include "app/pictures/graphic_group.h"
#include "app/pictures/placing.h"
#include "app/shell/current_tool.h"
#include "app/tools/edition.h"
#include "engine/files/references/xfile.h"
#include "engine/reports/page_space.h"
#include "engine/store/open_documents.h"
#include "engine/store/parts/part_definition.h"
#include "engine/store/undo/undo_info.h"
#include "pictures/open_pictures.h"
#include "platform/controls/form.h"
#include "platform/event.h"
#include "platform/files/file_dialogs.h"
#include "platform/robot.h"
#include "platform/windows/alerts.h"
#include "support/records.h"
#include "support/support.h"

using namespace platform;

namespace {

class EditedPictures : public OpenPictures {
protected:
    EditedPictures() { SetCurrentTool(TTID_Selection), settle(); }

    void settle() { run_waiting(), view.page_cache(), view.SyncMusicOrigin(); }
    Point middle_of(const GraphicID& id) {
        settle();
        const XGraphic* graphic = CurrentGraphicGroup().Locate(id);
        if (!graphic) throw std::runtime_error("the page doesn't show it");
        const EBOUNDRECT r = graphic->bounds;
        return ToViewPoint(
            page_to_device({to_ovpu((r.left + r.right) / 2), to_ovpu((r.top + r.bottom) / 2)}));
    }
    static TGRAPHIC record_of(const GraphicID& id) {
        TGRAPHIC record;
        LoadRecord(id, record);
        return record;
    }
    static std::string last_step() {
        DOCUNDOINFO step;
        step.GetCurrentUndoInfo(false);
        return step.GetString();
    }
    void undo() { program.choose(command("undo")), settle(); }

    const StWholeEdition whole_;
};

TEST_F(EditedPictures, AreDraggedNudgedAndDeletedByHand) {
    const std::string before = support::all_records();
    for (const GraphicID& id : {on_page, in_measure}) {
        const Point from = middle_of(id);
        robot::click(view, from), settle();
        robot::drag(view, from, {from.x + 30, from.y + 20}), settle();
        EXPECT_EQ(last_step(), "Drag Picture");
        const Point dragged = middle_of(id);
        EXPECT_NEAR(dragged.x - from.x, 30, 1);
        EXPECT_NEAR(dragged.y - from.y, 20, 1);
        EXPECT_EQ(record_of(id).width, id == on_page ? 240 : 120);
        program.picture("pictures-selected");

        program.press(kRightKey), settle();
        EXPECT_EQ(last_step(), "Nudge Picture");
        EXPECT_GT(middle_of(id).x, dragged.x);
        program.press(kDeleteKey), settle();
        EXPECT_EQ(last_step(), "Delete Picture");
        EXPECT_EQ(CurrentGraphicGroup().Locate(id), nullptr);
        undo(), undo(), undo();
        EXPECT_EQ(support::all_records(), before);
        robot::click(view, {5, 5}), settle();
    }
}

TEST_F(EditedPictures, TheToolKeepsWhatADoubleClickHandsIt) {
    const Point place = middle_of(on_page);
    robot::click(view, place, 0, 2), settle();
    EXPECT_EQ(GetCurrentTool(), TTID_Graphics);
    EXPECT_EQ(CurrentSelectionGroup().count(), 1u);
    program.picture("pictures-handles");
    program.press(kUpKey), settle();
    EXPECT_LT(middle_of(on_page).y, place.y);
    EXPECT_EQ(CurrentSelectionGroup().count(), 1u);
}

TEST_F(EditedPictures, AttributesAreOneStepAndACancelledDialogIsNone) {
    const std::string before = support::all_records();
    CurrentSelectionGroup().Select(on_page, false);
    {
        DialogScripts scripts({[](EDLG dialog) { SetDlgItemText(dialog, 34, "50"), press(dialog, 2); }});
        CurrentSelectionGroup().DoAttributes();
    }
    EXPECT_EQ(support::all_records(), before);
    {
        TGRAPHIC record = record_of(on_page);
        record.naturalWidth = 480, record.naturalHeight = 320;
        Edit edit(kUndoNameQuiet);
        SaveRecord(on_page, record), edit.end();
    }
    DialogScripts scripts({[](EDLG dialog) {
                               EXPECT_EQ(GetDlgItemText(dialog, 34), "50");
                               robot::click(*GetDlgItem(dialog, 34), 0, 2), robot::type(U"150");
                               run_waiting();
                               dialog.form()->picture().save(support::picture_path("picture-attributes"));
                               press(dialog, 1);
                           },
                           [](EDLG dialog) {
                               press(dialog, 14);
                               SetDlgItemText(dialog, 29, "1"), press(dialog, 14);
                               EXPECT_EQ(GetDlgItemText(dialog, 29), "1");
                               SetDlgItemText(dialog, 19, "9"), press(dialog, 1);  // there is no such measure
                               SetDlgItemText(dialog, 19, "3"), press(dialog, 1);
                           }});
    CurrentSelectionGroup().DoAttributes();
    EXPECT_EQ(last_step(), "Picture Attributes");
    EXPECT_EQ(record_of(on_page).width, 720);
    EXPECT_EQ(record_of(on_page).height, 160);
    CurrentSelectionGroup().DoAttributes();
    TGRAPHIC gone;
    EXPECT_FALSE(LoadRecord(on_page, gone));
    EXPECT_EQ(record_of(MakeGraphicID(kMeasureGraphicTag, 1, 3, 0)).width, 720);
}

TEST_F(EditedPictures, APartMovesItsOwn) {
    const TGRAPHIC in_score = record_of(on_page);
    KCPartDefinition part;
    part.SavePartDefinition(1);
    {
        const StCurrentPart other(1);
        Edit edit(kUndoNameQuiet);
        TGRAPHIC moved = in_score;
        moved.x = 500;
        GraphicID id = on_page;
        SaveRecord(id, moved, false, kLinkPositions), edit.end();
        EXPECT_EQ(record_of(on_page).x, 500);
    }
    EXPECT_EQ(record_of(on_page), in_score);
}

TEST_F(EditedPictures, NewOnesHangWhereTheyWerePlaced) {
    ORVENAFILE file;
    file.SetFSSpec(program.home() / "page.tif");
    const EHPOINT place = ToEHPOINT(middle_of(in_measure));
    for (GraphicID id :
         {MakeGraphicID(kPageGraphicTag, 1, -2, -1), MakeGraphicID(kMeasureGraphicTag, 1, 2, -1)}) {
        auto reference = std::make_unique<XFile>(XFile::kNotStored, true, uint16_t(0), EFILE_READ, 0, 0,
                                                 &file, kGraphicFiles);
        reference->SaveRecord(false, false);
        ASSERT_TRUE(MakeGraphic(id, place, std::move(reference)));
        EXPECT_EQ(id.index, 1);
        NewUpdateMusicView(0), settle();
        const EBOUNDRECT drawn = CurrentGraphicGroup().Locate(id)->bounds;
        const EHPOINT corner = page_to_device({to_ovpu(drawn.left), to_ovpu(drawn.top)});
        EXPECT_NEAR(corner.h.value, place.h.value, 1);
        EXPECT_NEAR(corner.v.value, place.v.value, 1);
    }
    // A click takes the upper one of both.
    robot::click(view, ToViewPoint({place.v + 4, place.h + 4})), settle();
    program.press(kDeleteKey), settle();
    TGRAPHIC record;
    EXPECT_FALSE(LoadRecord(MakeGraphicID(kMeasureGraphicTag, 1, 2, 1), record));
    EXPECT_TRUE(LoadRecord(MakeGraphicID(kPageGraphicTag, 1, -2, 1), record));
}

TEST_F(EditedPictures, TheListFindsLinksAndEmbedsThem) {
    const FilePath scores = program.home() / "scores";
    std::filesystem::create_directory(scores);
    const int16_t number = document.front_window().GetDocumentID();
    ORVENA_DOCUMENT record(number);
    record.file.SetFSSpec(scores / "waltz.tqs");
    record.SaveOrvenaDocumentRecord(number);
    std::filesystem::rename(program.home() / "shape.tif", scores / "shape.tif");
    std::filesystem::rename(program.home() / "measure.tif", program.home() / "elsewhere.tif");
    EXPECT_EQ(ReportGraphics(true), "measure.tif\r");
    EXPECT_EQ(ReportGraphics(false), (program.home() / "page.tif").string() + '\r' +
                                         (program.home() / "shape.tif").string() +
                                         "\rFound at: " + (scores / "shape.tif").string() + '\r');
    replace_file_dialogs([this](const FileQuestion&) {
        return FileAnswer{.files = {program.home() / "elsewhere.tif"}, .checked = true};
    });
    DialogScripts scripts({[](EDLG dialog) {
        const auto shows = [dialog](int16_t item) { return GetDlgItem(dialog, item)->enabled(); };
        EXPECT_TRUE(shows(7) && !shows(9)) << "the missing one comes first";
        press(dialog, 7);
        EXPECT_TRUE(shows(9));
        press(dialog, 8);
        EXPECT_FALSE(shows(7));
        dialog.form()->picture().save(support::picture_path("picture-list"));
        press(dialog, 1);
    }});
    KCCheckGraphicsDlg().DoModal();
    replace_file_dialogs({});
    int embedded = 0;
    ForEachGraphic([&](const GraphicID&, const TGRAPHIC& record) { embedded += record.embedNumber != 0; });
    EXPECT_EQ(embedded, 3);
}

}  // namespace
