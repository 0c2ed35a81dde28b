#include "engine/engraving/items/lyric_lines.h"

#include <algorithm>
#include <map>
#include <set>
#include <tuple>

#include "engine/engraving/items/wanted_lyric_lines.h"
#include "engine/score/asks.h"
#include "engine/score/marks/lyrics.h"
#include "engine/score/marks/smart_shape_marks.h"
#include "engine/score/time/regions.h"
#include "engine/store/current_document.h"
#include "engine/store/options/option_variables.h"
#include "engine/store/tables/keys.h"
#include "engine/utility/message_box.h"
#include "engine/utility/texts/texts.h"
#include "platform/event_loop.h"
#include "texts/10109-typing.h"

namespace {

constexpr int16_t kAllStaves = 0;

auto key_of(const SS_LYRIC_ENDPT& end) {
    return std::tuple(end.staff, end.measure, end.entry, end.lyric, end.tag);
}
auto key_of(const LyricLine& line) { return std::tuple(line.kind, key_of(line.start), key_of(line.end)); }
using LineKey = decltype(key_of(std::declval<LyricLine>()));

// Entry, tag and lyric.
using SyllableKey = std::tuple<int32_t, int16_t, int16_t>;
SyllableKey syllable_at(const SS_LYRIC_ENDPT& end) { return {end.entry, end.tag, end.lyric}; }

// Or lines that have lost their syllables.
bool has_lyrics() {
    return std::ranges::any_of(
        std::initializer_list<int16_t>{kVerseTag, kChorusTag, kSectionTag, kSmartShapeLyricMarkTag},
        [](int16_t tag) { return eDetailKey().SweepEntryDetails(tag); });
}

std::vector<LyricLine> wanted_on(int16_t staff) {
    std::vector<LyricLine> lines;
    for (const int16_t one : staff ? std::vector{staff} : AllStaves()) {
        const std::vector<LyricLine> more = WantedLyricLines(one);
        lines.insert(lines.end(), more.begin(), more.end());
    }
    return lines;
}

// Each edit looks for the lines that are missing: a person is told once, and again only after there was room.
int16_t full_document = 0;

void tell_no_room_for_lines() {
    const int16_t document = CurrOrvenaDocClass::CurrentOrvenaDocument;
    if (std::exchange(full_document, document) == document) return;
    platform::post([] { TmxMessageBox(nullptr, kOkBox | kCautionSign, kLyricLinesMissing); });
}

// Makes the lines of some kinds those that are wanted.
class HyphenWextBuilder {
public:
    HyphenWextBuilder(bool extensions, bool hyphens) : extensions_(extensions), hyphens_(hyphens) {}

    // First of all those that are there.
    void find(const SMARTSHAPE& shape) {
        const bool extension = shape.has(kKindIsWordExtension);
        if (!shape.IsLyricBasedSmartShape() || !(extension ? extensions_ : hyphens_)) return;
        const LyricLine line{shape.preset(), shape.GetLyricStartPt(), shape.GetLyricEndPt()};
        if (extension && UseSmartWordExtensions &&
            (shape.HasManualPositioning() || line.end.lyric == kExtensionIsFixed)) {
            by_hand_.insert(syllable_at(line.start));
            return;
        }
        unwanted_.emplace(key_of(line), shape.number);
        if (extension) held_[syllable_at(line.start)] = {line.start.measure, false};
    }
    void find_all_on(int16_t staff) {
        for (uint16_t number = 0; SMARTSHAPE::Sweep(number);)
            if (const SMARTSHAPE shape(number); !staff || shape.start.point.staff == staff) find(shape);
    }

    void want(const LyricLine& line) {
        if (line.kind == kLyricHyphenShape ? !hyphens_ || !UseSmartHyphens
                                           : !extensions_ || !UseSmartWordExtensions)
            return;
        if (line.kind == kWordExtensionShape) {
            if (by_hand_.contains(syllable_at(line.start))) return;
            held_[syllable_at(line.start)] = {line.start.measure, line.end.lyric != kWordIsNotHeld};
        }
        if (const auto there = unwanted_.find(key_of(line)); there != unwanted_.end())
            unwanted_.erase(there);
        else
            missing_.push_back(line);
    }

    // Whether anything changed.
    bool store() {
        for (const auto& [line, number] : unwanted_) SMARTSHAPE::DeleteSmartShape(number);
        for (const auto& [kind, start, end] : missing_) {
            if (kind == kLyricHyphenShape ? CreateSmartShapeHyphen(start, end)
                                          : CreateSmartShapeWordExtension(start, end))
                continue;
            tell_no_room_for_lines();
            break;
        }
        if (full_document == CurrOrvenaDocClass::CurrentOrvenaDocument && SMARTSHAPE::NewSmartShapeNum())
            full_document = 0;
        const bool changed = !unwanted_.empty() || !missing_.empty();
        for (const auto& [syllable, extension] : held_)
            if (mark_held(syllable, extension.is_there)) measures_to_space.insert(extension.measure);
        return changed || !measures_to_space.empty();
    }

    // A syllable stands otherwise under its note once it is held, or no longer.
    std::set<int16_t> measures_to_space;

private:
    struct Extension {
        int16_t measure = 0;  // in which it starts
        bool is_there = false;
    };

    static bool mark_held(const SyllableKey& syllable, bool held) {
        const auto [entry, tag, number] = syllable;
        LYRDATA lyric;
        for (int16_t inci = 0; lyric.LoadLyricData(tag, entry, inci); ++inci) {
            if (lyric.lyric_number() != number) continue;
            if (std::exchange(lyric.wordExt, int16_t(held)) == held) return false;
            lyric.SaveLyricData(tag, entry, inci);
            return true;
        }
        return false;
    }

    bool extensions_, hyphens_;
    std::multimap<LineKey, uint16_t> unwanted_;  // shapes that nobody has asked for so far
    std::vector<LyricLine> missing_;
    std::set<SyllableKey> by_hand_;
    std::map<SyllableKey, Extension> held_;
};

}  // namespace

bool UpdateHyphensAndWordExtensions(bool extensions, bool hyphens, int16_t staff, bool force) {
    if ((!force && !AutoUpdateSmartLyricShapes) || !has_lyrics()) return false;
    const StCurrentPart score(0);  // all parts share the lines, and one may show only some of the notes
    HyphenWextBuilder builder(extensions, hyphens);
    builder.find_all_on(staff);
    for (const LyricLine& line : wanted_on(staff)) builder.want(line);
    return builder.store();
}

bool DeleteHyphensAndWordExtensions(bool extensions, bool hyphens, int16_t staff) {
    const StCurrentPart score(0);
    HyphenWextBuilder builder(extensions, hyphens);
    builder.find_all_on(staff);
    return builder.store();
}

void LookForHyphensAndWordExtensions(bool& extensions, bool& hyphens) {
    if (!has_lyrics()) return;
    extensions = hyphens = false;
    for (const LyricLine& line : wanted_on(kAllStaves))
        (line.kind == kLyricHyphenShape ? hyphens : extensions) = true;
}

void UpdateLyricHyphens(int16_t staff, int16_t measure) { UpdateLyricLines(staff, measure, measure); }

std::set<int16_t> UpdateLyricLines(int16_t staff, int16_t first, int16_t last, const SungLyrics& lost) {
    if (!AutoUpdateSmartLyricShapes || !has_lyrics()) return {};
    const StCurrentPart score(0);
    const std::set<EntryPlace> starts = StartsOfLinesAround(staff, first, last, lost);
    HyphenWextBuilder builder(true, true);
    for (const EntryPlace start : starts)
        for (const uint16_t number : LoadSmartShapeLyricMarks(start.entry))
            if (const SMARTSHAPE shape(number); shape.start.point.position == start.entry)
                builder.find(shape);
    for (const LyricLine& line : WantedLyricLines(staff, starts)) builder.want(line);
    builder.store();
    return builder.measures_to_space;
}
