#include "app/shell/music_view.h"

#include "app/shell/current_tool.h"
#include "app/shell/documents/window_focus.h"
#include "app/shell/music_globals.h"
#include "app/shell/view/asks.h"
#include "app/shell/view/drawn_pages.h"
#include "app/shell/view/highlights.h"
#include "engine/graphics/rectangles.h"
#include "engine/score/frames/layers.h"
#include "engine/store/current_document.h"
#include "engine/store/options/options.h"
#include "engine/store/parts/part_definition.h"
#include "platform/event_loop.h"

static MusicView* focused_view = nullptr;

MusicView::MusicView(DocumentWindow& window, TMXVIEW kind, int16_t percent)
    : window_(window),
      overlay_([this](const EFRECT& place, float around) { overlay_changed(place, around); }),
      highlights_(std::make_unique<shell::Highlights>(overlay_)),
      drawn_(std::make_unique<shell::DrawnPages>()),
      globals_(std::make_unique<MusicGlobalsRec>()),
      kind_(kind),
      layer_(GetCurrentLayer()),
      gesture_end_(std::make_unique<platform::Timer>([this] { end_zooming(); })) {
    SetViewPercent(percent);
    part_percent_ = previous_percent_ = score_percent_;
}

MusicView::~MusicView() {
    highlights_.reset();  // while there are places to invalidate
    if (focused()) focused_view = nullptr;
}

EHRECT MusicView::GetMusicRect() const { return {0, 0, DUNIT(height()), DUNIT(width())}; }
bool MusicView::HitTest(EHPOINT place) const { return PtInEHRECT(GetMusicRect(), place); }

// ---- focus

MusicView* MusicView::with_focus() { return focused_view; }

void MusicView::Focus() {
    if (focused_view) focused_view->AboutToLoseFocus();
    const bool part_is_gone = part_ && !KCPartDefinition::Exist(uint16_t(part_));
    if (part_is_gone) part_ = 0;
    // First of all: the options of a part name staff lists, and the view's own ones hold over them.
    if (part_ != CurrOrvenaDocClass::CurrentOrvenaPart || part_ != PartOfOptions())
        ::SetCurrentOrvenaPart(part_, false);
    focused_view = this;
    SetCurrentLayer(layer_);
    SetCurrentEPagePtr(&current().cache);
    globals_->MusicGlobals_Install(kind_);
    SyncMusicOrigin();
    if (part_is_gone) Invalidate();
}

void MusicView::AboutToLoseFocus() {
    if (!focused()) return;
    globals_->MusicGlobals_Archive();
    SetCurrentEPagePtr(nullptr);
    focused_view = nullptr;
}

void MusicView::Activate() {
    if (active_) return;
    active_ = true;
    current().known_to_tool = false;
    invalidate();
    CurrentTool().DoActivateApp();
}

void MusicView::Deactivate() {
    TurnOffPlayCursor();
    if (!active_) return;
    CurrentTool().DoDeactivateApp();
    active_ = false;
}

void MusicView::SetLayer(int16_t layer) {
    layer_ = layer >= 0 && layer < kLayers ? layer : int16_t(0);
    if (focused()) SetCurrentLayer(layer_);
    if (on_change) on_change();
}

void MusicView::resized(double, double) { ScaleScrollers(); }
