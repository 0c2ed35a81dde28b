#pragma once

#include <cstddef>

// How much memory the steps of a document take, but for the last few, which always stay. Answers the limit
// before.
size_t SetMaxUndoBytes(size_t bytes);
