#pragma once

#include <functional>

struct TENTRY;
struct TMXREGION;
struct TupletData;

// What hangs on the entries of a region. False when it was cancelled (see mass_edit.h).

// Each entry that begins there, in the layers that the selection reaches.
[[nodiscard]] bool VisitSelectedEntries(const TMXREGION& region,
                                        const std::function<void(const TENTRY&)>& visit);

// Slurs that begin or end there take their own shape again.
[[nodiscard]] bool RemoveSlurAdjustments(const TMXREGION& region);

// The looks of tuplets that begin there: each field that isn't 0 in the mask, and each group of flags of
// which it has one, becomes that of the model.
[[nodiscard]] bool ChangeTuplets(const TMXREGION& region, const TupletData& model, const TupletData& mask);
