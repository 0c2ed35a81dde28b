#pragma once

#include <cstdint>

enum AbortFlags : uint16_t { kAbortByClick = 1, kAbortByKeys = 4 };

// To be asked again and again during long work: whether a person wants it to stop, by a click or by Ctrl+.
// or Escape. Keeps the windows painted meanwhile, at most five times a second; all other input is dropped.
bool abortEDIT(uint16_t flags);
