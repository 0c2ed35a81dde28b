#include "app/editing/clips/clip_files.h"
#include "app/editing/clips/copying.h"
#include "app/editing/clips/pasting.h"
#include "editing/rich_score.h"
#include "engine/store/options/options.h"
#include "engine/store/undo/edits.h"
#include "fuzz/use.h"
#include "support/score_text.h"

namespace fuzz {

static void paste_clip(Bytes input, unsigned choice) {
    const support::Score score(kSmallScore);
    PackGlobals();
    platform::replace_file(TamsorClipBoardFile.GetFullPath(), input);
    const Edit taken_back(0, kNoTool, true);
    const bool inserts = choice & 16;
    if (InsertMergeMusic(whole_music(), inserts)) look_at_score(choice);
}

static Inputs clips() {
    const support::Score score(kRichScore);
    EnrichScore();
    PackGlobals();
    CopyCutMusic(whole_music(), false);
    return {{"rich", bytes_of(TamsorClipBoardFile.GetFullPath())}};
}

const Readers kReaders{{"clips", paste_clip, clips}};

}  // namespace fuzz
