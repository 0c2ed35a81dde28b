#include "engine/layout/pages/linked_parts.h"

#include "engine/graphics/fonts/typed_text.h"
#include "engine/layout/spacing/spacing.h"
#include "engine/layout/update.h"
#include "engine/score/measures/measure.h"
#include "engine/score/time/regions.h"
#include "engine/store/options/option_variables.h"
#include "engine/store/parts/part_definition.h"
#include "engine/store/undo/edits.h"
#include "engine/text/caret_text.h"
#include "engine/text/stored_texts.h"
#include "engine/utility/abort.h"
#include "engine/utility/texts/texts.h"
#include "texts/10260-parts.h"

void InitializeScorePart(const std::string& name) {
    if (KCPartDefinition::Exist(0)) return;
    const ORVENAFONT font = OrvenaFonts[kFontTextBlocks];
    const std::string shown = name.empty() ? HardGetString(kScoreName) : name;
    KCPartDefinition score;
    score.flags = kPartIsPrinted;
    score.name = CreateTextBlock(MakeCaretText(FitText(shown, font.id), font.id), font);
    score.SavePartDefinition(0);
}

bool RecalcPart(uint16_t part) {
    KCPartDefinition definition;
    if (!definition.LoadPartDefinition(part) || !(definition.flags & kPartNeedsRecalculation)) return false;
    Edit edit(kUndoNameLayout);
    recalc(curIUpage);
    KCPartDefinition::SetNeedsRecalc(part, false);
    edit.end();
    return true;
}

bool spart_elayo(uint16_t list, bool by_beats) {
    for (int16_t measure = 1; measure <= CountMeasures(); ++measure) {
        if (abortEDIT(kAbortByKeys)) return false;
        const TMXREGION region = MakeStackRegion(list, measure, measure);
        (by_beats ? ApplyBeatSpacing : ApplyNoteSpacing)(DefaultLayoutOptions, region);
    }
    return true;
}
