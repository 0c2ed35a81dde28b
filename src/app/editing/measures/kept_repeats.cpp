#include "app/editing/measures/kept_repeats.h"

#include "engine/score/measures/measure.h"
#include "engine/score/measures/repeats.h"
#include "engine/store/current_document.h"
#include "engine/store/record_kinds.h"
#include "engine/store/tables/others.h"

namespace {

// Whether the repeat that is open there gets its bar behind.
bool is_closed_from(int16_t measure) {
    for (; MSPEC::Exist(measure); ++measure) {
        const MSPEC record(measure);
        if (record.HasForwardRepeatBar()) return false;
        if (record.HasBackwardRepeatBar()) return true;
    }
    return false;
}

bool opens_repeat(int16_t first, int16_t last) {
    for (int16_t measure = last; measure >= first; --measure) {
        const MSPEC record(measure);
        if (record.HasBackwardRepeatBar()) return false;
        if (record.HasForwardRepeatBar()) return is_closed_from(int16_t(last + 1));
    }
    return false;
}

// The measure with the bar of a repeat, or of an ending, that began before; or 0.
int16_t find_closing_bar(int16_t first, int16_t last) {
    for (int16_t measure = first; measure <= last; ++measure) {
        const MSPEC record(measure);
        if (record.HasForwardRepeatBar() || RepeatEndingStart::Exist(measure)) return 0;
        if (record.HasBackwardRepeatBar()) return measure;
    }
    return 0;
}

void move_records(Goes goes, int16_t from, int16_t to) {
    for (const RecordKind& kind : RecordKinds())
        if (kind.item == kRepeatItem && kind.goes == goes && ExistOther(kind.tag, uint16_t(from)))
            MoveOthers(kind.tag, uint16_t(from), uint16_t(to));
}

}  // namespace

void KeepRepeatsAround(int16_t first, int16_t last) {
    const StCurrentPart score(0);
    if (MSPEC behind; behind.LoadMSPEC(int16_t(last + 1))) {
        if (opens_repeat(first, last)) behind.SetHasForwardRepeatBar(true);
        int16_t ending = behind.measure;
        if (RepeatEndingStart::Sweep(ending, false) && ending >= first &&
            RepeatEndingStart::GetEndingLastMeasure(ending) > last) {
            move_records(Goes::kWithItsStart, ending, behind.measure);
            behind.flags2 |= kHasEnding;
        }
        behind.SaveMSPEC();
    }
    const int16_t closing = find_closing_bar(first, last);
    if (MSPEC before; closing && before.LoadMSPEC(int16_t(first - 1)) && !before.HasBackwardRepeatBar()) {
        before.SetHasBackwardRepeatBar(true);
        before.flags2 |= MSPEC(closing).flags2 & kHasEnding;
        before.SaveMSPEC();
        move_records(Goes::kWithItsEnd, closing, before.measure);
    }
}
