#include "app/midi/expressive_playback.h"

#include "app/mixer/transport/lively.h"
#include "engine/graphics/contexts/paint.h"
#include "engine/store/undo/edits.h"
#include "engine/utility/texts/texts.h"
#include "texts/4600-edits.h"

void SetExpressiveStyle(ExpressiveStyle style) {
    LP_OPTIONS options = LP_OPTIONS::of_document();
    options.style = style;
    options.Save();
}

ExpressiveStyle EnsureExpressiveStyle() {
    const LP_OPTIONS options = LP_OPTIONS::of_document();
    if (!LP_OPTIONS::stored()) {
        Edit edit(kUndoLivelyPlayback);
        options.Save();
        edit.end();
    }
    return ExpressiveStyle(options.style);
}

void ApplyExpressivePlayback() {
    LivelyPlaybackPlugin(kApplyStyle);
    const MeasureScope without_ink;
    LivelyPlaybackPlugin(kPerformDocument);
}
