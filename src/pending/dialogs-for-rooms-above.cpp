#include "app/dialogs/asks.h"
#include "engine/score/default_names.h"
#include "engine/score/staff.h"
#include "engine/score/text_blocks.h"
#include "engine/text/stored_texts.h"

// The MIDI devices are missing.
std::unique_ptr<PatchDevicePopups> MakePatchDevicePopups(EDLG, int16_t, int16_t, int16_t) { return nullptr; }

// GetStaffName of the staff tool is missing, with the suffix that some names get.
std::string StaffNameInLists(int16_t staff, IU_TRACK_TYPE track) {
    const NEWTEXTBLOCK block(STAFFSPEC(staff).fullNameBlock);
    const std::string name = GetAsciiText(block.GetTextTag(), block.rawText);
    return name.empty() ? GetDefaultStaffName(staff, track) : name;
}
