#include "platform/windows/view.h"

#include <QDragEnterEvent>
#include <QHelpEvent>
#include <QMimeData>
#include <QPainter>
#include <QToolTip>
#include <QUrl>
#include <cmath>

#include "platform/drawing/canvas_inside.h"
#include "platform/drawing/images.h"
#include "platform/event_inside.h"
#include "platform/geometry_inside.h"
#include "platform/windows/cursors_inside.h"
#include "platform/windows/heard_view.h"
#include "platform/windows/main_window.h"
#include "platform/windows/spoken.h"
#include "platform/windows/view_inside.h"

namespace platform {

namespace {

std::vector<std::string> files_of(const QMimeData& data) {
    std::vector<std::string> paths;
    for (const QUrl& url : data.urls())
        if (url.isLocalFile()) paths.push_back(url.toLocalFile().toStdString());
    return paths;
}

class ViewWidget : public QWidget, public HeardWidget {
public:
    explicit ViewWidget(View& view) : view_(view) {
        setMouseTracking(true);
        setFocusPolicy(Qt::StrongFocus);
        setAcceptDrops(true);
    }

    QAccessibleInterface* heard() override { return new HeardView(*this, view_); }
    QSize sizeHint() const override { return view_.inside().wished.toSize(); }

protected:
    void paintEvent(QPaintEvent* event) override {
        QPainter painter(this);
        Canvas canvas = canvas_over(painter);
        view_.paint(canvas, rect_of(event->rect()));
    }

    void resizeEvent(QResizeEvent*) override { view_.resized(width(), height()); }

    void mousePressEvent(QMouseEvent* event) override { pass_mouse(event); }
    void mouseDoubleClickEvent(QMouseEvent* event) override { pass_mouse(event); }
    void mouseReleaseEvent(QMouseEvent* event) override { pass_mouse(event); }
    // The toolkit may still tell the view of a dialog that has just closed.
    void mouseMoveEvent(QMouseEvent* event) override {
        if (isVisible()) pass_mouse(event);
    }

    void leaveEvent(QEvent*) override {
        Event event = peek_event();
        event.kind = EventKind::mouse_leave;
        event.point = view_.from_screen(event.screen);
        view_.mouse(event);
    }

    void wheelEvent(QWheelEvent* event) override { event->setAccepted(view_.wheel(event_at_hand())); }

    void keyPressEvent(QKeyEvent* event) override { event->setAccepted(view_.key(event_at_hand())); }
    void keyReleaseEvent(QKeyEvent* event) override {
        if (event->isAutoRepeat()) return;  // the key is still down
        event->setAccepted(view_.key(event_at_hand()));
    }

    void focusInEvent(QFocusEvent*) override {
        view_.focus_changed(true);
        // Afterwards the toolkit tells that the keys are on the whole.
        QMetaObject::invokeMethod(
            this, [this] { tell_part(view_); }, Qt::QueuedConnection);
    }
    void focusOutEvent(QFocusEvent*) override { view_.focus_changed(false); }
    bool focusNextPrevChild(bool) override { return false; }  // Tab is a key like others here

    void dragEnterEvent(QDragEnterEvent* event) override {
        if (!files_of(*event->mimeData()).empty()) event->acceptProposedAction();
    }

    void dropEvent(QDropEvent* event) override {
        const std::vector<std::string> files = files_of(*event->mimeData());
        const QPointF place = event->position();
        event->acceptProposedAction();
        if (view_.drop_files(files, {place.x(), place.y()})) return;
        if (MainWindow* main = MainWindow::the(); main && main->on_drop_files) main->on_drop_files(files);
    }

    void pinch(const QNativeGestureEvent& gesture) {
        if (gesture.gestureType() != Qt::ZoomNativeGesture) return;
        Event event = peek_event();
        event.kind = EventKind::pinch;
        event.point = {gesture.position().x(), gesture.position().y()};
        event.zoom = 1 + gesture.value();
        view_.wheel(event);
    }

    bool event(QEvent* event) override {
        if (event->type() == QEvent::NativeGesture) {
            pinch(static_cast<const QNativeGestureEvent&>(*event));
            return true;
        }
        if (event->type() == QEvent::ShortcutOverride) {
            // In a dialog Alt and a letter lead to an item.
            if (window()->isModal() && static_cast<const QKeyEvent*>(event)->modifiers() == Qt::AltModifier)
                return false;
            event->accept();  // keys go to the view first; what it leaves may open a menu afterwards
            return true;
        }
        if (event->type() == QEvent::ToolTip) {
            const auto& help = static_cast<const QHelpEvent&>(*event);
            const std::string hint = view_.hint({double(help.x()), double(help.y())});
            // Plain text: a file name in it may hold "<b>".
            QToolTip::showText(help.globalPos(), QString::fromStdString(hint).toHtmlEscaped(), this);
            return true;
        }
        return QWidget::event(event);
    }

private:
    void pass_mouse(QMouseEvent* event) {
        if (event_at_hand().kind != EventKind::none) view_.mouse(event_at_hand());
        event->accept();
    }

    View& view_;
};

}  // namespace

View::View() : inside_(std::make_unique<Inside>()) { inside_->widget = new ViewWidget(*this); }
View::View(std::unique_ptr<Inside> inside) : inside_(std::move(inside)) {}
View::~View() { delete inside_->widget; }

double View::width() const { return widget_of(*this)->width(); }
double View::height() const { return widget_of(*this)->height(); }

void View::show_hint(const std::string& line) {
    QWidget* widget = widget_of(*this);
    if (widget->isVisible())
        QToolTip::showText(widget->mapToGlobal(widget->rect().bottomLeft()),
                           QString::fromStdString(line).toHtmlEscaped(), widget);
}

void View::invalidate() { widget_of(*this)->update(); }

void View::invalidate(const Rect& part) {
    const QPoint top_left(std::floor(part.left), std::floor(part.top));
    const QPoint bottom_right(std::ceil(part.right) - 1, std::ceil(part.bottom) - 1);
    widget_of(*this)->update(QRect(top_left, bottom_right));
}

void View::paint_now() { widget_of(*this)->repaint(); }

void View::take_focus() { widget_of(*this)->setFocus(); }
bool View::has_focus() const { return widget_of(*this)->hasFocus(); }

void View::set_wished_size(double width, double height) {
    inside_->wished = {width, height};
    widget_of(*this)->updateGeometry();
}

void View::set_smallest_size(double width, double height) {
    widget_of(*this)->setMinimumSize(std::ceil(width), std::ceil(height));
}

void View::set_cursor(int cursor) { widget_of(*this)->setCursor(cursor_of(cursor)); }

Point View::to_screen(Point place) const {
    const QPointF screen = widget_of(*this)->mapToGlobal(QPointF(place.x, place.y));
    return {screen.x(), screen.y()};
}

Point View::from_screen(Point place) const {
    const QPointF here = widget_of(*this)->mapFromGlobal(QPointF(place.x, place.y));
    return {here.x(), here.y()};
}

Image View::picture() {
    Image image(widget_of(*this)->width(), widget_of(*this)->height());
    picture_of(image) = widget_of(*this)->grab().toImage().convertToFormat(picture_of(image).format());
    return image;
}

}  // namespace platform
