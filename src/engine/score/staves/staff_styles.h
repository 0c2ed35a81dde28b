#pragma once

#include <cstdint>

#include "engine/containers/list.h"
#include "engine/score/staves/staff_record.h"
#include "engine/score/time/time_range.h"

struct STAFFSPEC;
struct TMXREGION;

// STAFFSTYLE::styleItems: which groups of settings the style sets.
enum StyleItem : uint16_t {
    kStyleSetsFullName = 0x0001,
    kStyleSetsShortName = 0x0002,
    kStyleSetsNotation = 0x0004,  // percussion, tablature or note shapes, and what belongs to them
    kStyleSetsLines = 0x0008,
    kStyleSetsTransposition = 0x0010,  // and the transposed clef
    kStyleSetsAlternateNotation = 0x0020,
    kStyleSetsStems = 0x0040,
    kStyleSetsFirstClef = 0x0080,
    kStyleSetsFullNamePosition = 0x0400,
    kStyleSetsShortNamePosition = 0x0800,
};

// STAFFSTYLE::styleFlags.
inline constexpr uint16_t kStyleTravels = 0x0002;  // its assignments go along with copied music
inline constexpr uint16_t kStyleInMenu = 0x0004;

// A setting that a style can leave alone.
enum StyleState : int16_t { kStyleOff = 0, kStyleOn = 1, kStyleUnset = 2 };

// A named set of staff settings that can be laid over a stretch of any staff.
struct STAFFSTYLE : STAFFSPEC_BASE {
    static constexpr int kNameSize = 48;  // a name of that length has no zero behind it

    uint16_t styleItems = 0;
    uint16_t staffFlagsMask = 0;  // the single flags that the style sets, here and in the next two
    uint16_t staffOptionsMask = 0;
    uint16_t stemSettingsMask = 0;
    uint16_t reserved = 0;
    uint16_t styleFlags = kStyleInMenu;
    char styleName[kNameSize] = {};

    STAFFSTYLE() = default;
    explicit STAFFSTYLE(int16_t style) { LoadStaffStyle(style); }
    bool LoadStaffStyle(int16_t style);
    bool SaveStaffStyle(int16_t style) const;
    static bool Sweep(int16_t& style);
    static int16_t GetNewStaffStyleCmper();

    int16_t GetStyleName(char* buffer, int16_t size) const;
    void SetStyleName(const char* name);

    StyleState GetFloatKey() const;
    StyleState GetFloatTime() const;
    StyleState GetFloatNoteheadFont() const;
    void SetShowNoteColors(StyleState state);
    void SetAlternateNotationStuff(bool on, const ALTNOTSTUFF& notation);
    // Keys and metres are kept for whole measures, so a style that sets one is too.
    bool IsFullMeasureStyle() const;
    bool Conflicts(const STAFFSTYLE& other) const;  // whether both set the same thing

    // Lays this style, number `style`, over a staff definition.
    void ApplyStyle(int16_t style, STAFFSPEC& definition) const;

    // Whether two styles differ in anything that they set.
    bool DeepDiff(int16_t number, int16_t other_number, const STAFFSTYLE& other) const;
    static bool DeepDelete(int16_t style);  // with its assignments in all parts
    static void DeleteDuplicates();
    bool ConvertToTmxR8v2(int16_t style);
    void ReverseBytes();
};
static_assert(sizeof(STAFFSTYLE) == 132);

// A style on a stretch of a staff.
struct STAFFSTYLE_ASSIGN {
    int16_t style = 0;
    int16_t reserved[5] = {};
    StoredRange range;  // up to measure 32767: also when measures are added

    STAFFSTYLE_ASSIGN() = default;
    STAFFSTYLE_ASSIGN(int16_t style, const MEASRANGE& range) : style(style), range(range) {}
    static bool Exist(int16_t staff, int16_t index);
    static bool Sweep(int16_t& staff);
    static bool IsStyleUsed(int16_t style);
    void ReverseBytes();
};
static_assert(sizeof(STAFFSTYLE_ASSIGN) == 24);

struct STAFFSTYLE_ASSIGN_REC {
    STAFFSTYLE_ASSIGN assignment;
    int16_t index = -1;  // where it was read; -1 = new
};

// The styles of one staff in the current part, by their start. Later starts and shorter ranges win.
class STAFFSTYLE_ASSIGN_LIST : public TMXLIST<STAFFSTYLE_ASSIGN_REC> {
public:
    STAFFSTYLE_ASSIGN_LIST() = default;
    explicit STAFFSTYLE_ASSIGN_LIST(int16_t staff);
    // May leave out what starts after the point.
    STAFFSTYLE_ASSIGN_LIST(int16_t staff, MEASPOINT point);
    // What lies in the range; `clip` cuts it to the range, `travelling` leaves out what stays behind in a
    // copy.
    STAFFSTYLE_ASSIGN_LIST(int16_t staff, const MEASRANGE& range, bool clip, bool travelling);

    void SaveStaffStyleAssignmentList(int16_t staff);
    static void DeleteStaffStyleAssignmentList(int16_t staff);
    static void DeleteIncident(int16_t staff, int16_t index);
    static void DeleteMatchingStylesFromParts(const STAFFSTYLE_ASSIGN& assignment, int16_t staff);
    // On all staves of all parts; by 0 deletes its assignments.
    static void ReplaceStyle(int16_t style, int16_t by);

    // Adds a style; what conflicts with it gives way. `warn` asks the user first, once.
    static bool AddStaffStyle(int16_t style, int16_t staff, const MEASRANGE& range, bool& warn,
                              bool own_transaction);
    bool MergeStaffStyleAssignmentList(int16_t staff, bool& changed) const;
    // In a part: back to what the score has. An empty region stands for the whole part.
    static bool ResetStylesToScore(const TMXREGION& region);

    // Measures or time come or go. True when something changed. Where time comes, those that set a key or a
    // metre stay on their measures.
    bool InsertMeasures(MEASPOINT point, int16_t count);
    bool DeleteMeasures(MEASPOINT point, int16_t count);
    bool InsertDuration(MEASPOINT point, ODU duration);
    bool DeleteDuration(MEASPOINT point, ODU duration);
    bool DeleteRange(const MEASRANGE& range);
};

// Frees the staves of a region from styles; true when there were any.
bool ClearStaffStylesFromRegion(const TMXREGION& region);
