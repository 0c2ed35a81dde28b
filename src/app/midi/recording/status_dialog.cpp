#include "app/midi/recording/status_dialog.h"

#include <algorithm>
#include <utility>

#include "app/midi/recording/settings.h"
#include "engine/transcription/settings.h"
#include "platform/drawing/canvas.h"
#include "platform/windows/look.h"

namespace {

enum Item : int16_t { kBeats = 1, kTapLength = 4, kResolution = 5, kKeys = 6 };

// A row of lamps, of which so many are lit.
void paint_lamps(platform::Canvas& canvas, const EHRECT& rect, size_t lit) {
    constexpr int kLamps = 16, kGap = 2;
    const double width = double((rect.right - rect.left).value) / kLamps;
    for (int i = 0; i < std::min(int(lit), kLamps); ++i) {
        const double left = double(rect.left) + width * i;
        canvas.fill_rectangle(
            {left + kGap, double(rect.top) + kGap, left + width, double(rect.bottom) - kGap},
            platform::look().accent);
    }
}

}  // namespace

bool FlowStatusDialog::OnInitDialog() {
    SetDialogUserItemProc(dialog(), kBeats, [this](platform::Canvas& canvas, const EHRECT& rect) {
        paint_lamps(canvas, rect, beats_);
    });
    SetDialogUserItemProc(dialog(), kKeys, [this](platform::Canvas& canvas, const EHRECT& rect) {
        paint_lamps(canvas, rect, keys_);
    });
    SetDlgItemSignedShort(kTapLength, flowtap.beatLength);
    SetDlgItemSignedShort(kResolution, StandardQuantResolution);
    return true;
}

void FlowStatusDialog::show(size_t beats, size_t keys) {
    if (std::exchange(beats_, beats) != beats) UpdateDlgControl(kBeats, true, false);
    if (std::exchange(keys_, keys) != keys) UpdateDlgControl(kKeys, true, false);
}
