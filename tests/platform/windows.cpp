#include "platform/windows/windows.h"

#include <gmock/gmock.h>

#include <QCoreApplication>
#include <QDialog>
#include <QMouseEvent>
#include <functional>
#include <memory>
#include <stdexcept>
#include <string>
#include <vector>

#include "platform/drawing/canvas.h"
#include "platform/drawing/images.h"
#include "platform/event.h"
#include "platform/event_inside.h"
#include "platform/event_loop.h"
#include "platform/robot.h"
#include "platform/windows/alerts.h"
#include "platform/windows/look.h"
#include "platform/windows/main_window.h"
#include "platform/windows/menus.h"
#include "platform/windows/text_input.h"
#include "platform/windows/view.h"
#include "platform/windows/view_inside.h"
#include "platform/windows/window_places.h"
#include "platform/windows/windows_inside.h"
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
        if (event.kind != EventKind::key_down || event.character < ' ' || event.command()) return false;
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

TEST_F(Desk, ComposedTextComesOnlyWhileItIsWanted) {
    main.show();
    Window* window;
    auto input = std::make_unique<TextInput>(open(window, "Song"));
    std::vector<std::string> told;
    input->on_compose = [&] { told.push_back("(" + input->composition() + ")"); };
    input->on_commit = [&](const std::string& text) {
        told.push_back(text);
        if (text == ".") input.reset();
    };
    robot::compose("た");
    for (const char* text : {"タ", ".", "é"}) robot::commit(text);
    run_waiting();
    EXPECT_THAT(told, ElementsAre("(た)", "()", "タ", "."));
}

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
    robot::click(one, {90, 90});
    EXPECT_EQ(one.mark, Point()) << "the first click only activates";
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

    second->bring_to_front();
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

TEST_F(Desk, AMenuShowsTheStateOfItsCommandsAndSendsTheChosenOne) {
    std::vector<Command> chosen;
    set_menu_handlers({[&](Command command) { chosen.push_back(command); },
                       [](Menu& menu) { menu.items.back().enabled = front_document() != nullptr; }});
    Menu& file = *menu(601);
    const std::vector<MenuItem> before = file.items;
    file.items = {{.code = command("clos"), .text = "Close", .keys = "Ctrl+Shift+W"}};
    add_to_menu_bar(601);

    robot::choose_command(command("clos"));  // disabled: no document is open
    run_waiting();
    Window* window;
    Sheet& sheet = open(window, "Untitled");
    robot::choose_command(command("clos"));
    run_waiting();
    EXPECT_THAT(chosen, ElementsAre(command("clos")));

    // The keys that a menu shows reach the window, which looks them up.
    Command found = 0;
    window->on_key = [&](const Event& key) { return found = command_of_keys(key), found != 0; };
    robot::press_key('W', kCommand | kShift);
    run_waiting();
    EXPECT_EQ(found, command("clos"));

    // An item without a code is known by its place.
    file.items = {{.text = "One"}, {.text = "Two"}};
    post([&] { chosen.push_back(choose_from(file, sheet, {5, 5})); });
    robot::choose_command(-(601 * 65536 + 2));
    run_waiting();
    EXPECT_EQ(place_of(chosen.back()).item, 2);

    file.items = before;
    remove_from_menu_bar(601);
    set_menu_handlers({});
}

TEST_F(Desk, AFailureInAHandlerEndsThatEventOnly) {
    Window* window;
    Sheet& sheet = open(window, "Untitled");
    AlertRecorder person;
    robot::click(sheet, {10, 10}, kShift);
    robot::click(sheet, {20, 20});
    run_waiting();
    ASSERT_EQ(person.alerts.size(), 1u);
    EXPECT_EQ(person.alerts[0].explanation, "no shift here");
    EXPECT_EQ(sheet.mark, (Point{20, 20}));
}

TEST_F(Desk, AWindowMayGoWhileItHandlesAnEvent) {
    struct Parting : View {
        void mouse(const Event& event) override { act(event.kind == EventKind::mouse_down); }
        bool key(const Event&) override { return act(true), true; }
        bool wheel(const Event&) override { return act(true), true; }
        std::function<void(bool)> act;
    };
    for (int i = 0; i < 3; ++i) {
        auto content = std::make_unique<Parting>();
        Parting& view = *content;
        auto window = std::make_unique<Window>(i == 2 ? kFirstModeless : kDocumentWindow, std::move(content));
        view.act = [&window](bool now) {
            if (now) window.reset();
        };
        window->show();
        if (i == 0) robot::click(view, {1, 1});
        if (i == 1) robot::type(U"x");
        if (i == 2) robot::wheel(view, {1, 1}, 1);
        run_waiting();
        EXPECT_FALSE(window);
        EXPECT_TRUE(windows().empty());
    }
}

TEST_F(Desk, ADialogOutlivesTheWindowBelowAndNoKeyStaysHeld) {
    main.show();
    Window* window;
    Sheet& sheet = open(window, "Progress", kFirstModeless);
    const auto press = [](QWidget& target) {
        note_event(target, QKeyEvent(QEvent::KeyPress, Qt::Key_S, Qt::ControlModifier, 39, 0, 0));
        note_event(target, QMouseEvent(QEvent::MouseButtonPress, {}, {}, Qt::LeftButton, Qt::LeftButton, {}));
        EXPECT_EQ(held_key(), 'S');
    };
    const auto expect_nothing_held = [] {
        EXPECT_EQ(held_key(), kNoKey);
        EXPECT_EQ(held_modifiers(), kNoModifiers);
        EXPECT_FALSE(mouse_is_down());
    };
    press(*widget_of(sheet));
    QDialog dialog;
    post([&] {
        expect_nothing_held();
        owned.clear();
        post([&] {
            press(dialog);
            dialog.accept();
        });
    });
    EXPECT_EQ(run_above(dialog, window), QDialog::Accepted);
    expect_nothing_held();
}

TEST_F(Desk, LoopsNestAndEachGetsItsOwnEvents) {
    Window* window;
    Sheet& sheet = open(window, "Untitled");
    std::u32string outer, inner;
    bool done = false;
    robot::type(U"a(b)c");
    EXPECT_TRUE(run_until([&] { return done; },
                          [&](const Event& event) {
                              if (event.kind != EventKind::key_down) return true;
                              outer += event.character;
                              done = event.character == 'c';
                              if (event.character == '(')
                                  run_until([&] { return inner.ends_with(U')'); },
                                            [&](const Event& event) {
                                                if (event.kind == EventKind::key_down)
                                                    inner += event.character;
                                                return true;
                                            });
                              return true;
                          }));
    EXPECT_EQ(outer, U"a(c");
    EXPECT_EQ(inner, U"b)");
    EXPECT_EQ(sheet.typed, U"");
}

TEST_F(Desk, PalettesComeBackToTheirPlaces) {
    main.show();
    Window *left, *floating;
    open(left, "Tools", 10).set_wished_size(80, 200);
    open(floating, "Playback", 12).set_wished_size(300, 60);
    floating->set_home(Edge::none);
    floating->move_to({400, 300});
    run_waiting();
    const std::vector<std::byte> places = main.save_places();
    const Rect before = floating->frame();

    floating->set_home(Edge::bottom);
    left->set_home(Edge::right);
    run_waiting();
    EXPECT_NE(floating->frame(), before);
    EXPECT_TRUE(main.restore_places(places));
    run_waiting();
    EXPECT_EQ(floating->frame(), before);
    EXPECT_LT(left->frame().left, main.document_area().left);

    for (size_t length = 0; length < places.size(); length += 7)
        EXPECT_FALSE(main.restore_places({places.begin(), places.begin() + long(length)}));
}

TEST_F(Desk, AClickWithOptionOnATitleSendsTheDocumentToTheBack) {
    main.show();
    Window *first, *second;
    open(first, "First");
    open(second, "Second");
    const QPointF title(100, 12);
    QMouseEvent click(QEvent::MouseButtonPress, title, title, Qt::LeftButton, Qt::LeftButton,
                      Qt::AltModifier);
    QCoreApplication::sendEvent(frame_of(*second), &click);
    EXPECT_EQ(front_document(), first);
}

TEST_F(Desk, NewDocumentsDoNotCoverEachOther) {
    main.show();
    std::vector<Rect> frames;
    for (int i = 0; i < 3; ++i) {
        Window* window;
        open(window, "Untitled");
        frames.push_back(StaggerWindow(*window));
    }
    EXPECT_EQ(frames[1].left - frames[0].left, 6);
    EXPECT_EQ(frames[1].top - frames[0].top, 16);
    EXPECT_EQ(frames[2].left - frames[0].left, 12);

    owned[1]->on_close = [] { return false; };
    EXPECT_FALSE(DisposeAllDocumentWindows());
    EXPECT_EQ(front_document(), owned[1].get());
}

}  // namespace
