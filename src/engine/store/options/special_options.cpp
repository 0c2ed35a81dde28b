#include "engine/store/options/special_options.h"

#include <algorithm>
#include <cstddef>
#include <cstring>

#include "engine/records/far_limits.h"
#include "engine/records/playback_tags.h"
#include "engine/records/tags.h"
#include "engine/store/asks.h"
#include "engine/store/current_document.h"
#include "engine/store/options/option_variables.h"
#include "engine/store/options/options.h"
#include "engine/store/tables/arrays.h"
#include "engine/store/tables/others.h"
#include "engine/utility/files/byte_order.h"

namespace {

constexpr int16_t kPartsPagesTag = 91;
constexpr int16_t kOldLayoutTag = 103;
constexpr int16_t kLayoutTag = 108;

// ---- Spacing

constexpr size_t kOldLayoutBytes = 26;  // they end with the ratio

// A value of old spacing options, which some programs wrote in the other byte order.
void repair(int32_t& value, int32_t low, int32_t high, int32_t otherwise) {
    if (value >= low && value <= high) return;
    value = reversed_bytes(value);
    if (value < low || value > high) value = otherwise;
}

void load_layout() {
    LAYOUT_GLOBALS stored;
    if (UnpackOtherBank(kOptionsCmper, kOldLayoutTag, stored.words, kOldLayoutBytes)) {
        struct {
            int32_t referenceDuration, referenceWidth, ratio;
        } values;
        static_assert(sizeof values == 12);
        std::memcpy(&values, &stored.words[7], sizeof values);
        repair(values.referenceDuration, 1, 16384, 1024);
        repair(values.referenceWidth, 1, 1152, 84);
        repair(values.ratio, 10000, 20000, 16180);
        std::memcpy(&stored.words[7], &values, sizeof values);
    } else if (!UnpackOtherBank(kOptionsCmper, kLayoutTag, stored.words, sizeof stored)) {
        return;
    }
    LAYOUT_OPTIONS& options = DefaultLayoutOptions;
    stored.copy_to(options);
    for (int32_t* distance : {&options.minMeasureWidth, &options.maxMeasureWidth, &options.minDistance,
                              &options.minTieDistance, &options.referenceWidth, &options.graceDistance})
        limit_distance(*distance);
}

void save_layout() {
    const LAYOUT_GLOBALS stored(DefaultLayoutOptions);
    SaveArrayToOthers(kLayoutTag, kOptionsCmper, 0, &stored, sizeof stored);
    DeleteOthersMultiple(kOldLayoutTag, kOptionsCmper);
}

// ---- The pages of linked parts

// Documents keep them without the last three numbers of the page format, which came later.
constexpr size_t kPageBytes = offsetof(PAGEFORMAT, systemPercent);
constexpr size_t kStoredPartsBytes = kExtractPartsBytes - (sizeof(PAGEFORMAT) - kPageBytes);
constexpr size_t kOldPartsBytes = 84;  // without the fonts and what follows them

void load_parts_pages() {
    uint8_t stored[kStoredPartsBytes];
    const size_t length = UnpackOtherBank(kOptionsCmper, kPartsPagesTag, stored, sizeof stored);
    if (!length) {
        ExtractPartsInfo.pageFormat = uPageFormat;
        return;
    }
    if (length <= kOldPartsBytes) std::fill(stored + kOldPartsBytes, std::end(stored), 0);
    auto* info = reinterpret_cast<uint8_t*>(&ExtractPartsInfo);
    std::memcpy(info, stored, kPageBytes);
    std::memcpy(info + sizeof(PAGEFORMAT), stored + kPageBytes, sizeof stored - kPageBytes);
}

void save_parts_pages() {
    uint8_t stored[kStoredPartsBytes];
    const auto* info = reinterpret_cast<const uint8_t*>(&ExtractPartsInfo);
    std::memcpy(stored, info, kPageBytes);
    std::memcpy(stored + kPageBytes, info + sizeof(PAGEFORMAT), sizeof stored - kPageBytes);
    SaveArrayToOthers(kPartsPagesTag, kOptionsCmper, 0, stored, sizeof stored);
}

// ---- Guide lines

struct Guides {
    uint16_t cmper;
    std::vector<GuideLine>& lines;
    int16_t& count;

    void load() const {
        lines.resize(count >= 0 && count <= kMostGuides ? count : 0);
        if (!UnpackOtherBank(cmper, kGuideLinesTag, lines.data(), lines.size() * sizeof(GuideLine)))
            lines.clear();
        count = int16_t(lines.size());
    }
    void save() const {
        count = int16_t(lines.size());
        SaveArrayToOthers(kGuideLinesTag, cmper, 0, lines.data(), lines.size() * sizeof(GuideLine));
    }
};
const Guides guides[] = {{1, gHorizontalGuides, gGridInfo.horizontalGuides},
                         {2, gVerticalGuides, gGridInfo.verticalGuides}};

// ---- Playback

void take_play_defaults(const PLAYDEFS& defaults) {
    SMPTETimeType = defaults.timeCodeType & 0x0F;
    SMPTEStartTime = defaults.timeCodeStart;
    gMovieStartInMovie = defaults.movieStartInMovie;
    gMovieStartInDocument = defaults.movieStartInDocument;
}

void load_play_defaults() {
    PLAYDEFS defaults;
    if (UnpackOtherBank(0, kPlayDefaultsTag, &defaults, sizeof defaults)) take_play_defaults(defaults);
}

// Only the movie's times are options; playback writes the rest.
void save_play_defaults() {
    PLAYDEFS defaults;
    UnpackOtherBank(0, kPlayDefaultsTag, &defaults, sizeof defaults);
    if (defaults.movieStartInMovie == gMovieStartInMovie &&
        defaults.movieStartInDocument == gMovieStartInDocument)
        return;
    defaults.movieStartInMovie = gMovieStartInMovie;
    defaults.movieStartInDocument = gMovieStartInDocument;
    SaveArrayToOthers(kPlayDefaultsTag, 0, 0, &defaults, sizeof defaults);
}

}  // namespace

void SaveSpecialOptions() {
    save_layout();
    save_parts_pages();
    for (const Guides& orientation : guides) orientation.save();
    save_play_defaults();
}

void LoadSpecialOptions() {
    load_layout();
    CompleteLayoutOptions(DefaultLayoutOptions);
    load_parts_pages();
    for (const Guides& orientation : guides) orientation.load();
    load_play_defaults();
}

void ResetSpecialOptions() {
    DefaultLayoutOptions = OldLayoutOptions;
    gHorizontalGuides.clear();
    gVerticalGuides.clear();
    take_play_defaults({});
}

// ---- Those of each part

namespace {

struct PartGlobals {
    int16_t transposes;
    uint16_t scrollList, studioList, pageList;
    int16_t reserved[2];
};

int16_t part_of_options = 0;

}  // namespace

int16_t PartOfOptions() { return part_of_options; }

void PackPartGlobals() {
    const StCurrentPart theirs(part_of_options);
    const PartGlobals record{uDOTRANSPOSE, scrollViewIUCmper, studioViewIUCmper, curIUpage, {}};
    SaveOther(kPartGlobalsTag, kOptionsCmper, 0, &record);
}

void ResetPartGlobals() {
    part_of_options = CurrOrvenaDocClass::CurrentOrvenaPart;
    uDOTRANSPOSE = true;
    scrollViewIUCmper = kScoreStaves;
    studioViewIUCmper = kStudioStaves;
    curIUpage = kScoreStaves;
    PartExtractMode = kNoExtraction;
}

void UnpackPartGlobals() {
    ResetPartGlobals();
    PartGlobals record;
    if (LoadOther(kPartGlobalsTag, kOptionsCmper, 0, &record)) {
        uDOTRANSPOSE = record.transposes != 0;
        scrollViewIUCmper = record.scrollList;
        studioViewIUCmper = record.studioList;
        if (record.pageList == kExtractedPartStaves && CurrOrvenaDocClass::CurrentOrvenaPart == 0) {
            curIUpage = kExtractedPartStaves;
            PartExtractMode = kShowsExtraction;
        }
    }
    curIUscroll = is_studio_list(curIUscroll) ? studioViewIUCmper : scrollViewIUCmper;
}
