#pragma once

// For the platform room alone: the widget behind a view.

#include <QPointer>
#include <QWidget>

#include "platform/windows/view.h"

namespace platform {

struct View::Inside {
    QPointer<QWidget> widget;
    QSizeF wished;
};

inline QWidget* widget_of(const View& view) { return view.inside().widget; }

}  // namespace platform
