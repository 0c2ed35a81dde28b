#include "app/midi/expressive_playback.h"

#include "app/midi/asks.h"
#include "app/settings/option_page.h"
#include "engine/graphics/contexts/paint.h"
#include "engine/store/options/option_variables.h"
#include "engine/store/tables/arrays.h"
#include "engine/store/undo/edits.h"
#include "engine/utility/texts/texts.h"

namespace {

constexpr int16_t kExpressiveSettingsTag = 158;

// All but the style is the plug-in's own.
struct ExpressiveSettings {
    int16_t before[6] = {};
    ExpressiveStyle style = kNotExpressive;
    int16_t behind[11] = {};

    bool load() {
        return size_t(LoadArrayFromOthers(kExpressiveSettingsTag, 1, 0, this, sizeof *this)) == sizeof *this;
    }
};
static_assert(sizeof(ExpressiveSettings) == 36);

}  // namespace

void SetExpressiveStyle(ExpressiveStyle style) {
    ExpressiveSettings settings;
    if (!settings.load()) settings = {};
    settings.style = style;
    SaveArrayToOthers(kExpressiveSettingsTag, 1, 0, &settings, sizeof settings);
}

ExpressiveStyle EnsureExpressiveStyle() {
    if (ExpressiveSettings settings; settings.load()) return settings.style;
    // Despite its name this switch gives such documents a lively style.
    const ExpressiveStyle style = !OpenDisableLivelyPlayback ? kNotExpressive
                                  : SwingValue > 0           ? kSwingingStyle
                                                             : kStandardStyle;
    Edit edit(text_id(4600, 68));
    SetExpressiveStyle(style);
    edit.end();
    return style;
}

void ApplyExpressivePlayback() {
    constexpr int32_t kPrepareForFile = 3, kPerform = 1;
    InvokeExpressivePlayback(kPrepareForFile);
    const MeasureScope without_ink;
    InvokeExpressivePlayback(kPerform);
}
