#include "engine/score/staves/default_names.h"

#include "engine/score/staves/staff_record.h"
#include "engine/utility/texts/texts.h"
#include "texts/304-messages.h"

std::string GetDefaultStaffName(int16_t staff, IU_TRACK_TYPE track) {
    if (staff == kTapTempoStaff) return HardGetString(kTempoTapStaff);
    if (track == kAudioTrack) return HardGetString(kAudioStaff);
    return platform::fill_text(HardGetString(kDefaultStaffName), {staff});
}

std::string GetDefaultGroupName(int16_t group) {
    return platform::fill_text(HardGetString(kDefaultGroupName), {group});
}
