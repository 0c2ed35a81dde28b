#pragma once

#include <cstdint>

#include "app/tools/selection.h"

// Each expression on the current page has a handle in the selection table. One that belongs to a measure has
// one on each staff that shows it.

// SELECTIONS::aux of each.
struct ExpressionSelection {
    int32_t entry = 0;  // 0: it belongs to the measure
    int16_t staff = 0, measure = 0;
    int16_t inci = 0;  // of its assignment
    bool operator==(const ExpressionSelection&) const = default;
};
inline const ExpressionSelection& ExpressionOf(const SELECTIONS& handle) {
    return std::any_cast<const ExpressionSelection&>(handle.aux);
}

// Anew; what was selected stays so.
void BuildExpressionHandles();
