#pragma once

#include <optional>
#include <vector>

#include "app/settings/page_sizes.h"
#include "app/setup/score/catalogue.h"
#include "app/setup/score/score_settings.h"
#include "app/setup/score/title_texts.h"

// All that the wizard asks for, and that a template is made from.
struct ScorePlan {
    ScoreTexts texts;
    std::optional<PageSize> score_page, parts_page;  // none: that of the default file
    std::vector<TGroupPart> instruments;
    ScoreSettings settings;

    bool named = true;
    int verses = 3;  // that have room below each sung staff, which is one of a family without common barlines
};

// Makes the planned score of the current document, a fresh copy of the default file, and lays it out. Nothing
// is left to undo. False when that failed: the document is of no use then.
[[nodiscard]] bool BuildNewScore(const InstrumentCatalogue& catalogue, const ScorePlan& plan);
