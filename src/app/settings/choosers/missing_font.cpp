#include "app/settings/choosers/font_dialog.h"
#include "engine/libraries/packets/asks.h"
#include "engine/records/fonts.h"
#include "platform/texts.h"
#include "platform/windows/alerts.h"

MissingFont AskAboutFont(const std::string& name) {
    constexpr int32_t kMissingFontAlert = 1552;
    enum { kKeep = 1, kStop, kReplace };
    if (DoesFontExist(name)) return {};
    for (;;) {
        const int answer = platform::show_alert(platform::alert(kMissingFontAlert, {name}));
        if (answer != kReplace) return {.stop = answer == kStop};
        if (ORVENAFONT font{1, 12, 0}; FontDialog(nullptr, &font, {}, false, false))
            return {.substitute = font.id};
    }
}
