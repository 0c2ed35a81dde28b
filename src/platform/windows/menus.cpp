#include "platform/windows/menus.h"

#include <QApplication>
#include <QMenu>
#include <QMenuBar>
#include <QPointer>
#include <algorithm>
#include <charconv>
#include <map>
#include <string_view>

#include "platform/event.h"
#include "platform/event_loop.h"
#include "platform/files/resources.h"
#include "platform/windows/main_window_inside.h"
#include "platform/windows/menu_letters.h"
#include "platform/windows/menus_inside.h"
#include "platform/windows/view_inside.h"

namespace platform {

namespace {

constexpr int16_t kWindowMenu = 607;

std::map<int16_t, std::shared_ptr<Menu>> menus;
std::vector<Menu*> bar;
std::vector<int16_t> tool_menus;
MenuHandlers main_handlers;

std::string_view next(std::string_view& rest, char end) {
    const size_t at = std::min(rest.find(end), rest.size());
    const std::string_view part = rest.substr(0, at);
    rest.remove_prefix(std::min(at + 1, rest.size()));
    return part;
}

int number(std::string_view digits) {
    int value = 0;
    std::from_chars(digits.data(), digits.data() + digits.size(), value);
    return value;
}

Command code_of(std::string_view text) {
    Command code = 0;
    for (const char c : text) code = code << 8 | static_cast<uint8_t>(c);
    return code;
}

std::shared_ptr<Menu> shared_menu(int16_t id);

// Reads items of this depth and what lies below them; tools/resources/menus.py tells the form.
void read_items(std::string_view& lines, int depth, Menu& into) {
    while (!lines.empty()) {
        std::string_view rest = lines;
        std::string_view line = next(rest, '\n');
        const int here = number(next(line, '\t'));
        if (here < depth) return;
        if (here > depth) {
            MenuItem& holder = into.items.back();
            holder.submenu = std::make_shared<Menu>();
            holder.submenu->title = holder.text;
            read_items(lines, depth + 1, *holder.submenu);
            continue;
        }
        lines = rest;
        MenuItem& item = into.items.emplace_back();
        item.code = code_of(next(line, '\t'));
        item.keys = next(line, '\t');
        if (const int id = number(next(line, '\t'))) item.submenu = shared_menu(static_cast<int16_t>(id));
        item.line = line == "-";
        if (!item.line) item.text = line;
    }
}

std::shared_ptr<Menu> shared_menu(int16_t id) {
    if (const auto known = menus.find(id); known != menus.end()) return known->second;
    std::string_view lines = resource("menus", id);
    if (lines.empty()) return nullptr;
    auto menu = std::make_shared<Menu>();
    menu->id = id;
    std::string_view head = next(lines, '\n');
    menu->title = next(head, '\t');
    menu->help = head;
    read_items(lines, 0, *menu);
    return menus[id] = menu;
}

Command command_of(const Menu& menu, size_t index) {
    if (menu.items[index].code != 0) return menu.items[index].code;
    return -(menu.id * 65536 + static_cast<Command>(index) + 1);
}

QFont font_of(const MenuItem& item, QFont font) {
    if (!item.family.empty()) font.setFamilies({QString::fromStdString(item.family)});
    font.setItalic(item.italic);
    return font;
}

// Fills the toolkit's menu from ours.
void fill(QMenu& toolkit, Menu& menu, const MenuHandlers& handlers) {
    if (handlers.adjust) handlers.adjust(menu);
    qDeleteAll(toolkit.findChildren<QMenu*>(Qt::FindDirectChildrenOnly));  // clearing leaves the submenus
    toolkit.clear();
    std::vector<std::string> texts;
    for (const MenuItem& item : menu.items) texts.push_back(item.hidden ? "" : item.text);
    texts = with_letters(texts);
    for (size_t i = 0; i < menu.items.size(); ++i) {
        const MenuItem& item = menu.items[i];
        if (item.hidden) continue;
        if (item.line) {
            toolkit.addSeparator();
            continue;
        }
        const QString text = QString::fromStdString(texts[i]);
        if (item.submenu) {
            QMenu* below = toolkit.addMenu(text);
            below->menuAction()->setEnabled(item.enabled);
            below->menuAction()->setCheckable(item.checked);
            below->menuAction()->setChecked(item.checked);
            QObject::connect(below, &QMenu::aboutToShow,
                             [below, submenu = item.submenu, handlers] { fill(*below, *submenu, handlers); });
            continue;
        }
        // Behind a tab the toolkit shows keys, but doesn't catch them.
        const QString keys = QString::fromStdString(item.keys);
        QAction* action = toolkit.addAction(keys.isEmpty() ? text : text + "\t" + keys);
        action->setEnabled(item.enabled);
        action->setCheckable(item.checked);
        action->setChecked(item.checked);
        if (item.italic || !item.family.empty()) action->setFont(font_of(item, toolkit.font()));
        action->setData(command_of(menu, i));
        QObject::connect(action, &QAction::triggered,
                         [chosen = handlers.chosen, command = command_of(menu, i)] {
                             if (chosen) chosen(command);
                         });
    }
}

struct NamedKey {
    std::string_view name;
    uint16_t key;
};

constexpr NamedKey kNamedKeys[] = {
    {"Home", kHomeKey},
    {"End", kEndKey},
    {"PgUp", kPageUpKey},
    {"PgDown", kPageDownKey},
    {"Del", kDeleteKey},
    {"Enter", kEnterKey},
    {"Backspace", kBackspaceKey},
    {"Return", kReturnKey},
    {"Tab", kTabKey},
    {"Esc", kEscapeKey},
    {"Left", kLeftKey},
    {"Right", kRightKey},
    {"Up", kUpKey},
    {"Down", kDownKey},
    {"Space", kSpaceKey},
    {"Clear", kKeypadClearKey},
    {"F1", kF1Key},
    {"F2", kF2Key},
    {"F3", kF3Key},
    {"F4", kF4Key},
    {"F5", kF5Key},
    {"F6", kF6Key},
    {"F7", kF7Key},
    {"F8", kF8Key},
    {"F9", kF9Key},
    {"F10", kF10Key},
    {"F11", kF11Key},
    {"F12", kF12Key},
    {"F13", kF13Key},
    {"F14", kF14Key},
    {"F15", kF15Key},
};

bool take_start(std::string_view& text, std::string_view start) {
    if (!text.starts_with(start)) return false;
    text.remove_prefix(start.size());
    return true;
}

// Whether "Ctrl+Shift+N" is what was pressed.
bool same_keys(std::string_view keys, const Event& event) {
    uint16_t modifiers = kNoModifiers;
    if (take_start(keys, "Ctrl+")) modifiers |= kCommand;
    if (take_start(keys, "Alt+")) modifiers |= kOption;
    if (take_start(keys, "Shift+")) modifiers |= kShift;
    if (take_start(keys, "Win+")) modifiers |= kControl;
    if (keys.empty() || modifiers != (event.modifiers & ~kCapsLock)) return false;
    if (take_start(keys, "Num ")) return !keys.empty() && event.key == 512 + keys[0];
    if (keys.size() == 1) return event.key == static_cast<uint8_t>(keys[0]);
    const auto named = std::ranges::find(kNamedKeys, keys, &NamedKey::name);
    return named != std::end(kNamedKeys) && named->key == event.key;
}

Command find_keys(const Menu& menu, const Event& key) {
    if (!menu.enabled) return 0;
    for (size_t i = 0; i < menu.items.size(); ++i) {
        const MenuItem& item = menu.items[i];
        if (!item.enabled || item.hidden) continue;
        if (same_keys(item.keys, key)) return command_of(menu, i);
        if (const Command below = item.submenu ? find_keys(*item.submenu, key) : 0) return below;
    }
    return 0;
}

// Calls act(menu, index) for each item of the menu and of those below it.
template <class Act>
void visit(Menu& menu, const Act& act) {
    for (size_t i = 0; i < menu.items.size(); ++i) {
        act(menu, i);
        if (menu.items[i].submenu) visit(*menu.items[i].submenu, act);
    }
}

}  // namespace

MenuItem* Menu::find(Command code) {
    for (MenuItem& item : items) {
        if (item.code == code && !item.line) return &item;
        if (MenuItem* below = item.submenu ? item.submenu->find(code) : nullptr) return below;
    }
    return nullptr;
}

Menu* menu(int16_t id) { return shared_menu(id).get(); }

void add_to_menu_bar(int16_t id, int16_t before) {
    Menu* added = menu(id);
    if (!added || std::ranges::count(bar, added)) return;
    const int16_t next = before != 0 ? before : kWindowMenu;
    bar.insert(std::ranges::find(bar, next, &Menu::id), added);
    redraw_menu_bar();
}

void remove_from_menu_bar(int16_t id) {
    std::erase_if(bar, [id](const Menu* menu) { return menu->id == id; });
    redraw_menu_bar();
}

const std::vector<Menu*>& menu_bar() { return bar; }

void redraw_menu_bar() {
    if (!MainWindow::the()) return;
    build_menu_bar(*MainWindow::the()->inside().window.menuBar(), bar,
                   {[](Command command) { main_handlers.chosen ? main_handlers.chosen(command) : void(); },
                    [](Menu& menu) { main_handlers.adjust ? main_handlers.adjust(menu) : void(); }});
}

MenuItem* menu_item(Command code) {
    for (Menu* menu : bar)
        if (MenuItem* item = menu->find(code)) return item;
    return nullptr;
}

void set_menu_handlers(MenuHandlers handlers) { main_handlers = std::move(handlers); }

MenuPlace place_of(Command command) {
    if (command < 0) return {int16_t(-command / 65536), int16_t(-command % 65536)};
    MenuPlace place;
    for (Menu* menu : bar)
        visit(*menu, [&](Menu& holder, size_t index) {
            if (place.item == 0 && holder.items[index].code == command)
                place = {holder.id, int16_t(index + 1)};
        });
    return command == 0 ? MenuPlace() : place;
}

Command command_of_keys(const Event& key, const std::vector<Menu*>& menus) {
    if (key.key == kNoKey) return 0;
    for (const Menu* menu : menus)
        if (const Command found = find_keys(*menu, key)) return found;
    return 0;
}

Command choose_from(Menu& menu, const View& view, Point place) {
    const Point screen = view.to_screen(place);
    return choose_at(menu, widget_of(view), QPoint(qRound(screen.x), qRound(screen.y)));
}

Command choose_at(Menu& menu, QWidget* parent, QPoint place) {
    const QPointer<QMenu> popup = new QMenu(parent);  // it goes with its window
    Command answer = 0;
    fill(*popup, menu, {[&answer](Command command) { answer = command; }, {}});
    popup->exec(place);
    delete popup;
    return answer;
}

void build_menu_bar(QMenuBar& toolkit, const std::vector<Menu*>& menus, MenuHandlers handlers) {
    const QList<QAction*> titles = toolkit.actions();
    const auto same = [](const QAction* title, const Menu* menu) {
        return title->data().value<void*>() == menu;
    };
    // An open menu may ask for this: then its own widget has to stay.
    if (!std::ranges::equal(titles, menus, same)) {
        // From the loop: the command may change the very menu that it came from.
        const auto chosen = [chosen = handlers.chosen](Command command) { post([=] { chosen(command); }); };
        for (QAction* title : titles) title->menu()->deleteLater();
        toolkit.clear();
        for (Menu* menu : menus) {
            QMenu* below = toolkit.addMenu(QString());
            below->menuAction()->setData(QVariant::fromValue<void*>(menu));
            QObject::connect(below, &QMenu::aboutToShow,
                             [below, menu, handlers = MenuHandlers{chosen, handlers.adjust}] {
                                 fill(*below, *menu, handlers);
                             });
        }
    }
    std::vector<std::string> texts;
    for (const Menu* menu : menus) texts.push_back(menu->hidden ? "" : menu->title);
    texts = with_letters(texts);
    for (size_t i = 0; i < menus.size(); ++i) {
        QAction& title = *toolkit.actions()[int(i)];
        title.setText(QString::fromStdString(texts[i]));
        title.setEnabled(menus[i]->enabled);
        title.setVisible(!menus[i]->hidden);
    }
}

bool open_menu_of_letter(const Event& key) {
    if (key.modifiers != kOption || key.kind != EventKind::key_down || key.key < 'A' || key.key > 'Z')
        return false;
    QMenuBar& toolkit = *MainWindow::the()->inside().window.menuBar();
    for (QAction* title : toolkit.actions()) {
        if (!title->text().contains(QString("&") + QChar(key.key), Qt::CaseInsensitive)) continue;
        toolkit.setActiveAction(title);
        return true;
    }
    return false;
}

}  // namespace platform

using namespace platform;

void AddTamsorToolMenu(int16_t id, int16_t before) {
    if (!IsToolMenu(id)) tool_menus.push_back(id);
    add_to_menu_bar(id, before);
}

void DeleteTamsorToolMenu(int16_t id) {
    std::erase(tool_menus, id);
    remove_from_menu_bar(id);
}

bool IsToolMenu(int16_t id) { return std::ranges::count(tool_menus, id) != 0; }

void EnableToolMenus(bool enable) {
    for (const int16_t id : tool_menus)
        if (Menu* tool = menu(id)) tool->enabled = enable;
    redraw_menu_bar();
}
