#include <gmock/gmock.h>

#include <fstream>

#include "app/dialogs/answers.h"
#include "app/dialogs/focus.h"
#include "app/dialogs/items/items.h"
#include "app/dialogs/items/typed_items.h"
#include "app/settings/fonts/annotation_dialog.h"
#include "app/shell/documents/document.h"
#include "engine/graphics/fonts/character_set.h"
#include "engine/graphics/fonts/font_annotation.h"
#include "engine/graphics/fonts/font_metrics.h"
#include "engine/records/folder_kinds.h"
#include "engine/utility/asks.h"
#include "platform/controls/drawn.h"
#include "platform/controls/form.h"
#include "platform/drawing/images.h"
#include "platform/files/file_dialogs.h"
#include "platform/robot.h"
#include "platform/windows/alerts.h"
#include "platform/windows/view.h"
#include "support/program.h"
#include "support/support.h"

using namespace platform;

namespace {

enum {
    kOk = 1,
    kCancel,
    kPane = 5,
    kCharacter = 11,
    kTop = 22,
    kRight = 26,
    kOpen = 31,
    kShowCell = 37,
    kShowGuides = 39
};
constexpr uint8_t kClef = 38;
const std::string kOurFont = "Quillet Music";

class FontShapes : public testing::Test {
protected:
    FontShapes() {
        Document::OpenDocument({}, kNewFromDefaults);
        GetInitialFolder(folder, kFontAnnotationFolder, false);
    }
    ~FontShapes() override {
        font_annotations().SetFontAnnotation(ours);
        replace_file_dialogs({});
    }

    // A person drags from the left edge of the red box, in its middle.
    static void drag_left_edge(EDLG dialog, double by) {
        run_waiting();
        View& pane = *item_as<DrawnControl>(dialog, kPane)->view();
        const Image picture = pane.picture();
        const auto is_red = [&](int x, int y) {
            const Color dot = picture.dot(x, y);
            return dot.red > 200 && dot.green < 120 && dot.blue < 120;
        };
        const double scale = picture.width() / pane.width();
        const int middle = picture.height() / 2;
        for (int x = 0; x < picture.width(); ++x)
            if (is_red(x, middle) && is_red(x, middle + 3)) {
                const Point from{x / scale, middle / scale};
                robot::drag(pane, from, {from.x + by, from.y}), run_waiting();
                return;
            }
        ADD_FAILURE() << "no box to be seen";
    }

    support::Program program;
    FolderSpec folder;
    const FontAnnotation ours = *font_annotations().GetFontAnnotation(kOurFont);
};

}  // namespace

TEST_F(FontShapes, ADraggedEdgeAndATypedOneAreThereAfterARestart) {
    std::string proposed;
    replace_file_dialogs([&](const FileQuestion& question) {
        proposed = question.name;
        return FileAnswer{{question.folder / question.name}};
    });
    const DialogScripts scripts({[&](EDLG dialog) {
        press(dialog, kShowCell), press(dialog, kShowGuides);
        SetDlgFocus(dialog, kCharacter), robot::type(U"38"), run_waiting();
        drag_left_edge(dialog, 200);
        SetDlgFocus(dialog, kTop), robot::type(U"2s"), run_waiting();
        dialog.form()->picture().save(support::picture_path("dialog-of-font-shapes"));
        press(dialog, kOk);
    }});
    EXPECT_TRUE(FontAnnotationDialog(nullptr));
    EXPECT_EQ(proposed, kOurFont + ".fan");

    FontAnnotationList next_start;
    next_start.LoadFiles(folder);
    const FontAnnotation& read = *next_start.GetFontAnnotation(kOurFont);
    const CFontMetrics& font = CFontMetrics::of(kOurFont, CharacterSet::music(), 0);
    const EFRECT box = GetCharBox(font, kClef, 96, read.characters[kClef]);
    EXPECT_GT(box.right, 40);
    EXPECT_NEAR(box.left, box.right, 0.1) << "stopped at the right edge";
    EXPECT_EQ(read.characters[kClef].top, OFIX(2 * kStaffSpace));
    EXPECT_EQ(read.characters[kClef].bottom, ours.characters[kClef].bottom);
    EXPECT_EQ(read.characters[kClef + 1], ours.characters[kClef + 1]);
}

TEST_F(FontShapes, WhatCannotBeReadOrWrittenIsToldAndNothingIsLost) {
    const FilePath noise = program.home() / "noise.fan";
    std::ofstream(noise) << std::string(4000, '\x5A');
    replace_file_dialogs([&](const FileQuestion& question) {
        return FileAnswer{{question.asks == FileQuestion::Asks::kNewFile ? noise / "no folder.fan" : noise}};
    });
    const AlertRecorder recorder({7, 1, 1});  // doesn't save before it opens
    const DialogScripts scripts({[&](EDLG dialog) {
        SetDlgFocus(dialog, kRight), robot::type(U"1s"), run_waiting();
        press(dialog, kOpen), run_waiting();
        EXPECT_EQ(recorder.alerts.size(), 2u);
        EXPECT_EQ(GetDlgItemUserOFIX(dialog, kRight), OFIX(kStaffSpace));
        press(dialog, kOk), run_waiting();
        EXPECT_EQ(recorder.alerts.size(), 3u);
        ASSERT_TRUE(dialog.form()) << "still open";
        press(dialog, kCancel);
    }});
    EXPECT_FALSE(FontAnnotationDialog(nullptr));
    EXPECT_EQ(std::filesystem::file_size(noise), 4000u);
    EXPECT_EQ(*font_annotations().GetFontAnnotation(kOurFont), ours);
}
