#include <algorithm>
#include <vector>

#include "engine/records/rounding.h"
#include "engine/score/entries/tuplets.h"
#include "engine/score/frames/frame.h"
#include "engine/score/frames/frame_records.h"
#include "engine/score/measures/measure.h"
#include "engine/score/measures/pickup.h"

// Times are added up in 1/64 ODU, so that tuplets of any ratio close exactly where they should.

namespace {

constexpr int64_t kParts = 64;
constexpr int64_t kNearlyFull = 2;  // what may be missing at a tuplet's end

ODU to_odu(int64_t parts) { return ODU(scaled(parts, 1, kParts)); }

struct OpenTuplet {
    TUPLETDEF definition;
    int64_t total = 0, reference = 0;
    int64_t span = 0;               // the time it really takes, in parts
    int64_t start = 0;              // in parts
    int64_t written = 0, real = 0;  // counted so far, in ODU and in parts
    int16_t inci = 0, first = 0;
};

struct Voice {
    int64_t now;
    std::vector<OpenTuplet> open;  // the outermost first
};

// Adds the tuplets that start on an entry to those that are open.
void open_tuplets(Voice& voice, int32_t entry, int16_t index) {
    const size_t before = voice.open.size();
    TUPLETDEF definition;
    for (int16_t inci = 0;
         voice.open.size() < TUPLETDEF::kMostOnEntry && definition.LoadTupletDef(entry, inci); ++inci) {
        if (!definition.symbolicNum) definition.symbolicNum = 1;
        OpenTuplet tuplet;
        tuplet.definition = definition;
        tuplet.total = definition.total().value;
        tuplet.reference = definition.reference().value;
        tuplet.start = voice.now;
        tuplet.inci = inci;
        tuplet.first = index;
        voice.open.push_back(tuplet);
    }
    std::stable_sort(voice.open.begin() + before, voice.open.end(),
                     [](const OpenTuplet& a, const OpenTuplet& b) {
                         return a.total != b.total ? a.total > b.total : a.reference > b.reference;
                     });
    for (size_t i = before; i < voice.open.size(); ++i) {
        OpenTuplet& tuplet = voice.open[i];
        const OpenTuplet* outer = i ? &voice.open[i - 1] : nullptr;
        tuplet.span = !outer              ? tuplet.reference * kParts
                      : outer->total == 0 ? tuplet.reference
                                          : scaled(tuplet.reference, outer->span, outer->total);
    }
}

void close_innermost(Voice& voice, int16_t last, TMXLIST<TupletRec>& tuplets) {
    const OpenTuplet& tuplet = voice.open.back();
    TupletRec record;
    record.first = tuplet.first;
    record.last = last;
    record.inci = tuplet.inci;
    record.span = to_odu(tuplet.span);
    record.definition = tuplet.definition;
    tuplets.AddItem(record);
    voice.open.pop_back();
}

}  // namespace

void LTGRAF::relDur(ODU start, bool quiet) {
    tuplets.SetSize(0);
    Voice voices[2];
    for (Voice& voice : voices) voice.now = start.value * kParts;

    int16_t i = 0;
    for (; i < CountEntries() && entry(i)->is_valid(); ++i) {
        TENTRY& entry = *this->entry(i);
        Voice& voice = voices[entry.IsVoice2()];
        entry.SetElldur(to_odu(voice.now), quiet);
        if (entry.IsGraceNote()) {
            entry.actdur = 0;
            if (!(entry.flags & kHasTuplets)) continue;
            Voice aside{voice.now, {}};
            open_tuplets(aside, entry.entnum, i);
            while (!aside.open.empty()) close_innermost(aside, 0, tuplets);
            continue;
        }
        if (entry.launches_voice2() && !entry.IsVoice2()) voices[1] = {voice.now, {}};
        if (entry.flags & kHasTuplets) open_tuplets(voice, entry.entnum, i);

        set_bits(entry.flags2, kInTuplet, !voice.open.empty());
        if (voice.open.empty()) {
            entry.actdur = entry.duration;
            voice.now += entry.duration.value * kParts;
            continue;
        }
        OpenTuplet& inner = voice.open.back();
        inner.written += entry.duration.value;
        const int64_t length =
            inner.total ? scaled(entry.duration.value, inner.span, inner.total) : entry.duration.value;
        for (OpenTuplet& tuplet : voice.open) tuplet.real += length;
        voice.now += length;
        entry.actdur = to_odu(voice.now) - entry.elldur;
        while (!voice.open.empty()) {
            const OpenTuplet& tuplet = voice.open.back();
            if (tuplet.written < tuplet.total && tuplet.real < tuplet.span - kNearlyFull) break;
            voice.now = tuplet.start + tuplet.span;
            entry.actdur = to_odu(voice.now) - entry.elldur;
            const int64_t counts = tuplet.reference;
            close_innermost(voice, i, tuplets);
            if (!voice.open.empty()) voice.open.back().written += counts;
        }
    }
    for (Voice& voice : voices)
        while (!voice.open.empty()) close_innermost(voice, int16_t(i - 1), tuplets);
    std::stable_sort(tuplets.begin(), tuplets.end(), [](const TupletRec& a, const TupletRec& b) {
        if (a.first != b.first) return a.first < b.first;
        const ODU a_time = a.definition.reference(), b_time = b.definition.reference();
        return a_time != b_time ? a_time > b_time : a.definition.total() > b.definition.total();
    });
}

void LTGRAF::fre_elDur(const FRAMESPEC& frame, bool quiet) { relDur(frame.start_offset(), quiet); }
void LTGRAF::fre_elDur(uint16_t number, bool quiet) {
    FRAMESPEC frame;
    frame.LoadFrameSpec(number, 0);
    fre_elDur(frame, quiet);
}

// The first measure follows the pickup and the metre as they are now, whatever is stored.
void LTGRAF::set_positions(int16_t measure, ODU stored_start, bool quiet) {
    const ODU pickup_start = GetMeasureStart(measure);
    if (measure != 1 || pickup_start == 0) return relDur(measure == 1 ? ODU(0) : stored_start, quiet);
    relDur(pickup_start, quiet);
    const ODU own_length = CalcTotalElapsedDuration() - pickup_start;
    if (own_length >= MSPEC(measure).GetMeasureDuration()) relDur(0, quiet);
}
