#include <QFrame>
#include <QGroupBox>
#include <QLabel>

#include "platform/controls/control_inside.h"
#include "platform/controls/form_inside.h"
#include "platform/controls/form_spec.h"
#include "platform/drawing/canvas_inside.h"

// Items that only show something: words, lines, frames.

namespace platform {

namespace {

// Long texts are broken into lines of a length that reads well.
constexpr int kLongText = 70;
constexpr int kLineDigits = 56;

class Words : public QLabel {
public:
    using QLabel::QLabel;

    QSize sizeHint() const override {
        if (!wordWrap()) return QLabel::sizeHint();
        const int width = digits_wide(*this, kLineDigits);
        return {width, heightForWidth(width)};
    }
    // Blank ones are only air, and the first to give way.
    QSize minimumSizeHint() const override {
        if (text() == " ") return {0, 0};
        return wordWrap() ? sizeHint() : QLabel::minimumSizeHint();
    }
};

class Label : public Control {
public:
    explicit Label(std::unique_ptr<Inside> inside) : Control(std::move(inside)) {}

    // Only a label that leads to an item has a key mark.
    std::string text() const override {
        const std::string shown = label().text().toStdString();
        return label().buddy() ? without_key(shown) : shown;
    }
    void set_text(const std::string& text) override {
        label().setText(label().buddy() ? with_key_of(label().text(), text) : QString::fromStdString(text));
    }
    void set_long_text(const std::string& text) override {
        const QString whole = QString::fromStdString(text);
        const int room = label().isVisible() ? label().width() : label().minimumWidth();
        const QString fitting = label().fontMetrics().elidedText(
            whole, Qt::ElideMiddle, room > 0 ? room : digits_wide(label(), kLineDigits));
        set_text(fitting.toStdString());
        set_hint(fitting == whole ? "" : text);
    }
    void set_picture(const Image& picture) override {
        label().setPixmap(QPixmap::fromImage(picture_of(picture)));
    }

private:
    QLabel& label() const { return static_cast<QLabel&>(widget_of(*this)); }
};

class Line : public Control {
public:
    explicit Line(std::unique_ptr<Inside> inside) : Control(std::move(inside)) {}
};

class Group : public Control {
public:
    explicit Group(std::unique_ptr<Inside> inside) : Control(std::move(inside)) {}

    std::string text() const override { return without_key(box().title().toStdString()); }
    void set_text(const std::string& text) override {
        box().setTitle(QString::fromStdString(show_ampersands(text)));
    }

private:
    QGroupBox& box() const { return static_cast<QGroupBox&>(widget_of(*this)); }
};

}  // namespace

std::unique_ptr<Control> make_label(const MakerOrder& order) {
    auto* label = new Words(&order.parent);
    label->setTextFormat(Qt::PlainText);
    label->setText(QString::fromStdString(order.spec.text));
    label->setWordWrap(order.spec.text.size() > kLongText);
    if (const int width = order.spec.says("width", 0)) label->setMinimumWidth(digits_wide(*label, width));
    return std::make_unique<Label>(order.inside(ItemKind::label, label));
}

std::unique_ptr<Control> make_picture(const MakerOrder& order) {
    auto* label = new QLabel(&order.parent);
    label->setPixmap(QPixmap::fromImage(named_picture(order.spec.says("icon"))));
    return std::make_unique<Label>(order.inside(ItemKind::picture, label));
}

std::unique_ptr<Control> make_line(const MakerOrder& order) {
    auto* line = new QFrame(&order.parent);
    line->setFrameStyle(QFrame::HLine | QFrame::Plain);
    line->setForegroundRole(QPalette::Mid);
    return std::make_unique<Line>(order.inside(ItemKind::line, line));
}

std::unique_ptr<Control> make_group(const MakerOrder& order) {
    auto* box = new QGroupBox(QString::fromStdString(order.spec.text), &order.parent);
    return std::make_unique<Group>(order.inside(ItemKind::group, box));
}

}  // namespace platform
