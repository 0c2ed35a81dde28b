#include "app/shell/view_options.h"

#include "app/shell/life/preferences.h"
#include "app/shell/view_positions.h"

namespace {

Preference custom_zoom(uint16_t place, int16_t& percent) {
    return Preference(place, percent).within(kLeastViewPercent, kMostViewPercent);
}

Preferences background(uint16_t place, BackgroundRegValues& values) {
    const auto at = [place](int word, auto& value) { return Preference(uint16_t(place + 2 * word), value); };
    return {at(0, values.useGraphic), at(1, values.tile),         at(2, values.useBuiltInGraphic),
            at(3, values.colour.red), at(4, values.colour.green), at(5, values.colour.blue)};
}

const Preferences kStoredViewOptions{
    Preference(498, TaskDoneChime),
    custom_zoom(950, CustomViewPercent[0]),
    custom_zoom(952, CustomViewPercent[1]),
    custom_zoom(954, CustomViewPercent[2]),
};
const Preferences kDesk = background(716, WinBackSettings), kPaper = background(784, PaperBackSettings);
const PreferenceBlocks kFiles{PathBlock(287, WinBackSettings.graphicFile),
                              PathBlock(292, PaperBackSettings.graphicFile)};

}  // namespace
