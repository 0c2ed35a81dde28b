#include <algorithm>

#include "engine/score/entries/durations.h"
#include "engine/score/entries/entry_chain.h"
#include "engine/score/frames/frame.h"
#include "engine/score/pitch/pitch.h"

// Entries are found again, after a frame was rebuilt, by place, kind and order: several grace notes stand at
// one position.

void LTGRAF::PrepareForFindEntry(const TENTRY* entry, ODU& position, bool& grace, bool& voice2,
                                 int16_t& ordinal) {
    const bool same =
        entry->elldur == position && entry->IsGraceNote() == grace && entry->IsVoice2() == voice2;
    ordinal = same ? int16_t(ordinal + 1) : int16_t(0);
    position = entry->elldur;
    grace = entry->IsGraceNote();
    voice2 = entry->IsVoice2();
}

TENTRY* LTGRAF::FindEntryAtElDur(ODU position, bool voice2, bool grace, int16_t ordinal) {
    ODU group_position = -1;
    bool group_grace = false, group_voice2 = false;
    int16_t n = 0;
    for (int16_t i = 0; i < CountEntries() && entry(i)->is_valid(); ++i) {
        PrepareForFindEntry(entry(i), group_position, group_grace, group_voice2, n);
        if (std::abs((group_position - position).value) <= 1 && group_grace == grace &&
            group_voice2 == voice2 && n == ordinal)
            return entry(i);
    }
    return nullptr;
}

TENTRY* LTGRAF::FindFirstSelectedEntry(int16_t* index) {
    for (int16_t i = 0; TENTRY::selNotes && i < CountEntries() && entry(i)->is_valid(); ++i) {
        if (!entry(i)->IsSelectedEntry()) continue;
        if (index) *index = i;
        return entry(i);
    }
    return nullptr;
}

int16_t LTGRAF::FindPreviousAlteration(int16_t index, int16_t code, const EKeySig& key) const {
    for (int16_t i = int16_t(index < 0 ? CountEntries() - 1 : index - 1); i >= 0 && i < CountEntries(); --i) {
        const TENTRY& entry = *this->entry(i);
        const FETCH_TCD_PARAMS params(key, entry);
        for (int n = 0; entry.is_note() && n < entry.numNotes; ++n) {
            int16_t alteration;
            if (fetch_tcd(entry.notes[n], params, &alteration) == pitch_step(code)) return alteration;
        }
    }
    return 0;
}

bool LTGRAF::HasVisibleEntries(ODU from, ODU to) const {
    for (int16_t i = 0; i < CountEntries(); ++i) {
        const TENTRY& entry = *this->entry(i);
        if (entry.elldur >= from && entry.elldur <= to && !(entry.flags & kIgnoredEntry)) return true;
    }
    return false;
}

bool LTGRAF::CheckDurationsLegal() const {
    for (int16_t i = 0; i < CountEntries() && entry(i)->is_valid(); ++i)
        if (!legaldur(entry(i)->duration, nullptr, true)) return false;
    return true;
}

void LTGRAF::ClearNoteIDs() {
    for (TENTRY& entry : entries)
        for (ENOTE& note : entry.notes) note.set_id(kNoNoteID);
}

bool LTGRAF::ClipFrame() const {
    int16_t last = 0;
    while (NextEntry(last) >= 0) ++last;
    if (!entry(0)) return false;
    ClipEntryChain(entry(0)->entnum, entry(last)->entnum);
    return true;
}

void TGRAF::CopyPartialTGF(const LTGRAF& source, int16_t source_index, int16_t index, int16_t n) {
    n = std::min<int16_t>(n, int16_t(source.CountEntries() - source_index));
    if (source_index < 0 || index < 0 || n <= 0) return;
    if (CountEntries() < index + n && !SetTGFSize(int16_t(index + n))) return;
    for (int16_t i = 0; i < n && source.entry(int16_t(source_index + i))->is_valid(); ++i)
        *entry(int16_t(index + i)) = *source.entry(int16_t(source_index + i));
}
