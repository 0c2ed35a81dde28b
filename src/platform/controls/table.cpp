#include "platform/controls/table.h"

#include <QApplication>
#include <QHeaderView>
#include <QLineEdit>
#include <QStyledItemDelegate>
#include <QTreeWidget>
#include <algorithm>
#include <map>

#include "platform/controls/form.h"
#include "platform/controls/rows_inside.h"
#include "platform/event_inside.h"
#include "platform/windows/look_inside.h"
#include "platform/windows/view_inside.h"

namespace platform {

namespace {

// What a cell keeps beside the toolkit's own data.
enum CellRole { kIconRole = Qt::UserRole, kMenuRole };

constexpr int kIconSide = 16;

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

    // False when the person has to go on.
    bool end_typing(bool keep) {
        if (!typed_field) return true;
        const Cell cell = cell_of(typed_cell);
        const std::string text = typed_field->text().toStdString();
        if (keep && control && control->may_keep && !control->may_keep(cell, text)) {
            if (typed_field) typed_field->selectAll(), typed_field->setFocus();
            return !typed_field;
        }
        if (QLineEdit* field = std::exchange(typed_field, nullptr))
            closeEditor(field, QAbstractItemDelegate::NoHint);
        if (const QPointer<QWidget> before = std::exchange(keys_before_typing, nullptr)) before->setFocus();
        if (control && control->on_typing_ends) control->on_typing_ends();
        if (keep && control && control->on_typed) control->on_typed(cell, text);
        return true;
    }

    bool is_of_cells() const { return control && on_pressed; }

    TableControl* control = nullptr;  // null once it is gone
    std::vector<QTreeWidgetItem*> rows;
    std::vector<TableColumn> columns;
    QPointer<QLineEdit> typed_field;
    QPersistentModelIndex typed_cell;
    QPointer<QWidget> keys_before_typing;
    std::function<void(Cell, const Event&)> on_pressed;

protected:
    // Whoever comes by the keys alone sees where they are.
    void focusInEvent(QFocusEvent* event) override {
        RowsWidget::focusInEvent(event);
        if (is_of_cells() && !currentIndex().isValid()) setCurrentIndex(model()->index(0, 0));
    }

    void mousePressEvent(QMouseEvent* event) override {
        if (is_of_cells() && !end_typing(true)) return;
        pressed_cell_ = event->button() == Qt::LeftButton ? indexAt(event->pos()) : QModelIndex();
        RowsWidget::mousePressEvent(event);
    }
    void mouseDoubleClickEvent(QMouseEvent* event) override {
        is_of_cells() ? mousePressEvent(event) : RowsWidget::mouseDoubleClickEvent(event);
    }
    void mouseReleaseEvent(QMouseEvent* event) override {
        RowsWidget::mouseReleaseEvent(event);
        const QPersistentModelIndex pressed = std::exchange(pressed_cell_, {});
        if (is_of_cells() && pressed.isValid() && indexAt(event->pos()) == pressed) press(pressed);
    }

    // The space bar turns the first check box of the row.
    void keyPressEvent(QKeyEvent* event) override {
        if (is_of_cells() && walk(event->key())) return;
        if (event->key() == Qt::Key_F2 && type_in_row()) return;
        const QTreeWidgetItem* item = event->key() == Qt::Key_Space ? currentItem() : nullptr;
        for (int at = 0; item && control && control->on_checked && at < columnCount(); ++at)
            if (item->data(at, Qt::CheckStateRole).isValid())
                return control->on_checked({cell_of(currentIndex()).row, at},
                                           item->checkState(at) != Qt::Checked);
        RowsWidget::keyPressEvent(event);
    }

    // Letters look for a row by its first text, though a check box stand before that.
    void keyboardSearch(const QString& typed) override {
        const QModelIndex here = currentIndex();
        int column = 0;
        while (here.isValid() && column + 1 < columnCount() && currentItem()->text(column).isEmpty())
            ++column;
        if (here.isValid() && !is_of_cells())
            selectionModel()->setCurrentIndex(here.siblingAtColumn(column), QItemSelectionModel::NoUpdate);
        RowsWidget::keyboardSearch(typed);
    }

private:
    void press(const QModelIndex& cell) {
        edit(cell, AllEditTriggers, nullptr);  // answers true also where the delegate refuses
        if (!typed_field) on_pressed(cell_of(cell), event_at_hand());
    }

    // Left and Right don't lead from cell to cell in a table of rows.
    bool type_in_row() {
        const QModelIndex here = currentIndex();
        const auto typed = std::ranges::find_if(columns, &TableColumn::editable);
        if (is_of_cells() || !here.isValid() || column(here).editable || typed == columns.end()) return false;
        edit(here.siblingAtColumn(int(typed - columns.begin())), EditKeyPressed, nullptr);
        return true;
    }

    bool walk(int key) {
        const QModelIndex here = currentIndex();
        if (!here.isValid()) return false;
        if (key == Qt::Key_Left || key == Qt::Key_Right) {
            const QModelIndex beside = here.siblingAtColumn(here.column() + (key == Qt::Key_Right ? 1 : -1));
            if (beside.isValid()) setCurrentIndex(beside);
        } else if (key != Qt::Key_Return && key != Qt::Key_Enter) {
            return false;
        } else if (here.column() == treePosition()) {
            currentItem()->setExpanded(!currentItem()->isExpanded());
        } else {
            press(here);
        }
        return true;
    }

    QPersistentModelIndex pressed_cell_;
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
        if (const QVariant icon = index.data(kIconRole); icon.isValid()) {
            QRect place(0, 0, kIconSide, kIconSide);
            place.moveCenter(option.rect.center());
            icon.value<QIcon>().paint(
                painter, place, Qt::AlignCenter,
                option.state & QStyle::State_Selected ? QIcon::Selected : QIcon::Normal);
        }
        if (table_.is_of_cells() && table_.hasFocus() && index == table_.currentIndex()) {
            painter->setPen(toolkit_color(look().text));
            painter->drawRect(option.rect.adjusted(0, 0, -1, -1));
        }
        if (!table_.column(index).painted || !table_.control || !table_.control->paint_cell) return;
        paint_cell(*painter, option.rect, [&](Canvas& canvas, const Rect& cell) {
            table_.control->paint_cell(canvas, cell, table_.cell_of(index));
        });
    }

    QWidget* createEditor(QWidget* parent, const QStyleOptionViewItem&,
                          const QModelIndex& index) const override {
        if (!table_.control || !table_.column(index).editable || index.data(Qt::CheckStateRole).isValid())
            return nullptr;
        if (table_.control->may_type && !table_.control->may_type(table_.cell_of(index))) return nullptr;
        if (table_.control->on_typing_begins) table_.control->on_typing_begins(table_.cell_of(index));
        table_.typed_cell = index;
        table_.keys_before_typing =
            table_.is_of_cells() && !table_.hasFocus() ? QApplication::focusWidget() : nullptr;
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
        if (!index.data(kMenuRole).toBool()) return;
        static const QIcon arrow = line_icon("opens-menu.svg");
        option->features |= QStyleOptionViewItem::HasDecoration;
        option->icon = arrow;
        option->decorationSize = {kIconSide, kIconSide};
        option->decorationPosition = QStyleOptionViewItem::Right;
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
        const auto* press = event->type() == QEvent::KeyPress ? static_cast<QKeyEvent*>(event) : nullptr;
        const int key = press ? press->key() : 0;
        if (event->type() == QEvent::FocusOut && table_.control && table_.control->may_keep) return false;
        if (press && is_refused(press->text())) return true;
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
    bool is_refused(const QString& typed) const {
        if (!table_.control || !table_.control->characters_of) return false;
        const std::string_view wanted = table_.control->characters_of(table_.cell_of(table_.typed_cell));
        return !wanted.empty() && !typed.isEmpty() && typed[0].isPrint() &&
               wanted.find(typed[0].toLatin1()) == wanted.npos;
    }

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
        QObject::connect(&table, &QTreeWidget::itemExpanded, [this, &table](QTreeWidgetItem* item) {
            if (on_opening) on_opening(int(std::ranges::find(table.rows, item) - table.rows.begin()));
        });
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

    void answer_presses(std::function<void(Cell, const Event&)> answer) override {
        TableWidget& table = widget();
        table.on_pressed = std::move(answer);
        table.setFocusPolicy(Qt::TabFocus);
        table.setEditTriggers(QTreeWidget::EditKeyPressed | QTreeWidget::AnyKeyPressed);
        table.setExpandsOnDoubleClick(false);
    }

    bool keeps_return() const override { return widget().is_of_cells(); }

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
        views_.erase(item);
        delete item;
    }

    void set_cell_text(Cell cell, const std::string& text) override {
        set(cell, QString::fromStdString(text), {});
    }
    void set_cell_check(Cell cell, bool on) override { set(cell, {}, on ? Qt::Checked : Qt::Unchecked); }
    void set_cell_icon(Cell cell, std::string_view file, const std::string& name) override {
        QTreeWidgetItem* item = widget().row(cell.row);
        if (!item) return;
        item->setData(cell.column, kIconRole, file.empty() ? QVariant() : QVariant(line_icon(file)));
        item->setData(cell.column, Qt::AccessibleTextRole, QString::fromStdString(name));
    }
    void set_cell_menu(Cell cell, bool opens) override {
        if (QTreeWidgetItem* item = widget().row(cell.row)) item->setData(cell.column, kMenuRole, opens);
    }

    void put_view(Cell cell, std::unique_ptr<View> view) override {
        QTreeWidgetItem* item = widget().row(cell.row);
        if (!item) return;
        widget_of(*view)->setAutoFillBackground(true);
        widget().setItemWidget(item, cell.column, widget_of(*view));
        views_.emplace(item, std::move(view));
    }
    View* view_in(Cell cell) const override {
        QTreeWidgetItem* item = widget().row(cell.row);
        for (auto [view, end] = views_.equal_range(item); view != end; ++view)
            if (widget_of(*view->second) == widget().itemWidget(item, cell.column)) return view->second.get();
        return nullptr;
    }
    std::string cell_text(Cell cell) const override {
        const QTreeWidgetItem* item = widget().row(cell.row);
        if (!item) return {};
        const QString text = item->text(cell.column);
        return (text.isEmpty() ? item->data(cell.column, Qt::AccessibleTextRole).toString() : text)
            .toStdString();
    }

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
    bool end_typing() override { return widget().end_typing(true); }
    void drop_typing() override { widget().end_typing(false); }

    Rect place_of(Cell cell) const override {
        const TableWidget& table = widget();
        const QTreeWidgetItem* item = table.row(cell.row);
        if (!item) return {};
        const QRect place = table.visualRect(table.indexFromItem(item, cell.column));
        const QPoint corner = table.viewport()->mapTo(widget_of(static_cast<View&>(form())), place.topLeft());
        return {double(corner.x()), double(corner.y()), double(corner.x() + place.width()),
                double(corner.y() + place.height())};
    }

private:
    void set(Cell cell, const QString& text, const QVariant& check) {
        QTreeWidgetItem* item = widget().row(cell.row);
        if (!item || size_t(cell.column) >= widget().columns.size()) return;
        item->setText(cell.column, text);
        item->setData(cell.column, Qt::CheckStateRole, check);
    }

    TableWidget& widget() const { return static_cast<TableWidget&>(widget_of(*this)); }

    std::multimap<QTreeWidgetItem*, std::unique_ptr<View>> views_;
};

}  // namespace

std::unique_ptr<Control> make_table(const MakerOrder& order) {
    constexpr int kUsualDigits = 48;
    auto* widget = new TableWidget(order, kUsualDigits);
    widget->resize(widget->sizeHint());  // rows are scrolled into sight before the dialog is shown
    return std::make_unique<Table>(order.inside(ItemKind::table, widget));
}

}  // namespace platform
