#include <cstdlib>

#include "engine/utility/asks.h"
#include "platform/alerts.h"
#include "platform/texts.h"

// Recovery copies can't be written yet: documents on disk aren't built.
void DeathAlert(int16_t list, int16_t index) {
    platform::show_alert(platform::alert(999, {platform::text(list, index)}));
    std::_Exit(EXIT_FAILURE);
}
