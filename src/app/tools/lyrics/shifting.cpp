#include "app/tools/lyrics/shifting.h"

#include <algorithm>
#include <optional>
#include <vector>

#include "app/dialogs/dialog_class.h"
#include "app/dialogs/items/popups.h"
#include "app/tools/entry_search.h"
#include "app/tools/lyrics/assignments.h"
#include "engine/engraving/items/lyric_lines.h"
#include "engine/layout/asks.h"
#include "engine/records/entry_flags.h"
#include "engine/reports/find_cells.h"
#include "engine/score/frames/frame.h"
#include "engine/score/frames/layers.h"
#include "engine/score/marks/baselines.h"
#include "engine/score/marks/sung_notes.h"
#include "engine/score/time/regions.h"
#include "engine/store/tables/entries.h"
#include "engine/store/undo/edits.h"
#include "texts/2900-lyric-edits.h"

namespace {

// Behind the start, up to the shift's end.
std::vector<int32_t> notes_of_shift(bool ripple, int16_t staff, EntryPlace start, LyricName lyric) {
    std::vector<int32_t> notes;
    for (std::optional at = start; (at = NextSungNote(staff, *at, 1));) {
        notes.push_back(at->entry);
        if (!ripple && !AssignmentOf(at->entry, lyric)) break;
    }
    return notes;
}

struct ClonedSyllable {
    int32_t entry;
    LYRDATA assignment;
};

void read_for_cloning(CopyPair staff, CopyPair measure, int16_t layer, LyricName lyric,
                      std::vector<ClonedSyllable>& cloned) {
    TGRAF from, to;
    if (!from.fetch_GHFRAME(staff.from, measure.from, layer) ||
        !to.fetch_GHFRAME(staff.to, measure.to, layer))
        return;
    for (int16_t i = 0; i < from.CountEntries(); ++i) {
        const TENTRY& entry = *from.entry(i);
        const TENTRY* target = to.entry(to.elldur_tgf(entry.elldur, entry.IsGraceNote()));
        if (const auto assignment = AssignmentOf(entry.entnum, lyric); assignment && target)
            cloned.push_back({target->entnum, *assignment});
    }
}

class LyricShiftBox : public KCTamsorDialog {
public:
    LyricShiftBox() : KCTamsorDialog(29353) {}

private:
    static constexpr int16_t kDirection = 6;

    bool OnInitDialog() override {
        SetTamsorPopupByIndex(dialog(), kDirection, LyShiftDir == 1 ? 1 : 2, false);
        CheckRadioButton(kShiftToTheEnd, kShiftTextUnderNotes, LyShiftMode);
        return true;
    }
    void OnOK() override {
        LyShiftDir = int16_t(GetTamsorPopupIndex(dialog(), kDirection));
        LyShiftMode = LyricShiftMode(WhichRadioIsChecked(kShiftToTheEnd, kShiftTextUnderNotes));
        KCTamsorDialog::OnOK();
    }
};

}  // namespace

int32_t eELYshift(bool ripple, int16_t staff, EntryPlace start, LyricName lyric, int direction) {
    HENTRY first;
    if (!direction || !first.LoadEntry(start.entry)) return 0;
    std::vector<int32_t> notes = notes_of_shift(ripple, staff, start, lyric);
    const int32_t end = notes.empty() ? start.entry : notes.back();
    if (direction > 0 || TakesSyllable(first)) notes.insert(notes.begin(), start.entry);
    if (direction > 0) std::ranges::reverse(notes);
    for (size_t i = 1; i < notes.size(); ++i) MoveLyricDetails(notes[i], notes[i - 1], lyric);
    return end;
}

void CloneLyrics(const TMXREGION& source, const TMXMUSICPOINT& destination, LyricName lyric) {
    if (source.start.measure == destination.measure && source.start.slot == destination.slot) return;
    std::vector<ClonedSyllable> cloned;
    for (const CopyPair staff : PairStaves(source, destination)) {
        if (BASELINES line; line.LoadLyricBaselinesRecord(lyric.tag, 0, staff.from, lyric.number) >= 0)
            line.SaveLyricBaselinesRecord(lyric.tag, 0, staff.to, lyric.number);
        for (const CopyPair measure : PairMeasures(source, destination))
            for (int16_t layer = 0; layer < kLayers; ++layer)
                if (!GetShowCurrentLayerOnly() || layer == GetCurrentLayer())
                    read_for_cloning(staff, measure, layer, lyric, cloned);
    }
    for (const auto& [entry, assignment] : cloned)
        if (!AssignSyllable(entry, lyric, assignment)) return;
}

void LyShiftEvent(LyricName lyric, EHPOINT click, bool nearest) {
    IMTRACKER cell;
    const int32_t entry = eEntryInfo().FindEntryAtMouse(click, nearest, GetClosestIMT(click, &cell));
    if (!entry) return;
    Edit edit(kUndoShiftLyric);
    LyricInst = cell.staff, LyricMeas = cell.measure;
    const bool forward = LyShiftDir == 1;
    if (LyShiftMode != kShiftTextUnderNotes)
        eELYshift(LyShiftMode == kShiftToTheEnd, cell.staff, {cell.measure, entry}, lyric, forward ? 1 : -1);
    else if (const auto clicked = AssignmentOf(entry, lyric))
        mass_LYalt(lyric, clicked->syllable, forward ? kLowerSyllables : kRaiseSyllables, true);
    UpdateHyphensAndWordExtensions(true, true, 0, true);
    edit.end();
    NewUpdateMusicView(kUpdateNow);
}

bool LyricShiftDialog() { return LyricShiftBox().DoModal(); }
