#include "platform/controls/table.h"

#include <QHeaderView>
#include <QLineEdit>
#include <QStyledItemDelegate>
#include <QTreeWidget>

#include "platform/controls/rows_inside.h"

namespace platform {

namespace {

Qt::Alignment toolkit_alignment(const TableColumn& column) {
    constexpr Qt::AlignmentFlag kFlags[] = {Qt::AlignLeft, Qt::AlignRight, Qt::AlignHCenter};
    return kFlags[int(column.alignment)] | Qt::AlignVCenter;
}

class TableWidget : public RowsWidget<QTreeWidget> {
public:
    using RowsWidget::RowsWidget;

    Cell cell_of(const QModelIndex& index) const {
        return {int(std::ranges::find(rows, itemFromIndex(index)) - rows.begin()), index.column()};
    }
    QTreeWidgetItem* row(int number) const { return size_t(number) < rows.size() ? rows[number] : nullptr; }
    const TableColumn& column(const QModelIndex& index) const { return columns.at(index.column()); }

    void end_typing(bool keep) {
        const QPointer<QWidget> field = std::exchange(typed_field, nullptr);
        if (field && keep) commitData(field);
        if (field) closeEditor(field, QAbstractItemDelegate::NoHint);
    }

    TableControl* control = nullptr;  // null once it is gone
    std::vector<QTreeWidgetItem*> rows;
    std::vector<TableColumn> columns;
    QPointer<QWidget> typed_field;
    QPersistentModelIndex typed_cell;

protected:
    // The space bar turns the first check box of the row.
    void keyPressEvent(QKeyEvent* event) override {
        const QTreeWidgetItem* item = event->key() == Qt::Key_Space ? currentItem() : nullptr;
        for (int at = 0; item && control && control->on_checked && at < columnCount(); ++at)
            if (item->data(at, Qt::CheckStateRole).isValid())
                return control->on_checked({cell_of(currentIndex()).row, at},
                                           item->checkState(at) != Qt::Checked);
        RowsWidget::keyPressEvent(event);
    }
};

// Paints cells and lets a person type in them.
class Cells : public QStyledItemDelegate {
public:
    explicit Cells(TableWidget& table) : QStyledItemDelegate(&table), table_(table) {}

    QSize sizeHint(const QStyleOptionViewItem& option, const QModelIndex& index) const override {
        return {QStyledItemDelegate::sizeHint(option, index).width(), table_.height_of_rows()};
    }

    void paint(QPainter* painter, const QStyleOptionViewItem& option,
               const QModelIndex& index) const override {
        QStyledItemDelegate::paint(painter, option, index);
        if (!table_.column(index).painted || !table_.control || !table_.control->paint_cell) return;
        paint_cell(*painter, option.rect, [&](Canvas& canvas, const Rect& cell) {
            table_.control->paint_cell(canvas, cell, table_.cell_of(index));
        });
    }

    QWidget* createEditor(QWidget* parent, const QStyleOptionViewItem&,
                          const QModelIndex& index) const override {
        if (!table_.control || !table_.column(index).editable || index.data(Qt::CheckStateRole).isValid())
            return nullptr;
        if (table_.control->on_typing_begins) table_.control->on_typing_begins(table_.cell_of(index));
        table_.typed_cell = index;
        return table_.typed_field = new QLineEdit(parent);
    }

    void destroyEditor(QWidget* field, const QModelIndex& index) const override {
        if (table_.typed_field == field) table_.typed_field = nullptr;
        QStyledItemDelegate::destroyEditor(field, index);
    }

    void setModelData(QWidget* field, QAbstractItemModel*, const QModelIndex& index) const override {
        if (table_.control && table_.control->on_typed)
            table_.control->on_typed(table_.cell_of(index),
                                     static_cast<QLineEdit*>(field)->text().toStdString());
    }

protected:
    void initStyleOption(QStyleOptionViewItem* option, const QModelIndex& index) const override {
        QStyledItemDelegate::initStyleOption(option, index);
        option->displayAlignment = toolkit_alignment(table_.column(index));
    }

    bool editorEvent(QEvent* event, QAbstractItemModel* model, const QStyleOptionViewItem& option,
                     const QModelIndex& index) override {
        const QVariant before = index.data(Qt::CheckStateRole);
        const bool handled = QStyledItemDelegate::editorEvent(event, model, option, index);
        const QVariant now = index.data(Qt::CheckStateRole);
        if (now != before && table_.control && table_.control->on_checked)
            table_.control->on_checked(table_.cell_of(index), now.toInt() == Qt::Checked);
        return handled;
    }

    // These keys end the typing, and not the dialog.
    bool eventFilter(QObject* field, QEvent* event) override {
        const int key = event->type() == QEvent::KeyPress ? static_cast<QKeyEvent*>(event)->key() : 0;
        if (key == Qt::Key_Tab && table_.control && table_.control->on_tab)
            table_.control->on_tab();
        else if (key == Qt::Key_Tab || key == Qt::Key_Backtab || key == Qt::Key_Return ||
                 key == Qt::Key_Enter || key == Qt::Key_Escape)
            table_.end_typing(key != Qt::Key_Escape);
        else
            return QStyledItemDelegate::eventFilter(field, event);
        return true;
    }

private:
    TableWidget& table_;
};

class Table : public TableControl {
public:
    explicit Table(std::unique_ptr<Inside> inside) : TableControl(std::move(inside)) {
        TableWidget& table = widget();
        table.control = this;
        table.setItemDelegate(new Cells(table));
        table.setUniformRowHeights(true);
        table.setRootIsDecorated(false);
        table.setAllColumnsShowFocus(true);
        table.setEditTriggers(QTreeWidget::SelectedClicked | QTreeWidget::DoubleClicked |
                              QTreeWidget::EditKeyPressed);
        table.header()->setSectionsMovable(false);
        set_columns({{}});
        QObject::connect(&table, &QTreeWidget::itemSelectionChanged, [this] { report(*this, Act::pressed); });
        QObject::connect(&table, &QTreeWidget::itemDoubleClicked,
                         [this] { report(*this, Act::double_clicked); });
    }
    ~Table() override {
        if (inside().widget) widget().control = nullptr;
    }

    void set_columns(const std::vector<TableColumn>& columns) override {
        TableWidget& table = widget();
        table.columns = columns;
        table.setColumnCount(int(columns.size()));
        table.setHeaderHidden(std::ranges::all_of(columns, [](const TableColumn& column) {
            return column.title.find_first_not_of(' ') == std::string::npos;
        }));
        table.header()->setStretchLastSection(std::ranges::all_of(columns, &TableColumn::width));
        for (int at = 0; at < int(columns.size()); ++at) {
            const TableColumn& column = columns[at];
            table.headerItem()->setText(at, QString::fromStdString(column.title));
            table.headerItem()->setTextAlignment(at, toolkit_alignment(column));
            table.header()->setSectionResizeMode(
                at, column.width ? QHeaderView::Interactive : QHeaderView::Stretch);
            if (column.width)
                table.setColumnWidth(at, std::max(column.width, table.header()->sectionSizeHint(at)));
        }
    }
    void set_tree_column(int column) override { widget().setTreePosition(column); }
    void set_row_height(int dots) override {
        widget().row_height = dots;
        widget().doItemsLayout();
    }
    void set_multiple(bool multiple) override {
        widget().setSelectionMode(multiple ? QTreeWidget::ExtendedSelection : QTreeWidget::SingleSelection);
    }

    void insert(int row, int parent, bool opens) override {
        TableWidget& table = widget();
        QTreeWidgetItem* around = table.row(parent) ? table.row(parent) : table.invisibleRootItem();
        const int before = table.row(row) ? around->indexOfChild(table.row(row)) : -1;
        const QSignalBlocker quiet(table);
        auto* item = new QTreeWidgetItem;
        item->setFlags(item->flags() | Qt::ItemIsEditable);
        if (opens) item->setChildIndicatorPolicy(QTreeWidgetItem::ShowIndicator);
        if (opens || parent != kTop) table.setRootIsDecorated(true);
        table.rows.insert(table.row(row) ? table.rows.begin() + row : table.rows.end(), item);
        around->insertChild(before < 0 ? around->childCount() : before, item);
    }

    void erase(int row) override {
        TableWidget& table = widget();
        QTreeWidgetItem* item = table.row(row);
        if (!item) return;
        const QSignalBlocker quiet(table);
        table.end_typing(false);
        // The toolkit would select the neighbour of the row that has the keys.
        if (table.currentItem() == item) table.setCurrentItem(nullptr, 0, QItemSelectionModel::NoUpdate);
        QTreeWidgetItem* around = item->parent() ? item->parent() : table.invisibleRootItem();
        around->insertChildren(around->indexOfChild(item), item->takeChildren());
        table.rows.erase(table.rows.begin() + row);
        delete item;
    }

    void set_cell_text(Cell cell, const std::string& text) override {
        set(cell, QString::fromStdString(text), {});
    }
    void set_cell_check(Cell cell, bool on) override { set(cell, {}, on ? Qt::Checked : Qt::Unchecked); }

    void set_open(int row, bool open) override {
        if (QTreeWidgetItem* item = widget().row(row)) item->setExpanded(open);
    }

    bool in_sight(int row) const override {
        const QTreeWidgetItem* item = widget().row(row);
        if (!item) return false;
        while ((item = item->parent()))
            if (!item->isExpanded()) return false;
        return true;
    }

    std::vector<int> selection() const override {
        std::vector<int> selected;
        for (int row = 0; const QTreeWidgetItem* item = widget().row(row); ++row)
            if (item->isSelected()) selected.push_back(row);
        return selected;
    }

    void select_only(int row) override {
        const QSignalBlocker quiet(widget());
        QTreeWidgetItem* item = widget().row(row);
        widget().setCurrentItem(item, std::max(widget().currentColumn(), 0),
                                QItemSelectionModel::ClearAndSelect | QItemSelectionModel::Rows);
        if (item) widget().scrollToItem(item);
    }

    void begin_typing(Cell cell) override {
        end_typing();
        if (QTreeWidgetItem* item = widget().row(cell.row)) widget().editItem(item, cell.column);
    }
    std::optional<Cell> typing() const override {
        if (!widget().typed_field) return {};
        return widget().cell_of(widget().typed_cell);
    }
    void end_typing() override { widget().end_typing(true); }

private:
    void set(Cell cell, const QString& text, const QVariant& check) {
        QTreeWidgetItem* item = widget().row(cell.row);
        if (!item || size_t(cell.column) >= widget().columns.size()) return;
        item->setText(cell.column, text);
        item->setData(cell.column, Qt::CheckStateRole, check);
    }

    TableWidget& widget() const { return static_cast<TableWidget&>(widget_of(*this)); }
};

}  // namespace

std::unique_ptr<Control> make_table(const MakerOrder& order) {
    constexpr int kUsualDigits = 48;
    auto* widget = new TableWidget(order, kUsualDigits);
    widget->resize(widget->sizeHint());  // rows are scrolled into sight before the dialog is shown
    return std::make_unique<Table>(order.inside(ItemKind::table, widget));
}

}  // namespace platform
