#include "engine/score/pitch/string_channels.h"

#include <gmock/gmock.h>

#include "app/shell/life/preferences.h"
#include "support/program.h"

namespace {

TEST(StringChannels, SurviveARestart) {
    support::Program program;
    SetUseTabMidiChannels(true);
    SetMidiChannelString(24, 200);
    SaveProgramOptions();
    program.restart(ResetTabMidiChannels);
    EXPECT_TRUE(GetUseTabMidiChannels());
    EXPECT_EQ(GetMidiChannelString(127), 24);
    EXPECT_EQ(GetMidiChannelString(23), -1);
    EXPECT_EQ(GetMidiStringChannel(2), 1);
}

}  // namespace
