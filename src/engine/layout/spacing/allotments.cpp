#include "engine/layout/spacing/allotments.h"

#include <algorithm>
#include <cmath>
#include <vector>

#include "engine/records/layout_options.h"
#include "engine/records/tags.h"
#include "engine/score/asks.h"
#include "engine/store/asks.h"
#include "engine/store/options/option_variables.h"
#include "engine/store/tables/others.h"

namespace {

constexpr int kWidest = 32767;
constexpr int16_t kLongestReference = 16384;
constexpr int16_t kWidestReference = 1152;

// The table as a document keeps it: a head, then two widths a record.
struct StoredHead {
    uint16_t layoutType, count;
    uint16_t reserved[4] = {};
};
struct StoredPair {
    struct {
        int16_t duration = 0, width = 0, reserved = 0;
    } widths[2];
};

double doublings(double from, double to) { return std::log2(to / from); }

int count_used(const LAYOUT_OPTIONS& options) {
    return int(std::ranges::find(options.allotments, int16_t(-1), &Allotment::duration) - options.allotments);
}

double from_table(const LAYOUT_OPTIONS& options, int count, double duration) {
    const auto grown = [&](const Allotment& from) {
        return from.width * std::pow(double(options.ratio), doublings(from.duration, duration));
    };
    const Allotment* const first = options.allotments;
    const Allotment* const end = first + count;
    const Allotment* const above =
        std::find_if(first, end, [&](const Allotment& pair) { return pair.duration >= duration; });
    if (above == end) return grown(end[-1]);
    if (above->duration == duration) return above->width;
    if (above == first) return grown(*first);
    const Allotment& below = above[-1];
    if (options.switches & kScaleShorterDuration) return std::min(grown(below), double(above->width));
    return below.width + (above->width - below.width) * doublings(below.duration, duration) /
                             doublings(below.duration, above->duration);
}

}  // namespace

OVPU GetAllotment(const LAYOUT_OPTIONS& options, ODU duration, bool by_formula) {
    if (duration <= 0) return 0;
    const int count = options.useAllotments && !by_formula ? count_used(options) : 0;
    const double width =
        count ? from_table(options, count, duration.value)
              : options.referenceWidth *
                    std::pow(double(options.ratio), doublings(options.referenceDuration, duration.value));
    return OVPU(std::clamp(rounded(width), 1, kWidest));
}

OVPU FetchAllotment(ODU duration, bool by_formula) {
    return GetAllotment(DefaultLayoutOptions, duration, by_formula);
}

void LoadAllotments(LAYOUT_OPTIONS& options) {
    std::vector<Allotment> table;
    StoredHead head;
    LoadOther(kAllotmentsTag, 0, 0, &head);
    const int count = std::min<int>(head.count, kMostAllotments);
    for (int i = 0; i < count; ++i) {
        StoredPair stored;
        if (!LoadOther(kAllotmentsTag, 0, int16_t(i / 2 + 1), &stored)) break;
        const auto& pair = stored.widths[i % 2];
        if (pair.duration > 0 && pair.width > 0) table.push_back({pair.duration, pair.width});
    }
    std::ranges::stable_sort(table, {}, &Allotment::duration);
    const auto doubles = std::ranges::unique(table, {}, &Allotment::duration);
    table.erase(doubles.begin(), doubles.end());
    table.resize(kMostAllotments);
    std::ranges::copy(table, options.allotments);
}

void SaveAllotments(const LAYOUT_OPTIONS& options) {
    const int count = count_used(options);
    std::vector<OTHERBLOCK> records(size_t(count + 1) / 2 + 1);
    records[0] = {{uint16_t(options.layoutType), uint16_t(count)}};
    for (int i = 0; i < count; ++i) {
        uint16_t* const pair = records[size_t(i / 2 + 1)].words + i % 2 * 3;
        pair[0] = uint16_t(options.allotments[i].duration);
        pair[1] = uint16_t(options.allotments[i].width);
    }
    SaveAllOthers(kAllotmentsTag, 0, records.data(), int(records.size()));
}

// Options of zeros, as some documents have them, still lay music out.
void CompleteLayoutOptions(LAYOUT_OPTIONS& options) {
    const LAYOUT_OPTIONS standard;
    const auto repair = [](auto& value, auto low, auto high, auto otherwise) {
        if (!(value >= low && value <= high)) value = otherwise;
    };
    repair(options.ratio, 1.f, 2.f, standard.ratio);
    repair(options.referenceDuration, 1, int32_t(kLongestReference), standard.referenceDuration);
    repair(options.referenceWidth, 1, int32_t(kWidestReference), standard.referenceWidth);
    repair(options.minMeasureWidth, 0, kWidest, standard.minMeasureWidth);
    if (options.maxMeasureWidth <= 0 || options.maxMeasureWidth < options.minMeasureWidth)
        options.maxMeasureWidth = std::max(standard.maxMeasureWidth, options.minMeasureWidth);
    repair(options.minDistance, 0, kWidest, standard.minDistance);
    LoadAllotments(options);
}
