#include "engine/score/entries/entry_chain.h"

#include <algorithm>

#include "engine/score/entries/entry_details.h"
#include "engine/score/frames/cells.h"
#include "engine/score/frames/frame_records.h"

// Chains of a frame are short: looking through all that passed is quicker than any set. A link that leads to
// a higher number than all before can't lead back, and links mostly do.
bool EntryWalk::next() {
    if (next_ == 0) return false;
    const bool rises = seen_.empty() || next_ > highest_;
    if (!rises && std::ranges::find(seen_, next_) != seen_.end()) return false;
    if (!entry.LoadEntry(next_)) return false;
    seen_.push_back(next_);
    highest_ = std::max(highest_, next_);
    next_ = next_ == last_ ? 0 : entry.next;
    return true;
}

void ClipEntry(int32_t number) {
    HENTRY entry;
    if (number == 0 || !entry.LoadEntry(number)) return;
    const int32_t before = entry.prev, after = entry.next;
    entry.prev = entry.next = 0;
    entry.SaveEntry();
    HENTRY previous, next;
    const bool has_previous = before && previous.LoadEntry(before);
    const bool has_next = after && next.LoadEntry(after);
    if (has_previous && previous.next == number) {
        previous.next = has_next ? after : 0;
        previous.SaveEntry();
    }
    if (has_next && next.prev == number) {
        next.prev = has_previous ? before : 0;
        next.SaveEntry();
    }
}

void DeleteStoredEntry(int32_t number) {
    ClipEntry(number);
    HENTRY::DeleteEntry(number);
    DeleteAllEntryDetails(number);
}

void DeleteFrameEntries(uint16_t frame) {
    FRAMESPEC record;
    for (int16_t inci = 0; record.LoadFrameSpec(frame, inci); ++inci) {
        if (record.is_start_offset()) continue;
        for (EntryWalk walk(record.firstEntry, record.lastEntry); walk.next();)
            DeleteStoredEntry(walk.entry.entnum);
    }
}

bool del_GHFR(int16_t staff, int16_t measure, int16_t layer) {
    GFHOLD cell;
    if (layer < 0 || layer >= kLayers || !cell.LoadGFHOLD(staff, measure)) return false;
    const uint16_t frame = cell.frames[layer];
    if (!(cell.flags & kMirrorCell)) DeleteFrameEntries(frame);
    del_FRAME(staff, measure, frame);
    return true;
}

int32_t GetControlledEntry(const HENTRY& entry, HENTRY* out) {
    HENTRY follower;
    if (entry.flags & kVoice2 || !(entry.flags & kLaunchesVoice2) || !follower.LoadEntry(entry.next))
        return 0;
    if (!(follower.flags & kVoice2)) return 0;
    if (out) *out = follower;
    return follower.entnum;
}

int32_t GetControllerEntry(int32_t entry, HENTRY* out) {
    HENTRY found;
    if (!found.LoadEntry(entry) || !(found.flags & kVoice2)) return 0;
    std::vector<int32_t> seen;
    while (found.flags & kVoice2) {
        seen.push_back(found.entnum);
        if (std::ranges::find(seen, found.prev) != seen.end() || !found.LoadEntry(found.prev)) return 0;
    }
    if (out) *out = found;
    return found.entnum;
}

void ClipEntryChain(int32_t first, int32_t last) {
    HENTRY start, end, outside;
    if (!start.LoadEntry(first) || !end.LoadEntry(last)) return;
    const int32_t before = start.prev, after = end.next;
    if (before) {
        start.prev = 0;
        start.SaveEntry();
        if (outside.LoadEntry(before) && outside.next == first) {
            outside.next = HENTRY::ExistEntry(after) ? after : 0;
            outside.SaveEntry();
        }
    }
    if (after) {
        end.LoadEntry(last);  // it may be the first one, too
        end.next = 0;
        end.SaveEntry();
        if (outside.LoadEntry(after) && outside.prev == last) {
            outside.prev = HENTRY::ExistEntry(before) ? before : 0;
            outside.SaveEntry();
        }
    }
}
