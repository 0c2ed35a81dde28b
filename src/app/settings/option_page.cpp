#include "app/settings/option_page.h"

#include "app/shell/life/preferences.h"
#include "engine/graphics/fonts/default_font_data.h"

namespace {

const Preferences kSettingsOfOptionPages{
    Preference(712, ShowLoadLibraryMessage),
    Preference(770, OpenDisableLivelyPlayback),
};

}  // namespace

std::unique_ptr<DEFAULT_FONT_DATA> KCTmxOptionPropertyPage::m_pDefFontData;

KCTmxOptionPropertyPage::~KCTmxOptionPropertyPage() { m_pDefFontData.reset(); }

void KCTmxOptionPropertyPage::OnValueModified() {
    if (ready_) SetModified();
}
