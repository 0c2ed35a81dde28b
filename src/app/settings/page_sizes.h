#pragma once

#include <cstdint>
#include <optional>

#include "engine/records/units.h"

class UPopupMenu;
namespace Brightplay {
class INIFile;
}

// The sizes of paper that popups offer, from the file kPageSizesFileName (config_file.h).

inline constexpr OVPU kA4Width = 2381, kA4Height = 3368;

// Margins as a PAGEFORMAT has them: top and right are negative.
struct PageSize {
    OVPU width, height;
    OVPU top, bottom, left, right;
    OVPU single_instrument_left;

    bool operator==(const PageSize&) const = default;
};

// Entries count from 1. None when there is no such entry, or it is no page with room between its margins.
// Turning the page leaves the margins where they are.
std::optional<PageSize> GetPagePopupOVPUs(const Brightplay::INIFile& sizes, int32_t entry, bool landscape);

// The entry for the paper of new scores; the first when the file doesn't list it.
int32_t UsualPageEntry(const Brightplay::INIFile& sizes);

// One entry for each of the file, so that both count alike; those that are no page are dim. Answers how many.
int32_t LoadPageSizePopup(const Brightplay::INIFile& sizes, UPopupMenu& popup);
