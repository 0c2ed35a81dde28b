#include <unistd.h>

#include <cstring>

#include "engine/files/document_reader.h"
#include "engine/files/document_saving.h"
#include "engine/graphics/fonts/default_fonts.h"
#include "engine/records/tags.h"
#include "engine/score/frames/cells.h"
#include "engine/store/tables/details.h"
#include "engine/store/undo/edits.h"
#include "engine/utility/files/file_object.h"
#include "support/bench.h"
#include "support/orchestra.h"
#include "support/score_text.h"

// Opening a score of release 8 beside the same one in today's form, and one of twice the length beside it.

namespace {

// In memory, where waiting for the disk takes no time.
struct File : ORVENAFILE {
    explicit File(const char* name)
        : ORVENAFILE("/dev/shm/quillet-bench-" + std::to_string(::getpid()) + name + ".tqs") {}
    ~File() { DeleteOrvenaFile(); }
} today("today"), old("old"), long_old("long");

// Cells had six words: the clef, the flags and four frames.
void put_cells_in_old_form() {
    const StUndoOff off;
    for (int16_t staff = 0, measure = 0; GFHOLD::SweepGFHOLD(staff, measure);) {
        const GFHOLD cell(staff, measure);
        DETAILBLOCK records[2];
        records[0].words[0] = uint16_t(cell.clef);
        records[0].words[1] = cell.flags;
        records[0].words[2] = uint16_t(cell.frames[0]);
        SaveAllDetails(kCellTag, uint16_t(staff), uint16_t(measure), records, 2);
    }
}

void save_as_release_8(ORVENAFILE& file) {
    put_cells_in_old_form();
    if (SaveMusicFile(file)) std::abort();
    std::string bytes;
    platform::read_file(file.GetFullPath(), bytes);
    constexpr uint32_t kRelease8 = 0x08000400;
    constexpr size_t kLastSaved = 140,
                     kVersions[] = {6, 18, 22};  // of the compatible, the program's, the file's
    for (const size_t place : kVersions)
        std::memcpy(&bytes[kLastSaved + place], &kRelease8, sizeof kRelease8);
    platform::replace_file(file.GetFullPath(), bytes);
}

void open_document(ORVENAFILE& file) {
    EFILE_TYPE kind;
    const StCurrentDocument other(2);
    if (ReadMusicFile(file, kind, false)) std::abort();
}

BENCHES {
    constexpr int kMeasures = 500;
    constexpr int16_t kOwnDocument = 3;  // the first one is saved by other rows
    {
        const support::Score score(bench::orchestral_score(kMeasures), kOwnDocument);
        SetupTamsorFonts();
        if (SaveMusicFile(today)) std::abort();
        save_as_release_8(old);
    }
    {
        const support::Score score(bench::orchestral_score(2 * kMeasures), kOwnDocument);
        SetupTamsorFonts();
        save_as_release_8(long_old);
    }
    bench::compare(
        "open 30 staves by 500 measures of release 8", [] { open_document(old); },
        [] { open_document(today); }, 5);
    bench::compare(
        "open twice as many", [] { open_document(long_old); }, [] { open_document(old); }, 2.5);
}

}  // namespace
