#pragma once

#include <cstdint>
#include <map>
#include <memory>
#include <vector>

#include "engine/records/units.h"
#include "engine/score/pitch/transposition.h"
#include "engine/score/staves/staff_flags.h"
#include "engine/utility/owned_list.h"

class TGRAF;

// What staves of foreign files are.
enum ForeignStaffKind : int16_t {
    kForeignNotes = 0,
    kForeignTablature = 1,  // a staff of one line for each string
    kForeignRhythm = 2,     // no lines and signs, the notes on one height
};

// A staff of a foreign file: the staves that the document got for it, and the music of the measure that is
// being filled.
class HeldStaff {
public:
    static constexpr int kVoices = 8;  // on each staff

    HeldStaff(int16_t id, ForeignStaffKind kind, std::vector<int16_t> staves);
    virtual ~HeldStaff();

    const int16_t id;  // in the file
    const ForeignStaffKind kind;
    const std::vector<int16_t> staves;  // of the document, one for each string of tablature
    int16_t percent = 100;

    // The place of a voice's music. The height of a note, in half line spaces, tells the string of tablature.
    // -1 for a voice or a string that there isn't.
    int slot(int height, int voice) const;
    int16_t staff_of(int slot) const { return staves[size_t(slot / kVoices)]; }

protected:
    std::map<int, std::unique_ptr<TGRAF>> music_;  // by slot
};

// Readers number their staves from 1 on and add them in that order, so the search begins where this one must
// be.
template <class Staff>
Staff* FindHeldStaff(const Brightplay::fCList<Staff*>& staves, int16_t id) {
    constexpr int kPlaces = 64;
    const int place = id % kPlaces - 1 + (id & kPlaces ? 1 : 0);
    for (int i = place; id > 0 && i >= 0 && staves[i]; ++i)
        if (staves[i]->id == id) return staves[i];
    return nullptr;
}

// Beside clefs and metres.
inline constexpr uint16_t kHiddenOnRhythmStaff = kStaffHidesKeys | kStaffNoRepeatBars | kStaffNoBarlines |
                                                 kStaffNoNameInScore | kStaffRepeatsOnlyForced |
                                                 kStaffHidesMeasureNumbers | kStaffExpressionsOnlyForced;

// The first or last staff that the document has for it; 0 for an id that there isn't.
template <class Staff>
int16_t StaffInScore(const Brightplay::fCList<Staff*>& staves, int16_t id, bool last) {
    const Staff* staff = FindHeldStaff(staves, id);
    return !staff ? int16_t(0) : last ? staff->staves.back() : staff->staves.front();
}

struct ForeignStaffLook {
    ForeignStaffKind kind = kForeignNotes;
    uint16_t options = 0;  // StaffOption
    uint16_t name = 0;     // a text block
    STAFF_TRANSPOSITION transposition{};
    OVPU separation{};  // from the staff above; 0 takes the document's usual one
};
// A new staff below all others, within the caller's Edit. 0 when no number is free.
int16_t AppendForeignStaff(const ForeignStaffLook& look);
