#pragma once

#include <cstdint>
#include <span>
#include <vector>

#include "engine/layout/changes.h"
#include "engine/layout/spacing/measure_metrics.h"
#include "engine/store/tables/measure_move.h"

struct SSYSINFO;

// What the measures of a part ask of their lines, kept until a record changes that it follows from. An edit
// costs the measures that it changed.
class MeasureCache {
public:
    // Brings it up to date with the current part's records, and answers whether lines may break elsewhere.
    bool update(uint16_t list);
    // By measure number, with one behind the last.
    std::span<const MEASMETRICS> measures() const { return measures_; }

    uint16_t list() const { return list_; }  // that they were measured with

    void forget() { forgotten_ = true; }
    // Everything that changed until now was the layout's own doing.
    void skip_changes() { changes_.skip(); }

private:
    // The measures to look at again, as their records changed; `lines`: something else that lines follow
    // from.
    struct Marks {
        std::vector<int16_t> measures;
        bool all = false, lines = false;
    };
    Marks gather(uint16_t list);
    static void mark(const RecordChange& change, uint16_t list, Marks& marks);
    void follow(MeasureMove move, Marks& marks);
    void measure_all(SSYSINFO& staves);
    bool measure(SSYSINFO& staves, int16_t number, bool like_before = false);

    ChangeReader changes_;
    std::vector<MEASMETRICS> measures_;
    std::vector<uint32_t> staves_;  // clefs and keys in force at each measure: later leads follow from them
    uint16_t list_ = 0;
    bool forgotten_ = true;
};
