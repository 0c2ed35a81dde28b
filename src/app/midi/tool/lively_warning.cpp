#include "app/midi/tool/lively_warning.h"

#include <utility>

#include "app/dialogs/notice.h"
#include "app/mixer/transport/lively.h"
#include "app/shell/life/preferences.h"

namespace {

constexpr int16_t kWarning = 10200;
bool not_considered = true, warns = true;
const Preferences kStoredWarning{Preference(772, warns)};

}  // namespace

void WarnOfLivelyPlayback() {
    if (!LivelyPlaybackPlugin || !std::exchange(not_considered, false)) return;
    const std::optional<LP_OPTIONS> options = LP_OPTIONS::stored();
    if (!options || options->style != kNoStyle) KCNoticeWithEnd(kWarning, warns).may_go_on();
}
