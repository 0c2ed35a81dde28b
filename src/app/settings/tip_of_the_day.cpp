#include "app/settings/tip_of_the_day.h"

#include "app/shell/life/preferences.h"

namespace {

const Preferences kStoredTipOfTheDay{
    Preference(514, ShowTipsOnStartup),
    Preference(516, TipFilePosition).wide().within(0, INT32_MAX),
};

}  // namespace
