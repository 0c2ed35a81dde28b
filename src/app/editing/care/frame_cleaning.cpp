#include "app/editing/care/entry_set.h"
#include "app/editing/care/integrity.h"
#include "app/editing/care/status_dialog.h"
#include "engine/records/tags.h"
#include "engine/score/entries/entry_chain.h"
#include "engine/score/frames/cells.h"
#include "engine/score/frames/frame_records.h"
#include "engine/store/tables/others.h"
#include "engine/utility/texts/texts.h"
#include "texts/10220-integrity-check.h"

namespace {

// Each frame claims its entries. One of music can't have those of another; a mirror shows any.
class FrameCleaner {
public:
    explicit FrameCleaner(CLEANUP_STATS& stats) : stats_(stats), in_a_cell_(UINT16_MAX + 1) {
        for (int16_t staff = 0, measure = 0; GFHOLD::SweepGFHOLD(staff, measure);)
            if (const GFHOLD cell(staff, measure); !(cell.flags & kMirrorCell))
                for (const uint16_t frame : cell.frames) note_ends(frame);
    }

    void clean_cell(int16_t staff, int16_t measure) {
        const GFHOLD before(staff, measure);
        GFHOLD cell = before;
        is_mirror_ = cell.flags & kMirrorCell;
        for (int16_t layer = 0; layer < kLayers; ++layer) {
            uint16_t& frame = cell.frames[layer];
            if (!frame) continue;
            const Outcome outcome = clean_frame(frame);
            if (outcome == kSound) continue;
            stats_.touched_frames.push_back({measure, staff, layer});
            stats_.frames_repaired += outcome != kMissing;
            if (outcome != kMended) frame = 0;
        }
        if (cell == before) return;
        cell.SaveGFHOLD(staff, measure);
        ++stats_.cells_repaired;
    }

    void delete_unclaimed_entries() {
        for (int32_t entry = 0; (entry = GetNextEntryNumber(entry));) {
            if (owned_.has(entry) || mirrored_.has(entry)) continue;
            DeleteStoredEntry(entry);
            ++stats_.entries_deleted;
        }
    }

private:
    enum Outcome { kSound, kMended, kDropped, kMissing };

    void note_ends(uint16_t frame) {
        FRAMESPEC record;
        for (int16_t inci = 0; frame && record.LoadFrameSpec(frame, inci); ++inci)
            if (!record.is_start_offset()) firsts_.add(record.firstEntry), lasts_.add(record.lastEntry);
    }

    Outcome clean_frame(uint16_t frame) {
        // Its records stay: they are those of the cell that had it first.
        if (in_a_cell_[frame]) return kDropped;
        int kept = 0, dropped = 0, mended = 0;
        FRAMESPEC record;
        for (int16_t inci = 0; record.LoadFrameSpec(frame, inci); ++inci) {
            if (record.is_start_offset()) continue;
            const FRAMESPEC before = record;
            if (!claim_entries(record)) {
                DeleteOther(kFrameTag, frame, inci--);
                ++dropped;
                continue;
            }
            ++kept;
            if (record.firstEntry != before.firstEntry || record.lastEntry != before.lastEntry)
                mended += record.SaveFrameSpec(frame, inci);
        }
        if (!kept) {
            DeleteFrameRecords(frame);
            return dropped ? kDropped : kMissing;
        }
        in_a_cell_[frame] = true;
        return dropped || mended ? kMended : kSound;
    }

    // Its ends become those of what it could claim. False when that is nothing.
    bool claim_entries(FRAMESPEC& record) {
        if (HENTRY::ExistEntry(record.firstEntry)) {
            record.lastEntry = claim_chain(record.firstEntry, record.lastEntry, &HENTRY::next, firsts_);
        } else {
            record.firstEntry = claim_chain(record.lastEntry, 0, &HENTRY::prev, lasts_);
        }
        return record.firstEntry && record.lastEntry;
    }

    // Answers the last one that it got. A frame that has lost its end stops where another one begins, or it
    // would swallow the rest of its staff.
    int32_t claim_chain(int32_t from, int32_t to, int32_t HENTRY::*link, const EntrySet& starts_of_frames) {
        int32_t reached = 0;
        for (HENTRY entry; from && (!reached || reached != to) && entry.LoadEntry(from); from = entry.*link) {
            if (is_mirror_) {
                mirrored_.add(from);
            } else if ((reached && starts_of_frames.has(from)) || !owned_.add(from)) {
                break;
            }
            reached = from;
        }
        return reached;
    }

    CLEANUP_STATS& stats_;
    std::vector<bool> in_a_cell_;
    EntrySet firsts_, lasts_;  // of the frames of music
    EntrySet owned_, mirrored_;
    bool is_mirror_ = false;
};

}  // namespace

OD_STAT CleanFrames(CLEANUP_STATS& stats, PassStatus& status) {
    CountedPass pass(status, kCheckingFrames);
    FrameCleaner cleaner(stats);
    for (int16_t staff = 0, measure = 0; GFHOLD::SweepGFHOLD(staff, measure);) {
        if (const OD_STAT stop = pass.step()) return stop;
        cleaner.clean_cell(staff, measure);
    }
    cleaner.delete_unclaimed_entries();
    return OD_STAT_CONTINUE;
}
