#pragma once

#include "app/dialogs/sheet.h"
#include "engine/score/marks/expressions.h"

// Where an expression stands that hangs on a note, or one that hangs on a measure: a page of the designer for
// each. The examples on it are drawn by the rules that hold in the score. An expression that is used
// somewhere moves only when the person agrees.
template <class Align>
class ExpressionPositioningPage : public KCTmxPropertyPage {
public:
    // The definition changes when the page is left, and outlives it.
    ExpressionPositioningPage(ExpressionDefinition& definition, int16_t number);

    bool OnInitDialog() override;
    bool OnKillActive() override;
    bool OnQueryCancel() override { return cancels_ = true; }
    intptr_t OnWM_COMMAND(int item, int notify, intptr_t, intptr_t) override;

private:
    void InstallSettings();
    Align GetNewAlignment() const;
    bool ExtractSettings();
    void SetExamples();

    ExpressionDefinition& definition_;
    const int16_t number_;
    Align installed_;  // what the items said when the page was shown
    bool accepted_ = false, cancels_ = false;
};

using KCEntryExpressionPositioningPage = ExpressionPositioningPage<NoteExprAlign>;
using KCMeasureExpressionPositioningPage = ExpressionPositioningPage<MeasExprAlign>;
