#include <algorithm>
#include <unordered_set>

#include "engine/files/conversion/early/music_steps.h"
#include "engine/records/entry_flags.h"
#include "engine/records/rounding.h"
#include "engine/records/tags.h"
#include "engine/score/entries/entry_chain.h"
#include "engine/score/frames/frame_records.h"
#include "engine/store/file_forms/old_entries.h"
#include "engine/store/tables/details.h"
#include "engine/store/tables/entries.h"
#include "engine/store/tables/entry_details.h"
#include "engine/store/tables/others.h"

// Records of single notes named them by their pitch; now they go by an id.
void GiveNoteIDs_Tmx30a1(Conversion& document) {
    constexpr int16_t kOldNoteTag = 1074;
    if (document.skip_flags & kSkipNoteIDs) return;
    for (const int16_t tag : {kOldNoteTag, int16_t(kTieStartTag), int16_t(kTieEndTag)})
        for (eDetailKey key; key.SweepDetails(tag);) {
            DETAILBLOCK record;
            LoadDetail(key, &record);
            HENTRY entry(key.GetEntryNumber());
            const auto pitch = int16_t(record.words[0]);
            ENOTE* const end = entry.notes + std::clamp<int>(entry.numNotes, 0, kMostNotes);
            ENOTE* const note =
                std::find_if(entry.notes, end, [pitch](const ENOTE& n) { return n.tcd == pitch; });
            if (note == end) continue;
            if (note->id() == kNoNoteID) {
                for (ENOTE* each = entry.notes; each != end; ++each)
                    each->set_id(int(each - entry.notes) + 1);
                entry.SaveEntry();
            }
            record.words[0] = uint16_t(note->id());
            SaveDetail(key.tag, key.cmper1, key.cmper2, key.inci, &record);
        }
}

// One flag told of articulations and expressions.
void ConvertEntryFlags_Tmx30a1(Conversion&) {
    for (int32_t number = 0; (number = GetNextEntryNumber(number));) {
        HENTRY entry(number);
        if (!(entry.flags & kHasArticulations)) continue;
        if (!ExistEntryDetail(kArticulationAssignmentTag, number)) entry.flags &= ~kHasArticulations;
        if (ExistEntryDetail(kNoteExpressionTag, number)) entry.flags2 |= kHasNoteExpressions;
        entry.SaveEntry();
    }
}

// A frame could count in a time of its own, of which a quarter note had 600 parts or fewer.
void ConvertFrameDurations_Tmx30a1(Conversion&) {
    constexpr int kStandard = 600;
    struct OldFrame {
        int32_t first, last;
        uint16_t time_base, flags;
    };
    std::unordered_set<int32_t> converted;
    for (eOtherKey key; key.SweepOthers(kFrameTag);) {
        OldFrame frame;
        LoadOther(key, &frame);
        const int time_base = int16_t(frame.time_base);
        const uint32_t flags = uint32_t{frame.flags} << 16;
        if (flags & kFrameStartsLater || time_base == 0 || time_base == kStandard) continue;
        frame.time_base = 0;
        SaveOther(key.tag, key.cmper, key.inci, &frame);
        for (EntryWalk walk(frame.first, frame.last); walk.next();) {
            if (!converted.insert(walk.entry.entnum).second) continue;
            walk.entry.duration = saturated<int16_t>(walk.entry.duration * kStandard / time_base);
            walk.entry.SaveEntry();
        }
    }
}

void SortNotes_TmxR33(Conversion&) {
    for (int32_t number = 0; (number = GetNextEntryNumber(number));) {
        HENTRY entry(number);
        ENOTE* const end =
            std::ranges::find_if(entry.notes, [](const ENOTE& note) { return !note.has(kNoteInUse); });
        entry.numNotes = int16_t(end - entry.notes);
        std::stable_sort(entry.notes, end, is_lower_note);
        entry.SaveEntry();
    }
}
