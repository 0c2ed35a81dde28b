#include "support/open_score.h"

#include "app/shell/documents/document.h"
#include "app/shell/documents/document_window.h"
#include "engine/layout/asks.h"
#include "engine/layout/spacing/spacing.h"
#include "engine/store/options/option_variables.h"
#include "engine/store/undo/edits.h"
#include "support/orchestra.h"
#include "support/score_text.h"

void bench::open_orchestral_score(int16_t measures) {
    Document::OpenDocument({}, kNewFromDefaults);
    const StUndoOff off;
    const support::Score score(orchestral_score(measures), GetActiveDocumentID());
    uPageFormat.systemPercent = 35;  // all staves on one page, with about a dozen measures
    ApplyAutomaticSpacing(1, measures, 0);
    NewUpdateMusicView(kUpdateNow);
}
