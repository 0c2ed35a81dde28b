#include "support/edit_checks.h"

#include <algorithm>
#include <sstream>

#include "engine/records/tags.h"
#include "engine/score/frames/cells.h"
#include "engine/score/frames/frame.h"
#include "engine/score/marks/smart_shape_marks.h"
#include "engine/score/measures/measure.h"
#include "engine/score/pages/parts.h"
#include "engine/score/pitch/key.h"
#include "engine/score/pitch/pitch.h"
#include "engine/score/time/regions.h"
#include "engine/score/time/time_signature.h"
#include "engine/store/current_document.h"
#include "engine/store/record_kinds.h"
#include "support/records.h"

namespace support {
namespace {

std::string lost_shapes() {
    std::ostringstream out;
    for (uint16_t number = 0; SMARTSHAPE::Sweep(number);) {
        const SMARTSHAPE shape(number);
        if (shape.is_on_entries() &&
            !(shape.VerifySmartShapeEntry(true) && shape.VerifySmartShapeEntry(false)))
            out << "shape " << number << " has lost an entry\n";
        for (int16_t measure = 1; measure <= std::max(CountMeasures(), shape.end.point.measure); ++measure) {
            const bool crosses = shape.start.point.measure <= measure && measure <= shape.end.point.measure;
            if (crosses != (SMARTSHAPEMEASMARK().LoadSmartShapeMeasMark(number, measure) >= 0))
                out << "shape " << number << ": wrong mark in " << measure << '\n';
        }
    }
    return out.str();
}

std::string lost_measures() {
    std::ostringstream out;
    const auto check = [&](int16_t tag, uint16_t measure) {
        if (!MSPEC::Exist(int16_t(measure))) out << "record " << tag << " of measure " << measure << '\n';
    };
    for (const RecordKind& kind : RecordKinds())
        if (IsUnderMeasure(kind.lies) || kind.lies == Lies::kUnderFirstMeasure)
            for (eOtherKey key; key.SweepOthers(kind.tag);) check(kind.tag, key.cmper);
        else if (kind.lies == Lies::kUnderStaffAndMeasure)
            for (eDetailKey key; key.SweepDetails(kind.tag);) check(kind.tag, key.cmper2);
    return out.str();
}

// Ties and lyrics find their way along the chain of entries.
std::string broken_chains() {
    std::ostringstream out;
    for (const int16_t staff : AllStaves())
        for (int16_t layer = 0; layer < kLayers; ++layer)
            for (int16_t measure = 1; measure < CountMeasures(); ++measure) {
                int32_t last, next, other;
                if (GetFramesEntryBounds(staff, measure, layer, other, last) &&
                    GetFramesEntryBounds(staff, int16_t(measure + 1), layer, next, other) &&
                    HENTRY(last).next != next)
                    out << "staff " << staff << ": the chain ends in measure " << measure << '\n';
            }
    return out.str();
}

// Where a note follows, a tie leads to one of its pitch and is marked at both ends.
std::string half_ties() {
    std::ostringstream out;
    for (const int16_t staff : AllStaves())
        for (int16_t layer = 0; layer < kLayers; ++layer) {
            std::vector<int> open;  // the keys that the entry before has tied
            for (int16_t measure = 1; measure <= CountMeasures(); ++measure) {
                TGRAF frame;
                frame.fetch_GHFRAME(staff, measure, layer, false, nullptr, true);
                frame.set_positions(measure, 0, true);
                const auto is_plain = [](const TENTRY& entry) {
                    return !entry.IsVoice2() && !entry.IsGraceNote();
                };
                const bool is_judged = frame.CountEntries() && std::ranges::all_of(frame.entries, is_plain);
                const EKeySig key(staff, measure);
                for (int16_t i = 0; is_judged && i < frame.CountEntries(); ++i) {
                    const TENTRY& entry = *frame.entry(i);
                    const std::vector<int> tied = std::exchange(open, {});
                    std::vector<int> ends;
                    for (int n = 0; entry.is_note() && n < entry.numNotes; ++n) {
                        const int sound = key.ConvertNoteToMIDIKeyNumber(entry.notes[n], {});
                        if (entry.notes[n].has(kTieEnd)) ends.push_back(sound);
                        if (entry.notes[n].has(kTieStart)) open.push_back(sound);
                    }
                    for (const int sound : tied)
                        if (entry.is_note() && !std::ranges::count(ends, sound))
                            out << "staff " << staff << ": half a tie in measure " << measure << '\n';
                }
                if (!is_judged || MeasureHasBRepBar(measure) ||
                    frame.CalcTotalElapsedDuration() != TIMESIG(staff, measure).CalcTotalDuration())
                    open.clear();
            }
        }
    return out.str();
}

}  // namespace

std::string records_of_all_parts() {
    std::string all;
    for (const int16_t part : ScoreAndParts()) {
        const StCurrentPart there(part);
        all += all_records();
    }
    return all;
}

std::string lost_by_edits() {
    std::string lost = lost_records() + lost_shapes() + broken_chains() + half_ties();
    for (const int16_t part : ScoreAndParts()) {
        const StCurrentPart there(part);
        if (const std::string here = lost_measures(); !here.empty())
            lost += "part " + std::to_string(part) + ":\n" + here;
    }
    return lost;
}

}  // namespace support
