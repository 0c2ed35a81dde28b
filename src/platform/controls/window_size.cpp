#include <QApplication>
#include <QDialogButtonBox>
#include <QEvent>
#include <QGridLayout>
#include <QScrollArea>
#include <QScrollBar>
#include <algorithm>

#include "platform/controls/control_inside.h"
#include "platform/controls/form_inside.h"
#include "platform/windows/fit_on_screen.h"
#include "platform/windows/view_inside.h"

namespace platform {

namespace {

// What it needs to show all that is in it, as far as the screen has room.
QSize size_on_screen(const QWidget& window) {
    return window.sizeHint().boundedTo(room_for_dialog(window)).expandedTo(window.minimumSizeHint());
}

// Holds a window at its size. It makes room for longer words and for items that come, and never shrinks.
class SizeKeeper : public QObject {
public:
    explicit SizeKeeper(QWidget& window) : QObject(&window), window_(window) {
        window.setFixedSize(window.size());
        window.installEventFilter(this);
    }

    bool eventFilter(QObject*, QEvent* event) override {
        if (event->type() == QEvent::LayoutRequest || event->type() == QEvent::Show)
            window_.setFixedSize(window_.size().expandedTo(size_on_screen(window_)));
        return false;
    }

private:
    QWidget& window_;
};

// The rows of a dialog that is higher than its screen. What has the keys scrolls into sight.
class ScrolledRows : public QScrollArea {
public:
    explicit ScrolledRows(QWidget* rows) {
        setFrameShape(QFrame::NoFrame);
        setFocusPolicy(Qt::NoFocus);
        setWidgetResizable(true);
        setWidget(rows);
        connect(qApp, &QApplication::focusChanged, this, [this](QWidget*, QWidget* now) {
            if (now && widget()->isAncestorOf(now)) ensureWidgetVisible(now);
        });
    }

    QSize sizeHint() const override { return widget()->sizeHint() + beside_rows(); }
    QSize minimumSizeHint() const override {
        constexpr int kLeastLines = 5;
        return {(widget()->minimumSizeHint() + beside_rows()).width(), kLeastLines * fontMetrics().height()};
    }

private:
    QSize beside_rows() const { return {verticalScrollBar()->sizeHint().width(), 0}; }
};

// From now on all rows but the buttons scroll, so that these stay in sight.
void scroll_rows(QWidget& form) {
    auto& all = static_cast<QGridLayout&>(*form.layout());
    auto* rows = new QWidget;
    auto* moved = new QGridLayout(rows);
    moved->setContentsMargins(0, 0, 0, 0);
    for (int column = 0; column < all.columnCount(); ++column)
        moved->setColumnStretch(column, all.columnStretch(column));
    for (int index = 0; index < all.count();) {
        if (qobject_cast<QDialogButtonBox*>(all.itemAt(index)->widget())) {
            ++index;
            continue;
        }
        int row, column, height, width;
        all.getItemPosition(index, &row, &column, &height, &width);
        QLayoutItem* item = all.takeAt(index);
        moved->setRowStretch(row, all.rowStretch(row));
        if (QLayout* pieces = item->layout()) {
            moved->addLayout(pieces, row, column, height, width);
        } else {
            moved->addWidget(item->widget(), row, column, height, width, item->alignment());
            delete item;
        }
    }
    for (int row = 0; row < all.rowCount(); ++row) all.setRowStretch(row, row == 0);
    all.addWidget(new ScrolledRows(rows), 0, 0, 1, -1);
}

// Whether a larger window would show more of it.
bool gains_by_room(const std::unique_ptr<Control>& item) {
    const ItemSpec& spec = item->inside().spec;
    const bool has_rows = item->kind() == ItemKind::list || item->kind() == ItemKind::table;
    const bool tall = has_rows || item->kind() == ItemKind::drawn || spec.says("lines", 1) > 1;
    return tall && spec.says("grow", has_rows);
}

}  // namespace

Point Form::needed_size() const {
    const QSize size = widget_of(*this)->sizeHint();
    return {double(size.width()), double(size.height())};
}

void Form::set_size_before(Point size) { parts_->size_before = size; }

void Form::fit_window() {
    QWidget& window = *widget_of(*this)->window();
    window.ensurePolished();
    // Asked again, it shrinks to what the items need now.
    for (QObject* child : QObjectList(window.children())) {
        if (!dynamic_cast<SizeKeeper*>(child)) continue;
        delete child;
        window.setMinimumSize(0, 0);
        window.setMaximumSize(QWIDGETSIZE_MAX, QWIDGETSIZE_MAX);
    }
    QWidget& form = *widget_of(*this);
    // Rows whose items have just gone still count until the layout was made anew.
    const auto settle_layout = [&form] {
        for (QWidget* part = &form; part; part = part->isWindow() ? nullptr : part->parentWidget())
            if (part->layout()) part->layout()->activate();
    };
    settle_layout();
    const bool pages_to_come = parts_->stack && on_small_screen(window);
    const bool scrolls = form.findChild<QScrollArea*>(QString(), Qt::FindDirectChildrenOnly);
    if (!scrolls && (pages_to_come || window.minimumSizeHint().height() > room_for_dialog(window).height()))
        scroll_rows(form), settle_layout();
    const Point before = parts_->size_before;
    window.resize(size_on_screen(window).expandedTo({int(before.x), int(before.y)}));
    if (std::ranges::none_of(parts_->items, gains_by_room)) new SizeKeeper(window);
}

}  // namespace platform
