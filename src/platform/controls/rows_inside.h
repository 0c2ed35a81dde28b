#pragma once

// For the platform room alone: what lists and tables share.

#include <QKeyEvent>
#include <QScrollBar>
#include <QStyleOptionViewItem>
#include <functional>

#include "platform/controls/control_inside.h"
#include "platform/controls/form_spec.h"
#include "platform/drawing/canvas_inside.h"

namespace platform {

// A toolkit's view of rows, as large as its dialog's file says.
template <class Base>
class RowsWidget : public Base {
public:
    RowsWidget(const MakerOrder& order, int usual_digits)
        : Base(&order.parent),
          digits_(order.spec.says("width", usual_digits)),
          lines_(order.spec.says("lines", kUsualLines)) {}

    int row_height = 0;  // 0: as the font asks
    int height_of_rows() const { return row_height > 0 ? row_height : this->fontMetrics().height() + kAir; }

    QSize sizeHint() const override {
        const QMargins around = this->viewportMargins();
        return QSize(digits_wide(*this, digits_),
                     lines_ * (this->fontMetrics().height() + kAir) + 2 * this->frameWidth())
            .grownBy(around);
    }
    QSize minimumSizeHint() const override { return sizeHint(); }

protected:
    // Without a selection, Down chooses the first row and Up the last.
    void keyPressEvent(QKeyEvent* event) override {
        const bool down = event->key() == Qt::Key_Down;
        if ((down || event->key() == Qt::Key_Up) && !this->selectionModel()->hasSelection())
            this->setCurrentIndex(this->model()->index(down ? 0 : this->model()->rowCount() - 1, 0));
        else
            Base::keyPressEvent(event);
    }

    // Where one row is chosen, a person can only choose another one.
    QItemSelectionModel::SelectionFlags selectionCommand(const QModelIndex& index,
                                                         const QEvent* event) const override {
        const auto usual = Base::selectionCommand(index, event);
        const bool empties = !index.isValid() || usual & QItemSelectionModel::Deselect;
        return this->selectionMode() == Base::SingleSelection && empties ? QItemSelectionModel::NoUpdate
                                                                         : usual;
    }

private:
    static constexpr int kUsualLines = 8;
    static constexpr int kAir = 6;
    int digits_, lines_;
};

// Lets the program paint a cell, and nothing beside it.
inline void paint_cell(QPainter& painter, const QRect& cell,
                       const std::function<void(Canvas&, const Rect&)>& paint) {
    painter.save();
    painter.setClipRect(cell, Qt::IntersectClip);
    {
        Canvas canvas = canvas_over(painter);
        paint(canvas, {double(cell.x()), double(cell.y()), double(cell.x() + cell.width()),
                       double(cell.y() + cell.height())});
    }
    painter.restore();
}

}  // namespace platform
