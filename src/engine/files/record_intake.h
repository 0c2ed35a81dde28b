#pragma once

#include "engine/files/conversion.h"
#include "engine/files/segments.h"

class SegmentReader;
struct DetailRec;
struct OtherRec;

// Takes what a file holds into the current document, in all forms that documents had. Undo is suspended.
class RecordIntake {
public:
    RecordIntake(const FileVersions& versions, bool swapped) : versions_(versions), swapped_(swapped) {}

    // Reads a segment to its end. Kinds that documents don't have are passed over.
    ORVENA_ERROR take_segment(SegmentReader& segment, EFILE_SEG kind);

    // One record as older files have it, with a code in the place of its tag. False when it can't be stored.
    bool take(OtherRec record);
    bool take(DetailRec record);

    // Records without a tag are left out. The document can be used, but something is missing.
    bool lost_records() const { return lost_records_; }

private:
    template <class Record>
    void take_old_records(SegmentReader& segment);
    void take_others(SegmentReader& segment);
    void take_details(SegmentReader& segment);
    void take_entries(SegmentReader& segment);
    void take_graphics(SegmentReader& segment);
    bool is_taken(int16_t tag);

    FileVersions versions_;
    bool swapped_;
    bool lost_records_ = false;
};
