#pragma once

#include <cstdint>
#include <set>
#include <vector>

#include "app/editing/clips/copying.h"
#include "engine/score/time/regions.h"

struct LIBPACKET;
struct SMARTSHAPE;

// A clip is one list of packets: a header, the staves, then each measure with what hangs on it, its cells and
// their entries. A definition follows what first uses it.
namespace clips {

struct Selection {
    TMXREGION region;               // for its time
    std::vector<int16_t> staves{};  // from the top; in the score they need not be neighbours
    CopyMode mode = kCopyMusic;
};

// From the score. A failure stays in the file.
void WriteClip(LIBFILE& file, const Selection& selection);

// A chord without a suffix names the fretboards that travel with it by one of these in the suffix's place.
inline constexpr uint16_t kNoSuffixLowerCase = 65531, kNoSuffixCapital = 65532;

// With its marks, its centres and its line style.
void ClipSmartShape(LIBFILE& file, const SMARTSHAPE& shape);

// Writes the entries of frames with all that hangs on them.
class EntryWriter {
public:
    explicit EntryWriter(LIBFILE& file) : file_(file) {}
    // Of those in `copied`, the ones that start outside of `selected` become rests marked with kPasteRest.
    void ClipEntries(int16_t staff, int16_t measure, uint16_t frame, MeasureSpan copied,
                     MeasureSpan selected);

private:
    void details(int16_t tag, int32_t stored, int32_t named);
    void companions(LIBPACKET& detail);
    void shapes(int32_t entry, int16_t staff, int16_t measure);

    LIBFILE& file_;
    std::set<uint16_t> half_shapes_;  // one of their two entries was written
};

}  // namespace clips
