#include "platform/controls/drawn.h"

#include <QApplication>
#include <QFrame>
#include <QVBoxLayout>

#include "platform/controls/control_inside.h"
#include "platform/controls/form_inside.h"
#include "platform/controls/form_spec.h"
#include "platform/windows/view.h"
#include "platform/windows/view_inside.h"

namespace platform {

namespace {

constexpr int kUsualDrawnDigits = 30;
constexpr int kUsualLines = 6;

class DrawnFrame : public QFrame {
public:
    DrawnFrame(int digits, int lines, int least, QWidget* parent)
        : QFrame(parent), digits_(digits), lines_(lines), least_(least) {
        (new QVBoxLayout(this))->setContentsMargins(0, 0, 0, 0);
    }

    QSize sizeHint() const override { return of_lines(lines_); }
    QSize minimumSizeHint() const override { return of_lines(least_); }

private:
    QSize of_lines(int lines) const {
        return {digits_wide(*this, digits_), lines * fontMetrics().lineSpacing()};
    }

    int digits_, lines_, least_;
};

}  // namespace

DrawnControl::DrawnControl(std::unique_ptr<Inside> inside) : Control(std::move(inside)) {}
DrawnControl::~DrawnControl() = default;

void DrawnControl::set_view(std::unique_ptr<View> view) {
    view_ = std::move(view);
    if (!view_) return;
    QWidget& frame = platform::widget_of(*this);
    QWidget* widget = platform::widget_of(*view_);
    widget->setFocusPolicy(Qt::NoFocus);
    frame.layout()->addWidget(widget);
    frame.setFocusProxy(widget);
    watch(form(), *widget);
}

void DrawnControl::set_takes_focus(bool takes) {
    Control::set_takes_focus(takes);
    if (view_) platform::widget_of(*view_)->setFocusPolicy(takes ? Qt::StrongFocus : Qt::NoFocus);
}

void DrawnControl::set_size(int width, int height) { platform::widget_of(*this).setFixedSize(width, height); }

int caret_blink_milliseconds() { return std::max(QApplication::cursorFlashTime() / 2, 0); }
bool program_is_in_front() { return QApplication::activeWindow() != nullptr; }

std::unique_ptr<Control> make_drawn(const MakerOrder& order) {
    const int lines = order.spec.says("lines", kUsualLines);
    auto* frame = new DrawnFrame(order.spec.says("width", kUsualDrawnDigits), lines,
                                 order.spec.says("least", lines), &order.parent);
    if (order.spec.says("frame", 1)) frame->setFrameStyle(QFrame::StyledPanel | QFrame::Plain);
    return std::make_unique<DrawnControl>(order.inside(ItemKind::drawn, frame));
}

}  // namespace platform
