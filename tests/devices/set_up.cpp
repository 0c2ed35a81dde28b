// The menus of sounds, and the dialogs of the synthesizer and the microphone.
#include <gmock/gmock.h>

#include <fstream>

#include "app/devices/menus/device_menus.h"
#include "app/devices/menus/name_documents.h"
#include "app/devices/microphone/pitch_input.h"
#include "app/devices/midi/midi_system.h"
#include "app/devices/sound/soft_synth.h"
#include "app/devices/sound/sound_font.h"
#include "app/dialogs/answers.h"
#include "app/dialogs/dialog.h"
#include "app/dialogs/items/items.h"
#include "app/dialogs/items/patch_group.h"
#include "app/dialogs/messages.h"
#include "app/shell/life/preferences.h"
#include "engine/playback/packets/patches.h"
#include "platform/files/file_dialogs.h"
#include "platform/robot.h"
#include "platform/windows/alerts.h"
#include "support/program.h"
#include "support/sound_server.h"

namespace {

using platform::command;

class SoundSetUp : public testing::Test {
protected:
    FSSpec write(const std::string& name, const std::string& text) {
        std::ofstream(program.home() / name) << text;
        return program.home() / name;
    }

    platform::AlertRecorder alerts;
    support::Program program;
};

TEST_F(SoundSetUp, NameDocumentsGiveTheirBanks) {
    const auto control = [](int number, int value) {
        return "<ControlChange Control='" + std::to_string(number) + "' Value='" + std::to_string(value) +
               "'/>";
    };
    const auto bank = [](const std::string& commands, const std::string& patches) {
        return "<PatchBank><MIDICommands>" + commands + "</MIDICommands><PatchNameList>" + patches +
               "</PatchNameList></PatchBank>";
    };
    const std::string harp = "<Patch Number='A1' Name='Harp &amp; Co' ProgramChange='4'/>";
    const auto with = [](const std::string& commands) {
        return "<Patch><PatchMIDICommands>" + commands +
               "<ProgramChange Number='9'/></PatchMIDICommands></Patch>";
    };
    std::string deep;
    for (int level = 0; level < 100000; ++level) deep += "<a>";
    const std::pair<std::string, std::string> kCases[] = {
        {bank(control(0, 1) + control(32, 2), harp), "1: A1 Harp & Co=C0 1, C32 2, PC 5;"},
        {bank(control(7, 1), harp), "1: A1 Harp & Co=none;"},
        {bank(control(0, 1), with("") + with(control(32, 3))), "1: ??\?=C0 1, PC 10; ??\?=C32 3, PC 10;"},
        {bank(control(0, 128), harp) + bank("", "<Patch ProgramChange='300'/>"), "1:2:"},
        {"<PatchBank Name='B'><UsesPatchNameList Name='l'/></PatchBank><PatchNameList Name='L'>" + harp +
             "</PatchNameList>",
         "B: A1 Harp & Co=PC 5;"},
        {"<Set><AvailableForChannels><AvailableChannel Channel='3' "
         "Available='False'/></AvailableForChannels>" +
             bank("", harp) + "</Set><PatchBank Name='Other'/>",
         "Other:"},
        {bank("", harp) + deep, ""},
    };
    for (const auto& [document, expected] : kCases) {
        std::string read;
        for (const NamedBank& each : ReadPatchBanks(write("names", "<Names>" + document + "</Names>"), 2)) {
            read += each.name + ':';
            for (const auto& [name, patch] : each.patches)
                read += ' ' + name + '=' + (patch ? GetTmxPatchText(*patch) : "none") + ';';
        }
        EXPECT_EQ(read, expected);
    }
}

TEST_F(SoundSetUp, AModelIsNoPath) {
    const FSSpec maker = platform::data_folder() / "MIDI Devices" / "Old" / "ACME";
    std::filesystem::create_directories(maker);
    std::ofstream(maker / "One.midnam"), std::ofstream(maker / "../Two.midnam");
    EXPECT_EQ(FindNameDocument("Acme", "One"), maker / "One.midnam");
    EXPECT_EQ(FindNameDocument("Acme", "../Two"), GeneralMidiNames(true));
}

TEST_F(SoundSetUp, EveryOutputNamesItsSounds) {
    const auto name = [](DeviceChannel of, TMX_PATCH patch) {
        PatchMenu sounds(of, true);
        return sounds.Select(patch), sounds.Caption();
    };
    EXPECT_EQ(name({kMidiPorts, 77, 0}, {kProgramOnly, 40}), "41 Violin");
    EXPECT_EQ(name({kMidiPorts, 77, 0}, {kBothBankBytes, 24, 121, 1}), "25 Ukulele");
    EXPECT_EQ(name({kGeneralMidiSounds, 1, kDrumChannel}, {kProgramOnly, 40}), "41 Brush Kit");
    EXPECT_EQ(name({kGeneralMidiSounds, 1, kDrumChannel}, {kProgramOnly, 41}), "?");
    EXPECT_THAT(name({kSoftSynth, 0, 0}, {kProgramOnly, 40}), testing::StartsWith("41 Violin"));
}

TEST_F(SoundSetUp, PopupsOfAPatchGroupFollowEachOther) {
    const EDLG dialog = TamsorModelessDialog(nullptr, 2330);  // any with two popups and a field
    UMidiPatchGroup group;
    group.Init(dialog, {.device = 4, .device_patch = 5, .channel = 29}, 17);
    EXPECT_EQ(GetDlgItemText(dialog, 4), "Brightplay SoftSynth 2-2");
    for (const int16_t popup : {4, 5}) {
        platform::robot::click(*GetDlgItem(dialog, popup));
        platform::robot::choose_command(popup == 4 ? 42 : 1);
        platform::run_waiting();
        group.OnWM_COMMAND(popup, kItemHit);
    }
    EXPECT_EQ(GetDlgItemText(dialog, 4), "Brightplay SoftSynth 3-10");
    EXPECT_EQ(GetDlgItemText(dialog, 29), "42");
    EXPECT_THAT(alerts.alerts, testing::IsEmpty());
    EndTamsorModelessDialog(dialog);
}

TEST_F(SoundSetUp, OnlyOKKeepsASoundFontAndNeverABadOne) {
    const FSSpec good = program.home() / "good.sf2", bad = write("bad.sf2", "RIFF");
    std::filesystem::create_symlink(SoundFontSelect::DefaultSoundFont(), good);
    for (const int16_t button : {2, 1}) {
        const DialogScripts scripts({[&](EDLG dialog) {
            for (const FSSpec& file : {good, bad}) {
                platform::replace_file_dialogs([&](const auto&) { return platform::FileAnswer{{file}}; });
                press(dialog, 13);
            }
            platform::replace_file_dialogs({});
            SetDlgControlValue(dialog, 4, 100), SendDlgMessage(dialog, WM_COMMAND, 4, kItemHit);
            SetDlgItemText(dialog, 9, "30");
            press(dialog, button);
        }});
        program.choose(command("ISPb"));
        const bool kept = button == 1;
        EXPECT_EQ(SoundFontSelect::GetSoundFontFileRep() == good, kept);
        SaveProgramOptions();
        program.restart();
        EXPECT_EQ(LoadSoundFontPrefAlias(), kept ? good : FSSpec());
        EXPECT_EQ(gSoftSynthSettings.volume, kept ? 192 : 127);
        EXPECT_EQ(gSoftSynthSettings.extraLatency, kept ? 30 : 0);
    }
    EXPECT_EQ(alerts.alerts.size(), 2u);
}

TEST_F(SoundSetUp, TheMicrophoneGivesNotesWithinItsRange) {
    const support::SoundServer server;
    ASSERT_TRUE(AllocInternalSound());
    MIDIEchoStop();
    gMidiNoteRangeMin = 70;
    allocMIDI(kInputQueue, 64);
    startMIDI(true);
    gMIDISystem->SetUsePitchRec(true);
    EXPECT_NE(PitchRecInputName(), "");
    TransmitPacketNow(MIDIPACKET::Message(0, kMidiProgram, 73));
    for (const uint8_t key : {69, 76}) {
        TransmitPacketNow(MIDIPACKET::Message(0, kMidiNoteOn, key, 100));
        for (int waited = 0; waited < (key < 70 ? 40 : 500) && !PacketsInQueue(kInputQueue); ++waited)
            usleep(10000);
        TransmitPacketNow(MIDIPACKET::Message(0, kMidiNoteOff, key));
    }
    MIDIPACKET heard;
    EXPECT_TRUE(Rcv(heard) && heard.starts_note());
    EXPECT_EQ(heard.data1, 76);
    EXPECT_LE(heard.time, timeMIDI(false) - 60);
    gMIDISystem->SetUsePitchRec(false);
    FreeInternalSound();
}

}  // namespace
