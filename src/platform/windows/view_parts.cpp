#include "platform/windows/view_parts.h"

#include <QApplication>
#include <QKeyEvent>
#include <QLineEdit>
#include <QRegularExpressionValidator>
#include <QScrollBar>
#include <QStyle>

#include "platform/windows/view_inside.h"

namespace platform {

namespace {

std::unique_ptr<View::Inside> inside_with(QWidget* widget) {
    auto inside = std::make_unique<View::Inside>();
    inside->widget = widget;
    return inside;
}

QScrollBar& bar_of(const ScrollBar& bar) { return static_cast<QScrollBar&>(*widget_of(bar)); }

class FieldWidget : public QLineEdit {
public:
    FieldWidget() : digits(QRegularExpression("[0-9]*")) {
        constexpr int kLongest = 19;
        setAlignment(Qt::AlignCenter);
        setMaxLength(kLongest);
        setFocusPolicy(Qt::ClickFocus);
        setContextMenuPolicy(Qt::NoContextMenu);
    }

    EntryField* field = nullptr;
    QString shown;  // while nobody types
    QRegularExpressionValidator digits;

protected:
    bool focusNextPrevChild(bool) override { return false; }

    void mousePressEvent(QMouseEvent* event) override {
        const bool untouched = !isModified() && !hasSelectedText();
        QLineEdit::mousePressEvent(event);
        if (untouched) selectAll();
    }

    void focusOutEvent(QFocusEvent* event) override {
        QLineEdit::focusOutEvent(event);
        setText(shown);
    }

    void keyPressEvent(QKeyEvent* event) override {
        const int key = event->key();
        const bool enters = key == Qt::Key_Return || key == Qt::Key_Enter || key == Qt::Key_Tab;
        if (!enters && key != Qt::Key_Escape) {
            QLineEdit::keyPressEvent(event);
            if (!(event->modifiers() & Qt::ControlModifier)) event->accept();  // no tool is to hear of it
            return;
        }
        event->accept();
        const std::string typed = text().toStdString();
        field->end_typing();
        if (field->on_leave) field->on_leave();
        if (enters && field->on_enter) field->on_enter(typed);
    }
};

FieldWidget& edit_of(const EntryField& field) { return static_cast<FieldWidget&>(*widget_of(field)); }

}  // namespace

void place_in(View& whole, View& part, const Rect& place) {
    QWidget& widget = *widget_of(part);
    if (widget.parentWidget() != widget_of(whole)) widget.setParent(widget_of(whole));
    if (!place.empty())
        widget.setGeometry(qRound(place.left), qRound(place.top), qRound(place.width()),
                           qRound(place.height()));
    widget.setVisible(!place.empty());
}

void pass_focus(View& whole, View& part) { widget_of(whole)->setFocusProxy(widget_of(part)); }
void refuse_focus(View& view) { widget_of(view)->setFocusPolicy(Qt::NoFocus); }
void set_opaque(View& view) { widget_of(view)->setAttribute(Qt::WA_OpaquePaintEvent); }

// ---- scroll bars

ScrollBar::ScrollBar(Axis axis)
    : View(inside_with(new QScrollBar(axis == Axis::across ? Qt::Horizontal : Qt::Vertical))) {
    QScrollBar& bar = bar_of(*this);
    bar.setContextMenuPolicy(Qt::NoContextMenu);
    QObject::connect(&bar, &QScrollBar::actionTriggered, [this, &bar](int action) {
        const int screenfuls = action == QScrollBar::SliderPageStepAdd   ? 1
                               : action == QScrollBar::SliderPageStepSub ? -1
                                                                         : 0;
        if (on_scroll) on_scroll(bar.sliderPosition(), screenfuls);
    });
    QObject::connect(&bar, &QScrollBar::sliderReleased, [this] {
        if (on_release) on_release();
    });
}

double ScrollBar::thickness() { return QApplication::style()->pixelMetric(QStyle::PM_ScrollBarExtent); }

void ScrollBar::set(const Scroll& scroll) {
    QScrollBar& bar = bar_of(*this);
    bar.setRange(scroll.smallest, scroll.largest);
    bar.setPageStep(scroll.page);
    bar.setSingleStep(scroll.step);
    bar.setValue(scroll.value);
}

int ScrollBar::value() const { return bar_of(*this).value(); }
bool ScrollBar::dragged() const { return bar_of(*this).isSliderDown(); }

// ---- fields

EntryField::EntryField() : View(inside_with(new FieldWidget)) { edit_of(*this).field = this; }

void EntryField::set_text(const std::string& text) {
    FieldWidget& edit = edit_of(*this);
    edit.shown = QString::fromStdString(text);
    if (!edit.isModified() && edit.text() != edit.shown) edit.setText(edit.shown);
}

std::string EntryField::text() const { return edit_of(*this).text().toStdString(); }

void EntryField::set_digits_only(bool digits_only) {
    FieldWidget& edit = edit_of(*this);
    edit.setValidator(digits_only ? &edit.digits : nullptr);
}

void EntryField::end_typing() {
    FieldWidget& edit = edit_of(*this);
    edit.clearFocus();
    edit.setText(edit.shown);
}

}  // namespace platform
