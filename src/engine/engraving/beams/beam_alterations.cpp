#include "engine/engraving/beams/beam_alterations.h"

#include <cstring>

#include "engine/records/tags.h"
#include "engine/store/options/option_variables.h"
#include "engine/store/tables/entry_details.h"

// Two incis hold one BEAMALT. The second one can be missing in older documents.

bool LoadBeamAlt(BEAMALT& alteration, int16_t tag, int32_t entry, int16_t index) {
    alteration = BEAMALT();
    DETAILBLOCK halves[2];
    std::memcpy(static_cast<void*>(halves), &alteration, sizeof halves);
    const int16_t first = int16_t(2 * index);
    if (index < 0 || !LoadEntryDetail(tag, entry, first, &halves[0])) return false;
    DETAILBLOCK second;
    if (LoadEntryDetail(tag, entry, int16_t(first + 1), &second)) halves[1] = second;
    std::memcpy(&alteration, halves, sizeof alteration);
    return true;
}

int16_t SaveBeamAlt(const BEAMALT& alteration, int16_t tag, int32_t entry, int16_t index) {
    const int16_t count = int16_t((CountEntryDetailIncis(tag, entry) + 1) / 2);
    if (index < 0 || index > count) index = count;
    DETAILBLOCK halves[2];
    static_assert(sizeof halves == sizeof alteration);
    std::memcpy(static_cast<void*>(halves), &alteration, sizeof halves);
    for (int i = 0; i < 2; ++i)
        if (!SaveEntryDetail(tag, entry, int16_t(2 * index + i), &halves[i])) return -1;
    return index;
}

bool SweepAllBeamAlts(int16_t tag, int32_t& entry, int16_t& index) {
    eDetailKey key = eDetailKey::of_entry(tag, entry, entry ? 2 * index + 1 : kAfterLastInci);
    if (!key.SweepEntryDetails(tag)) return false;
    entry = key.GetEntryNumber();
    index = int16_t(key.inci / 2);
    return true;
}

bool FindBeamAlt(BEAMALT& alteration, int16_t tag, int32_t entry, ODU level) {
    for (int16_t i = 0; LoadBeamAlt(alteration, tag, entry, i); ++i)
        if (ODU(alteration.level) == level) return alteration.style == gBeamingStyle;
    return false;
}

bool ChosenStubDirection(int32_t entry, ODU level, bool& left) {
    struct {
        int16_t reserved[4];
        uint16_t leftLevels;
    } record;
    static_assert(sizeof record == 10);
    if (!LoadEntryDetail(kBeamStubTag, entry, 0, &record)) return false;
    left = record.leftLevels & uint16_t(level.value);
    return true;
}

bool DoSecBeamBreak(int32_t entry, ODU level) {
    uint8_t breaks[10];
    if (level <= 0 || !LoadEntryDetail(kBeamBreakTag, entry, 0, &breaks)) return false;
    for (int i = 0; i < 10; ++i)
        if (level == 256 >> i) return breaks[i];
    return false;
}
