#pragma once

#include <cstddef>

// Sorts plain records; `compare` answers above 0 when the first belongs behind the second. Records in order
// are left alone, after one pass; true when it had to sort. Equal ones keep their order.
bool HardSort(void* records, size_t count, size_t size, int (*compare)(const void*, const void*));
