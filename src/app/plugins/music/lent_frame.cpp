#include "app/plugins/music/lent_frame.h"

#include <algorithm>
#include <cstring>
#include <limits>
#include <map>
#include <memory>

#include "engine/records/far_limits.h"
#include "engine/score/pitch/percussion.h"
#include "engine/score/pitch/pitch.h"

namespace {

std::map<const EXTGFR10a*, std::unique_ptr<LentFrame>>& lent_frames() {
    static std::map<const EXTGFR10a*, std::unique_ptr<LentFrame>> frames;
    return frames;
}

EXENTRY public_entry(const TENTRY& entry, const EKeySig& key) {
    EXENTRY to = {};
    to.number = entry.entnum;
    to.duration = int16_t(entry.duration.value);
    to.offset = int16_t(entry.posOffset.value);
    to.flags = entry.flags;
    to.flags2 = entry.flags2;
    to.count = entry.numNotes;
    to.position = entry.elldur.value;
    to.length = entry.actdur.value;
    to.clef = entry.clef;
    const FETCH_TCD_PARAMS params(key, entry);
    for (int n = 0; n < entry.numNotes; ++n) {
        const ENOTE& note = entry.notes[n];
        int16_t alteration;
        const int16_t step = fetch_tcd(note, params, &alteration);
        to.notes[n] = {step, alteration, int16_t(note.id()), note.noteFlags};
    }
    return to;
}

EXTUPLET public_tuplet(const TupletRec& tuplet) {
    EXTUPLET to = {tuplet.first, tuplet.last, tuplet.inci, tuplet.span.value, {}};
    static_assert(sizeof(TupletData) == sizeof to.tuplet);
    std::memcpy(&to.tuplet, &tuplet.definition, sizeof to.tuplet);
    return to;
}

// Notes whose record says so are shown as their enharmonics, and stored as they were.
void keep_respelling(TENTRY& entry, const EKeySig& key) {
    const HENTRY stored(entry.entnum);
    for (int16_t n = 0; n < entry.numNotes; ++n) {
        if (!entry.GetSpellEnharmonically(n, true)) continue;
        const int16_t before = GetNoteOffset(stored, int16_t(entry.notes[n].id()));
        if (before < 0) continue;
        ENOTE shown = stored.notes[before];
        enharmonic(shown, key);
        if (shown.tcd != entry.notes[n].tcd) continue;
        entry.storedNotes[n] = stored.notes[before];
        entry.SetSpellEnharmonically(n, true);
    }
}

TENTRY engine_entry(const EXENTRY& from, const EKeySig& key) {
    TENTRY entry;
    entry.entnum = from.number;
    entry.duration = ODU(from.duration);
    entry.posOffset = OVPU(from.offset);
    entry.flags = from.flags;
    entry.flags2 = from.flags2;
    entry.elldur = within_limits(ODU(from.position));
    entry.actdur = within_limits(ODU(from.length));
    while (entry.numNotes < std::min<int>(from.count, kMostNotes)) {
        const EXNOTE& given = from.notes[entry.numNotes];
        ENOTE note{0, given.flags};
        if (!note.has(kNoteInUse)) break;
        note.set_id(given.id);
        AssembleTCD(note, given.step, given.alteration);
        entry.notes[entry.numNotes++] = note;
    }
    if (entry.entnum) keep_respelling(entry, key);
    return entry;
}

}  // namespace

LentFrame* LentFrame::find(const EXTGFR10a* record) {
    const auto found = lent_frames().find(record);
    return found == lent_frames().end() ? nullptr : found->second.get();
}

LentFrame& LentFrame::lend() {
    auto frame = std::make_unique<LentFrame>();
    const EXTGFR10a* record = &frame->record;
    return *(lent_frames()[record] = std::move(frame));
}

void LentFrame::give_back() { lent_frames().erase(&record); }

// A plug-in can leave out the last ones by itself.
int16_t LentFrame::count() const { return int16_t(std::clamp<int>(record.count, 0, int(entries_.size()))); }

void LentFrame::point_to_arrays() {
    record.entries = entries_.empty() ? nullptr : entries_.data();
    record.count = int16_t(entries_.size());
    record.tuplets = tuplets_.empty() ? nullptr : tuplets_.data();
    record.tuplet_count = int16_t(tuplets_.size());
}

void LentFrame::show(const TGRAF& music) {
    const StPercussion as_stored(false);
    const EKeySig key(record.staff, record.measure);
    entries_.clear();
    tuplets_.clear();
    for (int16_t i = 0; i < music.CountEntries(); ++i) entries_.push_back(public_entry(*music.entry(i), key));
    TupletRec tuplet;
    for (int16_t i = 0; music.GetTupletRec(i, tuplet); ++i) tuplets_.push_back(public_tuplet(tuplet));
    point_to_arrays();
}

TGRAF LentFrame::music() const {
    const EKeySig key(record.staff, record.measure);
    TGRAF music;
    const StPercussion as_stored(false);
    for (const EXENTRY& entry : entries())
        if (entry.flags & kValidEntry) music.AddTGFEntry(engine_entry(entry, key));
    return music;
}

bool LentFrame::insert(int index, int more) {
    constexpr int kMost = std::numeric_limits<int16_t>::max() - 1;
    const int size = count();
    if (index < 0 || index > size || more <= 0 || more > kMost - size) return false;
    entries_.resize(size);
    entries_.insert(entries_.begin() + index, more, EXENTRY());
    point_to_arrays();
    return true;
}

bool LentFrame::remove(int index, int fewer) {
    const int size = count();
    if (index < 0 || index >= size || fewer <= 0) return false;
    entries_.resize(size);
    const auto first = entries_.begin() + index, end = first + std::min(fewer, size - index);
    const bool launched_voice2 =
        std::any_of(first, end, [](const EXENTRY& entry) { return (entry.flags & kLaunchesVoice2) != 0; });
    // What is left of a second voice has nobody to start it.
    for (auto next = end; launched_voice2 && next != entries_.end() && next->flags & kVoice2; ++next)
        next->flags &= ~kVoice2;
    entries_.erase(first, end);
    tuplets_.clear();
    point_to_arrays();
    return true;
}
