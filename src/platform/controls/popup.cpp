#include "platform/controls/popup.h"

#include <QAbstractItemView>
#include <QComboBox>
#include <QStandardItemModel>
#include <QStylePainter>
#include <optional>

#include "platform/controls/control_inside.h"
#include "platform/controls/form_spec.h"
#include "platform/windows/menus_inside.h"

namespace platform {

namespace {

class PopupWidget : public QComboBox {
public:
    using QComboBox::QComboBox;
    std::function<void()> opening, show_menu;
    std::optional<PopupEntry> caption;
    bool narrow = false;

    void showPopup() override {
        if (!signalsBlocked()) opening();
        if (narrow) view()->setMinimumWidth(view()->sizeHintForColumn(0) + 2 * kArrowWidth);
        show_menu ? std::function(show_menu)() : QComboBox::showPopup();
    }

private:
    void paintEvent(QPaintEvent* event) override {
        if (!caption) return QComboBox::paintEvent(event);
        QStylePainter painter(this);
        QStyleOptionComboBox look;
        initStyleOption(&look);
        painter.drawComplexControl(QStyle::CC_ComboBox, look);
        QFont slanted = font();
        slanted.setItalic(caption->italic);
        painter.setFont(slanted);
        const QRect room =
            style()->subControlRect(QStyle::CC_ComboBox, &look, QStyle::SC_ComboBoxEditField, this);
        look.currentText = QFontMetrics(slanted).elidedText(QString::fromStdString(caption->text),
                                                            Qt::ElideRight, room.width() - 2);
        painter.drawControl(QStyle::CE_ComboBoxLabel, look);
    }

    QSize sizeHint() const override { return narrowed(QComboBox::sizeHint()); }
    QSize minimumSizeHint() const override { return narrowed(QComboBox::minimumSizeHint()); }

    void initStyleOption(QStyleOptionComboBox* option) const override {
        QComboBox::initStyleOption(option);
        if (narrow) option->currentText.clear();
    }

    static constexpr int kArrowWidth = 24;

    QSize narrowed(QSize usual) const {
        const int picture = itemIcon(0).isNull() ? 0 : iconSize().width() + 6;
        return narrow ? QSize(kArrowWidth + picture, usual.height()) : usual;
    }
};

class Popup : public PopupControl {
public:
    explicit Popup(std::unique_ptr<Inside> inside) : PopupControl(std::move(inside)) {
        box().opening = [this] { report(*this, Act::opening); };
        QObject::connect(&box(), &QComboBox::activated, [this] { report(*this, Act::pressed); });
    }

    std::string text() const override { return box().caption.value_or(entry(value())).text; }
    int value() const override { return box().currentIndex() + 1; }
    void set_value(int number) override { box().setCurrentIndex(has(number) ? number - 1 : -1); }
    int count() const override { return box().count(); }

    PopupEntry entry(int number) const override {
        const QStandardItem* item = model().item(number - 1);
        if (!item) return {.enabled = false};
        return {.text = item->text().toStdString(),
                .line = item->data(Qt::AccessibleDescriptionRole).isValid(),
                .enabled = item->isEnabled(),
                .marked = item->checkState() == Qt::Checked,
                .bold = item->font().bold(),
                .italic = item->font().italic(),
                .underlined = item->font().underline()};
    }

    void set_entry(int number, const PopupEntry& entry) override {
        if (QStandardItem* item = model().item(number - 1)) fill(*item, entry);
    }

    void append(const PopupEntry& entry) override {
        auto* item = new QStandardItem;
        fill(*item, entry);
        model().appendRow(item);
    }

    void erase(int first, int last) override {
        const int chosen = value();
        first = std::max(first, 1), last = std::min(last, count());
        if (first > last) return;
        model().removeRows(first - 1, last - first + 1);
        set_value(std::min(chosen, count()));
    }

    void set_caption(const std::string& text, bool italic) override {
        box().caption = {.text = text, .italic = italic};
        box().update();
    }

    void set_menu(Menu* menu, std::function<bool(int32_t)> chosen) override {
        box().show_menu = nullptr;
        if (!menu) return;
        box().show_menu = [this, menu, chosen] {
            // Its owner may make it anew while it is open.
            Menu shown = *menu;
            const Command code = choose_at(shown, &box(), box().mapToGlobal(box().rect().bottomLeft()));
            box().hidePopup();
            if (code && chosen(code)) report(*this, Act::pressed);
        };
    }

private:
    void fill(QStandardItem& item, const PopupEntry& entry) const {
        QFont font = box().font();
        font.setBold(entry.bold);
        font.setItalic(entry.italic);
        font.setUnderline(entry.underlined);
        item.setText(QString::fromStdString(entry.text));
        item.setEnabled(entry.enabled && !entry.line);
        item.setData(entry.line ? QVariant("separator") : QVariant(), Qt::AccessibleDescriptionRole);
        item.setData(entry.marked ? QVariant(Qt::Checked) : QVariant(), Qt::CheckStateRole);
        item.setData(entry.bold || entry.italic || entry.underlined ? QVariant(font) : QVariant(),
                     Qt::FontRole);
    }

    PopupWidget& box() const { return static_cast<PopupWidget&>(widget_of(*this)); }
    QStandardItemModel& model() const { return static_cast<QStandardItemModel&>(*box().model()); }
};

}  // namespace

std::unique_ptr<Control> make_popup(const MakerOrder& order) {
    auto* box = new PopupWidget(&order.parent);
    const int digits = order.spec.says("width", 0);
    box->narrow = order.spec.says("narrow", 0);
    box->setFocusPolicy(Qt::StrongFocus);
    box->setMinimumContentsLength(digits);
    box->setSizeAdjustPolicy(digits ? QComboBox::AdjustToMinimumContentsLengthWithIcon
                                    : QComboBox::AdjustToContents);
    auto popup = std::make_unique<Popup>(order.inside(ItemKind::popup, box));
    for (const std::string& entry : entries_of(order.spec))
        popup->append(entry == "-" ? PopupEntry{.line = true} : PopupEntry{.text = entry});
    popup->set_value(order.spec.says("value", 1));
    return popup;
}

}  // namespace platform
