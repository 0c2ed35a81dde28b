#include "app/dialogs/range_alert.h"

#include <string>

#include "engine/utility/message_box.h"
#include "engine/utility/texts/times.h"

void AlertGenericRange(WindowRef over, int32_t low, int32_t high, int32_t label) {
    const auto shown = [label](int32_t bound) {
        return label == kRangeOfTimes ? FormatTime(bound, kHoursToMilliseconds) : std::to_string(bound);
    };
    if (!label) label = text_id(10231, 2);
    const std::string name(platform::text(label >> 16, label & 0xFFFF));
    if (low == high)
        TmxMessageBox(over, kStopSign, text_id(10231, 4), name, shown(low));
    else
        TmxMessageBox(over, kStopSign, text_id(10231, 1), name, shown(low), shown(high));
}
