#include <QApplication>
#include <QColorDialog>
#include <QDrag>
#include <QDropEvent>
#include <QMimeData>
#include <QPainter>
#include <QPushButton>
#include <functional>

#include "platform/controls/control_inside.h"
#include "platform/controls/form_spec.h"

// An item that shows a colour. A press asks for another one, and colours can be dragged to it and from it.

namespace platform {

namespace {

// Invalid when no colour is being dragged.
QColor GetRGBColor(const QMimeData& dragged) { return dragged.colorData().value<QColor>(); }

class SwatchButton : public QPushButton {
public:
    explicit SwatchButton(QWidget* parent) : QPushButton(parent) {
        setAutoDefault(false);
        setAcceptDrops(true);
        setFocusPolicy(Qt::TabFocus);
        setFixedWidth(digits_wide(*this, 7));
        connect(this, &QPushButton::clicked, this, &SwatchButton::ask);
    }

    QColor color = Qt::black;
    std::function<void()> on_change;

protected:
    void paintEvent(QPaintEvent* event) override {
        QPushButton::paintEvent(event);
        QPainter painter(this);
        painter.setRenderHint(QPainter::Antialiasing);
        painter.setOpacity(isEnabled() ? 1 : 0.4);
        painter.setPen(palette().color(QPalette::Mid));
        painter.setBrush(color);
        painter.drawRoundedRect(QRectF(rect()).adjusted(5.5, 5.5, -5.5, -5.5), 2, 2);
    }

    void mousePressEvent(QMouseEvent* event) override {
        pressed_at_ = event->pos();
        QPushButton::mousePressEvent(event);
    }

    void mouseMoveEvent(QMouseEvent* event) override {
        if (!isDown() || (event->pos() - pressed_at_).manhattanLength() < QApplication::startDragDistance())
            return;
        setDown(false);
        auto* drag = new QDrag(this);
        drag->setMimeData(new QMimeData);
        drag->mimeData()->setColorData(color);
        drag->setPixmap(grab());
        drag->exec(Qt::CopyAction);
    }

    void dragEnterEvent(QDragEnterEvent* event) override {
        event->setAccepted(GetRGBColor(*event->mimeData()).isValid());
    }
    void dropEvent(QDropEvent* event) override { take(GetRGBColor(*event->mimeData())); }

private:
    void ask() {
        auto* chooser = new QColorDialog(color, this);
        chooser->setAttribute(Qt::WA_DeleteOnClose);
        connect(chooser, &QColorDialog::colorSelected, this, &SwatchButton::take);
        chooser->open();
    }

    void take(const QColor& chosen) {
        if (!chosen.isValid() || chosen.rgb() == color.rgb()) return;
        color = chosen.rgb();
        update();
        if (on_change) on_change();
    }

    QPoint pressed_at_;
};

class Swatch : public Control {
public:
    explicit Swatch(std::unique_ptr<Inside> inside) : Control(std::move(inside)) {
        button().on_change = [this] { report(*this, Act::pressed); };
    }
    ~Swatch() override {
        if (inside().widget) button().on_change = {};
    }

    int value() const override { return int(button().color.rgb() & RGB_MASK); }
    void set_value(int value) override {
        button().color = QRgb(value);
        invalidate();
    }

private:
    SwatchButton& button() const { return static_cast<SwatchButton&>(widget_of(*this)); }
};

}  // namespace

std::unique_ptr<Control> make_swatch(const MakerOrder& order) {
    return std::make_unique<Swatch>(order.inside(ItemKind::swatch, new SwatchButton(&order.parent)));
}

}  // namespace platform
