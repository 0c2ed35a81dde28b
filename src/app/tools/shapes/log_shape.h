#pragma once

#include <optional>

#include "engine/engraving/shapes/draw_context.h"

struct TMXREGION;

// What a handle of a segment stands for.
enum SSTRACKPART : int32_t {
    kNoShapePart = 0,
    kStartPart = 1,  // the shape's, or the system's edge where it began before
    kEndPart = 2,
    kWholePart = 3,
    kFirstControlPart = 4,
    kSecondControlPart = 5,
    kContourPart = 6,  // both
    kOpeningBeforeEndPart = 7,
    kOpeningBehindStartPart = 8,
    kPeakPart = 9,
};

// A place in the units of a staff of the current page, which may be asked for in those of another one.
struct StaffPoint {
    EPOINT at;
    STAFF_ASPECT aspect;

    static StaffPoint FromDevice(EHPOINT place, STAFF_ASPECT aspect);
    EPOINT in(STAFF_ASPECT other) const;
    EHPOINT device() const;
};

// Which control values follow a move.
struct ControlMove {
    bool sideways = false;  // the contour does too
    bool mirrored = false;  // the other control point does too, the opposite way along the slur
};

// The copy of a shape that one edit works on, as it lies on one system. It is loaded when the edit begins, so
// it is never stale. Places and distances are in the units of its staff.
struct LOGSHAPE {
    ShapeSegment segment;
    SSTRACKPART trackPart = kNoShapePart;

    // As of the latest Resolve.
    SEGMENT_POINTS points{};
    STAFF_ASPECT aspect{};
    SS_CONTEXT context{}, endContexts[2]{};
    bool breakHolds[2]{};  // that edge of the system was set by hand

    // None when it is gone, or isn't shown on that system.
    static std::optional<LOGSHAPE> Load(uint16_t shape, uint16_t centre, int16_t system, SSTRACKPART part);
    bool Resolve();
    // Within an Edit. Whether the document has changed.
    bool SaveLogShape() const;

    SMARTSHAPE& shape() { return segment.shape; }
    const SMARTSHAPE& shape() const { return segment.shape; }
    SSTERMSEG& term(ShapeSide side) { return side == kShapeStart ? shape().start : shape().end; }
    ShapeSide tracked() const { return trackPart == kStartPart ? kShapeStart : kShapeEnd; }
    bool TrackingTerminator() const { return tracks_a_side() && segment.has(tracked()); }
    bool TrackingBreak() const { return tracks_a_side() && !segment.has(tracked()); }
    bool TrackingControlPts() const { return trackPart >= kFirstControlPart; }
    // Curves and glissandi go where the mouse goes.
    bool DisableAutoConstrain() const;

    // ---- after an end has moved

    // Swaps the ends if the start has come behind the end. `mouse` decides between two on one entry.
    void SortSmartEnds(EHPOINT mouse);
    // Goes to the system on which the tracked end lies now, and resolves the segment there.
    bool UpdateLogPartCode();
    void CheckVertSync();

    // ---- what the ends hang on (attaching.cpp)

    void SetEntryEnd(ShapeSide side, const SS_ENTRY_ENDPT& entry);
    // A slur whose ends come to be drawn at these places, over or under other notes, hangs on those.
    void MeetNotes(const EPOINT (&places)[2]);
    // Brings the end to the next note; false when there is none in this measure or the next.
    bool AutoEntryAttach();
    // When an end hangs on another note than it did, ends and curve are shaped anew. Whether so.
    bool CheckNewEntryAttach(const LOGSHAPE& before);
    // An end on an entry or a syllable comes to be drawn at this place.
    void AdjustTermEntryOffset(ShapeSide side, EPOINT place);
    // An end on a measure comes to the time and height of this place, in the staff that it has.
    void AdjustMeasAttachedTermPt(ShapeSide side, const StaffPoint& place, int16_t system);
    // The time that a shape on measures spans.
    bool GetAttachmentRegion(TMXREGION& region) const;

    // ---- shaping by hand (shaping.cpp). All of these count from `points`.

    // Notes down how a slur has shaped itself, so that a change starts from what is seen.
    void FreezeSlurAdjustments();
    void NudgeSmartShape(EPOINT by);  // the whole segment
    void NudgeBreakPoint(EPOINT by);
    void NudgeControls(EPOINT by, ControlMove how);
    SSENDPTADJ& break_adjustment(ShapeSide side);

private:
    bool tracks_a_side() const { return trackPart == kStartPart || trackPart == kEndPart; }
    int32_t CompareSmartEnds(EHPOINT mouse) const;
    SSCTLPTADJ GetSmartShapeControls() const;
    SSCTLPTADJ& control_adjustment();
    void freeze_break(ShapeSide side);
};

// The time at a place of a cell. `overflow`: how far the place lies beside that time.
ODU IMTOvpuToODU(const IMTRACKER& cell, OVPU x, OVPU& overflow);
// On a head it is the time of that note: an octave line begun there takes the note along.
ODU TimeForShape(const IMTRACKER& cell, OVPU x, OVPU& overflow);
// How far above or below a staff with its nearest chord a place lies; the most without the notes it `needs`.
OVPU DistanceToMusic(const IMTREPORT& drawn, EHPOINT place, bool needs_notes);
// The measure's cell with the nearer music, for a place between the lines of two staves that show.
IMTRACKER CellOfNearerMusic(EHPOINT place, const IMTRACKER& nearest, bool needs_notes);

// The entry whose heads lie at a place of the view, or under or over it, in the layer of the one before;
// or else the nearest one if that is wanted. With its nearest note for kinds that hang on notes.
std::optional<SS_ENTRY_ENDPT> FindEntryForShape(EHPOINT place, bool nearest, const SMARTSHAPE_TYPE& type,
                                                const SS_ENTRY_ENDPT& before = {});

// A stored offset and a distance; it stops at the limits.
inline int16_t ShiftedOffset(int16_t offset, OVPU by) {
    return saturated<int16_t>(int64_t(offset) + by.value);
}
