#include "engine/engraving/notes/note_colors.h"

#include "engine/graphics/contexts/gstate.h"
#include "engine/score/entries/entry.h"

namespace {

constexpr uint16_t kFilledHead = 207;
constexpr int16_t kPassPercents[] = {100, 94, 86, 80, 90};
constexpr int16_t kFilledPasses = 2, kOpenPasses = std::size(kPassPercents);

bool is_unlinked(const TENTRY& entry, int16_t note) {
    if (!GetUseLinkedColoring() || size_t(note) >= entry.noteInfo.size()) return false;
    const int16_t alteration = entry.noteInfo[size_t(note)].noteAlterIndex;
    if (alteration < 0) return false;
    const LINK_STATE state = NOTEALTER::GetLinkState(entry.entnum, alteration);
    return state != kLinked && state != kNoLink;
}

}  // namespace

NoteColor::NoteColor(const TENTRY& entry, int16_t note) {
    if (!GState::CurGState.IsScreen()) return;
    const bool selected = entry.GetNoteSelected(note);
    stands_out_ = selected || is_unlinked(entry, note);
    if (stands_out_)
        SetTrueOrvenaColorFromItem(selected ? ECI_SELECTION : ECI_UNLINKED, entry.visibility & kShownShaded,
                                   false);
}

ECOLOR GetNoteColor(const KCNoteColors& colors, int i) {
    if (i < 0 || i >= kPitchClasses) return OrvenaColor();
    return {colors.red[i], colors.green[i], colors.blue[i]};
}
ECOLOR GetMIDIKeyNumberColor(const KCNoteColors& colors, int16_t key) {
    return GetNoteColor(colors, key % kPitchClasses);
}

int16_t GetNumberDrawPasses(bool in_passes, uint16_t notehead) {
    return !in_passes ? int16_t(1) : notehead == kFilledHead ? kFilledPasses : kOpenPasses;
}
int16_t GetPassPercent(int16_t pass, uint16_t notehead) {
    if (pass < 1 || pass > kOpenPasses) return 100;
    const bool last = pass == GetNumberDrawPasses(true, notehead);
    return last ? kPassPercents[kOpenPasses - 1] : kPassPercents[pass - 1];
}
