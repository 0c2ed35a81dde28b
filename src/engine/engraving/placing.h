#pragma once

#include <cstdint>
#include <vector>

#include "engine/records/units.h"

class EKeySig;
class LTGRAF;
class STAFFRANGELIST;
class TGRAF;
struct MusicPlace;
struct MEASRANGE;
struct TIMESIG;
enum MS_POSMODE : uint16_t;

// The stretch of a measure that a range takes in, both ends included.
struct TimesInMeasure {
    ODU from, to;
    TimesInMeasure(const MEASRANGE& range, int16_t measure);
};

// Gives every entry its horizontal position in the music of a measure. By time, or by the measure's beat
// chart in the modes that use one (measure 0 has none); `evenly` spreads the frame's own length instead of
// the metre's.
void scale_pos(LTGRAF& frame, const MusicPlace& place, const TIMESIG& metre, bool evenly, MS_POSMODE mode,
               int16_t measure, const EKeySig& key, bool manual_offsets = true);

// Whether the frame's only entry is a rest as long as the measure. Such a rest stands in the middle.
bool IsMeasureRest(const LTGRAF& frame, const TIMESIG& metre);
void CentreMeasureRest(LTGRAF& frame, OVPU width);

// The grace notes before an entry (or before the measure's end, at the index behind the last one): how far
// each stands left of it, the first one furthest. All accidentals have room.
std::vector<OVPU> GraceOffsets(const LTGRAF& frame, int16_t entry, const EKeySig& key);

// Whether the same notation holds through the whole measure: only then a sign can stand for it.
bool HasOneNotation(const STAFFRANGELIST& definitions);

// Notes give way to slashes, to their rhythm or to nothing where the staff says so. Only in copies for
// drawing.
void SetupAlternateNotation(TGRAF& frame, int16_t staff, int16_t measure, int16_t layer,
                            const STAFFRANGELIST& definitions, const TIMESIG& metre, const EKeySig& key);
