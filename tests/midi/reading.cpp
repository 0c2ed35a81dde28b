#include <functional>

#include "app/dialogs/answers.h"
#include "app/dialogs/items/items.h"
#include "app/dialogs/items/popups.h"
#include "app/editing/care/status_dialog.h"
#include "app/editing/care/strip_down.h"
#include "app/editing/measures/signatures.h"
#include "app/midi/midi_file.h"
#include "app/midi/option_dialogs.h"
#include "app/shell/current_tool.h"
#include "app/shell/documents/bookmark.h"
#include "engine/playback/settings/output_channels.h"
#include "engine/records/text_kinds.h"
#include "engine/score/measures/measure.h"
#include "engine/score/measures/pickup.h"
#include "engine/score/performance/midi_expressions.h"
#include "engine/score/performance/tempo.h"
#include "engine/score/staves/staff_groups.h"
#include "engine/score/staves/staff_slots.h"
#include "engine/store/options/option_variables.h"
#include "engine/store/tables/raw_texts.h"
#include "engine/store/undo/edits.h"
#include "engine/text/staff_names.h"
#include "engine/transcription/midi_files/options.h"
#include "engine/transcription/settings.h"
#include "midi_files.h"
#include "platform/controls/form.h"
#include "platform/drawing/images.h"
#include "platform/event.h"
#include "platform/robot.h"
#include "platform/windows/menus.h"
#include "support/performance.h"
#include "support/support.h"

using platform::command;
using namespace testing;
using namespace std::string_literals;

namespace {

std::string header(int format, int tracks, int division) {
    return "MThd\0\0\0\6\0"s + char(format) + '\0' + char(tracks) + char(division >> 8) + char(division);
}
std::string track(const std::string& events) { return "MTrk\0\0\0"s + char(events.size()) + events; }

}  // namespace

TEST_F(MidiFiles, NotesFindTheirMeasures) {
    const struct {
        const char *events, *expected;
    } kCases[] = {
        {"1024 on 60; 5120 off 60;", "4r 4c4~ | 2~c4~ | 4~c4 4r"},
        {"1024 on 60; 2047 on 62;",
         "4r 4c4~ | 2~c4+d4"},                     // never released; one more measure for the early note
        {"1950 on 60; 3072 off 60;", "| 4c4 4r"},  // quantised onto the barline
        {"0 on 60; 2048 on 60; 2060 off 60; 4000 off 60;", "2c4 | 2c4"},  // a release counts once
        {"0 on 60; 1024 on 64; 2040 off 64; 3072 off 60;", "4c4 4e4 | 4c4 4r"},
        {"0 on 60; 0 on 60; 1024 off 60; 1024 off 60;", "4c4 4r"},
        {"0 on 60; 2048 off 60;", "2c4"},                                 // and no empty measure behind it
        {"0 on 60; 1940 on 62; 2150 off 60; 4090 off 62;", "2c4 | 2d4"},  // legato, and 53 ms early
        {"0 on 60; 2060 off 60; 2300 Control_c 0, 64, 0;", "2c4"},        // nor for a slow hand and foot
        {"15 on 60; 2070 on 62; 2260 off 60; 4090 off 62;", "2c4 | 2d4"},
        // Late and swung, but no stroke of a key is lost to its neighbour.
        {"107 on 60; 167 off 60; 448 on 60; 508 off 60; 613 on 60; 673 off 60; 960 on 60; 1020 off 60;"
         "1131 on 60; 1191 off 60; 1472 on 60; 1532 off 60; 1637 on 60; 1697 off 60;",
         "8c4 16c4 16c4 16c4 16c4 16c4 16c4"},
        {"20 on 60; 80 off 60; 700 on 60; 760 off 60; 880 on 60; 940 off 60; 1044 on 60; 1104 off 60;"
         "1724 on 60; 1784 off 60; 1904 on 60; 1964 off 60;",
         "16c4 16r 16c4 16c4 16c4 16r 16c4 16c4"},
        // Programs write what no hand is taken to mean.
        {"0 on 60; 1919 off 60; 1920 on 62; 2047 off 62; 2048 on 64; 2176 off 64; 2176 on 65; 4096 off 65;",
         "4c4~ 8..~c4 32d4 | 32e4 32f4~ 8.~f4~ 4~f4"},
        {"0 on 60; 129 off 60; 129 on 62; 257 off 62; 257 on 64; 512 off 64; 512 on 65; 2048 off 65;",
         "32c4 32d4 16e4 4.f4"},
        {"0 on 60; 171 off 60; 171 on 62; 341 off 62; 341 on 64; 512 off 64; 512 on 65; 2048 off 65;",
         "6:4/16(16c4 16d4 16e4 8.f4~) 4~f4"},
        {"0 on 60; 896 on 64; 1024 off 60; 1024 off 64; 1024 on 65; 2048 off 65;", "4c4 g8e4 4f4"},
        {"0 Key_signature -1, \"major\"; 0 on 62; 512 off 62; 512 on 61; 1024 off 61; 1024 on 62; 2048 off "
         "62;",
         "8d4 8c#4 4d4"},
    };
    for (const auto& [events, expected] : kCases) {
        open(file_of_events({"0 Time_signature 2, 2, 24, 177;"s + events}));
        EXPECT_THAT(music(), HasSubstr("treble: "s + expected + '\n')) << events;
        EXPECT_EQ(CountMeasures(), 1 + std::ranges::count(std::string_view(expected), '|')) << events;
    }
}

TEST_F(MidiFiles, TheFirstTempoIsWhatThePlaybackControlsShow) {
    const struct {
        const char* tempos;
        int bpm, changes;
    } kCases[] = {{"", 120, 0},
                  {"0 Tempo 461538;", 130, 0},
                  {"0 Tempo 450000;", 133, 1},  // and a third
                  {"0 Tempo 600000; 1024 Tempo 500000;", 100, 1}};
    for (const auto& [tempos, bpm, changes] : kCases) {
        open(file_of_events({tempos + "1024 on 60; 5120 off 60;"s}));
        EXPECT_EQ(std::pair(int(uDefTempo.beatsPerMinute), int(TempoDef::Count(1))), std::pair(bpm, changes));
    }
}

TEST_F(MidiFiles, WhatMakesNoSenseIsPassedOver) {
    open(file_of(header(1, 3, 24) + "XTRA\0\0\0\1x"s +
                 track("\0\xFF\x58\4\0\2\x18\x08"  // no beats
                       "\0\xFF\x58\4\6\3\x18\x08"
                       "\0\xFF\x59\2\x09\0"  // nine sharps
                       "\0\xFF\x59\2\xFD\1"
                       "\0\xFF\x51\3\0\0\0"
                       "\0\xFF\3\5 ^\xE5\1\x80"
                       "\0\x90\x3C\x40"
                       "\0\xF2\1\2"
                       "\0\xF0\2\x7E\xF7"
                       "\0\x3E\xC0"  // no velocity
                       "\x24\x3C\0"
                       "\0\xFF\1\x7Fshort"s)));
    EXPECT_THAT(music(), StartsWith("6/8 Cm\ntreble: 4.c4 4.r\n"));
    EXPECT_EQ(GetStaffNameBySlot(kScoreStaves, 1), "^å€");
    EXPECT_THAT(told.alerts, IsEmpty());

    open(file_of(header(1, 0, 24)));
    EXPECT_EQ(std::pair(CountInstruments(kScoreStaves), CountMeasures()), std::pair(int16_t(1), int16_t(1)));
}

TEST_F(MidiFiles, WhatIsLeftOutIsTold) {
    std::string many = header(1, 100, 24), wide = header(1, 65, 24);
    for (int i = 0; i < 100; ++i) many += track(""), wide += track("\0\x90\x20\x40\0\x60\x40"s);
    const struct {
        std::string bytes;
        bool opens;
        const char* words;
    } kCases[] = {
        {header(2, 1, 24), false, "format 2"},
        {header(1, 1, 0xE728), false, "time code"},
        {header(1, 1, 0), false, "ticks"},
        {"RIFF\0\0\0\0RMIDdata"s, false, "RIFF"},
        {"MThd\0\0"s, false, "begin"},
        {header(1, 1, 24) + "MTrk\x7F\0\0\0\0\x90"s, true, "before it"},
        {many, true, "first 99"},
        {wide, true, "128 staves"},
    };
    for (const auto& [bytes, opens, words] : kCases) {
        told.alerts.clear();
        EXPECT_EQ(open(file_of(bytes)) != nullptr, opens);
        ASSERT_THAT(told.alerts, SizeIs(1)) << words;
        EXPECT_THAT(told.alerts[0].explanation, HasSubstr(words));
    }
}

TEST_F(MidiFiles, ACancelledImportSaysSoAndLeavesNoOpenTie) {
    const platform::FilePath path = file_of_events({"0 on 60; 40960 off 60;"});
    const auto patience = std::exchange(StatusDialog::patience, {});
    platform::robot::press_key(platform::kEscapeKey);
    open(path);
    StatusDialog::patience = patience;
    ASSERT_THAT(told.alerts, SizeIs(1));
    EXPECT_THAT(told.alerts[0].explanation, HasSubstr("cancelled it after measure 1"));
    EXPECT_THAT(music(), HasSubstr("treble: 1c4\n"));
}

TEST_F(MidiFiles, AMinorKeyIsHeardInItsSpelling) {
    open(file_of_events(
        {"0 Key_signature 3, \"major\"; 0 Program_c 0, 40; 0 on 66; 1024 off 66; 1024 on 61; 2048 off 61;"
         "2048 on 65; 3072 off 65; 3072 on 66; 4096 off 66;"}));
    EXPECT_THAT(music(), StartsWith("4/4 A\ntreble: 4f#4 4c#4 4e#4 4f#4\n"));
    EXPECT_EQ(GetStaffNameBySlot(kScoreStaves, 1), "Violin");

    // Named again in the second measure, which alone would be in C.
    open(
        file_of_events({"0 Key_signature 0, \"major\"; 0 on 69; 2048 off 69; 2048 on 76; 4096 off 76;"
                        "4096 Key_signature 0, \"major\"; 4096 on 67; 6144 off 67; 6144 on 72; 8192 off 72;"
                        "8192 on 68; 10240 off 68; 10240 on 69; 12288 off 69;"}));
    EXPECT_THAT(music(), StartsWith("4/4 C\ntreble: 2a4 2e5 | 2g4 2c5 | 2g#4 2a4\n"));
}

TEST_F(MidiFiles, SoundsMarkersAndLyrics) {
    ImportMIDI_ConvertLyrics = true;
    open(file_of_events(
        {"4096 Marker_t \"" + std::string(60, 'm') + "\";",
         "0 Program_c 2, 40; 0 Program_c 5, 7; 0 Control_c 2, 7, 90; 0 Lyric_t \"Hal\"; 512 Lyric_t \"^o \";"
         "4096 Control_c 2, 0, 1; 4096 Program_c 2, 41;",
         "0 Note_on_c 9, 36, 64;", "0 Note_on_c 2, 60, 64;"}));
    ImportMIDI_ConvertLyrics = false;
    EXPECT_EQ(InstrumentRecords::LoadNumInstruments(), 2);
    EXPECT_EQ(InstrumentRecords::LoadName(0), "Violin");
    EXPECT_THAT(InstrumentRecords::LoadName(1), StartsWith("Standard"));
    EXPECT_EQ(GetStaffNameBySlot(kScoreStaves, 2), "Standard Kit");
    EXPECT_EQ(MidiExprs::CountIncis(1, 1), 1);
    MidiExprs later;
    later.LoadMidiExprs(1, 2, 0);
    EXPECT_EQ(later.GetTmxPatch(), TMX_PATCH(kBankMSBOnly, 41, 1));
    const BOOKMARK mark(BOOKMARK::kFirstBookmark);
    EXPECT_EQ(std::pair(mark.where, std::string(mark.name)), std::pair(int16_t(2), std::string(47, 'm')));
    EXPECT_EQ(get_text(kVerseText, 1), "Hal-^^o ");
}

// A message on a channel without notes has no say.
TEST_F(MidiFiles, EachInstrumentHasItsStaffAndItsSound) {
    const std::string flute = "0 Program_c 2, 73; 0 Note_on_c 2, 72, 64; 1024 Note_off_c 2, 72, 0;",
                      bass = "0 Program_c 4, 32; 0 Note_on_c 4, 36, 64; 2048 Note_off_c 4, 36, 0;",
                      drums = "0 Note_on_c 9, 38, 64; 1024 Note_off_c 9, 38, 0;",
                      strays = "0 Program_c 0, 60; 0 Control_c 0, 7, 9; 1024 Program_c 1, 60;";
    const auto in_order = [](std::vector<std::string> tracks) {
        std::multimap<int, std::string> events;
        std::string all, event;
        for (const std::string& track : tracks)
            for (std::istringstream text(track); getline(text, event, ';');)
                events.emplace(std::stoi(event), event);
        for (const auto& one : events) all += one.second + ';';
        return all;
    };
    for (const std::vector<std::string>& tracks :
         {std::vector{in_order({strays, flute, bass, drums})},
          {in_order({strays, flute}), in_order({strays, bass}), drums}}) {
        open(file_of_events(tracks));
        EXPECT_THAT(music(), HasSubstr("treble: 4c5 4r 2r\nbass: 2c2 2r\nbass: 4d2 4r 2r"));
        EXPECT_EQ(support::performance_text(),
                  "0 2 on c5 64\n0 4 on c2 64\n0 9 on d2 64\n500 2 off c5\n500 9 off d2\n1000 4 off c2\n");
        EXPECT_EQ(InstrumentRecords::LoadName(0) + InstrumentRecords::LoadName(1), "FluteAcoustic Bass");
    }
}

TEST_F(MidiFiles, APianoInOneTrackTakesTwoStaves) {
    const struct {
        const char *events, *expected;
    } kCases[] = {
        {"0 on 43; 12 on 74; 1024 off 74; 1024 on 64; 1030 on 71; 2040 off 43; 2040 off 64; 2040 off 71;",
         "treble: 4d5 4e4+b4 2r\nbass: 2g2 2r\n"},
        {"0 on 36; 1000 off 36; 1024 on 72; 2000 off 72; 2048 on 50; 4000 off 50;", "bass: 4c2 4c5 2d3\n"},
        {"0 Program_c 0, 25; 0 on 40; 0 on 67; 4000 off 40; 4000 off 67;", "bass: 1e2+g4\n"},
        {"0 Note_on_c 9, 36, 64; 0 Note_on_c 9, 81, 64; 100 Note_off_c 9, 36, 64; 100 Note_off_c 9, 81, 64;"
         "512 Note_on_c 9, 38, 64; 600 Note_off_c 9, 38, 64;",
         "bass: 8c2+a5 8d2 4r 2r\n"},
        {"3072 Note_on_c 9, 36, 64; 5000 Note_off_c 9, 36, 64;", "bass: 2r 4r 4c2\n"},
    };
    for (const auto& [events, expected] : kCases) {
        open(file_of_events({events}));
        EXPECT_EQ(music(), "4/4 C\n"s + expected);
    }
}

TEST_F(MidiFiles, APickupComesBack) {
    const std::string song = "3/4 G | | 2/4\ntreble: 4d4 | 4g4 8a4 8b4 4c5 | 2b4\n";
    {
        const Document* document = Document::OpenDocument({}, kNewFromDefaultFile);
        const support::Score score(song + "pickup 1024\nshown 3 3/4", document->number());
    }
    open(save_as("song.mid"));
    EXPECT_EQ(music(), song);
    EXPECT_EQ(GetPickupValue(1), 1024);
}

// Notation programs name keys beside the notes, and those of transposing instruments as they are written.
TEST_F(MidiFiles, ABandStandsInItsKeyAndItsDrumsStayDrums) {
    const std::string clarinet =
                          "0 Key_signature -1, \"major\"; 0 on 63; 1000 off 63; 1024 on 68; 2000 off 68;",
                      bass =
                          "0 Key_signature -3, \"major\"; 0 on 39; 4000 off 39; 4096 Key_signature 1, "
                          "\"major\"; 4096 on 43; 8000 off 43;",
                      drums =
                          "0 Key_signature 0, \"major\"; 0 Note_on_c 9, 36, 64; 1000 Note_off_c 9, 36, 0; "
                          "1024 Note_on_c 9, 42, 64; 2000 Note_off_c 9, 42, 0;";
    open(file_of_events({"0 Time_signature 4, 2, 24, 8;", clarinet, bass, drums}));
    EXPECT_THAT(music(), StartsWith("4/4 Eb | G\ntreble: 4eb4 4ab4 2r\nbass: 1eb2 | 1g2\n"));
    const auto heard = [] {
        std::string drums, others, note;
        for (std::istringstream notes(support::notes_text()); getline(notes, note, ',');)
            (note.ends_with("/9") ? drums : others) += note;
        return std::pair(drums, others);
    };
    const auto [beat, tune] = heard();
    EXPECT_THAT(beat, HasSubstr("f#2"));

    {
        Edit edit(0);
        SetKeySignature(2, 1, 1);
        edit.end();
    }
    const auto in_another_key = heard();
    EXPECT_EQ(in_another_key.first, beat);
    EXPECT_NE(in_another_key.second, tune);
    const DialogScripts up_a_third({[](EDLG dialog) {
        press(dialog, 6), press(dialog, 8);
        SetTamsorPopupByIndex(dialog, 11, 3), press(dialog, 11);
        press(dialog, 1);
    }});
    SetCurrentTool(TTID_Selection);
    program.choose(command("sall")), program.choose(command("METr"));
    EXPECT_EQ(heard().first, beat);
    EXPECT_NE(heard().second, in_another_key.second);
}

TEST_F(MidiFiles, OtherWaysToKeysMetresAndStaves) {
    std::string events = "0 Time_signature 2, 2, 24, 8; 0 Key_signature -1, \"major\";";
    int tick = 0;
    for (const int key : {60, 65, 64, 67, 65, 60, 67, 66, 67, 66, 67, 62}) {
        const std::string note = ' ' + std::to_string(key == 62) + ", " + std::to_string(key) + ", 64;";
        events +=
            std::to_string(tick) + " Note_on_c" + note + std::to_string(tick + 1000) + " Note_off_c" + note;
        tick += 1024;
    }
    const platform::FilePath path = file_of_events({events, "0 on 67; 1000 off 67;"});
    const DialogScripts person({[](EDLG dialog) { press(dialog, 1); },
                                [](EDLG dialog) {
                                    dialog.form()->picture().save(support::picture_path("inferred-key"));
                                    EXPECT_EQ(GetDlgItemText(dialog, 4) + GetDlgItemText(dialog, 5),
                                              "G major5");
                                    press(dialog, 2);
                                }});
    const struct {
        std::function<void()> settings;
        const char* begins;
        int staves;
    } kCases[] = {
        {[] { KS_TrMode = kInferredKeys; }, "2/4 C | | | | G\n", 2},
        {[] { KS_TrMode = kConfirmedKeys; }, "2/4 C\n", 2},
        {[] { KS_TrMode = kFixedKey, g_nMIDIOptionsKeySig = 2; }, "2/4 D\n", 2},
        {[] { TS_TrMode = kFixedMetre, g_tmMIDIOptionsTimeSig.beats = 3; }, "3/4 F\n", 2},
        {[] { TS_TrMode = kFixedMetre, g_tmMIDIOptionsTimeSig.beats = 0; }, "4/4 F\n", 2},
        {[] { TrackAssignmentMode = kStaffForEachChannel; }, "2/4 F\n", 3},
    };
    for (const auto& [settings, begins, staves] : kCases) {
        const SaveTranscriptionSettings put_back;
        settings();
        open(path);
        EXPECT_THAT(music(), StartsWith(begins));
        EXPECT_EQ(CountInstruments(kScoreStaves), staves);
    }
    EXPECT_EQ(GetStaffNameBySlot(kScoreStaves, 2), "Track 0-2");
    EXPECT_THAT(person.opened, ElementsAre(19914, 9417));
}

TEST_F(MidiFiles, SlotsMergeTracksAndFollowHands) {
    const platform::FilePath path = file_of_events(
        {"0 on 50; 0 on 64; 4090 off 50; 4090 off 64;", "0 on 67; 0 on 72; 4090 off 67; 4090 off 72;"});
    open(path);
    StripDownOrvenaFile(true);
    MidiFile reader("", bytes_of(path));
    reader.FetchMidiFileHeader();
    reader.slots.resize(2);
    reader.slots[0].splitType = kMergedTracks;
    reader.slots[0].sources = {{.track = 0, .keys = {127, 60}}, {.track = 1, .keys = {60, 70}}};
    reader.slots[1].splitType = kStavesByHands;
    reader.slots[1].sources = {{0}};
    reader.slots[1].staves.push_back({.clef = 3});
    SetDist_MTrkInfo(reader.slots, 0, -240);
    reader.transcribe_file(0, TIMESIG());
    EXPECT_THAT(music(), HasSubstr("treble: 1e4+c5\ntreble: 1e4\nbass: 1d3\n"));
    EXPECT_EQ(NEWGROUP(kScoreStaves, 1).bracketKind, kPianoBrace);
}

TEST_F(MidiFiles, APianosHandsCanBeTwoTracks) {
    const auto two_tracks = [&](const std::string& program) {
        const std::string begin = "0 Title_t \"Duo\"; 0 Program_c 0, " + program;
        open(file_of_events({begin + "; 0 on 72; 4096 off 72;", begin + "; 0 on 40; 4096 off 40;"}));
        return std::pair(NEWGROUP(kScoreStaves, 1).bracketKind, GetStaffNameBySlot(kScoreStaves, 2));
    };
    EXPECT_EQ(two_tracks("0"), std::pair(int16_t(kPianoBrace), "[Staff 2]"s));
    EXPECT_EQ(two_tracks("60"), std::pair(int16_t(kNoBracket), "Duo"s));
}

TEST_F(MidiFiles, OptionsOfPastedData) {
    const DialogScripts person(
        {[](EDLG dialog) { press(dialog, 3), press(dialog, 4), press(dialog, 5), press(dialog, 1); },
         [](EDLG dialog) { press(dialog, 6), press(dialog, 2); }});
    EXPECT_TRUE(TranscribeMidiFromClipboardDlg(nullptr));
    EXPECT_THAT(person.opened, ElementsAre(8008, 177));
    EXPECT_EQ(std::tuple(CaptureMidiExprData, CaptureTempoChanges, FQ_Mode),
              std::tuple(false, true, kFloatingGridWithTuplets));
}
