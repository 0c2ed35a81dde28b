#pragma once

#include "engine/containers/list.h"
#include "engine/records/points.h"
#include "engine/records/rectangles.h"

class EROTATION;

// ---- bounds of drawn objects: EBOUNDRECT in OFIX, eFloatBoundRect in OVPU

bool IsEmpty(const EBOUNDRECT& r);
bool IsEmpty(const eFloatBoundRect& r);
void Union(EBOUNDRECT& r, const EBOUNDRECT& other);
// Puts the edges in order; false for the empty one.
bool NormalizeBoundRect(EBOUNDRECT& r);
// Nothing happens to the empty one, nor by a ratio of equal numbers or over 0.
void ScaleRect(EBOUNDRECT& r, int32_t numerator, int32_t denominator);
void ScaleRect(EBOUNDRECT& r, int32_t x_num, int32_t x_den, int32_t y_num, int32_t y_den);
void ScaleRect(eFloatBoundRect& r, int32_t numerator, int32_t denominator);

// To the nearest unit. An edge that is empty stays it: the least or the largest number.
ERECT GetRectOVPU(const EBOUNDRECT& r);
ERECT GetRectOVPU(const eFloatBoundRect& r);
EBOUNDRECT GetRectOFIX(const eFloatBoundRect& r);

// At the current scaling, from the page's origin (hard) or in the window (device).
EBOUNDRECT HardToOFIXRect(const EHRECT& r);
EHRECT OFIXToHardRect(const EBOUNDRECT& r);
EBOUNDRECT DeviceToOFIXRect(const EHRECT& r);
EHRECT OFIXToDeviceRect(const EBOUNDRECT& r);

// What a drawn object is; a label only.
enum EOBJTYPE : int32_t {
    kObjectAny = 0,
    kObjectPage = 1,
    kObjectSystem = 2,
    kObjectTextBlock = 3,
    kObjectOssia = 4,
    kObjectClef = 5,
    kObjectMeasureStack = 6,
    kObjectMeasureExpression = 7,
    kObjectStaffMeasure = 8,
    kObjectBeamedGroup = 9,
    kObjectBeam = 10,
    kObjectArticulation = 11,
    kObjectNoteExpression = 12,
    kObjectLyric = 13,
    kObjectChord = 14,
    kObjectFretboard = 15,
    kObjectTuplet = 16,
    kObjectStemAndHeads = 17,
    kObjectNotes = 18,  // with stem, flag, dots and accidentals
    kObjectEntry = 19,  // with all that hangs on it
    kObjectNotehead = 20,
    kObjectStem = 22,
    kObjectAccidental = 24,
    kObjectAccidentals = 25,
    kObjectNoteDots = 26,
    kObjectDots = 27,
    kObjectShape = 28,
    kObjectTimeSignature = 29,
    kObjectKeySignature = 30,
    kObjectStaffName = 31,
    kObjectRepeat = 32,
    kObjectEditedShape = 33,
    kObjectGroup = 34,
    kObjectGroupBracket = 35,
    kObjectTie = 36,
    kObjectMeasureNumber = 37,
};

// Gathers what the drawing between Start and End covers, and gives it to the object around it.
//
//     EOBJDATA chord;
//     chord.StartOrvenaObject(kObjectChord);
//     ... draw, or measure in a MeasureScope ...
//     chord.EndOrvenaObject();
//     use(chord.GetBoundRect());    // on the page: all scaling that was in force is counted in
class EOBJDATA {
public:
    EOBJDATA() = default;
    EOBJDATA(const EOBJDATA& other) noexcept;  // a copy is never open
    EOBJDATA& operator=(const EOBJDATA& other) noexcept;
    ~EOBJDATA();

    void StartOrvenaObject(EOBJTYPE type);
    void EndOrvenaObject(bool merge_into_parent = true);

    EOBJTYPE type() const { return type_; }
    bool open() const { return open_; }
    // While it is open: what the innermost object has gathered so far.
    EBOUNDRECT GetBoundRect() const { return GetRectOFIX(GetFloatBoundRect()); }
    eFloatBoundRect GetFloatBoundRect() const;
    ERECT GetERECT() const { return GetRectOVPU(bounds_); }

    void ScaleRect(int32_t numerator, int32_t denominator) { ::ScaleRect(bounds_, numerator, denominator); }

private:
    friend void UpdateOrvenaObject(EFLOAT, EFLOAT, EFLOAT, EFLOAT);
    void merge(const eFloatBoundRect& r, int32_t horizontal, int32_t vertical);
    void unhook();

    EOBJTYPE type_ = kObjectAny;
    eFloatBoundRect bounds_;
    EOBJDATA* parent_ = nullptr;
    int32_t horizontal_ = 0,
            vertical_ = 0;  // scaling that bounds_ is in, hundredths of a percent; 0: none yet
    bool open_ = false;
};

// Enlarge the innermost open object. Edges in any unit, in the current scaling, in any order.
void UpdateOrvenaObject(EFLOAT top, EFLOAT left, EFLOAT bottom, EFLOAT right);
void UpdateOrvenaObjectBoundRect(const EBOUNDRECT& r);
void UpdateOrvenaObjectBezier(const DPOINT* four_points);
// By a rectangle that is turned about a point.
void UpdateOrvenaObjectTurned(const EFRECT& r, FPOINT about, const EROTATION& rotation);
bool IsOrvenaObjectUpdateable();

// No object grows while this lives, but for shapes that begin meanwhile.
class SuspendObjects {
public:
    SuspendObjects();
    ~SuspendObjects();
    SuspendObjects(const SuspendObjects&) = delete;
    SuspendObjects& operator=(const SuspendObjects&) = delete;
};

// What the pieces of one entry cover.
struct ENTRYBOUNDRECTS {
    static constexpr int kNotes = 12;
    EBOUNDRECT noteheads[kNotes];
    EBOUNDRECT notes;
    EBOUNDRECT entry;
    EBOUNDRECT accidental[kNotes];
    EBOUNDRECT accidentals;
    EBOUNDRECT dot[kNotes];
    EBOUNDRECT dots;
    EBOUNDRECT notes_and_all;  // kObjectNotes
    EBOUNDRECT whole;          // kObjectEntry
    TMXLIST<EOBJDATA> attached;

    void ScaleRects(int32_t numerator, int32_t denominator);
};

// Places on the device that must be painted again.
class UpdateRectList : public TMXLIST<EHRECT> {
public:
    bool GetRect(int32_t index, EHRECT& r) const { return GetItem(index, r); }
    void AddRect(const EHRECT& r) { AddItem(r); }
    void AddRect(const EBOUNDRECT& r);
    // Into the first rectangle that it meets, if the union covers no more than the two; else as a new one.
    void MergeRect(const EHRECT& r);
    void MergeRect(const EBOUNDRECT& r);
};
