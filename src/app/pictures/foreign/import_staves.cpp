#include <map>
#include <span>

#include "app/pictures/foreign/foreign_texts.h"
#include "app/pictures/foreign/import_document.h"
#include "engine/score/frames/frame.h"
#include "engine/score/pitch/key.h"
#include "engine/score/staves/staff_flags.h"

namespace ImportDocumentLibrary {

namespace {

// An accidental holds for the later notes of its step that show none.
void carry_accidentals(TGRAF& music) {
    std::map<int, int> in_force;  // by the step
    for (int16_t i = 0; i < music.CountEntries(); ++i) {
        TENTRY& entry = *music.entry(i);
        for (ENOTE& note : std::span(entry.notes, size_t(entry.is_note() ? entry.numNotes : 0))) {
            const int step = pitch_step(note.tcd), alteration = pitch_alteration(note.tcd);
            const auto found = in_force.find(step);
            if (found == in_force.end()) {
                if (alteration) in_force[step] = alteration, note.set(kAccidentalShown, true);
            } else if (note.has(kAccidentalShown)) {
                found->second = alteration;
            } else {
                note.tcd = pitch_code(step, found->second);
            }
            if (note.has(kAccidentalForced) && !note.has(kTieEnd | kAccidentalFrozen))
                note.set(kAccidentalShown, true);
        }
    }
}

}  // namespace

// ---- a staff

int StaffListItem::layer_of(int slot) const { return layers[size_t(slot % kVoices)]; }

TGRAF* StaffListItem::GetTGraf(int16_t measure, int height, int voice, bool create) {
    const int place = slot(height, voice);
    if (place < 0 || layer_of(place) < 0) return nullptr;
    std::unique_ptr<TGRAF>& music = music_[place];
    if (!music && create) {
        music = std::make_unique<TGRAF>();
        music->fetch_GHFRAME(staff_of(place), measure, int16_t(layer_of(place)));
    }
    return music.get();
}

void StaffListItem::Store(int16_t measure, int slot) const {
    const auto found = music_.find(slot);
    if (found != music_.end() && found->second)
        found->second->SaveTGRAF(staff_of(slot), measure, int16_t(layer_of(slot)), nullptr, kCheckTieEnds,
                                 false, false, false);
}

void StaffListItem::Import(int16_t measure) {
    for (const auto& [slot, music] : music_) {
        if (!music) continue;
        const int16_t staff = staff_of(slot);
        music->tgf_resec(EKeySig(staff, measure));
        carry_accidentals(*music);
        music->SaveTGRAF(staff, measure, int16_t(layer_of(slot)), nullptr, kCheckTieEnds, false, true, false);
    }
    music_.clear();
}

OVPU StaffListItem::origin() const {
    constexpr OVPU kStringDistance = 36, kFiveLines = 120;
    return kind == kForeignTablature ? kStringDistance * int(staves.size()) : kFiveLines;
}

// ---- all

StaffListItem* StaffList::AddStaff(const ImportDocument& document, const ImportStaffStruct& wanted) {
    if (StaffListItem* there = FindStaff(wanted.id)) return there;
    uint16_t options = 0;
    const auto set = [&](StaffOption option, bool on) { options |= on ? option : 0; };
    set(kStaffHidesClefs, wanted.hides_clefs);
    set(kStaffHidesMetres, wanted.hides_metres);
    set(kStaffNoNameInScore, !wanted.shows_name);
    if (wanted.kind == kForeignRhythm) {
        options |= kHiddenOnRhythmStaff;
    } else {
        set(kStaffHasOwnKey, document.own_keys && wanted.own_key);
        set(kStaffHasOwnMetre, document.own_metres && wanted.own_metre);
    }
    const int16_t number = AppendForeignStaff(
        {.kind = wanted.kind,
         .options = options,
         .name = CreateForeignTextBlock(wanted.name, document.staff_name_font, kJustifyRight),
         .separation = wanted.separation});
    if (!number) return nullptr;
    auto item = std::make_unique<StaffListItem>(wanted.id, wanted.kind, std::vector{number});
    if (wanted.percent) item->percent = wanted.percent;
    items_.InsertAt(0, std::move(item));
    return items_[items_.count() - 1];
}

int16_t StaffList::Staff2Inst(int16_t id, bool last) const { return StaffInScore(items_, id, last); }

int16_t StaffList::Voice2Layer(int16_t id, int16_t voice) const {
    const StaffListItem* item = FindStaff(id);
    return item && voice >= 0 && voice < HeldStaff::kVoices ? item->layers[size_t(voice)] : int16_t(-1);
}

OVPU StaffList::GetStaffOriginOvpuY(int16_t id) const {
    const StaffListItem* item = FindStaff(id);
    return item ? item->origin() : OVPU(0);
}

void StaffList::Import(int16_t measure) {
    for (int32_t i = 0; i < items_.count(); ++i) items_[i]->Import(measure);
}

}  // namespace ImportDocumentLibrary
