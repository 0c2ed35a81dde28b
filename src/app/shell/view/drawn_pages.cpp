#include "app/shell/view/drawn_pages.h"

#include <algorithm>
#include <utility>

#include "engine/graphics/display/display_list.h"
#include "engine/reports/asks.h"

namespace shell {

bool DrawnPage::intact() { return cache.number == number && cache.list().GetDispListSize() > 0; }

DrawnPage& DrawnPages::get(int16_t number) {
    const auto found = std::ranges::find(pages_, number, &DrawnPage::number);
    if (found == pages_.end()) return pages_.emplace_front(number);
    pages_.splice(pages_.begin(), pages_, found);
    return *found;
}

void DrawnPages::recall(int16_t number) {
    DrawnPage& page = get(number);
    const ChangeReader::Changes changes = page.changes.read();
    if (!changes || !(*changes).empty()) page.stale = true;
    page.known_to_tool = false;
}

void DrawnPages::trim(size_t in_sight) {
    while (pages_.size() > std::max(kKept, in_sight + 1)) pages_.pop_back();
}

void DrawnPages::drop_stale(int16_t first_in_sight, int16_t last_in_sight) {
    pages_.remove_if([=](const DrawnPage& page) {
        return page.stale && (page.number < first_in_sight || page.number > last_in_sight);
    });
}

void DrawnPages::mark_stale() {
    for (DrawnPage& page : pages_) page.stale = true, page.kept.forget();
}

void DrawnPages::mark_edited() {
    if (std::exchange(changes_marked_, GetChangeCount()) == GetChangeCount()) return mark_stale();
    mark_selected();
}

void DrawnPages::mark_selected() {
    for (DrawnPage& page : pages_) page.stale = true;
}

}  // namespace shell
