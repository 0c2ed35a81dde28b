#pragma once

#include <QRect>

#include "platform/geometry.h"

namespace platform {

inline Rect rect_of(const QRect& rect) {
    return {double(rect.left()), double(rect.top()), double(rect.left() + rect.width()),
            double(rect.top() + rect.height())};
}

}  // namespace platform
