#include "editing/edited_score.h"

#include "app/editing/care/integrity.h"
#include "engine/score/frames/frame.h"
#include "engine/score/measures/pickup.h"
#include "engine/store/options/options.h"
#include "engine/store/undo/edits.h"
#include "engine/store/undo/undo_commands.h"
#include "support/edit_checks.h"

EditedScore::EditedScore(const std::string& text) : score_(text) { PackGlobals(); }
EditedScore::~EditedScore() { SetPickupValue(0); }

std::string EditedScore::records() { return support::records_of_all_parts(); }

std::string EditedScore::after(const std::function<void()>& change) const {
    const std::string before = records();
    Edit edit(0, kNoTool);
    change();
    const bool changed = edit.end();
    EXPECT_EQ(support::lost_by_edits(), "");
    if (!changed) return text();
    const std::string now = records();
    CLEANUP_STATS damage;
    PassStatus status;
    MendDocument(damage, status);
    EXPECT_TRUE(!damage.ProblemsFound() && records() == now) << "the integrity check has mended something";
    EXPECT_TRUE(TamsorUndo());
    EXPECT_EQ(records(), before);
    EXPECT_TRUE(TamsorRedo());
    EXPECT_EQ(records(), now);
    return text();
}

TMXREGION region(int top, int bottom, int first, int from, int last, int to) {
    return {{0, int16_t(top), int16_t(first), ODU(from)}, {0, int16_t(bottom), int16_t(last), ODU(to)}};
}

int32_t entry_at(int staff, int measure, int index, int layer) {
    TGRAF frame;
    frame.fetch_GHFRAME(int16_t(staff), int16_t(measure), int16_t(layer));
    return frame.entry(int16_t(index)) ? frame.entry(int16_t(index))->entnum : 0;
}
