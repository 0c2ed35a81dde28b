#include "app/tools/lyrics/shifting.h"

#include <algorithm>
#include <set>
#include <vector>

#include "app/dialogs/dialog_class.h"
#include "app/dialogs/items/popups.h"
#include "app/tools/entry_search.h"
#include "app/tools/lyrics/assignments.h"
#include "app/tools/lyrics/lyric_edit_names.h"
#include "engine/engraving/items/lyric_lines.h"
#include "engine/layout/asks.h"
#include "engine/records/entry_flags.h"
#include "engine/reports/find_cells.h"
#include "engine/score/frames/frame.h"
#include "engine/score/frames/layers.h"
#include "engine/score/marks/baselines.h"
#include "engine/score/time/regions.h"
#include "engine/store/tables/entries.h"
#include "engine/store/undo/edits.h"

namespace {

// Whether a tie leads to it. Another voice has only so many entries in between.
bool SkipThisEntry(const HENTRY& entry) {
    HENTRY before = entry;
    for (int left = INT16_MAX; left > 0 && before.prev && before.LoadEntry(before.prev); --left)
        if ((before.flags & kVoice2) == (entry.flags & kVoice2))
            return eEscan_notes(before.entnum, kTieStart);
    return false;
}

bool takes_a_syllable(const HENTRY& entry, const HENTRY& start) {
    return entry.flags & kNoteEntry && (entry.flags & kVoice2) == (start.flags & kVoice2) &&
           !SkipThisEntry(entry);
}

// Behind the start, up to the shift's end. A damaged file's chain may be a ring.
std::vector<int32_t> notes_of_shift(bool ripple, const HENTRY& start, LyricName lyric) {
    std::vector<int32_t> notes;
    std::set<int32_t> seen{start.entnum};
    for (HENTRY at = start; at.next && seen.insert(at.next).second && at.LoadEntry(at.next);) {
        if (!takes_a_syllable(at, start)) continue;
        notes.push_back(at.entnum);
        if (!ripple && (!at.next || !AssignmentOf(at.entnum, lyric))) return notes;
    }
    if (!ripple) notes.clear();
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

bool eEscan_notes(int32_t entry, uint32_t flags) {
    const HENTRY stored(entry);
    if (!(stored.flags & kValidEntry) || !(stored.flags & kNoteEntry)) return false;
    for (const ENOTE& one : stored.notes) {
        if (!one.has(kNoteInUse)) break;
        if (!one.has(flags)) return false;
    }
    return true;
}

int32_t eELYshift(bool ripple, int32_t start, LyricName lyric, int direction) {
    HENTRY first;
    if (!direction || !first.LoadEntry(start)) return 0;
    std::vector<int32_t> notes = notes_of_shift(ripple, first, lyric);
    const int32_t end = notes.empty() ? start : notes.back();
    if (direction > 0 || takes_a_syllable(first, first)) notes.insert(notes.begin(), start);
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
        eELYshift(LyShiftMode == kShiftToTheEnd, entry, lyric, forward ? 1 : -1);
    else if (const auto clicked = AssignmentOf(entry, lyric))
        mass_LYalt(lyric, clicked->syllable, forward ? kLowerSyllables : kRaiseSyllables, true);
    UpdateHyphensAndWordExtensions(true, true, 0, true);
    edit.end();
    NewUpdateMusicView(kUpdateNow);
}

bool LyricShiftDialog() { return LyricShiftBox().DoModal(); }
