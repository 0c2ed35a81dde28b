#include "app/tools/lyrics/assignments.h"

#include <algorithm>
#include <vector>

#include "engine/layout/spacing/spacing.h"
#include "engine/records/entry_flags.h"
#include "engine/score/entries/entry_measures.h"
#include "engine/score/marks/baselines.h"
#include "engine/score/marks/smart_shape_marks.h"
#include "engine/store/options/option_variables.h"
#include "engine/store/tables/entries.h"
#include "engine/store/tables/lyric_assignments.h"
#include "engine/store/undo/open_edit.h"
#include "engine/text/syllables.h"

namespace {

// -1 when there is none.
int16_t load_assignment(int32_t entry, LyricName lyric, LYRDATA& found) {
    for (int16_t inci = 0; found.LoadLyricData(lyric.tag, entry, inci); ++inci)
        if (found.lyric_number() == lyric.number) return inci;
    return -1;
}

void check_lyrics_flag(int32_t entry) {
    HENTRY stored;
    if (!stored.LoadEntry(entry)) return;
    stored.flags =
        LYRICS::ExistLyricAssignment(entry) ? stored.flags | kHasLyrics : stored.flags & ~kHasLyrics;
    stored.SaveEntry();
}

void delete_extension_from(int32_t entry, LyricName lyric) {
    for (const uint16_t number : LoadSmartShapeLyricMarks(entry)) {
        const SMARTSHAPE shape(number);
        const SS_LYRIC_ENDPT start = shape.GetLyricStartPt();
        if (shape.has(kKindIsWordExtension) && start.entry == entry &&
            LyricName{start.tag, start.lyric} == lyric)
            SMARTSHAPE::DeleteSmartShape(number);
    }
}

}  // namespace

std::optional<LYRDATA> AssignmentOf(int32_t entry, LyricName lyric) {
    LYRDATA found;
    return load_assignment(entry, lyric, found) < 0 ? std::nullopt : std::optional(found);
}

bool AssignSyllable(int32_t entry, LyricName lyric, LYRDATA assignment) {
    LYRDATA before;
    assignment.set_lyric_number(lyric.number);
    const int16_t inci = load_assignment(entry, lyric, before);
    if (inci >= 0 && before == assignment) return true;
    if (assignment.SaveLyricData(lyric.tag, entry, inci) < 0) return false;
    check_lyrics_flag(entry);
    if (!BASELINES::ExistLyricBaselinesRecord(lyric.tag, 0, 0, lyric.number))
        BASELINES{BaselineOfPiece(lyric).value}.SaveLyricBaselinesRecord(lyric.tag, 0, 0, lyric.number);
    return true;
}

bool UnassignSyllable(int32_t entry, LyricName lyric) {
    LYRDATA found;
    const int16_t inci = load_assignment(entry, lyric, found);
    if (inci < 0) return false;
    LYRDATA::DeleteLyricData(lyric.tag, entry, inci);
    check_lyrics_flag(entry);
    delete_extension_from(entry, lyric);
    return true;
}

void MoveLyricDetails(int32_t from, int32_t to, LyricName lyric) {
    while (const std::optional<LYRDATA> moved = AssignmentOf(from, lyric)) {
        if (moved->SaveLyricData(lyric.tag, to, -1) < 0) return;
        UnassignSyllable(from, lyric);
        check_lyrics_flag(to);
    }
}

void ResetWext(int32_t entry, LyricName lyric) {
    std::optional<LYRDATA> assignment = AssignmentOf(entry, lyric);
    if (!assignment || UseSmartWordExtensions) return;
    assignment->wordExt = 0;
    AssignSyllable(entry, lyric, *assignment);
}

EntryPlace eEdtscan(int16_t staff, EntryPlace from, LyricName lyric, int direction) {
    for (LayerWalk walk(staff, LayerOfEntry(staff, from.measure, from.entry), from, direction); walk.next();)
        if (walk.entry.flags & kHasLyrics && AssignmentOf(walk.entry.entnum, lyric)) return walk.place();
    return {};
}

int32_t mass_LYalt(LyricName lyric, int16_t syllable, LYALT_COMMAND command, bool clamp) {
    const bool renumbers = command == kRaiseSyllables || command == kLowerSyllables;
    const int last =
        clamp ? std::clamp(CountSyllables(lyric_text_kind(lyric.tag), uint16_t(lyric.number)), 1, INT16_MAX)
              : INT16_MAX;
    std::vector<int32_t> meant;
    LYRDATA assignment;
    int32_t entry = 0;
    for (int16_t inci = 0; assignment.SweepLyricData(lyric.tag, entry, inci);) {
        assignment.LoadLyricData(lyric.tag, entry, inci);
        if (assignment.lyric_number() != lyric.number) continue;
        if (renumbers ? assignment.syllable < syllable : assignment.syllable != syllable) continue;
        meant.push_back(entry);
        if (!renumbers) continue;
        assignment.syllable =
            int16_t(std::clamp(assignment.syllable + (command == kRaiseSyllables ? 1 : -1), 1, last));
        assignment.SaveLyricData(lyric.tag, entry, inci);
    }
    if (command == kUnassignSyllable)
        for (const int32_t one : meant) UnassignSyllable(one, lyric);
    return int32_t(meant.size());
}

int16_t GetHighestLyricNumber(int16_t tag) {
    int highest = 0;
    LYRDATA assignment;
    int32_t entry = 0;
    for (int16_t inci = 0; assignment.SweepLyricData(tag, entry, inci);)
        if (assignment.LoadLyricData(tag, entry, inci))
            highest = std::max(highest, assignment.lyric_number());
    return int16_t(highest);
}

int16_t GetLyricNumber(int16_t number) {
    return std::min(number, std::max<int16_t>(GetHighestVerseNumber(), 1));
}

void RespaceForLyrics(int16_t staff, int16_t first_measure, int16_t last_measure) {
    if (DefaultLayoutOptions.switches & kSpaceLyrics)
        ApplyAutomaticSpacing(first_measure, last_measure, staff);
}

void UpdateAroundSyllables(int16_t staff, int16_t first_measure, int16_t last_measure) {
    for (const int16_t measure : {first_measure, last_measure}) NoteChangedMusic(staff, measure);
    RespaceForLyrics(staff, first_measure, last_measure);
}
