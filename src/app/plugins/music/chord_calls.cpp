// Plug-ins get the chord symbols of a region as a plan for an accompaniment.
#include <algorithm>
#include <map>

#include "app/plugins/call_context.h"
#include "app/plugins/host_table.h"
#include "app/plugins/plug_in.h"
#include "app/plugins/text_buffer.h"
#include "engine/engraving/items/chord_text.h"
#include "engine/score/frames/frame.h"
#include "engine/score/frames/layers.h"
#include "engine/score/marks/chords.h"
#include "engine/score/pitch/key.h"
#include "engine/score/staves/staff_slots.h"
#include "engine/score/time/time_signature.h"

namespace {

enum ChordListError : int32_t { kTooManyMeasures = 1, kNoWholeNote = 2, kNoRegion = 3 };

constexpr ODU kHalf = kWholeNote / 2;

// By the half measures in which they are heard first. Of several there the last one stays.
class ChordPlan {
public:
    // Measures count from 0.
    void add(int measure, ODU position, const std::string& chord) { found_[{measure, position}] = chord; }
    void write(PXChordList& list) const {
        const int halves = list.measures * 2;
        std::map<int, std::string> placed;
        for (const auto& [at, chord] : found_)
            placed[at.first * 2 + (at.second > kHalf ? 2 : at.second > 0 ? 1 : 0)] = chord;
        std::string current;
        for (int half = 0; half < halves; ++half) {
            if (const auto chord = placed.find(half); chord != placed.end()) current = chord->second;
            char(&to)[32] = list.chords[half / 2][half % 2];
            put_text(to, sizeof to, current);
        }
    }

private:
    std::map<std::pair<int, ODU>, std::string> found_;
};

// Only the first symbol of an entry that has a text.
std::string chord_at(const TENTRY& entry, const EKeySig& key) {
    ChordAssign chord;
    std::string text;
    for (int16_t i = 0; entry.flags & kHasChords && chord.LoadChordAssign(entry.entnum, i); ++i)
        if (ChordToChordString(chord, text, false, key)) return text;
    return {};
}

void add_chords(ChordPlan& plan, const TMXREGION& region, int16_t staff, int16_t measure) {
    const ODU from = measure == region.start.measure ? region.start.odu : ODU(0);
    const ODU to = measure == region.end.measure ? region.end.odu : kMeasureEnd;
    const EKeySig key(staff, measure);
    for (int16_t layer = 0; layer < kLayers; ++layer) {
        if (GetShowCurrentLayerOnly() && layer != GetCurrentLayer()) continue;
        TGRAF music;
        music.fetch_GHFRAME(staff, measure, layer);
        for (int16_t i = 0; i < music.CountEntries(); ++i) {
            const TENTRY& entry = *music.entry(i);
            if (entry.elldur < from || entry.elldur > to) continue;
            if (const std::string chord = chord_at(entry, key); !chord.empty())
                plan.add(measure - region.start.measure, entry.elldur, chord);
        }
    }
}

int32_t list_chords(const TMXREGION& region, PXChordList& list) {
    list.measures = int16_t(region.end.measure - region.start.measure + 1);
    if (list.measures > PX_MOST_CHORD_MEASURES) return kTooManyMeasures;
    ChordPlan plan;
    for (int16_t measure = region.start.measure; measure <= region.end.measure; ++measure)
        for (int16_t slot = region.start.slot; slot <= region.end.slot; ++slot) {
            const int16_t staff = GetInstFromIUSlot(region.start.list, slot, kStaffTrack);
            if (!staff) continue;
            if (TIMESIG(staff, measure).CalcTotalDuration() != kWholeNote) return kNoWholeNote;
            add_chords(plan, region, staff, measure);
        }
    plan.write(list);
    return 0;
}

}  // namespace

int32_t PXP_GetAcPRGChordListMac(const EREGION* given, PXChordList* list) {
    return ServePlugIn(PlugInNeeds::kNothing, [&]() -> int32_t {
        if (!list) return kNoRegion;
        *list = {};
        const auto region = RegionOfPlugIn(given);
        return region ? list_chords(*region, *list) : kNoRegion;
    });
}
int32_t PXP_GetAcPRGChordList(const EREGION* region, PXChordList* list) {
    return PXP_GetAcPRGChordListMac(region, list);
}

int32_t PX_AnalyzeChord(const EREGION*, void*, void*, uint32_t) { return 0; }

const HostCalls kChordCalls([](TamsorFuncs& table) {
    table.PXP_GetAcPRGChordListMac = PXP_GetAcPRGChordListMac;
    table.PX_AnalyzeChord = PX_AnalyzeChord;
});
