#include "app/dialogs/range_alert.h"

#include <string>

#include "engine/utility/message_box.h"
#include "engine/utility/texts/times.h"
#include "texts/10231-ranges.h"

void AlertGenericRange(WindowRef over, int32_t low, int32_t high, int32_t label) {
    const auto shown = [label](int32_t bound) {
        return label == kRangeOfTimes ? FormatTime(bound, kHoursToMilliseconds) : std::to_string(bound);
    };
    if (!label) label = kRangeOfNumbers;
    const std::string name(platform::text(label >> 16, label & 0xFFFF));
    if (low == high)
        TmxMessageBox(over, kStopSign, kOnlyOneValue, name, shown(low));
    else
        TmxMessageBox(over, kStopSign, kOutOfRange, name, shown(low), shown(high));
}
