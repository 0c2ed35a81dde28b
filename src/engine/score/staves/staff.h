#pragma once

#include <cstdint>

#include "engine/containers/list.h"
#include "engine/records/tags.h"
#include "engine/score/staves/staff_record.h"
#include "engine/score/time/time_range.h"

struct INSTUSED;
struct NAMEPOS;

// A staff as it is at a place in the score: its record with the staff styles laid over it there. `validRange`
// tells how far the same styles reach, so that a walk through the score reloads only when it leaves the
// range.
struct STAFFSPEC : STAFFSPEC_BASE {
    // A record that the staff, or one of its styles, has under its own number.
    struct Source {
        int16_t tag = 0;
        uint16_t cmper = 0;
        bool operator==(const Source&) const = default;
    };

    int16_t staffNumber = 0;
    Source noteShapes{kStaffNoteShapesTag};
    Source percussion{kStaffPercussionTag};
    Source fullNamePos{kFullNamePositionTag};
    Source abbrevNamePos{kShortNamePositionTag};
    MEASRANGE validRange;
    bool stylesApplied = false;

    STAFFSPEC() = default;
    explicit STAFFSPEC(int16_t staff) { LoadStaffSpec(staff); }
    STAFFSPEC(int16_t staff, int16_t measure, ODU odu) { LoadStaffSpec(staff, MEASPOINT(measure, odu)); }
    explicit STAFFSPEC(IU_TRACK_TYPE track);
    explicit STAFFSPEC(const INSTUSED& slot);

    // Without a point: the staff's own record alone. On a miss false, and the object has the defaults.
    bool LoadStaffSpec(int16_t staff);
    bool LoadStaffSpec(int16_t staff, MEASPOINT point);
    bool LoadStaffSpec(int16_t staff, int16_t measure, ODU odu) {
        return LoadStaffSpec(staff, MEASPOINT(measure, odu));
    }
    // The same staff at another point; costs nothing while the point is in the valid range.
    bool ReloadStaffSpec(MEASPOINT point);
    bool ReloadStaffSpec(int16_t measure, ODU odu) { return ReloadStaffSpec(MEASPOINT(measure, odu)); }
    bool ApplyStyles(int16_t staff, MEASPOINT point);
    // What holds before and after the valid range; false at the ends of the score.
    bool LoadPrevStaffSpec();
    bool LoadNextStaffSpec();
    bool SaveStaffSpec(int16_t staff) const;

    ORVENAFONT GetNoteheadFont() const;
    // Loads the note shapes that the staff uses into ShapeNotes; false when it uses ordinary noteheads.
    bool SetShapeNotes() const;
    void GetStaffNamePosition(bool abbreviated, NAMEPOS& out) const;

    // Makes staff 32767.
    static void CreateTapTempoStaff();
    // Writes a new staff; what isn't given has its default.
    bool CreateStaffSpecFromData(int16_t staff, const int16_t* clef, const int16_t* transposed_clef,
                                 const STAFF_TRANSPOSITION* transposition, const char* full_name,
                                 const char* short_name);
};
bool CreateStaffSpecFromData(int16_t staff, const int16_t* clef, const int16_t* transposed_clef,
                             const STAFF_TRANSPOSITION* transposition, const char* full_name,
                             const char* short_name);

// The scale step of a staff's middle line under a clef, counted from middle C.
int16_t CalcMidLine(int16_t clef, int16_t staff);

// The staves of a staff list at a place in the score; element i is that of slot i + 1.
class STAFFSPECLIST : public TMXLIST<STAFFSPEC> {
public:
    STAFFSPECLIST() = default;
    STAFFSPECLIST(uint16_t list, int16_t measure, ODU odu) { Load(list, measure, odu); }
    STAFFSPECLIST(const STAFFSPECLIST& other, int16_t measure, ODU odu) { Clone(other, measure, odu); }
    void Load(uint16_t list, int16_t measure, ODU odu);
    void Reload(int16_t measure, ODU odu);
    void Clone(const STAFFSPECLIST& other, int16_t measure, ODU odu);
};

// How far the same notation, or the same lines, go on. False when there is no such staff.
bool GetAlternateNotationRange(int16_t staff, MEASPOINT point, ALTNOTSTUFF& notation, MEASRANGE& range);
bool GetStafflineRange(int16_t staff, const MEASRANGE& within, STAFFLINES& lines, MEASRANGE& range);

// The definitions that hold in one measure, first to last, each with its stretch of the measure.
struct STAFFSPECRANGE {
    STAFFSPEC definition;
    MEASRANGE range;
};
class STAFFRANGELIST : public TMXLIST<STAFFSPECRANGE> {
public:
    bool LoadStaffRangeList(int16_t staff, int16_t measure);
    const STAFFSPEC& GetStaffSpec(ODU position) const;
};
