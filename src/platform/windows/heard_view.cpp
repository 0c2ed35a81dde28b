#include "platform/windows/heard_view.h"

#include <QPointer>
#include <QWindow>
#include <algorithm>

#include "platform/geometry_inside.h"
#include "platform/windows/spoken.h"
#include "platform/windows/view_inside.h"

namespace platform {

namespace {

// Asked anew each time, since a view can be found before it is wholly made.
const Spoken& spoken(const View& view) {
    static const Spoken picture;
    const auto* said = dynamic_cast<const Spoken*>(&view);
    return said ? *said : picture;
}

class HeardPart : public QAccessibleInterface {
public:
    HeardPart(QWidget& widget, const View& view, int index) : widget_(&widget), view_(view), index_(index) {}

    bool isValid() const override { return widget_ && index_ < int(spoken(view_).spoken_parts().size()); }
    QObject* object() const override { return nullptr; }
    QWindow* window() const override { return widget_ ? widget_->window()->windowHandle() : nullptr; }
    QAccessibleInterface* parent() const override { return QAccessible::queryAccessibleInterface(widget_); }
    QAccessibleInterface* child(int) const override { return nullptr; }
    QAccessibleInterface* childAt(int, int) const override { return nullptr; }
    int childCount() const override { return 0; }
    int indexOfChild(const QAccessibleInterface*) const override { return -1; }
    void setText(QAccessible::Text, const QString&) override {}
    QAccessible::Role role() const override { return QAccessible::RadioButton; }

    QString text(QAccessible::Text kind) const override {
        return kind == QAccessible::Name ? QString::fromStdString(part().name) : QString();
    }
    QRect rect() const override {
        const Rect place = part().place;
        const Point corner = view_.to_screen({place.left, place.top});
        return {qRound(corner.x), qRound(corner.y), qRound(place.width()), qRound(place.height())};
    }
    QAccessible::State state() const override {
        const SpokenPart now = part();
        QAccessible::State state;
        state.focusable = state.checkable = true;
        state.disabled = !now.enabled;
        state.checked = now.chosen;
        state.focused = view_.has_focus() && spoken(view_).current_part() == index_;
        return state;
    }

    int index() const { return index_; }

private:
    SpokenPart part() const {
        return isValid() ? spoken(view_).spoken_parts()[size_t(index_)] : SpokenPart();
    }

    const QPointer<QWidget> widget_;
    const View& view_;
    const int index_;
};

QAccessibleInterface* find_heard(const QString&, QObject* object) {
    auto* widget = dynamic_cast<HeardWidget*>(object);
    return widget ? widget->heard() : nullptr;
}

}  // namespace

void serve_screen_readers() { QAccessible::installFactory(find_heard); }

HeardView::~HeardView() {
    for (const QAccessible::Id part : parts_)
        if (part) QAccessible::deleteAccessibleInterface(part);
}

QString HeardView::text(QAccessible::Text kind) const {
    const bool aside = widget()->focusPolicy() == Qt::NoFocus && spoken(view_).spoken_parts().empty();
    if (kind != QAccessible::Name || !widget()->accessibleName().isEmpty() || aside)
        return QAccessibleWidget::text(kind);
    const QWidget* around = widget();
    while (around && around->accessibleName().isEmpty()) around = around->parentWidget();
    return around ? around->accessibleName() : QString();
}

QAccessible::Role HeardView::role() const {
    constexpr QAccessible::Role kRoles[] = {QAccessible::Canvas, QAccessible::Button, QAccessible::StatusBar};
    return spoken(view_).spoken_parts().empty() ? kRoles[size_t(spoken(view_).spoken_role())]
                                                : QAccessible::Grouping;
}

int HeardView::childCount() const {
    const size_t parts = spoken(view_).spoken_parts().size();
    return parts ? int(parts) : QAccessibleWidget::childCount();
}

QAccessibleInterface* HeardView::child(int index) const {
    const size_t parts = spoken(view_).spoken_parts().size();
    if (!parts) return QAccessibleWidget::child(index);
    if (index < 0 || size_t(index) >= parts) return nullptr;
    if (parts_.size() < parts) parts_.resize(parts);
    QAccessible::Id& id = parts_[size_t(index)];
    if (!id) id = QAccessible::registerAccessibleInterface(new HeardPart(*widget(), view_, index));
    return QAccessible::accessibleInterface(id);
}

int HeardView::indexOfChild(const QAccessibleInterface* child) const {
    const auto* part = dynamic_cast<const HeardPart*>(child);
    return part ? part->index() : QAccessibleWidget::indexOfChild(child);
}

QAccessibleInterface* HeardView::childAt(int x, int y) const {
    const std::vector<SpokenPart> parts = spoken(view_).spoken_parts();
    if (parts.empty()) return QAccessibleWidget::childAt(x, y);
    const Point place = view_.from_screen({double(x), double(y)});
    const auto hit =
        std::ranges::find_if(parts, [place](const SpokenPart& part) { return part.place.contains(place); });
    return hit == parts.end() ? nullptr : child(int(hit - parts.begin()));
}

QAccessibleInterface* HeardView::focusChild() const {
    return spoken(view_).spoken_parts().empty() ? QAccessibleWidget::focusChild()
                                                : child(spoken(view_).current_part());
}

void tell_part(const View& view) {
    QWidget& widget = *widget_of(view);
    const int part = spoken(view).current_part();
    if (!QAccessible::isActive() || part < 0 || !widget.hasFocus()) return;
    QAccessibleEvent keys(&widget, QAccessible::Focus);
    keys.setChild(part);
    QAccessible::updateAccessibility(&keys);
    QAccessible::State state;
    state.checked = true;
    QAccessibleStateChangeEvent chosen(&widget, state);
    chosen.setChild(part);
    QAccessible::updateAccessibility(&chosen);
}

void set_spoken_name(const View& view, const std::string& name) {
    widget_of(view)->setAccessibleName(QString::fromStdString(name));
}

}  // namespace platform
