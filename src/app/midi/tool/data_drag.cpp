#include "app/midi/tool/data_drag.h"

#include "app/editing/current_region.h"
#include "app/editing/measures/measures.h"
#include "app/midi/edits/midi_edits.h"
#include "app/midi/tool/tool_state.h"
#include "app/settings/count_dialogs.h"
#include "engine/store/undo/edits.h"

void CopyDroppedMidi(const TMXMUSICPOINT& destination) {
    const TMXREGION region = GetCurrentRegion(false);
    const int first = region.start.measure, measures = region.end.measure - first + 1;
    const bool overlaps = destination.measure >= first && destination.measure <= region.end.measure;
    const int times = overlaps ? 1 : HowManyTimesDlg();
    if (times <= 0) return;

    Edit edit(MidiMoveName(gMidiTool.view));
    TMXMUSICPOINT target = destination;
    for (int i = 0; i < times; ++i) {
        const int last = target.measure + measures - 1;
        if (!overlaps && (last > INT16_MAX || !MMTestMeasure(int16_t(last)))) break;
        CopyMidi(region, target, gMidiTool.action(MidiEditKind::kSetTo));
        target.measure = int16_t(last + 1);
    }
    edit.end();
}
