#pragma once

// For the platform room alone: what screen readers find in place of widgets that are no controls.

#include <QAccessibleWidget>
#include <vector>

#include "platform/windows/view.h"

namespace platform {

class HeardWidget {
public:
    virtual ~HeardWidget() = default;
    virtual QAccessibleInterface* heard() = 0;
};
// Once, before there are any.
void serve_screen_readers();

// Painted parts are its children. Without a name of its own, one that has such parts or can have the keys is
// called as what it stands in: an item of a dialog, a palette, a document.
class HeardView : public QAccessibleWidget {
public:
    HeardView(QWidget& widget, const View& view) : QAccessibleWidget(&widget), view_(view) {}
    ~HeardView() override;

    QString text(QAccessible::Text kind) const override;
    QAccessible::Role role() const override;
    int childCount() const override;
    QAccessibleInterface* child(int index) const override;
    int indexOfChild(const QAccessibleInterface* child) const override;
    QAccessibleInterface* childAt(int x, int y) const override;
    QAccessibleInterface* focusChild() const override;

private:
    const View& view_;
    mutable std::vector<QAccessible::Id> parts_;  // those that somebody has asked for
};

}  // namespace platform
