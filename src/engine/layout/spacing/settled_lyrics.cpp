// The hyphens and word extensions of lyrics follow from notes, syllables, barlines and the endings of
// repeats: they are renewed once, when an edit ends, around all that it has changed.
#include <algorithm>
#include <map>

#include "engine/engraving/items/lyric_lines.h"
#include "engine/layout/spacing/spacing.h"
#include "engine/layout/update.h"
#include "engine/records/entry_flags.h"
#include "engine/records/layout_options.h"
#include "engine/records/tags.h"
#include "engine/records/text_kinds.h"
#include "engine/score/marks/lyrics.h"
#include "engine/score/measures/measure.h"
#include "engine/score/time/regions.h"
#include "engine/store/notices.h"
#include "engine/store/options/option_variables.h"
#include "engine/store/tables/entry_pool.h"
#include "engine/store/undo/edit_changes.h"
#include "engine/store/undo/open_edit.h"

namespace {

// What lines depend on, beside entries.
constexpr int16_t kSungTags[] = {kCellTag,       kFrameTag,  kVerseTag,   kChorusTag,  kSectionTag,
                                 kSmartShapeTag, kVerseText, kChorusText, kSectionText};

// From the first to the last one, for each staff. None when only pitches or durations have changed.
class ChangedMeasures {
public:
    explicit ChangedMeasures(const EditChanges& edit) {
        edit.play(
            true,
            [this](const RecordAddress& record, RecordImage before, RecordImage after) {
                const auto measure = int16_t(record.number);
                is_sung_otherwise_ |= std::ranges::count(kSungTags, record.tag) ||
                                      (record.tag == kEntryTag && sounds(before) != sounds(after));
                if (lyric_text_kind(record.tag)) add_lost_syllable(record.tag, before);
                if (record.tag == kMusicMark || record.tag == kCellTag)
                    add(int16_t(record.number >> 16), measure);
                else if (record.tag == kMeasureTag && !record.part && ends_words(before) != ends_words(after))
                    add_all_staves(measure);
            },
            [this](MeasureMove move) {
                for (auto& [staff, range] : by_staff) range = {move(range.first), move(range.last)};
                add_all_staves(move.first), add_all_staves(int16_t(move.first + std::max<int>(move.by, 0)));
            });
        if (!is_sung_otherwise_) by_staff.clear();
    }

    struct Range {
        int16_t first, last;
    };
    std::map<int16_t, Range> by_staff;
    SungLyrics lost;  // of syllables that were changed or deleted

private:
    // 0 where there is no entry.
    static uint32_t sounds(RecordImage entry) {
        return entry.data() ? EntryPool::flags_in(entry) & (kValidEntry | kNoteEntry | kGraceNote) : 0;
    }
    // Its flags that do.
    static int ends_words(RecordImage measure) {
        const auto record = RecordOfImage<MeasSpecData>(measure);
        return record ? (record->flags1 & kClosingBarline) | (record->flags2 & kHasEnding) : 0;
    }

    void add_lost_syllable(int16_t tag, RecordImage before) {
        if (const auto syllable = RecordOfImage<LyricData>(before))
            lost.insert({tag, int16_t(syllable->lyric_number())});
    }
    void add(int16_t staff, int16_t measure) {
        Range& range = by_staff.try_emplace(staff, measure, measure).first->second;
        range = {std::min(range.first, measure), std::max(range.last, measure)};
    }
    void add_all_staves(int16_t measure) {
        is_sung_otherwise_ = true;
        for (const int16_t staff : AllStaves()) add(staff, measure);
    }

    bool is_sung_otherwise_ = false;
};

void settle_lyric_lines() {
    const EditChanges* edit = ChangesOfOpenEdit();
    if (!edit) return;
    uint16_t spaced = 0;
    const ChangedMeasures changed(*edit);
    for (const auto& [staff, range] : changed.by_staff)
        for (const int16_t measure :
             UpdateLyricLines(staff, range.first, std::min(range.last, CountMeasures()), changed.lost))
            if (DefaultLayoutOptions.switches & kSpaceLyrics)
                spaced |= ApplyAutomaticSpacing(measure, measure, staff);
    if (spaced && RecalcGlobals.autoUpdate) Force_UpdateLayout(false);
}

const Listener kSettlesLyricLines(notices::edit_ends, Turn::kEngine, settle_lyric_lines);

}  // namespace
