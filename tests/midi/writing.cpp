#include <regex>

#include "app/editing/care/status_dialog.h"
#include "app/editing/current_region.h"
#include "app/midi/export.h"
#include "app/shell/commands/commands.h"
#include "app/shell/current_tool.h"
#include "app/shell/documents/bookmark.h"
#include "engine/engraving/expressions/tempo_marks.h"
#include "engine/playback/run/play_state.h"
#include "engine/records/view_kinds.h"
#include "engine/score/staves/staff.h"
#include "engine/score/staves/staff_slots.h"
#include "engine/score/time/regions.h"
#include "engine/store/open_documents.h"
#include "engine/store/options/option_variables.h"
#include "engine/text/stored_texts.h"
#include "midi_files.h"
#include "platform/event.h"
#include "platform/robot.h"

using namespace testing;

namespace {

class MidiExport : public MidiFiles {
protected:
    // The first staff plays on channel 0, the second on channel 3.
    Document* type_score(const std::string& text) {
        Document* document = Document::OpenDocument({}, kNewFromDefaultFile);
        score.emplace(text, document->number());
        for (int16_t route = 0; route < CountInstruments(kScoreStaves); ++route) {
            InstrumentRecords::CreateInst(route, int16_t(3 * route), {kProgramOnly, 40},
                                          route ? "Ö" : "Violin");
            KC_StaffPlaySpec playing(route);
            playing.SetAllPlayFlags();
            playing.Save(int16_t(route + 1));
        }
        document->SetModified(true);
        return document;
    }

    // The lines of midicsv that hold a pattern, without commas.
    static std::string lines(const platform::FilePath& path, const char* pattern) {
        std::istringstream all(output_of("midicsv", path));
        std::string found;
        for (std::string line; getline(all, line);)
            if (std::erase(line, ','), std::regex_search(line, std::regex(pattern))) found += line + ';';
        return found;
    }

    platform::FilePath written(WRITEMIDITYPE type, const TMXREGION* region = nullptr) {
        ORVENAFILE file(program.home() / "written.mid");
        EXPECT_EQ(WriteMidiFile(file, type, region), 0);
        return file.GetFullPath();
    }

    std::optional<support::Score> score;
};

}  // namespace

TEST_F(MidiExport, AScoreIsWrittenInTheOrderOfItsRepeats) {
    const Document* document =
        type_score("2/4 C | :| 6/8 Cm\ntreble: 3:2/8(8c4 8d4 8e4) 4f4~ | 2~f4 | 2.eb4");
    BOOKMARK mark{};
    std::ranges::copy("Coda", mark.name), mark.viewKind = kScrollingView, mark.where = 3;
    mark.CreateBookmark();
    const std::string name = document->GetDescriptor();
    const platform::FilePath path = save_as("typed.mid");

    EXPECT_EQ(
        lines(path, "^[01] "),
        "0 0 Header 1 2 1024;1 0 Start_track;1 0 SMPTE_offset 96 0 0 0 0;1 0 Time_signature 2 2 24 8;"
        "1 0 Key_signature 0 \"major\";1 0 Tempo 625000;1 8192 Time_signature 6 3 36 8;"
        "1 8192 Key_signature -3 \"minor\";1 8192 Marker_t \"Coda\";1 11264 End_track;0 0 End_of_file;");
    EXPECT_EQ(
        lines(path, "Title|Program|Note_on|off_c 0 65"),
        "2 0 Title_t \"Violin\";2 0 Program_c 0 40;"
        "2 0 Note_on_c 0 60 64;2 341 Note_on_c 0 62 64;2 683 Note_on_c 0 64 64;2 1024 Note_on_c 0 65 64;"
        "2 4096 Note_off_c 0 65 0;"
        "2 4096 Note_on_c 0 60 64;2 4437 Note_on_c 0 62 64;2 4779 Note_on_c 0 64 64;2 5120 Note_on_c 0 65 64;"
        "2 8192 Note_off_c 0 65 0;2 8192 Note_on_c 0 63 64;");
    EXPECT_EQ(document->GetDescriptor(), name);
    EXPECT_TRUE(document->IsModified());
}

TEST_F(MidiExport, APickupComesAsSoonTheSecondTimeAsWhenItPlays) {
    type_score("4/4 | 3/4 :|\ntreble: 4g4 | 2.c4\npickup 1024");
    EXPECT_EQ(lines(save_as("pickup.mid"), "Time_sig|Note_on"),
              "1 0 Time_signature 1 2 24 8;1 1024 Time_signature 3 2 24 8;"
              "1 4096 Time_signature 1 2 24 8;1 5120 Time_signature 3 2 24 8;"
              "2 0 Note_on_c 0 67 64;2 1024 Note_on_c 0 60 64;"
              "2 4096 Note_on_c 0 67 64;2 5120 Note_on_c 0 60 64;");
}

TEST_F(MidiExport, TempoWordsAtTheStartLeaveTheTempoToThePlaybackControls) {
    type_score("2/4 | :|\ntreble: 2c4 | 2d4\ntempo 2 1024 112");
    SetTempoMark(1, 0, "Adagio", kQuarterNote, 66);
    uDefTempo.beatsPerMinute = 60;
    EXPECT_EQ(lines(save_as("words.mid"), "Tempo"),
              "1 0 Tempo 1000000;1 2048 Tempo 535714;1 6144 Tempo 535714;");
}

TEST_F(MidiExport, TracksHaveAllLettersOfTheirStaves) {
    type_score("4/4 |\ntreble: 1c4");
    STAFFSPEC staff(1);
    staff.fullNameBlock = int16_t(CreateTextBlock("Clarinet in B^flat()", OrvenaFonts[kFontStaffNames]));
    staff.SaveStaffSpec(1);
    InstrumentRecords::StoreName(0, "Clarinet in B♭");
    EXPECT_THAT(bytes_of(written(kSavedAsMidi)), HasSubstr("Clarinet in B♭"));
}

TEST_F(MidiExport, TracksNameTheOutputsOfTheirChannels) {
    type_score("4/4 |\ntreble: 1c4\ntreble: 1e4");
    InstrumentRecords::StoreInstSettings(1, 16, {});
    EXPECT_THAT(bytes_of(written(kSavedAsMidi)),
                AllOf(HasSubstr("Brightplay SoftSynth 1"), HasSubstr("Brightplay SoftSynth 2")));
}

TEST_F(MidiExport, EndingsMadeByTheirCommandsAreWrittenInTurn) {
    type_score("4/4 | | | |\ntreble: 1c4 | 1d4 | 1e4 | 1f4 | 1g4");
    SetCurrentTool(TTID_Selection);
    SetCurrentRegion(MakeStackRegion(kScoreStaves, 1, 4)), DoMenuCommand(command("xRcs"));
    SetCurrentRegion(MakeStackRegion(kScoreStaves, 4, 4)), DoMenuCommand(command("xRc1"));
    const std::string notes = lines(save_as("endings.mid"), "Note_on");
    EXPECT_EQ(std::regex_replace(notes, std::regex("2 \\d+ Note_on_c 0 (\\d+) 64"), "$1"),
              "60;62;64;65;60;62;64;67;");
}

TEST_F(MidiExport, OtherTypesFormatsAndRegions) {
    type_score("2/4 |\ntreble: 2c5 | 2d5\nbass: 2c3 | 2d3");
    g_nMIDIOptionsExportFormat = kSingleTrack;
    EXPECT_EQ(lines(written(kSavedAsMidi), "Header|Program|2048 Note_on"),
              "0 0 Header 0 1 1024;1 0 Program_c 0 40;1 0 Program_c 3 40;1 2048 Note_on_c 0 74 64;1 2048 "
              "Note_on_c 3 50 64;");

    const TMXREGION lower{{kScoreStaves, 2, 2, 0}, {kScoreStaves, 2, 2, kMeasureEnd}};
    EXPECT_EQ(lines(written(kPlainMidi, &lower), "SMPTE|Note_on"), "2 0 Note_on_c 3 50 64;");

    KC_StaffPlaySpec muted = KC_StaffPlaySpec::of_staff(1);
    muted.SetPlay(0, false), muted.Save(1);
    EXPECT_EQ(lines(written(kMidiWithMaster), "Note_on"), "3 0 Note_on_c 3 48 64;3 2048 Note_on_c 3 50 64;");

    AppendIU(kTemporaryStaves, 0, IULIST(kScoreStaves)[1]);
    EXPECT_THAT(bytes_of(written(kPracticeMidi)),
                AllOf(StartsWith("bpxh"), HasSubstr("bpxt"), HasSubstr("Instrument=Ö,T,BPSGM")));
}

TEST_F(MidiExport, PacketsBecomeEvents) {
    type_score("2/4\ntreble: 2r");
    std::vector<PLAYPACKET> packets;
    const auto add = [&](int time, uint8_t type, std::array<int16_t, 4> data, int flags = 0,
                         int16_t route = 0) {
        packets.push_back({.time = ODU(time),
                           .route = route,
                           .type = type,
                           .count = 4,
                           .data = {data[0], data[1], data[2], data[3]},
                           .flags = uint16_t(flags)});
    };
    for (int16_t key = 0; key < 17; ++key) add(0, kNoteOnPacket, {key, -6, 0, 50});
    add(1, kTranspositionPacket, {2});
    add(2, kNoteOffPacket, {16});
    add(3, kControllerPacket, {64, 120}, PLAYPACKET::kAbsolute), add(4, kControllerPacket, {64, 20});
    add(5, kExclusivePacket, {1, 2, 3, 0xF7}, 0x2000);
    add(6, kExclusivePacket, {0xF0, 1, 2, 3}, 0x1000), add(7, kExclusivePacket, {4, 5, 6, 0xF7}, 0x2000);
    add(8, kTempoPacket, {1}, PLAYPACKET::kAbsolute, -1);
    add(300, kNoteOnPacket, {60}, PLAYPACKET::kEcho);
    PlaybackState state;
    state.ResetPlaybackState();
    EXPECT_EQ(lines(file_of(MakeMidiFile(packets, state, {.tempo = 111848})),
                    "Tempo|Title|c 0 (16|62|64) |exclusive"),
              "1 0 Tempo 600000;1 8 Tempo 16777215;"
              "2 0 Title_t \"Match Track\";2 3 Control_c 0 64 120;2 4 Control_c 0 64 127;"
              "2 6 System_exclusive 7 1 2 3 4 5 6 247;2 300 Note_on_c 0 62 64;"
              "3 0 Title_t \"Violin\";3 0 Note_on_c 0 16 26;3 2 Note_off_c 0 16 0;3 3 Control_c 0 64 120;"
              "3 4 Control_c 0 64 127;3 6 System_exclusive 7 1 2 3 4 5 6 247;");
}

TEST_F(MidiExport, WhatFailsOrIsCancelledIsToldAndLeavesTheOldFile) {
    type_score("2/4\ntreble: 2c5");
    save_as("no folder/tune.mid");
    EXPECT_THAT(told.alerts, SizeIs(1));

    file_of("old", "tune.mid");
    const platform::AlertRecorder replacing({1});
    const auto patience = std::exchange(StatusDialog::patience, {});
    platform::robot::press_key(platform::kEscapeKey);
    EXPECT_EQ(bytes_of(save_as("tune.mid")), "old");
    StatusDialog::patience = patience;
    EXPECT_EQ(replacing.alerts.back().explanation, "Saving was cancelled.");
}
