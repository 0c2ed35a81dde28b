#include "engine/records/text_kinds.h"
#include "engine/score/asks.h"
#include "engine/score/text_blocks.h"
#include "engine/store/raw_texts.h"

// Note entry has no caret yet, and no view asks for what is hidden.
void SetSimpleEntryCaret(ODU) {}
bool GetShowHiddenEntries() { return false; }

// Nobody is asked about staff styles yet, nor are there settings for them.
bool MayStyleTakeWholeMeasures() { return true; }
STYLE_CONFLICT_ACTION GetStyleConflictAction() { return kReplaceOldStyle; }

// Names of staves get no font of their own yet.
uint16_t CreateStaffName(const char* name, bool) {
    if (!name || !*name) return 0;
    NEWTEXTBLOCK block;
    block.rawText = CreateRawTextBlock(name, kBlockText);
    return block.SaveNEWTEXTBLOCK(0);
}
