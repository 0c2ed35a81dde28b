#include "platform/windows.h"

#include <gmock/gmock.h>

#include <string>
#include <vector>

#include "platform/alerts.h"
#include "platform/canvas.h"
#include "platform/event.h"
#include "platform/event_loop.h"
#include "platform/images.h"
#include "platform/look.h"
#include "platform/main_window.h"
#include "platform/menus.h"
#include "platform/robot.h"
#include "platform/view.h"
#include "support/support.h"

using namespace platform;
using testing::ElementsAre;

namespace {

// Notes what happens to it, and draws a mark where it was clicked.
class Sheet : public View {
public:
    void paint(Canvas& canvas, const Rect&) override {
        canvas.fill_rectangle(bounds(), kWhite);
        canvas.fill_ellipse({mark.x - 4, mark.y - 4, mark.x + 4, mark.y + 4}, kBlack);
    }

    void mouse(const Event& event) override {
        if (event.kind != EventKind::mouse_down) return;
        clicks = event.clicks;
        if (event.shift()) throw std::runtime_error("no shift here");
        track_mouse([this](const Event& moved) { trail.push_back(moved.point.x); });
        mark = event.point;
        invalidate();
    }

    bool key(const Event& event) override {
        if (event.kind != EventKind::key_down || event.character < ' ') return false;
        typed += event.character;
        return true;
    }

    Point mark;
    int clicks = 0;
    std::vector<double> trail;
    std::u32string typed;
};

struct Desk : testing::Test {
    MainWindow main;

    Sheet& open(Window*& window, const char* title, int16_t kind = kDocumentWindow) {
        auto sheet = std::make_unique<Sheet>();
        Sheet& view = *sheet;
        window = new Window(kind, std::move(sheet));
        owned.emplace_back(window);
        window->set_title(title);
        window->show();
        return view;
    }

    std::vector<std::unique_ptr<Window>> owned;
};

TEST_F(Desk, TwoDocumentsAndAPaletteLiveTogether) {
    main.show();
    Window *first, *second, *palette;
    Sheet& one = open(first, "Quartet in G");
    Sheet& two = open(second, "Untitled");
    Sheet& tools = open(palette, "Tools", kFirstPalette);
    second->set_modified(true);
    main.tile_documents();
    run_waiting();
    EXPECT_EQ(active_window(), second);

    std::vector<std::string> told;
    first->on_activate = [&](bool active) { told.push_back(active ? "first comes" : "first goes"); };
    robot::click(one, {30, 40});
    robot::type(U"aB!");
    run_waiting();
    EXPECT_EQ(active_window(), first);
    EXPECT_EQ(one.mark, (Point{30, 40}));
    EXPECT_EQ(one.typed, U"aB!");
    EXPECT_EQ(one.picture().dot(30, 40), kBlack);

    // A palette takes the click, but leaves the keys to the document.
    robot::click(tools, {5, 5}, 0, 2);
    robot::type(U"c");
    run_waiting();
    EXPECT_EQ(tools.clicks, 2);
    EXPECT_EQ(one.typed, U"aB!c");
    EXPECT_THAT(windows(), ElementsAre(palette, first, second));

    robot::drag(two, {10, 10}, {50, 10});
    run_waiting();
    EXPECT_THAT(two.trail, ElementsAre(20, 30, 40, 50, 50));
    EXPECT_THAT(told, ElementsAre("first comes", "first goes"));

    for (const bool dark : {false, true}) {
        set_dark(dark);
        EXPECT_TRUE(main.save_picture(support::picture_path(dark ? "windows-dark" : "windows-light")));
    }
    set_dark(false);

    second->on_close = [] { return false; };
    EXPECT_FALSE(second->close());
    second->on_close = [&] { return owned[1].reset(), true; };
    EXPECT_TRUE(second->close());
    EXPECT_THAT(windows(), ElementsAre(palette, first));
    EXPECT_EQ(active_window(), first);
}

}  // namespace
