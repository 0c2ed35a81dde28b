#include "app/pictures/foreign/import_document.h"

#include <climits>
#include <cstdlib>
#include <utility>

#include "app/editing/measures/measures.h"
#include "app/editing/notes/articulation_places.h"
#include "app/pictures/foreign/import_note.h"
#include "app/shell/message_bar.h"
#include "engine/score/entries/tuplets.h"
#include "engine/score/frames/frame.h"
#include "engine/score/measures/measure.h"
#include "engine/store/options/option_variables.h"

namespace ImportDocumentLibrary {

ImportDocument::ImportDocument() : staff_name_font(OrvenaFonts[kFontStaffNames]) {}
ImportDocument::~ImportDocument() = default;

PAGEFORMAT PlainPageFormat(PageMargins margins) {
    PAGEFORMAT format;
    format.leftPage = format.rightPage = margins;
    format.systemTop = format.systemDistance = format.firstPageTop = 0;
    format.useFirstSystem = format.firstSystemTop = format.firstSystemLeft = 0;
    return format;
}
PAGEFORMAT ImportDocument::GetPageFormat() const { return PlainPageFormat({-32, 82, 32, -72}); }

bool ImportDocument::MeasureNeeded(int16_t wanted) {
    if (wanted > CountMeasures()) AddMeasures({.count = wanted - CountMeasures(), .lay_out = false});
    return MSPEC::Exist(wanted);
}

// ---- music

TGRAF* ImportDocument::StaffNeeded(int16_t id, int16_t wanted, int16_t voice) {
    StaffListItem* item = staves.FindStaff(id);
    if (finished_ || !item || !MeasureNeeded(wanted)) return nullptr;
    if (held_measure_ != wanted) ImportStaves();
    held_measure_ = wanted;
    return item->GetTGraf(wanted, 0, voice, true);
}

void ImportDocument::ImportStaves() {
    if (!held_measure_) return;
    ImportPostItems(false);
    staves.Import(std::exchange(held_measure_, int16_t(0)));
}

TGRAF* ImportDocument::held_music(int16_t id, int16_t wanted, int16_t voice) const {
    StaffListItem* item = wanted == measure && wanted == held_measure_ ? staves.FindStaff(id) : nullptr;
    return item ? item->GetTGraf(wanted, 0, voice, false) : nullptr;
}

TENTRY* ImportDocument::FindEntryByNumber(int16_t id, int16_t wanted, int32_t number) const {
    for (int16_t voice = 0; number && voice < HeldStaff::kVoices; ++voice)
        if (TGRAF* music = held_music(id, wanted, voice))
            if (TENTRY* found = music->entry(music->SearchTGF(number))) return found;
    return nullptr;
}

TENTRY* ImportDocument::FindLastEntry(int16_t id, int16_t wanted, int16_t voice) const {
    TGRAF* music = held_music(id, wanted, voice);
    return music ? music->entry(int16_t(music->CountEntries() - 1)) : nullptr;
}

TENTRY* ImportDocument::FindEntry(int16_t id, int16_t wanted, int16_t voice, int16_t key, bool exact) const {
    TGRAF* music = held_music(id, wanted, voice);
    if (!music) return nullptr;
    TENTRY* nearest = nullptr;
    int least = exact ? 1 : INT_MAX;
    for (int16_t i = 0; TENTRY* entry = music->entry(i); ++i)
        if (const int distance = std::abs(placement_key(*entry) - key); distance < least)
            nearest = entry, least = distance;
    return nearest;
}

// ---- what hangs on it

void ImportDocument::ImportPostItems(bool last_time) {
    PROGRESSDATA progress;
    if (last_time) finished_ = true, progress.StartMassEdit(nullptr, items_.count());
    for (int32_t i = 0; i < items_.count();) {
        if (last_time) progress.EditProgress(0, 1, 0, 0);
        if (items_[i]->Execute(*this, last_time))
            items_.DeleteAt(i + 1);
        else
            ++i;
    }
}

bool ImportDocument::NewArticulation(TENTRY& entry, int16_t definition, OVPU x, OVPU y) const {
    if (AttachArticulation(entry.entnum, definition, x, y) < 0) return false;
    entry.flags |= kHasArticulations;
    return true;
}

int16_t ImportDocument::MakeTuplet(TENTRY& entry, const TUPLETDEF& tuplet) const {
    entry.flags |= kHasTuplets;
    return tuplet.CreateTupletDef(entry.entnum);
}

}  // namespace ImportDocumentLibrary
