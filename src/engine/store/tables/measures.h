#pragma once

#include <span>
#include <vector>

#include "engine/records/measure_data.h"
#include "engine/store/figures.h"
#include "engine/store/tables/keys.h"
#include "engine/store/tables/measure_move.h"
#include "engine/store/undo/undo_history.h"

struct RecordBlock;

// What a linked part keeps of a measure for itself. All else it shares with the score.
struct MeasSpecPartData {
    int16_t width = 600;
    uint16_t flags = kPositionNew;  // positioning in the low bits, and these:
    int16_t frontSpace = 0, backSpace = 0;

    static constexpr uint16_t kNeverWritten = 0x2000;
    static constexpr uint16_t kPartPageBreak = 0x4000;

    void GetPartDataFromMeasSpecData(const MeasSpecData& record);
    void SetPartDataInMeasSpecData(MeasSpecData& record) const;
    bool operator==(const MeasSpecPartData&) const = default;
};
static_assert(sizeof(MeasSpecPartData) == 8);

// The measures of a document, from 1 without gaps. A part that has set nothing in a measure sees defaults for
// the values that are its own.
class MeasureList {
public:
    struct Measure {
        struct PartValues {
            int16_t part;
            MeasSpecPartData values;
        };
        MeasSpecData record;            // the score's
        std::vector<PartValues> parts;  // by part

        const MeasSpecPartData* values_of(int16_t part) const;
        MeasSpecPartData& make_values(int16_t part);
        void drop_values(int16_t part);
    };

    explicit MeasureList(UndoTransactionList& history) : history_(history) {}

    int16_t count() const { return int16_t(measures_.size()); }
    const Measure* find(int16_t measure) const {
        return measure >= 1 && measure <= count() ? &measures_[measure - 1] : nullptr;
    }

    // As the current part sees it.
    bool load(int16_t measure, MeasSpecData& out) const;
    bool save(int16_t measure, const MeasSpecData& record);
    // Before this measure, from 1 to the count + 1. False when the score is full.
    bool insert(int16_t measure, const MeasSpecData& record);
    bool erase(int16_t measure);
    // Everything that score and parts keep of a measure, from another one.
    bool copy(int16_t from, int16_t to);
    // Deletes what a part has set.
    void delete_part(int16_t part);
    void clear() { measures_.clear(); }
    StoreFigures figures() const;

    // What goes with the move is blank from now on.
    void blank_in_way(MeasureMove move);
    // Without logging.
    void renumber(MeasureMove move);

    // Puts a measure, or a part's values, back as they were, or takes them away; without logging.
    void restore(const RecordAddress& record, RecordImage image);

    // ---- As files have measures; nothing is logged. The first three are those of a RecordManager.
    bool next_block(uint32_t& measure, int16_t& part, RecordBlock& block) const;
    void take_block(uint32_t measure, int16_t part, const RecordBlock& block);
    void keep_parts(std::span<const int16_t> parts);
    // Older files have a measure in up to three records that follow one another. Answers the record's place.
    int16_t take_piece(uint16_t measure, const OTHERBLOCK& piece);

private:
    void log(int16_t measure, const Measure* before, const Measure* after);
    void replace(int16_t measure, Measure changed, int16_t part);
    // Logs and makes the measures from this one on what the change made of them.
    void replace_from(int16_t first, std::vector<Measure> changed);

    std::vector<Measure> measures_;
    UndoTransactionList& history_;
    uint16_t taken_ = 0;  // the measure that the last piece was of,
    int16_t pieces_ = 0;  // and how many came of it
};
