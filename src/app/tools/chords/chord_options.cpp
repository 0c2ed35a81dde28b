#include "app/tools/chords/chord_options.h"

#include "app/shell/life/preferences.h"
#include "engine/engraving/items/chord_text.h"

namespace {

const Preferences kChordPreferences{
    Preference(12, ChordAnalysisMode),
    Preference(398, DoTypeIntoScoreMapping),
    Preference(596, ShowAllChrdHandles),
    Preference(604, FretStylePerc).wide().within(1, INT16_MAX),
    Preference(608, FretEditPerc).wide().within(1, INT16_MAX),
    Preference(612, FretEditMaximized),
    Preference(614, FretEditToolMode),
    Preference(616, FretEditToolID),
    Preference(618, ChDefMaximized),
};

}  // namespace
