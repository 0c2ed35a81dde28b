#include "engine/score/staves/default_names.h"

#include "engine/score/staves/staff_record.h"
#include "engine/utility/texts/texts.h"

std::string GetDefaultStaffName(int16_t staff, IU_TRACK_TYPE track) {
    if (staff == kTapTempoStaff) return HardGetString(text_id(304, 99));
    if (track == kAudioTrack) return HardGetString(text_id(304, 114));
    return platform::fill_text(HardGetString(text_id(304, 2)), {staff});
}

std::string GetDefaultGroupName(int16_t group) {
    return platform::fill_text(HardGetString(text_id(304, 3)), {group});
}
