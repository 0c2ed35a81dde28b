#include "platform/windows/document_area.h"

#include <QDragEnterEvent>
#include <QMimeData>
#include <QPainter>
#include <QPainterPath>
#include <QUrl>
#include <algorithm>
#include <cmath>
#include <vector>

#include "platform/event_inside.h"
#include "platform/windows/look_inside.h"
#include "platform/windows/main_window.h"
#include "platform/windows/windows_inside.h"

namespace platform {

namespace {

constexpr int kTitle = 30;   // height of the title
constexpr int kEdge = 5;     // where the frame can be pulled; also the room for its shadow
constexpr int kButton = 22;  // width and height
constexpr QSize kSmallestFrame(220, 140);

std::vector<DocumentFrame*> frames_in_sight() {
    std::vector<DocumentFrame*> frames;
    for (const Window* window : windows())
        if (window->is_document() && window->visible())
            frames.push_back(static_cast<DocumentFrame*>(frame_of(*window)));
    return frames;
}

// A box with round upper corners.
QPainterPath sheet(const QRectF& box, double round) {
    QPainterPath path(box.bottomLeft());
    path.lineTo(box.left(), box.top() + round);
    path.quadTo(box.topLeft(), box.topLeft() + QPointF(round, 0));
    path.lineTo(box.right() - round, box.top());
    path.quadTo(box.topRight(), box.topRight() + QPointF(0, round));
    path.lineTo(box.bottomRight());
    path.closeSubpath();
    return path;
}

void draw_cross(QPainter& painter, QRectF box) {
    painter.drawLine(box.topLeft(), box.bottomRight());
    painter.drawLine(box.topRight(), box.bottomLeft());
}

}  // namespace

DocumentArea::DocumentArea(QWidget* parent) : QWidget(parent) { setAcceptDrops(true); }

void DocumentArea::paintEvent(QPaintEvent* event) {
    QPainter(this).fillRect(event->rect(), toolkit_color(look().desk));
}

void DocumentArea::resizeEvent(QResizeEvent*) {
    for (QWidget* frame : findChildren<QWidget*>(Qt::FindDirectChildrenOnly))
        static_cast<DocumentFrame*>(frame)->fit_to_area();
}

void DocumentArea::dragEnterEvent(QDragEnterEvent* event) {
    if (event->mimeData()->hasUrls()) event->acceptProposedAction();
}

void DocumentArea::dropEvent(QDropEvent* event) {
    std::vector<std::string> paths;
    for (const QUrl& url : event->mimeData()->urls())
        if (url.isLocalFile()) paths.push_back(url.toLocalFile().toStdString());
    event->acceptProposedAction();
    if (MainWindow* main = MainWindow::the(); main && main->on_drop_files && !paths.empty())
        main->on_drop_files(paths);
}

// Wide rather than high, as systems are, column by column from the front document on.
void DocumentArea::tile() {
    const std::vector<DocumentFrame*> frames = frames_in_sight();
    const int count = int(frames.size());
    const int columns = std::max(int(std::sqrt(double(count))), 1);
    const int rows = (count + columns - 1) / columns;
    for (int i = 0; i < count; ++i) {
        const int column = i / rows, row = i % rows;
        const int in_column = std::min(rows, count - column * rows);
        const int left = width() * column / columns, right = width() * (column + 1) / columns;
        const int top = height() * row / in_column, bottom = height() * (row + 1) / in_column;
        frames[i]->set_filling(false);
        frames[i]->setGeometry(left, top, right - left, bottom - top);
    }
}

void DocumentArea::stack() {
    constexpr int kStep = kTitle;
    const std::vector<DocumentFrame*> frames = frames_in_sight();
    const int count = int(frames.size());
    const int steps = std::min(std::max(count - 1, 0), 8);
    const QSize size(std::max(width() - steps * kStep, kSmallestFrame.width()),
                     std::max(height() - steps * kStep, kSmallestFrame.height()));
    for (int i = 0; i < count; ++i) {
        const int step = (count - 1 - i) % (steps + 1);
        frames[i]->set_filling(false);
        frames[i]->setGeometry(QRect(QPoint(step * kStep, step * kStep), size));
    }
}

DocumentFrame::DocumentFrame(Window& window, DocumentArea& area, QWidget& pane)
    : QWidget(&area), window_(window), pane_(pane) {
    pane.setParent(this);
    setMouseTracking(true);
    setMinimumSize(kSmallestFrame);
    resize(kSmallestFrame);
}

void DocumentFrame::set_filling(bool filling) {
    if (filling == filling_) return;
    if (filling) before_filling_ = geometry();
    filling_ = filling;
    setGeometry(filling ? parentWidget()->rect() : before_filling_);
    resizeEvent(nullptr);  // the edges come or go, even if the size stays
    update();
}

// Its title stays in reach when the area shrinks.
void DocumentFrame::fit_to_area() {
    const QRect area = parentWidget()->rect();
    if (filling_) return setGeometry(area);
    const int left = std::min(x(), area.right() - kSmallestFrame.width() / 2);
    const int top = std::min(y(), area.bottom() - kTitle);
    move(std::max(left, kSmallestFrame.width() / 2 - width()), std::max(top, 0));
}

QRect DocumentFrame::close_button() const {
    const int edge = filling_ ? 0 : kEdge;
    return {width() - edge - kButton - 4, edge + (kTitle - kButton) / 2, kButton, kButton};
}

QRect DocumentFrame::fill_button() const { return close_button().translated(-kButton - 2, 0); }

Qt::Edges DocumentFrame::edges_at(QPoint place) const {
    if (filling_) return {};
    constexpr int kCorner = 14;
    const bool on_edge = !rect().adjusted(kEdge, kEdge, -kEdge, -kEdge).contains(place);
    if (!on_edge) return {};
    Qt::Edges edges;
    if (place.x() < kCorner) edges |= Qt::LeftEdge;
    if (place.x() >= width() - kCorner) edges |= Qt::RightEdge;
    if (place.y() < kCorner) edges |= Qt::TopEdge;
    if (place.y() >= height() - kCorner) edges |= Qt::BottomEdge;
    return edges;
}

DocumentFrame::Part DocumentFrame::part_at(QPoint place) const {
    if (edges_at(place)) return Part::edge;
    if (close_button().contains(place)) return Part::close;
    if (fill_button().contains(place)) return Part::fill;
    return place.y() < kTitle + kEdge ? Part::title : Part::none;
}

void DocumentFrame::paintEvent(QPaintEvent*) {
    const bool active = active_window() == &window_;
    QPainter painter(this);
    painter.setRenderHint(QPainter::Antialiasing);
    const QRectF box = filling_ ? QRectF(rect()) : QRectF(rect()).adjusted(kEdge, kEdge, -kEdge, -kEdge);
    if (!filling_) {
        for (int i = 0; i < kEdge; ++i) {  // the shadow, darkest beside the frame
            painter.setPen(QColor(0, 0, 0, (active ? 26 : 12) * (i + 1) / kEdge));
            const double grown = kEdge - i - 0.5;
            painter.drawRoundedRect(box.adjusted(-grown, -grown + 1, grown, grown), 7 + grown, 7 + grown);
        }
    }
    painter.setPen(filling_ ? Qt::NoPen : QPen(toolkit_color(look().line)));
    painter.setBrush(toolkit_color(look().panel));
    painter.drawPath(filling_ ? sheet(box, 0) : sheet(box.adjusted(-0.5, -0.5, 0.5, 0.5), 6));

    const QRectF title(box.left(), box.top(), box.width(), kTitle);
    painter.setPen(toolkit_color(look().line));
    painter.drawLine(title.bottomLeft() + QPointF(0, -0.5), title.bottomRight() + QPointF(0, -0.5));

    const QColor text = toolkit_color(active ? look().text : look().faint);
    const QRectF room = title.adjusted(12, 0, -(title.right() - fill_button().left()) - 8, 0);
    QFont font = this->font();
    font.setWeight(active ? QFont::DemiBold : QFont::Normal);
    painter.setFont(font);
    double left = room.left();
    if (window_.modified()) {
        painter.setPen(Qt::NoPen);
        painter.setBrush(toolkit_color(look().accent));
        painter.drawEllipse(QPointF(left + 4, title.center().y()), 4, 4);
        left += 16;
    }
    painter.setPen(text);
    const QString words = painter.fontMetrics().elidedText(QString::fromStdString(window_.title()),
                                                           Qt::ElideMiddle, int(room.right() - left));
    painter.drawText(QRectF(left, room.top(), room.right() - left, room.height()), Qt::AlignVCenter, words);

    for (const Part part : {Part::close, Part::fill}) {
        const QRect button = part == Part::close ? close_button() : fill_button();
        if (hovered_ == part) {
            painter.setPen(Qt::NoPen);
            QColor back = toolkit_color(look().faint);
            back.setAlpha(pressed_ == part ? 110 : 60);
            painter.setBrush(back);
            painter.drawRoundedRect(button, 5, 5);
        }
        painter.setPen(QPen(text, 1.4, Qt::SolidLine, Qt::RoundCap));
        painter.setBrush(Qt::NoBrush);
        const QRectF sign = QRectF(button).adjusted(7, 7, -7, -7);
        if (part == Part::close)
            draw_cross(painter, sign);
        else if (filling_)
            painter.drawLine(QPointF(sign.left(), sign.bottom()), QPointF(sign.right(), sign.bottom()));
        else
            painter.drawRoundedRect(sign, 1.5, 1.5);
    }
}

void DocumentFrame::resizeEvent(QResizeEvent*) {
    const int edge = filling_ ? 0 : kEdge;
    pane_.setGeometry(edge, edge + kTitle, std::max(width() - 2 * edge, 0),
                      std::max(height() - 2 * edge - kTitle, 0));
}

void DocumentFrame::show_part(QPoint place) {
    const Part part = part_at(place);
    if (part != hovered_) update();
    hovered_ = part;
    const Qt::Edges edges = edges_at(place);
    const bool across = edges & (Qt::LeftEdge | Qt::RightEdge), down = edges & (Qt::TopEdge | Qt::BottomEdge);
    const bool falling = edges == (Qt::LeftEdge | Qt::TopEdge) || edges == (Qt::RightEdge | Qt::BottomEdge);
    if (!edges)
        unsetCursor();
    else if (across && down)
        setCursor(falling ? Qt::SizeFDiagCursor : Qt::SizeBDiagCursor);
    else
        setCursor(across ? Qt::SizeHorCursor : Qt::SizeVerCursor);
}

void DocumentFrame::mousePressEvent(QMouseEvent* event) {
    if (event->button() != Qt::LeftButton) return;
    if (part_at(event->pos()) == Part::title && event_at_hand().modifiers & kOption)
        return window_.send_behind();
    pressed_ = part_at(event->pos());
    pulled_ = edges_at(event->pos());
    press_place_ = event->globalPosition().toPoint();
    press_frame_ = geometry();
    update();
}

void DocumentFrame::pull(QPoint by) {
    QRect frame = press_frame_;
    const QSize least = minimumSize();
    if (pressed_ == Part::title) {
        const QRect area = parentWidget()->rect();
        frame.translate(by);
        frame.moveTop(std::clamp(frame.top(), 0, std::max(area.bottom() - kTitle, 0)));
        frame.moveLeft(std::clamp(frame.left(), 80 - frame.width(), std::max(area.right() - 80, 0)));
    }
    if (pulled_ & Qt::LeftEdge)
        frame.setLeft(std::min(frame.left() + by.x(), frame.right() + 1 - least.width()));
    if (pulled_ & Qt::RightEdge)
        frame.setRight(std::max(frame.right() + by.x(), frame.left() - 1 + least.width()));
    if (pulled_ & Qt::TopEdge)
        frame.setTop(std::clamp(frame.top() + by.y(), 0, std::max(frame.bottom() + 1 - least.height(), 0)));
    if (pulled_ & Qt::BottomEdge)
        frame.setBottom(std::max(frame.bottom() + by.y(), frame.top() - 1 + least.height()));
    setGeometry(frame);
}

void DocumentFrame::mouseMoveEvent(QMouseEvent* event) {
    const bool pulling = pressed_ == Part::edge || (pressed_ == Part::title && !filling_);
    if (event->buttons() & Qt::LeftButton && pulling)
        pull(event->globalPosition().toPoint() - press_place_);
    else
        show_part(event->pos());
}

void DocumentFrame::mouseReleaseEvent(QMouseEvent* event) {
    const Part pressed = std::exchange(pressed_, Part::none);
    pulled_ = {};
    update();
    if (pressed != part_at(event->pos())) return;
    if (pressed == Part::fill) set_filling(!filling_);
    if (pressed == Part::close) close_soon(*this, window_);
}

void DocumentFrame::mouseDoubleClickEvent(QMouseEvent* event) {
    if (part_at(event->pos()) == Part::title)
        set_filling(!filling_);
    else
        mousePressEvent(event);
}

void DocumentFrame::leaveEvent(QEvent*) {
    hovered_ = Part::none;
    update();
}

void DocumentFrame::changeEvent(QEvent* event) {
    if (event->type() == QEvent::WindowTitleChange || event->type() == QEvent::ModifiedChange) update();
    QWidget::changeEvent(event);
}

void DocumentFrame::keyPressEvent(QKeyEvent* event) { event->setAccepted(pass_on_key(&window_)); }

}  // namespace platform
