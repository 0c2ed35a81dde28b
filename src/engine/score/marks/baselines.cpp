#include "engine/score/marks/baselines.h"

#include <utility>

#include "engine/records/far_limits.h"
#include "engine/score/pages/parts.h"
#include "engine/store/current_document.h"
#include "engine/store/options/option_variables.h"
#include "engine/store/parts/linked_fields.h"
#include "engine/store/tables/details.h"

namespace {

constexpr int16_t kBaselineKinds =
    9;  // of baselines; each has a tag for the piece and one for single systems

constexpr LinkedFields kLinkedFieldsOfBaselines[] = {
    {offsetof(BASELINES, displacement), offsetof(BASELINES, displacement) + 2, 1},
};

int16_t tag_for(int16_t kind, int16_t system) {
    return system ? int16_t(kFirstSystemBaselineTag + kind - kChordBaselineTag) : kind;
}

// 0 for what isn't the tag of syllables.
int16_t baseline_kind(int16_t lyric_tag) {
    switch (lyric_tag) {
        case kVerseTag:
            return kVerseBaselineTag;
        case kChorusTag:
            return kChorusBaselineTag;
        case kSectionTag:
            return kSectionBaselineTag;
        default:
            return 0;
    }
}

eDetailKey baseline_key(int16_t kind, int16_t system, int16_t staff, int16_t inci) {
    return {tag_for(kind, system), uint16_t(system), uint16_t(staff), inci};
}

void save(const BASELINES& line, const eDetailKey& key, bool force) {
    // Parts have systems of their own, and with them all that lies there.
    if (!key.cmper1 && ExistDetail(key.tag, key.cmper1, key.cmper2, key.inci))
        UnlinkChangedFields(key, &line, kLinkedFieldsOfBaselines, force, kLinkAll);
    SaveDetail(key.tag, key.cmper1, key.cmper2, key.inci, &line);
}

}  // namespace

bool BASELINES::LoadBaselinesRecord(int16_t kind, int16_t system, int16_t staff) {
    return LoadDetail(baseline_key(kind, system, staff, 0), this);
}
void BASELINES::SaveBaselinesRecord(int16_t kind, int16_t system, int16_t staff, bool force) const {
    save(*this, baseline_key(kind, system, staff, 0), force);
}
bool BASELINES::DeleteBaselinesRecord(int16_t kind, int16_t system, int16_t staff) {
    return DeleteDetailsMultiple(tag_for(kind, system), uint16_t(system), uint16_t(staff));
}

// ---- lyrics: one inci for each number

int16_t BASELINES::LoadLyricBaselinesRecord(int16_t lyric_tag, int16_t system, int16_t staff,
                                            int16_t number) {
    const int16_t kind = baseline_kind(lyric_tag);
    for (int16_t inci = 0; kind && LoadDetail(baseline_key(kind, system, staff, inci), this); ++inci)
        if (lyricNum == number) return inci;
    *this = {};
    lyricNum = number;
    return -1;
}

void BASELINES::SaveLyricBaselinesRecord(int16_t lyric_tag, int16_t system, int16_t staff, int16_t number,
                                         bool force) {
    const int16_t kind = baseline_kind(lyric_tag);
    if (!kind) return;
    lyricNum = number;
    int16_t inci = GetLyricBaselinesInci(lyric_tag, system, staff, number);
    if (inci < 0) inci = CountDetailIncis(tag_for(kind, system), uint16_t(system), uint16_t(staff));
    save(*this, baseline_key(kind, system, staff, inci), force);
}

bool BASELINES::ExistLyricBaselinesRecord(int16_t lyric_tag, int16_t system, int16_t staff, int16_t number) {
    return GetLyricBaselinesInci(lyric_tag, system, staff, number) >= 0;
}
int16_t BASELINES::GetLyricBaselinesInci(int16_t lyric_tag, int16_t system, int16_t staff, int16_t number) {
    return BASELINES().LoadLyricBaselinesRecord(lyric_tag, system, staff, number);
}
bool BASELINES::DeleteLyricBaselinesRecord(int16_t lyric_tag, int16_t system, int16_t staff, int16_t number) {
    const int16_t inci = GetLyricBaselinesInci(lyric_tag, system, staff, number);
    return inci >= 0 &&
           DeleteDetail(tag_for(baseline_kind(lyric_tag), system), uint16_t(system), uint16_t(staff), inci);
}

// ---- all of them

void BASELINES::DeleteStaffBaselines(int16_t staff) {
    if (!staff) return;  // that would be those of the whole piece
    for (int16_t kind = kChordBaselineTag; kind < kChordBaselineTag + kBaselineKinds; ++kind) {
        SweepDeleteDetails(kind, 0, uint16_t(staff));
        for (const int16_t part : ScoreAndParts()) {
            const StCurrentPart scope(part);
            SweepDeleteDetails(tag_for(kind, 1), 0, uint16_t(staff));
        }
    }
}

bool BASELINES::SweepAllBaselinesRecords(int16_t kind, int16_t& system, int16_t& staff, int16_t& inci) {
    if (const int16_t lyrics = baseline_kind(kind)) kind = lyrics;
    eDetailKey key = baseline_key(kind, system, staff, inci);
    bool found = key.SweepDetails(key.tag);
    if (!found && !system) {
        key = {};
        found = key.SweepDetails(tag_for(kind, 1));
    }
    system = int16_t(key.cmper1), staff = int16_t(key.cmper2), inci = key.inci;
    return found;
}

LINK_STATE BASELINES::GetLinkState(int16_t kind, int16_t system, int16_t staff, int16_t number) {
    if (system) return kNoLink;
    int16_t inci = 0;
    if (const int16_t lyrics = baseline_kind(kind)) {
        inci = GetLyricBaselinesInci(kind, system, staff, number);
        kind = lyrics;
    }
    return inci < 0 ? kNoLink
                    : GetFieldsLinkState(baseline_key(kind, system, staff, inci), kLinkedFieldsOfBaselines);
}

// ---- of new documents

void reset_lyrlines(int16_t lyric_tag, int32_t start, int32_t step) {
    constexpr int16_t kLines = 10;
    for (int16_t number = 1; number <= kLines; ++number) {
        BASELINES line;
        line.LoadLyricBaselinesRecord(lyric_tag, 0, 0, number);
        line.displacement = start + (number - 1) * step;
        line.SaveLyricBaselinesRecord(lyric_tag, 0, 0, number);
    }
}

void SetStandardBaselines() {
    constexpr int32_t kDistance = 144, kPoint = 4;
    constexpr std::pair<int16_t, EFONTIDX> kLyrics[] = {
        {kVerseTag, kFontVerses}, {kChorusTag, kFontChoruses}, {kSectionTag, kFontSections}};
    for (const auto& [tag, font] : kLyrics) reset_lyrlines(tag, -kDistance, -kPoint * OrvenaFonts[font].size);
    BASELINES above, below;
    above.displacement = kDistance, below.displacement = -kDistance;
    above.SaveBaselinesRecord(kChordBaselineTag, 0, 0);
    above.SaveBaselinesRecord(kExpressionAboveBaselineTag, 0, 0);
    below.SaveBaselinesRecord(kExpressionBelowBaselineTag, 0, 0);
}

template <class Load>
static OVPU add_up_baselines(OVPU by_default, int16_t system, int16_t staff, Load load) {
    BASELINES line;
    int64_t sum = load(line, 0, 0) ? line.displacement : by_default.value;
    if (staff && load(line, 0, staff)) sum += line.displacement;
    if (system && load(line, system, staff)) sum += line.displacement;
    return within_limits(OVPU(sum));
}

OVPU FetchBaselineDisp(OVPU by_default, int16_t system, int16_t staff, int16_t kind) {
    return add_up_baselines(by_default, system, staff, [=](BASELINES& line, int16_t in, int16_t on) {
        return line.LoadBaselinesRecord(kind, in, on);
    });
}

OVPU FetchLyricBaselineDisp(OVPU by_default, int16_t system, int16_t staff, int16_t lyric_tag,
                            int16_t number) {
    return add_up_baselines(by_default, system, staff, [=](BASELINES& line, int16_t in, int16_t on) {
        return line.LoadLyricBaselinesRecord(lyric_tag, in, on, number) >= 0;
    });
}
