#include "app/tools/lyrics/current_lyric.h"

#include "app/shell/life/preferences.h"
#include "engine/engraving/items/lyric_lines.h"
#include "engine/layout/asks.h"
#include "engine/records/far_limits.h"
#include "engine/reports/find_cells.h"
#include "engine/score/marks/baselines.h"
#include "engine/score/marks/lyrics.h"
#include "engine/score/staves/staff_slots.h"
#include "engine/store/undo/edits.h"
#include "engine/text/syllables.h"
#include "texts/2900-lyric-edits.h"

namespace {

const Preferences kLyricPreferences{
    Preference(768, true, GetAutoUpdateSmartLyricShapes, SetAutoUpdateSmartLyricShapes)};

int16_t cell_for_strip(IMTRACKER& cell) {
    int16_t index = find_imt(LyricInst, LyricMeas, &cell);
    if (index < 0) index = FindInstIMT(LyricInst, &cell);
    return index >= 0 ? index : topleft_imt(&cell, false, kStaffTrack);
}

}  // namespace

bool GetAutoUpdateSmartLyricShapes() { return AutoUpdateSmartLyricShapes; }
void SetAutoUpdateSmartLyricShapes(bool on) { AutoUpdateSmartLyricShapes = on; }

void RefreshBaseLineWnd(bool keep_displacement) {
    if (LyMode != kAssignByClicks && LyMode != kTypeIntoScore) return;
    IMTRACKER cell;
    const int16_t index = cell_for_strip(cell);
    if (index >= 0) LyricInst = cell.staff, LyricMeas = cell.measure;
    if (LyricToolIsHidden) return;
    LyricBaseLine.Create(index, LyTag, LyNumb, BaselineOfPiece(CurrentLyric()),
                         keep_displacement ? LyricBaseLine.GetIndividualDisplacement() : OVPU());
}

bool DragLyricBaseline(EHPOINT click) {
    if (!LyricBaseLine.IsBaseLineWndClick(click)) return false;
    Edit edit(kUndoDragBaseline);
    LyricBaseLine.TrackBaseLineWnd(click, false);
    if (edit.end()) NewUpdateMusicView(kUpdateNow);
    return true;
}

OVPU LyricLineStep(int16_t tag) {
    constexpr OVPU kPoint = 4;
    return -kPoint * GetDefaultSyllFont(lyric_text_kind(tag)).size;
}

OVPU BaselineOfPiece(LyricName lyric) {
    BASELINES line;
    int16_t above = lyric.number;
    while (above >= 1 && line.LoadLyricBaselinesRecord(lyric.tag, 0, 0, above) < 0) --above;
    if (above < 1) above = 1, line.displacement = kFirstLyricBaseline.value;
    return within_limits(OVPU(line.displacement) + LyricLineStep(lyric.tag) * (lyric.number - above));
}
