#include "platform/controls/docked.h"

#include <QAbstractButton>
#include <QComboBox>
#include <QIconEngine>
#include <QPainter>
#include <QSvgRenderer>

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

}  // namespace

QIcon line_icon(std::string_view file) { return QIcon(new LineIcon(resource("icons/" + std::string(file)))); }

void take_keys_away(Form& form) {
    for (const auto& item : form.parts().items) {
        QWidget& widget = widget_of(*item);
        if (auto* button = qobject_cast<QAbstractButton*>(&widget))
            button->setText(QString::fromStdString(show_ampersands(item->text())));
        else if (auto* label = qobject_cast<QLabel*>(&widget); label && label->buddy())
            label->setText(QString::fromStdString(show_ampersands(item->text())));
    }
}

void make_bar(Window& palette) {
    constexpr int kMargin = 4, kBetween = 3, kBeforeWords = 10, kNarrowest = 320;
    QWidget& content = *widget_of(palette.content());
    for (QLayout* layout : content.findChildren<QLayout*>())
        if (layout->parentWidget() == &content) layout->setSpacing(kBetween);
    content.layout()->setContentsMargins(0, kMargin, kMargin, kMargin);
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
