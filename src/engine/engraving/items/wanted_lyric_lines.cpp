#include "engine/engraving/items/wanted_lyric_lines.h"

#include <algorithm>
#include <span>

#include "engine/score/frames/cells.h"
#include "engine/score/frames/frame.h"
#include "engine/score/marks/baselines.h"
#include "engine/score/marks/lyrics.h"
#include "engine/score/marks/smart_shape_marks.h"
#include "engine/score/measures/measure.h"
#include "engine/score/pages/systems.h"
#include "engine/store/options/option_variables.h"
#include "engine/store/tables/lyric_assignments.h"
#include "engine/text/syllables.h"

namespace {

struct Syllable {
    int16_t tag, lyric, vertOffset;
    SyllableEnd end;
};

// An entry as a singer sees it.
struct Sung {
    int16_t measure;
    int32_t entry = 0;  // 0 stands for a measure without music
    bool silent = true, grace = false;
    bool closes = false;  // the last one before a closing barline
    std::vector<Syllable> syllables{};
};

std::vector<Syllable> syllables_of(int32_t entry) {
    std::vector<Syllable> syllables;
    LYRICS lyric;
    for (int16_t i = 0; lyric.GetLyricAssignment(entry, i); ++i) {
        Syllable syllable{lyric.tag, int16_t(lyric.data.lyric_number()), lyric.data.vertOffset, {}};
        auto text = LockSyllable(lyric_text_kind(lyric.tag), uint16_t(syllable.lyric), lyric.data.syllable);
        if (!text) continue;
        NextSyllable(text->syllable, text->style, &syllable.end);
        syllables.push_back(syllable);
    }
    return syllables;
}

std::vector<Sung> voice_of(int16_t staff, int16_t layer, std::vector<uint16_t>* marked) {
    std::vector<Sung> voice;
    const int measures = CountMeasures();
    TGRAF frame;
    for (int16_t measure = 1; measure <= measures; ++measure) {
        if (!frame.fetch_GHFRAME(staff, measure, layer, false, nullptr, true) || !frame.CountEntries()) {
            if (!voice.empty() && voice.back().entry) voice.push_back({measure});
            continue;
        }
        for (int16_t i = 0; i < frame.CountEntries(); ++i) {
            const TENTRY& entry = *frame.entry(i);
            voice.push_back({measure, entry.entnum, entry.is_rest(), entry.IsGraceNote()});
            if (entry.flags & kHasLyrics) voice.back().syllables = syllables_of(entry.entnum);
            if (marked && entry.flags2 & kHasSmartShapes)
                std::ranges::copy(LoadSmartShapeLyricMarks(entry.entnum), std::back_inserter(*marked));
        }
        voice.back().closes = MSPEC(measure).flags1 & kClosingBarline;
    }
    return voice;
}

// The syllable of an entry that goes on in the line of another: of the same lyric, or else of another kind at
// the same height.
const Syllable* next_in_line(const Syllable& before, const Sung& sung, int16_t staff, bool hard_spaces) {
    for (const Syllable& next : sung.syllables)
        if (next.tag == before.tag && next.lyric == before.lyric && (hard_spaces || !next.end.hard_space))
            return &next;
    for (const Syllable& next : sung.syllables) {
        if (next.tag == before.tag || next.vertOffset != before.vertOffset) continue;
        const int16_t system = FindSystem(sung.measure);
        if (FetchLyricBaselineDisp(0, system, staff, next.tag, next.lyric) ==
            FetchLyricBaselineDisp(0, system, staff, before.tag, before.lyric))
            return &next;
    }
    return nullptr;
}

// `from` begins with the entry that has the syllable.
void add_hyphen(const Syllable& syllable, SS_LYRIC_ENDPT start, std::span<const Sung> from,
                std::vector<LyricLine>& lines) {
    for (const Sung& sung : from.subspan(1))
        if (const Syllable* next = next_in_line(syllable, sung, start.staff, true))
            return lines.push_back(
                {kLyricHyphenShape, start, {start.staff, sung.measure, sung.entry, start.lyric, next->tag}});
}

void add_extension(const Syllable& syllable, SS_LYRIC_ENDPT start, std::span<const Sung> from,
                   std::vector<LyricLine>& lines) {
    if (syllable.end.hard_space || (WordExtNeedUnderscore && !syllable.end.extension)) return;
    const Sung* last = &from[0];
    for (const Sung& sung : from.subspan(1)) {
        if (last->closes || sung.silent || next_in_line(syllable, sung, start.staff, false)) break;
        if (!sung.grace || sung.closes) last = &sung;
    }
    SS_LYRIC_ENDPT end = start;
    if (last != &from[0])
        end = {start.staff, last->measure, last->entry};
    else if (!syllable.end.extension)
        end.lyric = kWordIsNotHeld;
    lines.push_back({kWordExtensionShape, start, end});
}

}  // namespace

std::vector<LyricLine> WantedLyricLines(int16_t staff, std::vector<uint16_t>* marked) {
    std::vector<LyricLine> lines;
    for (int16_t layer = 0; layer < kLayers; ++layer) {
        const std::vector<Sung> voice = voice_of(staff, layer, marked);
        for (std::span<const Sung> rest = voice; !rest.empty(); rest = rest.subspan(1))
            for (const Syllable& syllable : rest[0].syllables) {
                const SS_LYRIC_ENDPT start{staff, rest[0].measure, rest[0].entry, syllable.lyric,
                                           syllable.tag};
                (syllable.end.hyphen ? add_hyphen : add_extension)(syllable, start, rest, lines);
            }
    }
    if (marked) {
        std::ranges::sort(*marked);
        marked->erase(std::ranges::unique(*marked).begin(), marked->end());
    }
    return lines;
}
