#pragma once

#include <cstdint>

class InstrumentCatalogue;
struct ScorePlan;

// The three uses of the setup wizard. Each tells the person itself what goes wrong.

// All pages, for a new score. The open ones stay as they are.
void DoSetupWizard();
// What its Finish does.
void OpenPlannedScore(const InstrumentCatalogue& catalogue, const ScorePlan& plan);
// Opens a template, and asks for metre, key and tempo as one undoable step.
void DoTemplateSetupWizard();
// Adds instruments to the current score, before a slot or below all staves (0), as one undoable step.
void DoInstSetupWizard(int16_t slot);

// A stored setting: whether a template that is opened asks at all.
inline bool UseTemplateSetupWizard = true;
