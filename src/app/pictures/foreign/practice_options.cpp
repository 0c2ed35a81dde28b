#include "app/pictures/foreign/practice_options.h"

#include <algorithm>

#include "engine/store/tables/arrays.h"
#include "engine/store/tables/others.h"
#include "engine/store/undo/edits.h"
#include "engine/utility/texts/texts.h"
#include "texts/4600-edits.h"

namespace {

constexpr int16_t kOptionsTag = 219;
enum OptionsRecord : uint16_t { kChoices = 1, kStaves = 2, kText = 3 };
constexpr size_t kLongestText = 199, kMostStaves = 1000;

}  // namespace

bool BPX_OPTIONS::Load() {
    *this = {};
    Choices stored;
    if (LoadArrayFromOthers(kOptionsTag, kChoices, 0, &stored, sizeof stored) < sizeof stored)
        return choices.reserved5 = 1, false;
    choices = stored;
    choices.includesMusicFile = 0;
    staves.resize(std::clamp<size_t>(size_t(std::max<int16_t>(stored.staffCount, 0)), 0, kMostStaves));
    const size_t bytes = staves.size() * sizeof(int16_t);
    if (LoadArrayFromOthers(kOptionsTag, kStaves, 0, staves.data(), bytes) < bytes) staves.clear();
    text = LoadStringFromOthers(kOptionsTag, kText, 0).substr(0, kLongestText);
    return true;
}

bool BPX_OPTIONS::Save() const {
    Edit edit(kUndoPracticeExport);
    Choices stored = choices;
    SaveArrayToOthers(kOptionsTag, kStaves, 0, staves.data(), staves.size() * sizeof(int16_t));
    const bool whole = staves.empty() || ExistOther(kOptionsTag, kStaves);
    stored.staffCount = whole ? int16_t(staves.size()) : int16_t(0);
    SaveArrayToOthers(kOptionsTag, kChoices, 0, &stored, sizeof stored);
    if (!text.empty()) SaveStringToOthers(kOptionsTag, kText, 0, text);
    edit.end();
    return whole;
}
