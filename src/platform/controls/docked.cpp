#include "platform/controls/docked.h"

#include <QAbstractButton>
#include <QComboBox>
#include <QFocusEvent>
#include <QIconEngine>
#include <QLineEdit>
#include <QPainter>
#include <QSvgRenderer>
#include <utility>

#include "platform/controls/control_inside.h"
#include "platform/controls/form_inside.h"
#include "platform/files/resources.h"
#include "platform/windows/look_inside.h"
#include "platform/windows/palette_frame.h"
#include "platform/windows/view_inside.h"
#include "platform/windows/windows_inside.h"

namespace platform {

namespace {

class LineIcon : public QIconEngine {
public:
    explicit LineIcon(std::string_view svg) : svg_(svg) {}

    void paint(QPainter* painter, const QRect& rect, QIcon::Mode mode, QIcon::State) override {
        constexpr double kDim = 0.35;
        QByteArray colored(svg_.data(), qsizetype(svg_.size()));
        colored.replace(
            "currentColor",
            toolkit_color(mode == QIcon::Selected ? look().on_accent : look().text).name().toLatin1());
        painter->save();
        if (mode == QIcon::Disabled) painter->setOpacity(kDim);
        QSvgRenderer(colored).render(painter, rect);
        painter->restore();
    }

    QPixmap pixmap(const QSize& size, QIcon::Mode mode, QIcon::State state) override {
        QPixmap picture(size);
        picture.fill(Qt::transparent);
        QPainter painter(&picture);
        paint(&painter, picture.rect(), mode, state);
        return picture;
    }

    QIconEngine* clone() const override { return new LineIcon(svg_); }

private:
    std::string_view svg_;
};

// Selects at the release, so that a hand that shakes or drags selects what it means to.
class SelectsAtClick : public QObject {
public:
    using QObject::QObject;

    bool eventFilter(QObject* target, QEvent* event) override {
        if (event->type() == QEvent::FocusIn)
            comes_ = static_cast<QFocusEvent*>(event)->reason() == Qt::MouseFocusReason;
        auto& field = static_cast<QLineEdit&>(*target);
        if (event->type() == QEvent::MouseButtonRelease && std::exchange(comes_, false) &&
            !field.hasSelectedText())
            field.selectAll();
        return false;
    }

private:
    bool comes_ = false;
};

}  // namespace

QIcon line_icon(std::string_view file) { return QIcon(new LineIcon(resource("icons/" + std::string(file)))); }

void settle_in_dock(Form& form) {
    for (const auto& item : form.parts().items) {
        QWidget& widget = widget_of(*item);
        if (item->kind() == ItemKind::edit && qobject_cast<QLineEdit*>(&widget))
            widget.installEventFilter(new SelectsAtClick(&widget));
        if (auto* button = qobject_cast<QAbstractButton*>(&widget))
            button->setText(QString::fromStdString(show_ampersands(item->text())));
        else if (auto* label = qobject_cast<QLabel*>(&widget); label && label->buddy())
            label->setText(QString::fromStdString(show_ampersands(item->text())));
    }
}

static void stand_close(QWidget& content, int left_margin) {
    constexpr int kMargin = 4, kBetween = 3;
    for (QLayout* layout : content.findChildren<QLayout*>())
        if (layout->parentWidget() == &content) layout->setSpacing(kBetween);
    content.layout()->setContentsMargins(left_margin, kMargin, kMargin, kMargin);
}

void stand_close(Form& form) {
    constexpr int kMargin = 8;
    stand_close(*widget_of(form), kMargin);
}

void make_bar(Window& palette) {
    constexpr int kBeforeWords = 10, kNarrowest = 320;
    QWidget& content = *widget_of(palette.content());
    stand_close(content, 0);
    for (QLabel* label : content.findChildren<QLabel*>()) label->setContentsMargins(kBeforeWords, 0, 0, 0);
    content.layout()->setSizeConstraint(QLayout::SetMinimumSize);  // cut off rather than squeezed
    QWidget& pane = *palette.inside().pane;
    pane.setSizePolicy(QSizePolicy::Preferred, QSizePolicy::Fixed);
    pane.setMinimumWidth(kNarrowest);  // it doesn't keep the main window wider than a small screen
    static_cast<PaletteFrame&>(*frame_of(palette)).make_bar();
}

void set_icon(Control& button, std::string_view file) {
    constexpr QSize kIconSize(16, 16);
    auto& widget = static_cast<QAbstractButton&>(widget_of(button));
    widget.setIcon(line_icon(file));
    widget.setIconSize(kIconSize);
}

void set_entry_icon(Control& popup, int entry, std::string_view file) {
    static_cast<QComboBox&>(widget_of(popup)).setItemIcon(entry - 1, line_icon(file));
}

}  // namespace platform
