#include <QEvent>
#include <QLayout>
#include <algorithm>

#include "platform/controls/control_inside.h"
#include "platform/controls/form_inside.h"
#include "platform/windows/view_inside.h"

namespace platform {

namespace {

// Holds a window at its size. It makes room for longer words and for items that come, and never shrinks.
class SizeKeeper : public QObject {
public:
    explicit SizeKeeper(QWidget& window) : QObject(&window), window_(window) {
        window.setFixedSize(window.size());
        window.installEventFilter(this);
    }

    bool eventFilter(QObject*, QEvent* event) override {
        if (event->type() == QEvent::LayoutRequest || event->type() == QEvent::Show)
            window_.setFixedSize(window_.size().expandedTo(window_.sizeHint()));
        return false;
    }

private:
    QWidget& window_;
};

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
    // Rows whose items have just gone still count until the layout was made anew.
    for (QWidget* part = widget_of(*this); part; part = part->isWindow() ? nullptr : part->parentWidget())
        if (part->layout()) part->layout()->activate();
    const Point before = parts_->size_before;
    window.resize(window.sizeHint().expandedTo({int(before.x), int(before.y)}));
    if (std::ranges::none_of(parts_->items, gains_by_room)) new SizeKeeper(window);
}

}  // namespace platform
