// Details of entries that plug-ins before 5.0.6 see in another way.
#include "app/plugins/records/general_kinds.h"
#include "engine/records/tags.h"
#include "engine/score/entries/note_alterations.h"
#include "engine/score/marks/chords.h"
#include "engine/store/tables/entries.h"

namespace plugins {

namespace {

// Noteheads and accidentals had one record in common.
struct OldNoteAlteration {
    int16_t note;
    uint16_t size;
    int16_t x, accidental_x;
    uint16_t character;
};
static_assert(sizeof(OldNoteAlteration) == sizeof(PXDetail));

class OldNoteAlterations : public RecordKind {
    static int32_t entry(const RecordCall& call) { return call.id.entry.entry; }
    static int16_t& place(const RecordCall& call) { return call.id.entry.place; }

    bool Load(const RecordCall& call, RecordReply& reply) const override {
        NOTEALTER head;
        const bool found = head.LoadNoteAlterByIncident(entry(call), place(call));
        if (!found && !reply.asks_for_size()) return false;
        const ACCIALTER accidental(entry(call), head.noteID);
        reply.put(OldNoteAlteration{head.noteID, head.size, head.horzOffset, accidental.horzOffset,
                                    head.character});
        return found;
    }
    bool Save(const RecordCall& call, const GivenRecord& given) const override {
        return given.is_given() && place(call) >= 0 && write(call, given);
    }
    bool Create(const RecordCall& call, const GivenRecord& given) const override {
        return write(call, given);
    }
    static bool write(const RecordCall& call, const GivenRecord& given) {
        OldNoteAlteration to = {};
        if (!HENTRY::ExistEntry(entry(call)) || !given.take(to)) return false;
        NOTEALTER head(entry(call), to.note);
        head.noteID = to.note, head.size = to.size, head.horzOffset = to.x, head.character = to.character;
        const int16_t written = place(call) < 0 ? head.SaveNoteAlter(entry(call))
                                                : head.SaveNoteAlterByIncident(entry(call), place(call));
        ACCIALTER accidental(entry(call), to.note);
        accidental.noteID = to.note, accidental.horzOffset = to.accidental_x;
        if (accidental.IsDefaultAcciAlter())
            ACCIALTER::Delete(entry(call), to.note);
        else
            accidental.SaveAcciAlter(entry(call));
        tell_entry_of_detail(kNoteAlterationTag, entry(call));
        if (written >= 0) place(call) = written;
        return written >= 0;
    }
    bool Delete(const RecordCall& call) const override { return EntryDetailGroups().Delete(call); }
    bool Step(const RecordCall& call, bool forward) const override {
        return EntryDetailGroups().Step(call, forward);
    }
    bool always_tells_size() const override { return false; }
};

// They knew neither fretboards nor how chords play: these stay.
class OldChords : public RecordKind {
    bool Load(const RecordCall& call, RecordReply& reply) const override {
        return EntryDetailGroups().Load(call, reply);
    }
    bool Save(const RecordCall& call, const GivenRecord& given) const override {
        constexpr uint16_t kBassStyles = kBassUnderLine | kBassAfterBar;
        ChordAssign to, stored;
        if (!given.is_given() || !given.take(to)) return false;
        if (stored.LoadChordAssign(call.id.entry.entry, call.id.entry.place)) {
            to.SetPlayFretboard(stored.GetPlayFretboard());
            to.SetUseLocalCapo(stored.GetUseLocalCapo());
            to.SetLocalCapoFretNum(stored.GetLocalCapoFretNum());
            to.fretboardWord = stored.fretboardWord;
            to.bassWord = uint16_t((to.bassWord & ~kBassStyles) | (stored.bassWord & kBassStyles));
        }
        return EntryDetailGroups().Save(call, {&to, sizeof to});
    }
    bool Create(const RecordCall& call, const GivenRecord& given) const override {
        return EntryDetailGroups().Create(call, given);
    }
    bool Delete(const RecordCall& call) const override { return EntryDetailGroups().Delete(call); }
    bool Step(const RecordCall& call, bool forward) const override {
        return EntryDetailGroups().Step(call, forward);
    }
    bool always_tells_size() const override { return false; }
};

}  // namespace

const RecordKind* EntryRecordsBefore506(uint32_t tag, RecordCall& call) {
    constexpr uint32_t kOldestNoteAlterations = PX_TAG('e', 'd', 'C', 'N');
    constexpr uint32_t kNoteAlterations = PX_GROUP('E', 2, 'c', 'n'), kChords = PX_GROUP('E', 2, 'C', 'h');
    if (!call.is_before(PX_VERSION_5_0_6)) return nullptr;
    if (tag == kChords) return &the_only<OldChords>();
    if (tag != kOldestNoteAlterations && tag != kNoteAlterations) return nullptr;
    call.tag = kNoteAlterationTag, call.incis = 2;
    return &the_only<OldNoteAlterations>();
}

}  // namespace plugins
