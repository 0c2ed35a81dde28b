#include "engine/files/text_form/text_sections.h"

#include "engine/files/asks.h"
#include "engine/utility/texts/texts.h"

void oxf_report(OXF_SECTION section) {
    constexpr int kFirstName = 3;
    if (section >= kOXFOthers && section <= kOXFLyrics)
        ShowOXFStatus(HardGetString(text_id(32001, kFirstName + section - kOXFOthers)));
}
