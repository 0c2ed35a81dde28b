#include "fuzz/use.h"

#include <cassert>

#include "app/editing/care/integrity.h"
#include "app/editing/clips/copying.h"
#include "app/editing/clips/pasting.h"
#include "app/editing/measures/measures.h"
#include "app/editing/measures/rebar.h"
#include "app/editing/measures/signatures.h"
#include "app/shell/current_view.h"
#include "app/shell/documents/document.h"
#include "app/shell/documents/document_window.h"
#include "app/shell/music_view.h"
#include "engine/files/document_saving.h"
#include "engine/files/text_form/text_form.h"
#include "engine/layout/passes/drawing.h"
#include "engine/layout/update.h"
#include "engine/reports/page.h"
#include "engine/score/measures/measure.h"
#include "engine/score/pages/parts.h"
#include "engine/score/time/regions.h"
#include "engine/score/time/time_signature.h"
#include "engine/store/undo/edits.h"
#include "platform/event_loop.h"
#include "platform/windows/menus.h"
#include "support/drawing.h"
#include "support/performance.h"
#include "support/program.h"
#include "support/score_picture.h"
#include "texts/2200-region-edits.h"

namespace fuzz {

namespace {

// On a sheet of fixed size, whatever the document says.
void draw(int16_t page_number) {
    EPage page;
    const support::Drawing drawing(2400, 3200, 20);
    EnsureLayout(kScoreStaves, page_number);
    page.SetPageNum(page_number);
    if (page.record.pageWidth) DrawPage(page, kScoreStaves, nullptr, true);
}
void draw_scroll_view() {
    EPage page;
    const support::Drawing drawing(2400, 3200, 20);
    DrawScrollView(page, 1, nullptr, kScoreStaves, 20);
}

void change_metre(int beats) {
    TIMESIG real = TIMESIG::of(beats, kQuarterNote), shown = real;
    (void)SetTimeSignature(real, shown, whole_music());
}

void edit(unsigned choice) {
    CLEANUP_STATS damage;
    PassStatus status;
    CancellableEdit edit(kUndoRebar);
    switch (choice % 7) {
        case 0:
            MendDocument(damage, status);
            break;
        case 1:
            CopyCutMusic(whole_music(), false), InsertMergeMusic(whole_music(), true);
            break;
        case 2:
            support::space_music(), (void)MMReBarMusic(whole_music(), {});
            break;
        case 3:
            (void)MMInsertMeasures(1, 2, true);
            break;
        case 4:
            (void)MMDeleteRegion(MakeStackRegion(kScoreStaves, 1, 2));
            break;
        case 5:
            CopyCutMusic(whole_music(), true);
            break;
        case 6:
            change_metre(int(1 + choice / 7 % 7));
    }
    edit.end();
}

}  // namespace

TMXREGION whole_music() { return MakeStackRegion(kScoreStaves, 1, CountMeasures()); }

void look_at_score(unsigned choice) {
    switch (choice % 4) {
        case 0:
            return draw(1), draw(2);
        case 1:
            return draw_scroll_view();
        case 2:
            return void(support::performed({.start = {1, 0}, .clicks = {.clicking = true}}));
        case 3:
            return support::space_music(), draw(1);
    }
}

void work_on(const platform::FilePath& path, unsigned choice) {
    Document* const document = Document::OpenDocument(ORVENAFILE(path), kOpenFile);
    platform::run_waiting();
    assert(document || alerts_shown());
    if (!document) return;
    try {
        edit(choice);
    } catch (const std::exception&) {  // the program takes the change back, and tells
    }
    NewUpdateMusicView(0);
    if (choice % 8 > 5) program().choose(platform::command("VwSc"));
    for (const int16_t part : ScoreAndParts()) {
        document->front_window().GetMusicView().SetCurrentOrvenaPart(part);
        platform::run_waiting();
    }
    program().choose(platform::command("undo"));
    ORVENAFILE copy(place("copy.tqs"));
    SaveMusicFileCopy(copy);
    document->Close();
    platform::run_waiting();
}

}  // namespace fuzz
