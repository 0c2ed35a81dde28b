#pragma once

#include <map>
#include <memory>
#include <vector>

#include "app/editing/clips/timeline.h"
#include "engine/libraries/packets/library_file.h"
#include "engine/score/frames/layers.h"
#include "engine/score/marks/smart_shape.h"
#include "engine/score/pitch/clefs.h"

struct ENTRYDATA;
struct FIRSTCLEFCLIP;
struct FRETINSTLIB;
struct LYRCLIP;
struct MSPECLIB;
struct SSASSIGNLIB;

// A clip in memory, read and checked whole before anything is pasted. All numbers are those of the document
// that it came from; the pointers lead to packets that the file's reader keeps.
namespace clips {

struct ClipDetail {
    const LIBPACKET* packet;
    const LYRCLIP* syllable = nullptr;
};

struct ClipEntry {
    const ENTRYDATA* data;
    std::vector<ClipDetail> details{};
};
using ClipFrame = std::vector<ClipEntry>;

struct ClipCell {
    std::vector<CLEFENUM> clefs;  // the first one stands at its start
    bool ignores_keys = false;    // its notes are stored in C major
    ClipFrame layers[kLayers];
};

struct ClipStaff {
    int16_t number = 0;
    const FRETINSTLIB* instrument = nullptr;  // of a tablature staff
    const FIRSTCLEFCLIP* first_clef = nullptr;
    std::vector<const SSASSIGNLIB*> styles{};
    std::map<int16_t, ClipCell> cells{};  // by measure
};

struct ClipMeasure {
    const MSPECLIB* packet;
    ODU start, length;                      // a pickup starts later than 0
    std::map<size_t, ODU> staff_lengths{};  // from the staff with this index on
    std::vector<READLIB> items{};           // where the packets of all else that hangs on it stand
};

struct ClipShape {
    SMARTSHAPE shape;
    std::map<int16_t, CENTERSHAPE> centres{};  // by measure
};

struct Clip {
    // kLibraryEnded when nothing was copied.
    ORVENA_ERROR read(const LIBFILE& from);

    LIBFILE file;
    bool was_cut = false;
    bool has_margins = false;  // rests that fill up a tuplet which was selected in part
    MEASRANGE range;
    std::vector<ClipStaff> staves;
    std::vector<ClipMeasure> measures;
    std::vector<ClipShape> shapes;
    std::vector<std::shared_ptr<LIBPACKET>> made;  // that aren't in the file

    // The index of a staff; nothing for one that isn't in the clip.
    std::optional<size_t> find_staff(int number) const;
    // Of a staff by its index, or of the measures themselves.
    Timeline timeline(std::optional<size_t> staff = {}) const;
    bool starts_with_measure() const { return range.start.odu <= measures[0].start; }
    bool has_whole_measures() const { return starts_with_measure() && range.end.odu == kMeasureEnd; }
    // The length of the pickup that it starts with; 0 without one, and for a part of one.
    ODU pickup() const {
        const bool is_whole =
            starts_with_measure() && (measures.size() > 1 || range.end.odu + 1 >= measures[0].length);
        return is_whole && measures[0].start > 0 ? measures[0].length - measures[0].start : ODU(0);
    }

private:
    friend class ClipParser;
    std::map<int16_t, size_t> staff_indexes_;
};

}  // namespace clips
