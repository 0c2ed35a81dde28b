// A page with an A4 scan of 600 dots per inch under its music.
#include <cstdlib>

#include "app/shell/current_view.h"
#include "app/shell/music_view.h"
#include "engine/files/references/xfile.h"
#include "engine/graphics/contexts/gstate.h"
#include "engine/graphics/contexts/paint.h"
#include "engine/graphics/picture.h"
#include "engine/records/tags.h"
#include "engine/score/attached/placed_graphics.h"
#include "engine/store/undo/edits.h"
#include "platform/event_loop.h"
#include "platform/windows/main_window.h"
#include "support/bench.h"
#include "support/open_score.h"
#include "support/orchestra.h"

namespace {

constexpr double kFrame = 16;  // milliseconds
constexpr int kWidth = 4960, kHeight = 7016, kShownWidth = 827, kShownHeight = 1169;

// Grey lines, as of a page of music.
const platform::FilePath& scan() {
    static const platform::FilePath path = [] {
        platform::Image image(kWidth, kHeight);
        image.fill(platform::kWhite);
        platform::Canvas canvas(image);
        for (int y = 200; y < kHeight; y += 40)
            canvas.fill_rectangle({300, double(y), kWidth - 300., double(y + 7)}, {60, 60, 60});
        const platform::FilePath file = platform::temporary_folder() / "scan.tif";
        image.save(file);
        return file;
    }();
    return path;
}

void place_scan() {
    ORVENAFILE file;
    file.SetFSSpec(scan());
    Edit edit(kUndoNameQuiet);
    XFile reference(XFile::kNotStored, true, 0, EFILE_READ, 0, 0, &file, kGraphicFiles);
    reference.SaveRecord(false, false);
    TGRAPHIC record{.width = 2381, .height = 3368, .displayType = kGraphicOnEveryPage};
    record.fileRef = uint16_t(reference.descriptor());
    record.leftAlign = kGraphicFromLeft | kGraphicFromBottom | kGraphicWithinEdges;
    record.firstPage = 1;
    SavePageGraphic(record, 0, -1);
    edit.end();
}

void frame(const std::string& name, std::function<void(MusicView&, int)> act) {
    const auto count = std::make_shared<int>(0);
    bench::measure(
        "with a scan: " + name,
        [=] {
            act(*GetCurrentMusicView(), ++*count);
            platform::run_waiting();
        },
        kFrame);
}

BENCHES {
    (new platform::MainWindow)->show();
    bench::open_orchestral_score(60);
    place_scan();
    NewUpdateMusicView(0);
    platform::run_waiting();

    static platform::Image screen(kShownWidth, kShownHeight);
    bench::compare(
        "first painting of an A4 scan",
        [] {
            platform::Canvas canvas(screen);
            const PaintScope paint(canvas, 100);
            const double to_ovpu = GState::CurGState.HFLOATtoEFLOAT_X(1);
            bench::keep(Picture(scan(), kTiffFile)
                            .draw(EFRECT(0, 0, float(kShownWidth * to_ovpu), float(kShownHeight * to_ovpu))));
        },
        [] {
            const auto image = platform::Image::load(scan());
            bench::keep(image->scaled(kShownWidth, kShownHeight).width());
        },
        2);
    frame("scroll down", [](MusicView& view, int n) { view.SetVerticalOffset(4 * std::abs(n % 60 - 30)); });
    frame("zoom by the wheel", [](MusicView& view, int n) {
        view.ZoomAround(100 + 5 * std::abs(n % 40 - 20), {400, 300});
    });
    frame("edit a note", [](MusicView&, int) {
        bench::change_a_note(3);
        NewUpdateMusicView(kUpdateNow);
    });
}

}  // namespace
