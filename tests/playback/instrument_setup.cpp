#include "engine/playback/settings/instrument_setup.h"

#include <gtest/gtest.h>

#include "engine/playback/packets/patches.h"
#include "engine/playback/settings/output_channels.h"
#include "engine/playback/settings/staff_play_spec.h"
#include "support/score_text.h"

namespace {

// "channel: patch: name"
std::string instrument_of(int16_t staff) {
    OutputChannel output;
    if (!output.LoadOutputChannel(int16_t(KC_StaffPlaySpec::of_staff(staff).GetOutputRoute(0) + 1)))
        return "none";
    return std::to_string(output.virtChan) + ": " + GetTmxPatchText(output.patch) + ": " + output.GetName();
}

TEST(InstrumentSetup, StavesShareSoundsButNeverWithDrums) {
    const support::Score score(
        "4/4 C\ntreble: 1c5\ntreble: 1c5\nbass: 1c3\nname 1 \"Fiddle\" \"Fi.\"\nbrace 2-3 \"Piano\" "
        "\"Pno.\"");
    OutputChannel::DeleteAll();
    const std::pair<MIDIVirtInstSetupHandler::Instrument, std::string> kCases[] = {
        {{.staff = 1, .drums = true}, "9: PC 1: Standard Kit"},
        {{.staff = 1}, "0: PC 1: Acoustic Grand Piano"},
        {{.staff = 1, .patch = 40}, "1: PC 41: Violin"},
        {{.staff = 2, .patch = 40}, "1: PC 41: Violin"},
        {{.staff = 1, .patch = 40, .ofItsOwn = true}, "2: PC 41: Fiddle"},
        {{.staff = 2, .ofItsOwn = true}, "3: PC 1: Piano"},
        {{.staff = 1, .patch = 40, .drums = true}, "25: PC 41: Brush Kit"},
        {{.staff = 1, .patch = 133}, "4: C0 121, C32 0, PC 6: Electric Piano 2"},
    };
    MIDIVirtInstSetupHandler handler;
    for (const auto& [instrument, expected] : kCases) {
        EXPECT_TRUE(handler.AddInstrument(instrument));
        EXPECT_EQ(instrument_of(instrument.staff), expected);
    }
    handler.DupLastInstrument(3);
    EXPECT_EQ(instrument_of(3), instrument_of(1));
}

TEST(InstrumentSetup, EightBanksHoldFifteenMelodiesEach) {
    const support::Score score("4/4 C\ntreble: 1c5");
    OutputChannel::DeleteAll();
    MIDIVirtInstSetupHandler handler;
    for (int16_t patch = 0; patch < 120; ++patch) {
        ASSERT_TRUE(handler.AddInstrument({.staff = 1, .patch = patch}));
        ASSERT_EQ(GetVirtualChannel(1, 0), patch / 15 * 16 + patch % 15 + (patch % 15 >= 9));
    }
    EXPECT_FALSE(handler.AddInstrument({.staff = 1, .patch = 120}));
    for (int16_t number = 121; number <= kRoutes; ++number) OutputChannel().SaveOutputChannel(number);
    EXPECT_FALSE(handler.AddInstrument({.staff = 1, .drums = true}));
    EXPECT_EQ(GetVirtualChannel(1, 0), 127);
}

}  // namespace
