#include "app/shell/commands/layer_switch.h"

#include <algorithm>

#include "app/shell/current_tool.h"
#include "app/shell/music_view.h"
#include "app/shell/palettes/palette_windows.h"
#include "engine/score/frames/layers.h"

static bool shows_only_while_current(int16_t layer) {
    return GetShowCurrentLayerOnly() || LAYERATTS(layer).has(kLayerHiddenWhenOther);
}

void LayerSwitch(int16_t wanted) {
    const int16_t before = GetCurrentLayer(), layer = std::clamp<int16_t>(wanted, 0, kLayers - 1);
    if (layer == before) return;
    CurrentTool().DoLayerChangePrepare(before);
    SetCurrentLayer(layer);
    if (MusicView* view = MusicView::with_focus()) {
        view->SetLayer(layer);
        if (shows_only_while_current(before) || shows_only_while_current(layer)) view->Invalidate();
    }
    CurrentTool().DoLayerChangeDone(before);
    RefreshPalettes();
}
