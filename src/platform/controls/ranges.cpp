#include <QAbstractButton>
#include <QKeyEvent>
#include <QPainter>
#include <QProgressBar>
#include <QScrollBar>
#include <QSlider>
#include <QStyleOption>
#include <QtMath>
#include <algorithm>
#include <cmath>

#include "platform/controls/control_inside.h"
#include "platform/controls/form_inside.h"
#include "platform/controls/form_spec.h"

// Items that hold a number between two bounds: spinners, scroll bars, sliders, dials, progress bars.

namespace platform {

namespace {

class Arrow : public QAbstractButton {
public:
    Arrow(bool up, QWidget* parent) : QAbstractButton(parent), up_(up) {
        constexpr int kMillisecondsBetweenSteps = 120;
        setFocusPolicy(Qt::NoFocus);
        setAutoRepeat(true);
        setAutoRepeatInterval(kMillisecondsBetweenSteps);
        setAccessibleName(up ? "+" : "−");
    }

    QSize sizeHint() const override { return {fontMetrics().height() + 2, fontMetrics().height() * 3 / 4}; }

protected:
    void paintEvent(QPaintEvent*) override {
        QPainter painter(this);
        QStyleOption option;
        option.initFrom(this);
        option.state.setFlag(QStyle::State_Sunken, isDown());
        style()->drawPrimitive(up_ ? QStyle::PE_IndicatorSpinUp : QStyle::PE_IndicatorSpinDown, &option,
                               &painter, this);
    }

private:
    bool up_;
};

class SpinnerWidget : public QWidget {
public:
    explicit SpinnerWidget(QWidget* parent) : QWidget(parent) {
        auto* column = new QVBoxLayout(this);
        column->setContentsMargins(0, 0, 0, 0);
        column->setSpacing(0);
        column->addWidget(up);
        column->addWidget(down);
        setSizePolicy(QSizePolicy::Fixed, QSizePolicy::Fixed);
    }

    Arrow* up = new Arrow(true, this);
    Arrow* down = new Arrow(false, this);

protected:
    // Sees the keys of the field before it.
    bool eventFilter(QObject*, QEvent* event) override {
        if (event->type() != QEvent::KeyPress || !isVisible()) return false;
        const int key = static_cast<QKeyEvent*>(event)->key();
        if (key != Qt::Key_Up && key != Qt::Key_Down) return false;
        (key == Qt::Key_Up ? up : down)->click();
        return true;
    }
};

class Spinner : public Control {
public:
    Spinner(std::unique_ptr<Inside> inside, SpinnerWidget& arrows) : Control(std::move(inside)) {
        QObject::connect(arrows.up, &Arrow::pressed, &alive_, [this] { report(*this, Act::step_up); });
        QObject::connect(arrows.down, &Arrow::pressed, &alive_, [this] { report(*this, Act::step_down); });
    }

    int value() const override { return value_; }
    void set_value(int value) override { value_ = std::max(least_, std::min(value, most_)); }
    int least() const override { return least_; }
    int most() const override { return most_; }
    void set_range(int least, int most) override {
        least_ = least, most_ = most;
        set_value(value_);
    }

private:
    QObject alive_;  // the arrows outlive us for a moment
    int value_ = 0, least_ = INT16_MIN, most_ = INT16_MAX;
};

// Around one of the toolkit's widgets that hold such a number.
template <class Widget>
class Ranged : public Control {
public:
    Ranged(std::unique_ptr<Inside> inside, const ItemSpec& spec) : Control(std::move(inside)) {
        constexpr int kPercent = 100;
        widget().setRange(spec.says("least", 0), spec.says("most", kPercent));
        widget().setValue(spec.says("value", least()));
        widget().setOrientation(spec.says("upright", 0) ? Qt::Vertical : Qt::Horizontal);
        if (const int digits = spec.says("width", 0)) widget().setMinimumWidth(digits_wide(widget(), digits));
    }

    int value() const override { return widget().value(); }
    void set_value(int value) override {
        const QSignalBlocker quiet(widget());
        widget().setValue(std::clamp(value, least(), most()));
    }
    int least() const override { return widget().minimum(); }
    int most() const override { return widget().maximum(); }
    void set_range(int least, int most) override {
        const QSignalBlocker quiet(widget());
        widget().setRange(least, most);
    }

protected:
    Widget& widget() const { return static_cast<Widget&>(widget_of(*this)); }
};

// A knob that points where the mouse is held. Its gap lies at the bottom.
class DialWidget : public QAbstractSlider {
public:
    explicit DialWidget(QWidget* parent) : QAbstractSlider(parent) {
        setFocusPolicy(Qt::StrongFocus);
        setFixedSize(fontMetrics().height() * 2, fontMetrics().height() * 2);
    }

protected:
    void paintEvent(QPaintEvent*) override {
        constexpr double kThick = 3;
        const double turned = kSweep * (double(value()) - minimum()) / std::max(span(), 1.0);
        const QRectF ring = QRectF(rect()).adjusted(kThick, kThick, -kThick, -kThick);
        QPainter painter(this);
        painter.setRenderHint(QPainter::Antialiasing);
        painter.setOpacity(isEnabled() ? 1 : 0.4);
        const auto take_pen = [&](QPalette::ColorRole role) {
            painter.setPen(QPen(palette().color(role), kThick, Qt::SolidLine, Qt::RoundCap));
        };
        // The toolkit counts sixteenths of a degree, against the clock from the right.
        for (const auto& [role, degrees] :
             {std::pair{QPalette::Mid, kSweep}, {QPalette::Highlight, turned}}) {
            take_pen(role);
            painter.drawArc(ring, qRound((90 + kSweep / 2) * 16), -qRound(degrees * 16));
        }
        take_pen(hasFocus() ? QPalette::Highlight : QPalette::WindowText);
        painter.translate(ring.center());
        painter.rotate(turned - kSweep / 2);
        painter.drawLine(QPointF(), QPointF(0, 1.5 * kThick - ring.height() / 2));
    }

    void mousePressEvent(QMouseEvent* event) override { mouseMoveEvent(event); }
    void mouseMoveEvent(QMouseEvent* event) override {
        if (!(event->buttons() & Qt::LeftButton)) return;
        const QPointF way = event->position() - QRectF(rect()).center();
        const double from_top = qRadiansToDegrees(std::atan2(way.x(), -way.y()));
        setValue(qRound(minimum() + span() * std::clamp(from_top / kSweep + 0.5, 0.0, 1.0)));
    }

private:
    static constexpr double kSweep = 270;  // degrees
    double span() const { return double(maximum()) - minimum(); }
};

class Slider : public Ranged<QAbstractSlider> {
public:
    Slider(std::unique_ptr<Inside> inside, const ItemSpec& spec) : Ranged(std::move(inside), spec) {
        QObject::connect(&widget(), &QAbstractSlider::valueChanged, [this] { report(*this, Act::pressed); });
    }
};

// The program's scroll bars have no groove, and in a dialog no edge shows how far one goes.
class ScrollerWidget : public QScrollBar {
public:
    explicit ScrollerWidget(QWidget* parent) : QScrollBar(parent) { setFocusPolicy(Qt::StrongFocus); }

protected:
    void paintEvent(QPaintEvent* event) override {
        QScrollBar::paintEvent(event);
        QPainter painter(this);
        const double round = std::min(width(), height()) / 2.0;
        painter.setRenderHint(QPainter::Antialiasing);
        painter.setPen(palette().color(hasFocus() ? QPalette::Highlight : QPalette::Mid));
        painter.drawRoundedRect(QRectF(rect()).adjusted(0.5, 0.5, -0.5, -0.5), round, round);
    }
};

Act act_of(int action) {
    switch (action) {
        case QAbstractSlider::SliderSingleStepSub:
            return Act::step_up;
        case QAbstractSlider::SliderSingleStepAdd:
            return Act::step_down;
        case QAbstractSlider::SliderPageStepSub:
            return Act::page_up;
        case QAbstractSlider::SliderPageStepAdd:
            return Act::page_down;
        default:
            return Act::dragged;
    }
}

class Scroller : public Ranged<QScrollBar> {
public:
    Scroller(std::unique_ptr<Inside> inside, const ItemSpec& spec) : Ranged(std::move(inside), spec) {
        widget().setPageStep(1);
        widget().setInvertedControls(widget().orientation() == Qt::Vertical);  // else Left would go right
        QObject::connect(&widget(), &QScrollBar::actionTriggered, [this, bar = &widget()](int action) {
            report(*this, act_of(action));
            bar->setSliderPosition(bar->value());  // only as far as the program has moved it
        });
    }

    int wanted_value() const override { return widget().sliderPosition(); }
};

}  // namespace

std::unique_ptr<Control> make_spinner(const MakerOrder& order) {
    auto* arrows = new SpinnerWidget(&order.parent);
    const auto& before = order.form.parts().items;
    if (!before.empty() && before.back()->kind() == ItemKind::edit)
        widget_of(*before.back()).installEventFilter(arrows);
    return std::make_unique<Spinner>(order.inside(ItemKind::spinner, arrows), *arrows);
}

std::unique_ptr<Control> make_scroller(const MakerOrder& order) {
    return std::make_unique<Scroller>(order.inside(ItemKind::scroller, new ScrollerWidget(&order.parent)),
                                      order.spec);
}

std::unique_ptr<Control> make_slider(const MakerOrder& order) {
    return std::make_unique<Slider>(order.inside(ItemKind::slider, new QSlider(&order.parent)), order.spec);
}

std::unique_ptr<Control> make_dial(const MakerOrder& order) {
    return std::make_unique<Slider>(order.inside(ItemKind::dial, new DialWidget(&order.parent)), order.spec);
}

std::unique_ptr<Control> make_progress(const MakerOrder& order) {
    auto* bar = new QProgressBar(&order.parent);
    bar->setTextVisible(false);
    return std::make_unique<Ranged<QProgressBar>>(order.inside(ItemKind::progress, bar), order.spec);
}

}  // namespace platform
