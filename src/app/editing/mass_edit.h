#pragma once

#include <cstdint>
#include <functional>
#include <vector>

#include "app/shell/message_bar.h"
#include "engine/score/frames/layers.h"
#include "engine/score/time/regions.h"
#include "engine/store/undo/edits.h"

class TGRAF;

// What all edits of regions share. Unless they say otherwise they run inside the caller's Edit, and neither
// lay out nor draw. One that answers false was cancelled or has failed half-way: the caller lets its Edit go
// without ending it.

// An Edit that can be taken back also while undo is off.
struct CancellableEdit : Edit {
    explicit CancellableEdit(int32_t undo_name, TMXTOOLID tool = kNoTool) : Edit(undo_name, tool, true) {}
};

// How far an edit reaches in the measures of a region.
enum class Reach {
    kSelection,   // the region's staves; only the current layer while it alone is shown
    kEverything,  // all staves of the document, and all layers
};
std::vector<int16_t> StavesWithin(const TMXREGION& region, Reach reach);
std::vector<int16_t> LayersWithin(Reach reach);
// Whole measures on every staff of the score. The stack of a linked part isn't that: repeats and the like
// also serve the staves that it doesn't show.
bool CoversAllStaves(const TMXREGION& region);

struct FramePlace {
    int16_t staff = 0, measure = 0, layer = 0;
    MeasureSpan span{};  // what is selected of it
};

bool IsMirror(int16_t staff, int16_t measure);
// Stores a changed frame; the ends of its ties follow their starts.
void SaveFrame(TGRAF& frame, int16_t staff, int16_t measure, int16_t layer);
// Loads each frame that a layer has in a region, mirrors left out, and saves those that `change` has changed.
void ChangeFrames(const TMXREGION& region, int16_t layer,
                  const std::function<bool(TGRAF&, const FramePlace&)>& change);

// Tells how a long edit goes on, as long as it lives.
class Progress {
public:
    // Without a number of steps there is one for each staff in each measure.
    explicit Progress(const TMXREGION& region, int32_t steps = 0);
    // False when the user wants it to stop. Staff 0 stands for all.
    bool step(int16_t staff, int16_t measure);
    ~Progress() { report_.EndMassEdit(); }

private:
    PROGRESSDATA report_;
};
