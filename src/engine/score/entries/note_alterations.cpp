#include "engine/score/entries/note_alterations.h"

#include <algorithm>

#include "engine/records/tags.h"
#include "engine/score/pages/parts.h"
#include "engine/score/whole_records.h"
#include "engine/store/current_document.h"
#include "engine/store/parts/linked_fields.h"
#include "engine/store/tables/entry_details.h"

// Two incis hold one alteration; the first word is the note's id. A last one without its second half counts
// as missing and is written over.

namespace {

constexpr LinkedFields kLinkedFieldsOfNoteAlterations[] = {
    {offsetof(NOTEALTER, flags), offsetof(NOTEALTER, flags), 1, kLinkAll, kNoteIsRespelled},
};

template <class Alteration>
constexpr EntryRecords kRecords{kNoteAlterationTag, 2};
template <>
constexpr EntryRecords kRecords<ACCIALTER>{kAccidentalAlterationTag, 2};

template <class Alteration>
Alteration default_for(int16_t note) {
    Alteration alteration;
    alteration.noteID = note;
    return alteration;
}

template <class Alteration>
bool load_at(int32_t entry, int16_t index, Alteration& out) {
    if (kRecords<Alteration>.load(entry, index, &out)) return true;
    out = Alteration();
    return false;
}

template <class Alteration>
int16_t load_for_note(int32_t entry, int16_t note, Alteration& out) {
    for (int16_t i = 0; load_at(entry, i, out); ++i)
        if (out.noteID == note) return i;
    out = default_for<Alteration>(note);
    return -1;
}

template <class Alteration>
int16_t save_for_note(int32_t entry, const Alteration& alteration) {
    Alteration stored;
    return kRecords<Alteration>.save(entry, load_for_note(entry, alteration.noteID, stored), &alteration);
}

template <class Alteration>
bool delete_of_note(int32_t entry, int16_t note) {
    Alteration stored;
    return kRecords<Alteration>.erase(entry, load_for_note(entry, note, stored));
}

template <class Alteration>
bool sweep(int32_t entry, int16_t& index) {
    if (kRecords<Alteration>.exists(entry, ++index)) return true;
    index = -1;
    return false;
}

}  // namespace

bool NOTEALTER::IsDefaultNoteAlter() const {
    NOTEALTER plain = default_for<NOTEALTER>(noteID);
    plain.reserved = reserved;
    return *this == plain;
}

bool NOTEALTER::IsDefaultNoteAlter(int32_t entry, int16_t note) {
    if (!IsDefaultNoteAlter()) return false;
    const int16_t current = CurrOrvenaDocClass::CurrentOrvenaPart;
    if (current == 0) SaveNoteAlter(entry, note, false);
    return std::ranges::all_of(ScoreAndParts(), [&](int16_t part) {
        const StCurrentPart scope(part);
        return part == current || NOTEALTER(entry, note).IsDefaultNoteAlter();
    });
}

int16_t NOTEALTER::LoadNoteAlter(int32_t entry, int16_t note) { return load_for_note(entry, note, *this); }
bool NOTEALTER::LoadNoteAlterByIncident(int32_t entry, int16_t index) { return load_at(entry, index, *this); }
int16_t NOTEALTER::SaveNoteAlter(int32_t entry, bool force) {
    NOTEALTER stored;
    return SaveNoteAlterByIncident(entry, load_for_note(entry, noteID, stored), force);
}
int16_t NOTEALTER::SaveNoteAlter(int32_t entry, int16_t note, bool force) {
    noteID = note;
    return SaveNoteAlter(entry, force);
}
int16_t NOTEALTER::SaveNoteAlterByIncident(int32_t entry, int16_t index, bool force) {
    const bool in_part = CurrOrvenaDocClass::CurrentOrvenaPart != 0;
    if (index < 0) {
        // What isn't to show everywhere starts from a default one.
        const bool everywhere = in_part == force;
        const NOTEALTER first = everywhere ? *this : default_for<NOTEALTER>(noteID);
        index = kRecords<NOTEALTER>.save(entry, -1, &first);
        if (index < 0 || everywhere) return index;
    }
    UnlinkChangedFields(kRecords<NOTEALTER>.key(entry, index), this, kLinkedFieldsOfNoteAlterations, force,
                        kLinkAll);
    return kRecords<NOTEALTER>.save(entry, index, this);
}
LINK_STATE NOTEALTER::GetLinkState(int32_t entry, int16_t index) {
    return GetFieldsLinkState(kRecords<NOTEALTER>.key(entry, index), kLinkedFieldsOfNoteAlterations);
}
void NOTEALTER::SetLinkState(LINK_STATE state, int32_t entry, int16_t index) {
    SetFieldsLinkState(state, kRecords<NOTEALTER>.key(entry, index), kLinkedFieldsOfNoteAlterations,
                       kLinkAll);
}
bool NOTEALTER::Exist(int32_t entry, int16_t note) {
    NOTEALTER stored;
    return load_for_note(entry, note, stored) >= 0;
}
bool NOTEALTER::Delete(int32_t entry) { return DeleteEntryDetailsMultiple(kNoteAlterationTag, entry); }
bool NOTEALTER::Delete(int32_t entry, int16_t note) { return delete_of_note<NOTEALTER>(entry, note); }
bool NOTEALTER::Sweep(int32_t entry, int16_t& index) { return sweep<NOTEALTER>(entry, index); }
bool NOTEALTER::SweepAll(int32_t& entry, int16_t& index) {
    return kRecords<NOTEALTER>.sweep(entry, index, true);
}

bool ACCIALTER::IsDefaultAcciAlter() const {
    ACCIALTER plain = default_for<ACCIALTER>(noteID);
    plain.reserved = reserved;
    return *this == plain;
}
int16_t ACCIALTER::LoadAcciAlter(int32_t entry, int16_t note) { return load_for_note(entry, note, *this); }
bool ACCIALTER::LoadAcciAlterByIncident(int32_t entry, int16_t index) { return load_at(entry, index, *this); }
int16_t ACCIALTER::SaveAcciAlter(int32_t entry) { return save_for_note(entry, *this); }
int16_t ACCIALTER::SaveAcciAlter(int32_t entry, int16_t note) {
    noteID = note;
    return SaveAcciAlter(entry);
}
int16_t ACCIALTER::SaveAcciAlterByIncident(int32_t entry, int16_t index) {
    return kRecords<ACCIALTER>.save(entry, index, this);
}
bool ACCIALTER::Delete(int32_t entry) { return DeleteEntryDetailsMultiple(kAccidentalAlterationTag, entry); }
bool ACCIALTER::Delete(int32_t entry, int16_t note) { return delete_of_note<ACCIALTER>(entry, note); }
bool ACCIALTER::Sweep(int32_t entry, int16_t& index) { return sweep<ACCIALTER>(entry, index); }
bool ACCIALTER::SweepAll(int32_t& entry, int16_t& index) {
    return kRecords<ACCIALTER>.sweep(entry, index, true);
}
