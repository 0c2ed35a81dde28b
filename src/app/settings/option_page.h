#pragma once

#include <memory>

#include "app/dialogs/sheet.h"

struct DEFAULT_FONT_DATA;

// The base of the pages of options.
class KCTmxOptionPropertyPage : public KCTmxPropertyPage {
public:
    using KCTmxPropertyPage::KCTmxPropertyPage;
    ~KCTmxOptionPropertyPage() override;

    virtual void LoadSettings() {}
    // Enables Apply, once the page is ready.
    virtual void OnValueModified();

protected:
    bool ready_ = false;  // set by the page when its items hold their values
    // The fonts that all pages of a sheet change together; they go with the first page that goes.
    static std::unique_ptr<DEFAULT_FONT_DATA> m_pDefFontData;
};

// Stored settings.
inline bool ShowLoadLibraryMessage = true;
inline bool OpenDisableLivelyPlayback = false;  // documents open with expressive playback off
