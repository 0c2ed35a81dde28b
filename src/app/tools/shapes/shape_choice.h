#pragma once

#include <cstdint>

#include "engine/score/marks/smart_shape_kinds.h"

// What kind a new shape has, and what it hangs on.

enum ATTACHMODE : int32_t {
    kAttachToNothing = -1,
    kAttachToMeasures = 0,
    kAttachToEntries = 1,
    kAttachToNotes = 2,
    kAttachToLyrics = 3,
};

class AttachmentMode {
public:
    ATTACHMODE GetAttachmentMode(const SMARTSHAPE_TYPE& type) const;
    // What the kind can't hang on gives way to the finest that it can.
    void SetAttachmentMode(const SMARTSHAPE_TYPE& type, ATTACHMODE wanted);

private:
    static ATTACHMODE AttachmentMode::*family_of(PRESET_SMART_SHAPE kind);

    ATTACHMODE glissando_ = kAttachToNotes, slurs_ = kAttachToEntries, bend_hat_ = kAttachToEntries,
               bend_curve_ = kAttachToNotes;
};
extern AttachmentMode SmartShapeAttachMode;

// For a click above or below the middle of a staff. Without a `tool` a held key decides (`key`, or with 0 any
// that is down now), else the palette. kNoPresetShape: none.
SMARTSHAPE_TYPE GetPaletteShapeType(bool above, int16_t key, TMXTOOLID tool = TTID_None);

// The document's line style for new shapes of this kind; 0 when it has none.
uint16_t DefaultLineStyleOf(PRESET_SMART_SHAPE kind);

// Plug-ins may ask for it. Nothing is ever chosen.
inline bool SmartLineStyleSelectionDialog(int16_t& /*style*/, bool& /*changed*/) { return false; }
