#include <QButtonGroup>
#include <QCheckBox>
#include <QKeyEvent>
#include <QPushButton>
#include <QRadioButton>
#include <QShortcutEvent>
#include <QThread>
#include <algorithm>

#include "platform/controls/control_inside.h"
#include "platform/controls/docked.h"
#include "platform/controls/form_inside.h"
#include "platform/controls/form_spec.h"
#include "platform/controls/radio.h"
#include "platform/drawing/canvas_inside.h"
#include "platform/windows/alerts.h"

namespace platform {

namespace {

void show_picture(QAbstractButton& button, const QImage& picture) {
    button.setIcon(QPixmap::fromImage(picture));
    button.setIconSize(picture.size());
}

// A toolkit's button with its words.
template <class Base>
class Button : public Base {
public:
    explicit Button(std::unique_ptr<Control::Inside> inside) : Base(std::move(inside)) {
        button().setFocusPolicy(Qt::TabFocus);  // a click leaves the keys with the field
        QObject::connect(&button(), &QAbstractButton::clicked, [this] { report(*this, Act::pressed); });
    }

    std::string text() const override { return without_key(button().text().toStdString()); }
    void set_text(const std::string& text) override { button().setText(with_key_of(button().text(), text)); }

    void flash() override {
        constexpr int kMilliseconds = 80;
        button().setDown(true);
        button().repaint();
        if (button().isVisible() && somebody_can_answer()) QThread::msleep(kMilliseconds);
        button().setDown(false);
    }

protected:
    QAbstractButton& button() const { return static_cast<QAbstractButton&>(widget_of(*this)); }
};

class PushButton : public Button<Control> {
public:
    using Button::Button;
    bool is_default() const override { return static_cast<QPushButton&>(button()).isDefault(); }
    void set_default(bool is_default) override { static_cast<QPushButton&>(button()).setDefault(is_default); }
    void set_picture(const Image& picture) override { show_picture(button(), picture_of(picture)); }
};

// Its letter works at once. The toolkit would show a press first, and a quick Return would close the dialog
// before anything was ticked.
template <class Base>
class AtOnce : public Base {
public:
    using Base::Base;

protected:
    bool event(QEvent* event) override {
        if (event->type() != QEvent::Shortcut || static_cast<QShortcutEvent*>(event)->isAmbiguous())
            return Base::event(event);
        this->click();
        return true;
    }
};

// The toolkit's boxes without their own will: a press only tells.
class CheckBox : public AtOnce<QCheckBox> {
public:
    using AtOnce::AtOnce;

protected:
    void nextCheckState() override {}
};

class CheckControl : public Button<Control> {
public:
    using Button::Button;

    int value() const override {
        constexpr int kValues[] = {0, 2, 1};  // in the toolkit's order: off, neither, on
        return kValues[box().checkState()];
    }
    void set_value(int value) override {
        box().setCheckState(value == 0                 ? Qt::Unchecked
                            : value == 2 && most() > 1 ? Qt::PartiallyChecked
                                                       : Qt::Checked);
    }
    int most() const override { return most_; }
    void set_range(int, int most) override {
        most_ = most;
        if (most_ < 2 && value() == 2) set_value(1);
    }

private:
    QCheckBox& box() const { return static_cast<QCheckBox&>(widget_of(*this)); }
    int most_ = 1;
};

class RadioItem;

class RadioButton : public AtOnce<QRadioButton> {
public:
    // The program says which ones are on. Without a group the toolkit would say it, or tell screen readers of
    // a check box.
    explicit RadioButton(QWidget* parent) : AtOnce(parent) {
        auto* alone = new QButtonGroup(this);
        alone->setExclusive(false);
        alone->addButton(this);
    }
    RadioItem* item = nullptr;

protected:
    void nextCheckState() override {}
    void keyPressEvent(QKeyEvent* event) override;
    void mouseDoubleClickEvent(QMouseEvent* event) override;
};

class RadioItem : public Button<RadioControl> {
public:
    explicit RadioItem(std::unique_ptr<Inside> inside) : Button(std::move(inside)) { radio().item = this; }

    int value() const override { return radio().isChecked(); }
    void set_value(int value) override { radio().setChecked(value != 0); }
    int most() const override { return 1; }

    void set_group(int group) override { group_ = group; }
    int group() const override { return group_; }

    // Chooses the next or the one before in this group.
    void choose_neighbour(bool backwards) {
        std::vector<RadioItem*> group;
        for (const auto& item : form().parts().items)
            if (auto* radio = dynamic_cast<RadioItem*>(item.get());
                radio && radio->group_ == group_ && radio->enabled() && radio->visible())
                group.push_back(radio);
        const size_t own = std::ranges::find(group, this) - group.begin();
        RadioItem& next = *group[(own + (backwards ? group.size() - 1 : 1)) % group.size()];
        if (&next != this && next.take_focus()) next.radio().click();
    }

private:
    RadioButton& radio() const { return static_cast<RadioButton&>(widget_of(*this)); }
    int group_ = 0;
};

void RadioButton::keyPressEvent(QKeyEvent* event) {
    const bool back = event->key() == Qt::Key_Up || event->key() == Qt::Key_Left;
    const bool on = event->key() == Qt::Key_Down || event->key() == Qt::Key_Right;
    if (back || on)
        item->choose_neighbour(back);
    else
        QRadioButton::keyPressEvent(event);
}

void RadioButton::mouseDoubleClickEvent(QMouseEvent* event) {
    QRadioButton::mouseDoubleClickEvent(event);
    if (event->button() == Qt::LeftButton) report(*item, Act::double_clicked);
}

}  // namespace

std::unique_ptr<Control> make_button(const MakerOrder& order) {
    auto* button = new QPushButton(QString::fromStdString(order.spec.text), &order.parent);
    button->setAutoDefault(false);
    button->setDefault(order.spec.says("default", order.spec.number == 1));
    auto control = std::make_unique<PushButton>(order.inside(ItemKind::button, button));
    if (const std::string_view icon = order.spec.says("icon"); icon.ends_with(".svg"))
        set_icon(*control, icon);
    else if (!icon.empty())
        show_picture(*button, named_picture(icon));
    return control;
}

std::unique_ptr<Control> make_check(const MakerOrder& order) {
    auto* box = new CheckBox(QString::fromStdString(order.spec.text), &order.parent);
    auto control = std::make_unique<CheckControl>(order.inside(ItemKind::check, box));
    control->set_value(order.spec.says("value", 0));
    return control;
}

std::unique_ptr<Control> make_radio(const MakerOrder& order) {
    auto* button = new RadioButton(&order.parent);
    button->setText(QString::fromStdString(order.spec.text));
    auto control = std::make_unique<RadioItem>(order.inside(ItemKind::radio, button));
    control->set_value(order.spec.says("value", 0));
    return control;
}

}  // namespace platform
