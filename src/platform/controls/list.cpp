#include "platform/controls/list.h"

#include <QListWidget>
#include <QStyledItemDelegate>
#include <algorithm>

#include "platform/controls/rows_inside.h"

namespace platform {

namespace {

using ListWidget = RowsWidget<QListWidget>;

class RowPainter : public QStyledItemDelegate {
public:
    RowPainter(ListControl& list, ListWidget& widget)
        : QStyledItemDelegate(&widget), list_(list), widget_(widget) {}

    QSize sizeHint(const QStyleOptionViewItem&, const QModelIndex&) const override {
        return {0, widget_.height_of_rows()};
    }

    void paint(QPainter* painter, const QStyleOptionViewItem& option,
               const QModelIndex& index) const override {
        if (!list_.paint_row) return QStyledItemDelegate::paint(painter, option, index);
        widget_.style()->drawPrimitive(QStyle::PE_PanelItemViewItem, &option, painter, &widget_);
        paint_cell(*painter, option.rect, [&](Canvas& canvas, const Rect& row) {
            list_.paint_row(canvas, row, index.row(), option.state & QStyle::State_Selected);
        });
    }

private:
    ListControl& list_;  // its widget is hidden when it goes
    ListWidget& widget_;
};

class List : public ListControl {
public:
    explicit List(std::unique_ptr<Inside> inside) : ListControl(std::move(inside)) {
        rows().setItemDelegate(new RowPainter(*this, rows()));
        rows().setUniformItemSizes(true);
        rows().setHorizontalScrollBarPolicy(Qt::ScrollBarAlwaysOff);
        QObject::connect(&rows(), &QListWidget::itemSelectionChanged,
                         [this] { report(*this, Act::pressed); });
        QObject::connect(&rows(), &QListWidget::itemDoubleClicked,
                         [this] { report(*this, Act::double_clicked); });
    }

    void set_choice(Choice choice) override {
        constexpr QListWidget::SelectionMode kModes[] = {
            QListWidget::SingleSelection, QListWidget::ContiguousSelection, QListWidget::ExtendedSelection};
        rows().setSelectionMode(kModes[int(choice)]);
    }

    int count() const override { return rows().count(); }

    int insert(int row, const std::string& text) override {
        if (!has(row)) row = count();
        const QSignalBlocker quiet(rows());
        rows().insertItem(row, QString::fromStdString(text));
        return row;
    }

    void erase(int row, int number) override {
        if (!has(row) || number <= 0) return;
        const QSignalBlocker quiet(rows());
        // The toolkit would select the neighbour of the row that has the keys.
        const int current = rows().currentRow();
        if (current >= row && current - row < number) rows().setCurrentRow(-1, QItemSelectionModel::NoUpdate);
        rows().model()->removeRows(row, std::min(number, count() - row));
    }

    std::string row_text(int row) const override {
        return has(row) ? rows().item(row)->text().toStdString() : "";
    }
    void set_row_text(int row, const std::string& text) override {
        if (has(row)) rows().item(row)->setText(QString::fromStdString(text));
    }
    intptr_t row_data(int row) const override {
        return has(row) ? rows().item(row)->data(Qt::UserRole).toLongLong() : 0;
    }
    void set_row_data(int row, intptr_t data) override {
        if (has(row)) rows().item(row)->setData(Qt::UserRole, qlonglong(data));
    }

    std::vector<int> selection() const override {
        std::vector<int> selected;
        for (const QModelIndex& index : rows().selectionModel()->selectedIndexes())
            selected.push_back(index.row());
        std::ranges::sort(selected);
        return selected;
    }

    void select(int row, bool on) override {
        if (!has(row)) return;
        const QSignalBlocker quiet(rows());
        if (on && rows().selectionMode() == QListWidget::SingleSelection) rows().clearSelection();
        // The arrow keys go on from the first one.
        if (on && !rows().selectionModel()->hasSelection())
            rows().setCurrentRow(row, QItemSelectionModel::NoUpdate);
        rows().item(row)->setSelected(on);
    }

    void select_none() override {
        const QSignalBlocker quiet(rows());
        rows().clearSelection();
    }

    int top_row() const override { return rows().verticalScrollBar()->value(); }
    int end_row() const override {
        const int height = rows().height_of_rows();
        return std::min(count(), top_row() + (rows().viewport()->height() + height - 1) / height);
    }
    void set_top_row(int row) override { scroll_to(std::min(row, count() - 1), QListWidget::PositionAtTop); }
    void reveal(int row) override { scroll_to(row, QListWidget::EnsureVisible); }
    Rect rows_area() const override {
        return {0, 0, double(rows().viewport()->width()), double(rows().viewport()->height())};
    }
    void set_row_height(int dots) override {
        rows().row_height = dots;
        rows().doItemsLayout();
    }

private:
    void scroll_to(int row, QListWidget::ScrollHint hint) {
        if (has(row)) rows().scrollToItem(rows().item(row), hint);
    }

    ListWidget& rows() const { return static_cast<ListWidget&>(widget_of(*this)); }
};

}  // namespace

std::unique_ptr<Control> make_list(const MakerOrder& order) {
    constexpr int kUsualDigits = 28;
    auto* widget = new ListWidget(order, kUsualDigits);
    widget->resize(widget->sizeHint());  // rows are scrolled into sight before the dialog is shown
    auto list = std::make_unique<List>(order.inside(ItemKind::list, widget));
    for (const std::string& entry : entries_of(order.spec)) list->insert(list->count(), entry);
    return list;
}

}  // namespace platform
