#include "app/settings/page_sizes.h"

#include <algorithm>

#include "app/dialogs/items/popup_classes.h"
#include "app/dialogs/items/user_units.h"
#include "engine/utility/files/ini_file.h"
#include "engine/utility/texts/local_forms.h"

namespace {

constexpr char kPageSizesSection[] = "Page Sizes";
constexpr OVPU kLeastRoomOnPage = kOvpuPerInch, kLongestPaper = INT16_MAX;

PageSize read_page_size(const Brightplay::CharString& line) {
    int32_t position = 0;
    const auto next = [&](const char* separator) {
        const double length = UserUnitsToOVPUs(line.NextToken(separator, position), kUnitInches);
        return OVPU(fround(std::clamp(length, -1.0, kLongestPaper.value + 1.0), 1));
    };
    PageSize size;
    size.width = next(","), size.height = next(";");
    size.top = -next(","), size.bottom = next(","), size.left = next(","), size.right = -next(",");
    size.single_instrument_left = position < line.size() ? next(",") : size.left;
    return size;
}

bool has_room(const PageSize& page) {
    const auto [least_left, most_left] = std::minmax(page.left, page.single_instrument_left);
    return std::min({-page.top, page.bottom, least_left, -page.right}) >= 0 &&
           std::max(page.width, page.height) <= kLongestPaper &&
           page.width - most_left + page.right >= kLeastRoomOnPage &&
           page.height + page.top - page.bottom >= kLeastRoomOnPage;
}

std::string shown_length(OVPU length) {
    std::string text = OVPUsToUserUnits(fround(length.value, ovpus_per(kUserUnit) / 100));
    return DecimalToLocal(text);
}

}  // namespace

std::optional<PageSize> GetPagePopupOVPUs(const Brightplay::INIFile& sizes, int32_t entry, bool landscape) {
    const auto lines = sizes.ReadSectionValues(kPageSizesSection);
    if (entry < 1 || entry > std::ssize(lines)) return {};
    PageSize size = read_page_size(lines[size_t(entry - 1)]);
    if (landscape) std::swap(size.width, size.height);
    return has_room(size) ? std::optional(size) : std::nullopt;
}

int32_t UsualPageEntry(const Brightplay::INIFile& sizes) {
    if (!PaperIsA4) return 1;
    const auto lines = sizes.ReadSectionValues(kPageSizesSection);
    const auto a4 = std::ranges::find_if(lines, [](const Brightplay::CharString& line) {
        const PageSize size = read_page_size(line);
        return size.width == kA4Width && size.height == kA4Height;
    });
    return a4 == lines.end() ? 1 : int32_t(a4 - lines.begin()) + 1;
}

int32_t LoadPageSizePopup(const Brightplay::INIFile& sizes, UPopupMenu& popup) {
    const auto names = sizes.ReadSection(kPageSizesSection),
               lines = sizes.ReadSectionValues(kPageSizesSection);
    popup.Clear();
    for (size_t i = 0; i < names.size(); ++i) {
        const PageSize size = read_page_size(lines[i]);
        const int32_t entry = popup.Add(names[i].str() + " (" + shown_length(size.width) + " x " +
                                        shown_length(size.height) + ")");
        popup.SetEnabled(entry, has_room(size));
    }
    return int32_t(names.size());
}
