#include "support/open_score.h"

#include "app/shell/documents/document.h"
#include "app/shell/documents/document_window.h"
#include "engine/layout/asks.h"
#include "engine/layout/spacing/spacing.h"
#include "engine/score/measures/measure.h"
#include "engine/store/options/option_variables.h"
#include "engine/store/undo/edits.h"
#include "support/orchestra.h"
#include "support/score_text.h"

void bench::open_score(const std::string& text) {
    Document::OpenDocument({}, kNewFromDefaults);
    const StUndoOff off;
    const support::Score score(text, GetActiveDocumentID());
    uPageFormat.systemPercent = 35;  // all staves on one page, with about a dozen measures
    ApplyAutomaticSpacing(1, CountMeasures(), 0);
    NewUpdateMusicView(kUpdateNow);
}

void bench::open_orchestral_score(int16_t measures) { open_score(orchestral_score(measures)); }
