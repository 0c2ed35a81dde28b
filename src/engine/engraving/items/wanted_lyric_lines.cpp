#include "engine/engraving/items/wanted_lyric_lines.h"

#include <deque>
#include <optional>

#include "engine/score/entries/entry_measures.h"
#include "engine/score/frames/layers.h"
#include "engine/score/marks/baselines.h"
#include "engine/score/marks/lyrics.h"
#include "engine/score/measures/measure.h"
#include "engine/score/measures/repeats.h"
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
    bool opens_ending = false;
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

// A layer from a measure on, read as far as somebody looks.
class Voice {
public:
    Voice(int16_t staff, int16_t layer, int16_t measure)
        : staff(staff), layer_(layer), next_measure_(measure) {}

    // Null behind the last one.
    const Sung* at(size_t index) {
        while (index >= sung_.size() && MSPEC::Exist(next_measure_)) read(next_measure_++);
        return index < sung_.size() ? &sung_[index] : nullptr;
    }
    // Of an entry that stands in the layer; places are asked for in the order of measures.
    size_t index_of(EntryPlace place) {
        while (at(in_measure_)->measure < place.measure) ++in_measure_;
        size_t index = in_measure_;
        while (at(index)->entry != place.entry) ++index;
        return index;
    }
    bool reaches(int16_t measure) const { return measure <= next_measure_; }

    const int16_t staff;

private:
    void read(int16_t measure) {
        const std::vector<HENTRY> entries = EntriesOfLayer(staff, measure, layer_);
        if (entries.empty()) {
            if (!sung_.empty() && sung_.back().entry) sung_.push_back({measure});
            return;
        }
        for (const HENTRY& entry : entries) {
            sung_.push_back(
                {measure, entry.entnum, !(entry.flags & kNoteEntry), (entry.flags & kGraceNote) != 0});
            if (entry.flags & kHasLyrics) sung_.back().syllables = syllables_of(entry.entnum);
        }
        sung_.back().closes = MSPEC(measure).flags1 & kClosingBarline;
        sung_[sung_.size() - entries.size()].opens_ending = RepeatEndingStart::Exist(measure);
    }

    int16_t layer_, next_measure_;
    size_t in_measure_ = 0;
    std::deque<Sung> sung_;
};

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

void add_hyphen(const Syllable& syllable, SS_LYRIC_ENDPT start, Voice& voice, size_t index,
                std::vector<LyricLine>& lines) {
    while (const Sung* sung = voice.at(++index))
        if (const Syllable* next = next_in_line(syllable, *sung, start.staff, true))
            return lines.push_back({kLyricHyphenShape,
                                    start,
                                    {start.staff, sung->measure, sung->entry, start.lyric, next->tag}});
}

bool is_sung_on(const Syllable& syllable, Voice& voice, size_t index) {
    while (const Sung* sung = voice.at(index++))
        if (next_in_line(syllable, *sung, voice.staff, true)) return true;
    return false;
}

// Whether other verses sing the ending that begins there, and this one doesn't.
bool is_ending_of_others(const Syllable& syllable, Voice& voice, size_t index) {
    const int16_t last = RepeatEndingStart::GetEndingLastMeasure(voice.at(index)->measure);
    bool has_words = false;
    for (const Sung* sung; (sung = voice.at(index)) && sung->measure <= last; ++index) {
        if (next_in_line(syllable, *sung, voice.staff, true)) return false;
        has_words |= !sung->syllables.empty();
    }
    return has_words;
}

// Where only other verses have syllables, a verse is held if it goes on later. Else it has ended.
void add_extension(const Syllable& syllable, SS_LYRIC_ENDPT start, Voice& voice, size_t index,
                   std::vector<LyricLine>& lines) {
    if (syllable.end.hard_space || (WordExtNeedUnderscore && !syllable.end.extension)) return;
    const Sung *const first = voice.at(index), *last = first, *last_alone = nullptr;
    while (const Sung* sung = voice.at(++index)) {
        if (last->closes || sung->silent || next_in_line(syllable, *sung, start.staff, false)) break;
        if (sung->opens_ending && !syllable.end.extension && is_ending_of_others(syllable, voice, index))
            break;
        if (!last_alone && !sung->syllables.empty()) last_alone = last;
        if (!sung->grace || sung->closes) last = sung;
    }
    if (last_alone && !syllable.end.extension && !is_sung_on(syllable, voice, index)) last = last_alone;
    SS_LYRIC_ENDPT end = start;
    if (last != first)
        end = {start.staff, last->measure, last->entry};
    else if (!syllable.end.extension)
        end.lyric = kWordIsNotHeld;
    lines.push_back({kWordExtensionShape, start, end});
}

void add_lines_from(Voice& voice, size_t index, std::vector<LyricLine>& lines) {
    const Sung& sung = *voice.at(index);
    for (const Syllable& syllable : sung.syllables)
        (syllable.end.hyphen ? add_hyphen : add_extension)(
            syllable, {voice.staff, sung.measure, sung.entry, syllable.lyric, syllable.tag}, voice, index,
            lines);
}

}  // namespace

std::vector<LyricLine> WantedLyricLines(int16_t staff) {
    std::vector<LyricLine> lines;
    for (int16_t layer = 0; layer < kLayers; ++layer) {
        Voice voice(staff, layer, 1);
        for (size_t index = 0; voice.at(index); ++index) add_lines_from(voice, index, lines);
    }
    return lines;
}

std::vector<LyricLine> WantedLyricLines(int16_t staff, const std::set<EntryPlace>& starts) {
    std::vector<LyricLine> lines;
    for (int16_t layer = 0; layer < kLayers; ++layer) {
        std::optional<Voice> voice;
        for (const EntryPlace place : starts) {
            if (!IsEntryInFrame(staff, place.measure, layer, place.entry)) continue;
            if (!voice || !voice->reaches(place.measure)) voice.emplace(staff, layer, place.measure);
            add_lines_from(*voice, voice->index_of(place), lines);
        }
    }
    return lines;
}
