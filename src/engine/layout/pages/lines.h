#pragma once

#include <cstdint>
#include <functional>
#include <span>
#include <vector>

#include "engine/layout/spacing/measure_metrics.h"
#include "engine/records/units.h"

inline constexpr int32_t kAsSpaced = 10000;  // a line's stretch, in hundredths of a percent

// The measures that share a line, and how far they are stretched to fill it.
struct MusicLine {
    int16_t first = 0, end = 0;  // end: the first one of the next line
    OVPU from;  // of a cut first measure: where it goes on, in its own width; 0: at its start
    OVPU upTo;  // the measure `end` begins on this line, and is cut there; 0: it doesn't
    OVPU room;  // between the margins
    int32_t stretch = kAsSpaced;
    bool endsSection = false;  // a break must follow
    bool locked = false;       // its measures stay together, however tight

    bool is_cut() const { return from != 0 || upTo != 0; }
    bool operator==(const MusicLine&) const = default;
};

// Where a measure can be cut, in its own width, and the room before its music, which each piece has again.
struct SplitPlaces {
    std::vector<OVPU> places;
    OVPU front;
};

// Measures from first to end - 1 that form one line.
struct MeasureLock {
    int16_t first = 0, end = 0;
};

// Breaks music into lines by what each measure asks for. Nothing else counts, so that the same measures
// always break alike.
//
// A line takes what fits at its own width, and one measure more when the line would otherwise be looser than
// it then is tight.
class LineBreaker {
public:
    using Splits = std::function<SplitPlaces(int16_t measure)>;

    // By measure number: the first one isn't used, and one behind the last has the tail of the last line.
    // Locks rise, and don't overlap.
    LineBreaker(std::span<const MEASMETRICS> measures, std::span<const MeasureLock> locks, Splits splits)
        : measures_(measures), locks_(locks), splits_(std::move(splits)) {}

    // The next line, its stretch too.
    MusicLine fill(int16_t first, OVPU from, OVPU room) const;
    // When the last one of these lines is too loose, it and those before it share their measures evenly, on
    // as many lines as it takes. Where it ends stays.
    void balance(std::vector<MusicLine>& lines) const;
    // A short line that ends the piece or a movement isn't pulled out to the margin, but looks like the one
    // before it. `before`: the stretch of that one.
    void relax(MusicLine& line, int32_t before) const;
    // The stretch that pulls its measures out to the margin.
    void justify(MusicLine& line) const;
    // Whether the line can have a stretch.
    bool fits(const MusicLine& line, int32_t stretch) const;

    bool begins_system(int16_t measure) const;

private:
    // What measures ask for together.
    struct Sum {
        int64_t width = 0;  // that is stretched
        int64_t fixed = 0;  // that isn't
        int32_t least = 0;  // stretch without collisions
    };
    struct Unit {
        OVPU width, minWidth, lead;
        int16_t next = 0;
    };

    int16_t last() const { return int16_t(measures_.size() - 2); }
    const MeasureLock* lock_at(int16_t measure) const;
    Unit unit(int16_t measure, OVPU from, bool begins_line) const;
    static void add(Sum& sum, const Unit& unit);
    static int32_t stretch(const Sum& sum, OVPU room);
    OVPU tail_before(int16_t next) const;
    Sum sum_of(const MusicLine& line) const;
    // It ends the piece or a movement.
    bool may_be_short(const MusicLine& line) const;
    // How bad the line looks, as far as other breaks could help.
    int32_t badness_of(const MusicLine& line) const;
    // The measures of these lines broken anew, so that the worst line looks best. `tightest`: the least
    // stretch; `narrowest`: percent of the width without collisions.
    std::vector<MusicLine> share(std::span<const MusicLine> lines, int32_t tightest, int32_t narrowest) const;
    // The longest piece of a measure that fits; 0: none does.
    OVPU cut(int16_t measure, OVPU from, bool begins_line, const Sum& before, OVPU room) const;

    std::span<const MEASMETRICS> measures_;
    std::span<const MeasureLock> locks_;
    Splits splits_;
};

// Breaks a few lines ahead of the one that is asked for: those before a bad one can still help it.
class LinesAhead {
public:
    explicit LinesAhead(const LineBreaker& breaker) : breaker_(breaker) {}

    // The line that goes on at this place. `later`: the room that lines behind it will probably have.
    MusicLine next(int16_t first, OVPU from, OVPU room, OVPU later);

private:
    const LineBreaker& breaker_;
    std::vector<MusicLine> lines_;
    int32_t before_ = kAsSpaced;  // the stretch of the line before them, when it is in their section
};
