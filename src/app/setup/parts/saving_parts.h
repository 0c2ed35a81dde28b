#pragma once

#include <vector>

#include "engine/score/pages/part_specs.h"

struct PartSaving {
    bool definitionsOnly = false;  // names, copies and flags, as they stand in the list; nothing is built
    bool applyPreferences = true;  // new parts are laid out as the program's settings say
    bool freshGroups = true;       // and have brackets and names of their own
    bool updateWindow = true;
};

// The document has exactly these linked parts afterwards, in this order: new ones (`InitializeNewPart`
// numbers them) are built, others follow their staves, and what isn't listed goes. One undoable step, and all
// or nothing: false when the person cancelled, or there are more than 512. No Edit may be open around it.
bool SaveLinkedPartSpecs(std::vector<KCPartSpec> specs, PartSaving how = {});
