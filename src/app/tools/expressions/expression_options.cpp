#include "app/tools/expressions/expression_options.h"

#include "app/settings/choosers/asks.h"
#include "app/shell/life/preferences.h"

namespace {

bool shows_expression_baselines = false, expressions_hang_on_notes = false;
EXPR_METATOOL_MODE expression_metatool_mode = kUsualExprMetatools;

const Preferences kStoredExpressionOptions{
    Preference(512, expression_metatool_mode),
    Preference(590, expressions_hang_on_notes),
    Preference(762, shows_expression_baselines),
};

}  // namespace

bool GetShowExpressionBaselines() { return shows_expression_baselines; }
void SetShowExpressionBaselines(bool show) { shows_expression_baselines = show; }

EXPR_METATOOL_MODE GetExprMetatoolMode() { return expression_metatool_mode; }
void SetExprMetatoolMode(EXPR_METATOOL_MODE mode) { expression_metatool_mode = mode; }

bool IsExprNoteAttached() { return expressions_hang_on_notes; }
void SetExprNoteAttached(bool on_notes) { expressions_hang_on_notes = on_notes; }
