#include "platform/windows/palette_frame.h"

#include <QCloseEvent>
#include <QGuiApplication>
#include <QMainWindow>
#include <QPainter>
#include <QWindow>

#include "platform/windows/look_inside.h"
#include "platform/windows/windows_inside.h"

namespace platform {

namespace {

constexpr int kHeight = 24;
constexpr int kPaletteButton = 18;

// A name and a close button. What it ignores moves the palette.
class Title : public QWidget {
public:
    explicit Title(PaletteFrame& palette) : QWidget(&palette), palette_(palette) { setMouseTracking(true); }

    QSize sizeHint() const override {
        return {is_grip() ? kPaletteButton + 6 : kPaletteButton + 12, kHeight};
    }
    QSize minimumSizeHint() const override { return sizeHint(); }

protected:
    void paintEvent(QPaintEvent*) override {
        QPainter painter(this);
        painter.setRenderHint(QPainter::Antialiasing);
        const bool closable = palette_.features() & QDockWidget::DockWidgetClosable;
        const int right = closable && hovered_ ? close_button().left() - 2 : width() - 4;
        QFont small = font();
        small.setPointSizeF(small.pointSizeF() * 0.88);
        small.setWeight(QFont::DemiBold);
        painter.setFont(small);
        painter.setPen(toolkit_color(look().faint));
        const QRect room(8, 0, right - 8, height());
        if (is_grip())
            paint_grip(painter);
        else
            painter.drawText(
                room, Qt::AlignVCenter,
                painter.fontMetrics().elidedText(palette_.windowTitle(), Qt::ElideRight, room.width()));
        if (!closable || !hovered_) return;
        painter.setPen(QPen(toolkit_color(look().text), 1.3, Qt::SolidLine, Qt::RoundCap));
        const QRectF cross = QRectF(close_button()).adjusted(5.5, 5.5, -5.5, -5.5);
        painter.drawLine(cross.topLeft(), cross.bottomRight());
        painter.drawLine(cross.topRight(), cross.bottomLeft());
    }

    void enterEvent(QEnterEvent*) override { set_hovered(true); }
    void leaveEvent(QEvent*) override { set_hovered(false); }

    void mousePressEvent(QMouseEvent* event) override {
        event->setAccepted(on_close_button(*event) || moved_by_desktop(*event));
    }

    void mouseReleaseEvent(QMouseEvent* event) override {
        event->setAccepted(on_close_button(*event));
        if (event->isAccepted()) palette_.close();
    }

private:
    bool is_grip() const { return palette_.features() & QDockWidget::DockWidgetVerticalTitleBar; }

    void paint_grip(QPainter& painter) const {
        painter.setPen(QPen(toolkit_color(look().faint), 2, Qt::SolidLine, Qt::RoundCap));
        for (const int down : {-5, 0, 5})
            for (const double across : {-2.5, 2.5})
                painter.drawPoint(QRectF(rect()).center() + QPointF(across, down));
    }

    QRect close_button() const {
        if (is_grip()) return {(width() - kPaletteButton) / 2, 2, kPaletteButton, kPaletteButton};
        return {width() - kPaletteButton - 4, (height() - kPaletteButton) / 2, kPaletteButton,
                kPaletteButton};
    }

    bool on_close_button(const QMouseEvent& event) const {
        const bool closable = palette_.features() & QDockWidget::DockWidgetClosable;
        return closable && event.button() == Qt::LeftButton && close_button().contains(event.pos());
    }

    // Wayland lets no program move its windows, but moves them itself when asked.
    bool moved_by_desktop(const QMouseEvent& event) const {
        return palette_.isFloating() && QGuiApplication::platformName().startsWith("wayland") &&
               event.type() == QEvent::MouseButtonPress && event.button() == Qt::LeftButton &&
               palette_.windowHandle()->startSystemMove();
    }

    void set_hovered(bool hovered) {
        hovered_ = hovered;
        update();
    }

    PaletteFrame& palette_;
    bool hovered_ = false;
};

}  // namespace

PaletteFrame::PaletteFrame(Window& window, QMainWindow& main) : QDockWidget(&main), window_(window) {
    setObjectName(QString("palette-%1").arg(window.kind()));  // its place is saved under this name
    setTitleBarWidget(new Title(*this));
}

// With a title of its own it gets no frame from the desktop. The toolkit leaves room for one.
void PaletteFrame::paintEvent(QPaintEvent*) {
    if (!isFloating()) return;
    QPainter painter(this);
    painter.setPen(toolkit_color(look().faint));
    painter.drawRect(rect().adjusted(0, 0, -1, -1));
}

void PaletteFrame::set_closable(bool closable) {
    setFeatures(closable ? features() | DockWidgetClosable
                         : features() & ~DockWidgetFeatures(DockWidgetClosable));
}

void PaletteFrame::make_bar() {
    setFeatures(features() | DockWidgetVerticalTitleBar);
    setAllowedAreas(Qt::TopDockWidgetArea | Qt::BottomDockWidgetArea);
}

void PaletteFrame::closeEvent(QCloseEvent* event) {
    event->ignore();
    close_soon(*this, window_);
}

void PaletteFrame::keyPressEvent(QKeyEvent* event) { event->setAccepted(pass_on_key(&window_)); }

}  // namespace platform
