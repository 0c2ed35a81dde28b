#include "platform/windows/windows.h"

#include <QApplication>
#include <QDialog>
#include <QDockWidget>
#include <QGridLayout>
#include <QMainWindow>
#include <QMenuBar>
#include <QScrollBar>
#include <QTimer>
#include <QWheelEvent>
#include <QWindow>
#include <algorithm>
#include <stdexcept>

#include "platform/event_inside.h"
#include "platform/event_loop.h"
#include "platform/windows/document_area.h"
#include "platform/windows/heard_view.h"
#include "platform/windows/main_window_inside.h"
#include "platform/windows/palette_frame.h"
#include "platform/windows/view_inside.h"
#include "platform/windows/windows_inside.h"

namespace platform {

namespace {

std::vector<Window*> order;  // front to back
Window* last_active = nullptr;
bool palettes_in_sight = true;

class PlainFrame : public QWidget, public HeardWidget {
public:
    PlainFrame(Window& window, QMainWindow& main)
        : QWidget(&main,
                  Qt::Dialog | Qt::CustomizeWindowHint | Qt::WindowTitleHint | Qt::WindowCloseButtonHint),
          window_(window) {}
    QAccessibleInterface* heard() override { return new QAccessibleWidget(this, QAccessible::Dialog); }

protected:
    void closeEvent(QCloseEvent* event) override {
        event->ignore();
        close_soon(*this, window_);
    }
    void keyPressEvent(QKeyEvent* event) override { event->setAccepted(pass_on_key(&window_)); }
    void changeEvent(QEvent* event) override {
        if (event->type() == QEvent::ActivationChange && isActiveWindow()) window_.bring_to_front();
        QWidget::changeEvent(event);
    }

private:
    Window& window_;
};

void put_in_front(Window& window) {
    std::erase(order, &window);
    const auto place = window.is_palette()
                           ? order.begin()
                           : std::ranges::find_if(order, [](Window* w) { return !w->is_palette(); });
    order.insert(place, &window);
}

QString marked_title(const std::string& title) {
    return QString::fromStdString(title).replace("[*]", "[*][*]") + "[*]";
}

void name_front_document() {
    if (!MainWindow::the()) return;
    QMainWindow& main = MainWindow::the()->inside().window;
    const Window* front = front_document();
    const QString program = QApplication::applicationName();
    main.setWindowTitle(front ? marked_title(front->title()) + " – " + program : program);
    main.setWindowModified(front && front->modified());
}

// Tells the windows concerned when another one has become the active one.
void settle_active_window() {
    name_front_document();
    Window* now = active_window();
    if (now == last_active) return;
    Window* before = std::exchange(last_active, now);
    for (Window* window : {before, now})
        if (window && frame_of(*window)) frame_of(*window)->update();
    if (before && before->on_activate) before->on_activate(false);
    if (now != last_active || !now) return;  // the handler has chosen another one
    now->content().take_focus();
    if (now->on_activate) now->on_activate(true);
}

Rect on_screen(const QWidget& widget) {
    const QPointF corner = widget.mapToGlobal(QPointF(0, 0));
    return {corner.x(), corner.y(), corner.x() + widget.width(), corner.y() + widget.height()};
}

QPoint whole(Point point) { return {qRound(point.x), qRound(point.y)}; }

const QWidget* where_the_person_is() {
    // None of ours is active behind another program, nor in the first moment. A dialog that stands above
    // nothing could then vanish behind the window that it blocks.
    if (const QWidget* active = QApplication::activeWindow()) return active;
    if (const QWidget* modal = QApplication::activeModalWidget()) return modal;
    const MainWindow* main = MainWindow::the();
    return main && main->inside().window.isVisible() ? &main->inside().window : nullptr;
}

void keep_above(QWidget& upper, const QWidget& lower) {
    upper.winId();  // gives it the window that is asked for
    upper.windowHandle()->setTransientParent(lower.window()->windowHandle());
}

}  // namespace

void stand_above(QWidget& dialog, const Window* wished) {
    if (const QWidget* below = wished ? frame_of(*wished) : where_the_person_is()) keep_above(dialog, *below);
}

int run_above(QDialog& dialog, const Window* wished) {
    stand_above(dialog, wished);
    return dialog.exec();
}

void close_soon(QWidget& frame, Window& window) {
    post([frame = QPointer(&frame), &window] {
        if (frame) window.close();
    });
}

Pane::Pane(Window& window) {
    auto* grid = new QGridLayout(this);
    grid->setContentsMargins(0, 0, 0, 0);
    grid->setSpacing(0);
    grid->addWidget(widget_of(window.content()), 0, 0);
    for (const Axis axis : {Axis::across, Axis::down}) {
        const bool across = axis == Axis::across;
        QScrollBar* bar = new QScrollBar(across ? Qt::Horizontal : Qt::Vertical);
        grid->addWidget(bar, across ? 1 : 0, across ? 0 : 1);
        bar->hide();
        bars_[int(axis)] = bar;
        connect(bar, &QScrollBar::valueChanged, [&window, axis](int value) {
            if (window.on_scroll) window.on_scroll(axis, value);
        });
    }
}

void Pane::set_scroll(Axis axis, const Scroll& scroll) {
    QScrollBar& bar = *bars_[int(axis)];
    const QSignalBlocker quiet(bar);
    bar.setRange(scroll.smallest, scroll.largest);
    bar.setPageStep(scroll.page);
    bar.setSingleStep(scroll.step);
    bar.setValue(scroll.value);
    bar.setVisible(scroll.largest > scroll.smallest);
}

void Pane::wheelEvent(QWheelEvent* event) {
    const Event& turn = event_at_hand();
    for (const Axis axis : {Axis::across, Axis::down}) {
        QScrollBar& bar = *bars_[int(axis)];
        const double notches = axis == Axis::across ? turn.wheel_right : turn.wheel_down;
        if (bar.isVisible()) bar.setValue(bar.value() + qRound(notches * 3 * bar.singleStep()));
    }
    event->accept();
}

Window::Window(int16_t kind, std::unique_ptr<View> content) : inside_(std::make_unique<Inside>()) {
    if (!MainWindow::the()) throw std::logic_error("a window needs the main window");
    MainWindow::Inside& main = MainWindow::the()->inside();
    inside_->kind = kind;
    inside_->content = std::move(content);
    inside_->pane = new Pane(*this);
    if (is_document()) {
        inside_->frame = new DocumentFrame(*this, *main.documents, *inside_->pane);
        inside_->frame->resize(main.documents->size());
    } else if (is_palette()) {
        auto* dock = new PaletteFrame(*this, main.window);
        inside_->frame = dock;
        dock->setWidget(inside_->pane);
        widget_of(this->content())->setFocusPolicy(Qt::NoFocus);  // a click leaves the keys with the document
        inside_->placed = main.window.restoreDockWidget(dock);
        if (!inside_->placed) main.window.addDockWidget(Qt::LeftDockWidgetArea, dock);
    } else {
        inside_->frame = new PlainFrame(*this, main.window);
        auto* layout = new QGridLayout(inside_->frame);
        layout->setContentsMargins(0, 0, 0, 0);
        layout->addWidget(inside_->pane);
    }
    inside_->frame->hide();
    put_in_front(*this);
}

Window::~Window() {
    stop_timer();
    std::erase(order, this);
    if (last_active == this) last_active = nullptr;
    inside_->content.reset();
    delete inside_->frame;
    settle_active_window();
}

int16_t Window::kind() const { return inside_->kind; }
View& Window::content() const { return *inside_->content; }

bool Window::start_timer(int milliseconds, std::function<void()> call) {
    if (inside_->timer) return false;
    QTimer* timer = inside_->timer = new QTimer(qApp);
    QObject::connect(timer, &QTimer::timeout, [timer, milliseconds, call = std::move(call)] {
        if (timer->interval() != milliseconds) timer->setInterval(milliseconds);
        guarded(call);
    });
    timer->start(0);
    return true;
}

bool Window::stop_timer() {
    QTimer* timer = std::exchange(inside_->timer, nullptr);
    if (!timer) return false;
    timer->stop();
    timer->deleteLater();  // it may be the one that calls us
    return true;
}

void Window::show() {
    inside_->visible = true;
    inside_->frame->setVisible(!is_palette() || palettes_in_sight);
    bring_to_front();
}

void Window::hide() {
    inside_->visible = false;
    inside_->frame->hide();
    settle_active_window();
}

bool Window::visible() const { return inside_->visible; }

void Window::set_title(const std::string& title) {
    inside_->title = title;
    const QString plain = QString::fromStdString(title);
    inside_->frame->setWindowTitle(is_palette() ? plain : marked_title(title));
    // What lies in it has this name to screen readers; a dialog's items have their own.
    if (is_document() || is_palette()) inside_->frame->setAccessibleName(plain);
    name_front_document();
}

const std::string& Window::title() const { return inside_->title; }

void Window::set_modified(bool modified) {
    inside_->modified = modified;
    inside_->frame->setWindowModified(modified);
    name_front_document();
}

bool Window::modified() const { return inside_->modified; }

Rect Window::content_rect() const { return on_screen(*widget_of(content())); }

Rect Window::frame() const {
    const QWidget& frame = *inside_->frame;
    if (!frame.isWindow()) return on_screen(frame);
    const QRect whole = frame.frameGeometry();
    return {double(whole.left()), double(whole.top()), double(whole.left() + whole.width()),
            double(whole.top() + whole.height())};
}

void Window::set_frame(const Rect& frame) {
    QWidget& widget = *inside_->frame;
    const QPoint corner = whole({frame.left, frame.top});
    const QSize border = widget.isWindow() ? widget.frameGeometry().size() - widget.size() : QSize(0, 0);
    set_filling(false);
    widget.resize(QSize(qRound(frame.width()), qRound(frame.height())) - border);
    widget.move(widget.isWindow() ? corner : widget.parentWidget()->mapFromGlobal(corner));
}

void Window::move_to(Point top_left) {
    const Rect now = frame();
    set_frame({top_left.x, top_left.y, top_left.x + now.width(), top_left.y + now.height()});
}

void Window::set_filling(bool filling) {
    if (is_document()) static_cast<DocumentFrame&>(*inside_->frame).set_filling(filling);
}

bool Window::filling() const {
    return is_document() && static_cast<const DocumentFrame&>(*inside_->frame).filling();
}

void Window::set_scroll(Axis axis, const Scroll& scroll) { inside_->pane->set_scroll(axis, scroll); }

void Window::set_home(Edge edge) {
    auto* dock = qobject_cast<QDockWidget*>(inside_->frame);
    if (!dock || inside_->placed) return;
    QMainWindow& main = MainWindow::the()->inside().window;
    constexpr Qt::DockWidgetArea kAreas[] = {Qt::LeftDockWidgetArea, Qt::TopDockWidgetArea,
                                             Qt::RightDockWidgetArea, Qt::BottomDockWidgetArea};
    if (edge != Edge::none) main.addDockWidget(kAreas[int(edge)], dock);
    dock->setFloating(edge == Edge::none);
    dock->setVisible(visible() && palettes_in_sight);
}

void Window::set_menus(const std::vector<Menu*>& menus, MenuHandlers handlers) {
    if (!inside_->frame->isWindow() || is_palette()) return;
    QLayout& layout = *inside_->frame->layout();
    if (!layout.menuBar()) layout.setMenuBar(new QMenuBar);
    build_menu_bar(static_cast<QMenuBar&>(*layout.menuBar()), menus, std::move(handlers));
}

void Window::set_content_height(double height) { inside_->pane->setFixedHeight(qRound(height)); }

void Window::set_closable(bool closable) {
    if (is_palette()) static_cast<PaletteFrame&>(*inside_->frame).set_closable(closable);
}

void Window::set_modal(bool modal) {
    QWidget& frame = *inside_->frame;
    const Qt::WindowModality wanted = modal ? Qt::ApplicationModal : Qt::NonModal;
    if (!frame.isWindow() || frame.windowModality() == wanted) return;
    const bool shown = frame.isVisible();
    if (shown) frame.hide();  // the toolkit looks at it only when a window opens
    frame.setWindowModality(wanted);
    // It stays above the dialog that it was opened from, wherever a person clicks.
    if (const QWidget* below = QApplication::activeModalWidget(); modal && below && below != &frame)
        keep_above(frame, *below);
    if (shown) frame.show();
}

void Window::bring_to_front() {
    put_in_front(*this);
    inside_->frame->raise();
    // Asking again when the display has just made it the active one, two windows could take turns for ever.
    if (inside_->frame->isWindow() && !is_palette() && !inside_->frame->isActiveWindow())
        inside_->frame->activateWindow();
    settle_active_window();
}

void Window::take_keys() {
    inside_->frame->activateWindow();
    content().take_focus();
}

void Window::send_behind(Window* other) {
    if (other == this) return;
    std::erase(order, this);
    auto place = other ? std::ranges::find(order, other) : order.end();
    if (place != order.end()) ++place;
    if (is_palette())
        place = std::min(place, std::ranges::find_if(order, [](Window* w) { return !w->is_palette(); }));
    order.insert(place, this);
    // From the back to the front, so that the screen shows the same order.
    for (auto window = order.rbegin(); window != order.rend(); ++window)
        if ((*window)->is_document()) frame_of(**window)->raise();
    settle_active_window();
}

bool Window::close() {
    const QPointer<QWidget> frame = inside_->frame;
    if (on_close && !on_close()) return !frame;
    if (frame) hide();
    return true;
}

const std::vector<Window*>& windows() { return order; }

Window* active_window() {
    const auto found =
        std::ranges::find_if(order, [](Window* w) { return !w->is_palette() && w->visible(); });
    return found == order.end() ? nullptr : *found;
}

Window* front_document() {
    const auto found =
        std::ranges::find_if(order, [](Window* w) { return w->is_document() && w->visible(); });
    return found == order.end() ? nullptr : *found;
}

Window* window_of_kind(int16_t kind) {
    const auto found = std::ranges::find_if(order, [kind](Window* w) { return w->kind() == kind; });
    return found == order.end() ? nullptr : *found;
}

void set_palettes_in_sight(bool in_sight) {
    palettes_in_sight = in_sight;
    for (const Window* window : order)
        if (window->is_palette()) frame_of(*window)->setVisible(in_sight && window->visible());
}

bool bring_clicked_to_front(const QWidget& clicked) {
    for (const QWidget* widget = &clicked; widget; widget = widget->parentWidget())
        for (Window* window : order)
            if (frame_of(*window) == widget) {
                const bool only_activates =
                    window->is_document() && window != front_document() && widget != &clicked;
                window->bring_to_front();
                return only_activates;
            }
    return false;
}

bool focus_next_pane(const Event& key) {
    if (key.kind != EventKind::key_down || key.key != kF6Key || key.modifiers & ~kCapsLock) return false;
    if (!front_document() || QApplication::activeModalWidget()) return false;
    std::vector<Window*> palettes = order;
    std::erase_if(palettes, [](const Window* window) { return !window->is_palette() || !window->visible(); });
    std::ranges::sort(palettes, {}, &Window::kind);
    auto next =
        std::ranges::find_if(palettes, [](const Window* window) { return window->content().has_focus(); });
    next = next == palettes.end() ? palettes.begin() : next + 1;
    (next == palettes.end() ? front_document() : *next)->take_keys();
    return true;
}

bool pass_on_key(Window* window) {
    const Event& key = event_at_hand();
    if (QApplication::activePopupWidget()) return open_menu_of_letter(key);  // keys that an open menu leaves
    if (window && window->on_key && window->on_key(key)) return true;
    // Nothing behind a modal window gets its keys.
    if (window && frame_of(*window)->windowModality() != Qt::NonModal) return true;
    MainWindow* main = MainWindow::the();
    return main && ((main->on_key && main->on_key(key)) || open_menu_of_letter(key));
}

}  // namespace platform
