#pragma once

// For the platform room alone: paper as the toolkit names it.

#include <QPageLayout>

#include "platform/drawing/printing.h"

namespace platform {

// Without margins. A size close to a standard one gets its name.
QPageLayout layout_of(const Paper& paper);
Paper paper_of(const QPageLayout& layout);

// As far as the toolkit and the descriptions of printers tell sizes apart.
bool same_paper(const Paper& a, const Paper& b);

}  // namespace platform
