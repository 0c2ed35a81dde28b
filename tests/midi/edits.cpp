// How a score is played is edited over a region: key velocities, the times of notes, controllers and the
// like, and tempos.
#include <functional>

#include "app/dialogs/answers.h"
#include "app/dialogs/dialog.h"
#include "app/dialogs/items/items.h"
#include "app/dialogs/items/typed_items.h"
#include "app/dialogs/messages.h"
#include "app/editing/current_region.h"
#include "app/midi/edits/edit_dialogs.h"
#include "app/midi/edits/midi_action.h"
#include "app/midi/edits/midi_edits.h"
#include "app/midi/tool/tool_state.h"
#include "app/midi/window/time_slices.h"
#include "app/shell/commands/commands.h"
#include "app/shell/current_tool.h"
#include "app/shell/current_view.h"
#include "app/shell/music_view.h"
#include "app/tools/edition.h"
#include "engine/layout/spacing/spacing.h"
#include "engine/reports/cell.h"
#include "engine/reports/find_cells.h"
#include "engine/score/frames/frame.h"
#include "engine/score/frames/layers.h"
#include "engine/score/measures/measure.h"
#include "engine/score/performance/midi_expressions.h"
#include "engine/score/performance/performance_data.h"
#include "engine/score/performance/tempo.h"
#include "engine/score/staves/staff_flags.h"
#include "engine/score/staves/staff_slots.h"
#include "engine/score/time/regions.h"
#include "engine/score/time/time_signature.h"
#include "engine/store/undo/edits.h"
#include "engine/store/undo/undo_commands.h"
#include "midi_files.h"
#include "platform/controls/drawn.h"
#include "platform/controls/form.h"
#include "platform/drawing/images.h"
#include "platform/event_loop.h"
#include "platform/robot.h"
#include "platform/windows/view.h"
#include "support/support.h"

using namespace testing;
using enum MidiEditKind;

namespace {

class MidiEdits : public MidiFiles {
protected:
    MidiEdits() : document(Document::OpenDocument({}, kNewFromDefaultFile)) {}

    void write(const std::string& text) { score.emplace(text, document->number()); }

    // Of all notes of a staff, a blank before each and a bar between measures.
    static std::string notes(const std::function<std::string(const PERFDATA&)>& print, int16_t staff = 1) {
        std::string all;
        TGRAF frame;
        for (int16_t measure = 1; measure <= CountMeasures(); ++measure) {
            all += measure > 1 ? " |" : "";
            if (!frame.fetch_GHFRAME(staff, measure, 0)) continue;
            for (int16_t i = 0; i < frame.CountEntries(); ++i)
                for (int16_t note = 0; note < frame.entry(i)->numNotes; ++note)
                    all += ' ' +
                           print(PERFDATA(frame.entry(i)->entnum, int16_t(frame.entry(i)->notes[note].id())));
        }
        return all;
    }
    static std::string velocities(int16_t staff = 1) {
        return notes([](const PERFDATA& data) { return std::to_string(64 + data.velocityOffset); }, staff);
    }
    static std::string times() {
        return notes([](const PERFDATA& data) {
            return std::to_string(data.startOffset) + '/' + std::to_string(data.durationOffset);
        });
    }
    // As TIME:VALUE.
    static std::string events(int16_t staff = 1) {
        std::string all;
        MidiExprs event;
        for (int16_t measure = 1; measure <= CountMeasures(); ++measure) {
            all += measure > 1 ? " |" : "";
            for (int16_t inci = 0; event.LoadMidiExprs(staff, measure, inci); ++inci) {
                const int value = event.status == MidiExprs::kPitchWheel   ? event.data2 << 7 | event.data1
                                  : event.status == MidiExprs::kController ? int(event.data2)
                                                                           : event.GetTmxPatch().GetPatchPC();
                all += ' ' + std::to_string(int32_t(event.time)) + ':' + std::to_string(value);
            }
        }
        return all;
    }
    static std::string tempos() {
        std::string all;
        for (int16_t measure = 1; measure <= CountMeasures(); ++measure) {
            all += measure > 1 ? " |" : "";
            for (int16_t inci = 0; inci < TempoDef::Count(measure); ++inci) {
                const TempoDef tempo(measure, inci);
                const int32_t bpm = TIMESIG(0, measure).RTURatioToBPMValue(tempo.GetRatio(uSECS));
                all += ' ' + std::to_string(tempo.position.value) + ':' + std::to_string((bpm + 50) / 100);
            }
        }
        return all;
    }

    static void edit(const TMXREGION& region, const MIDIACTION& action) {
        Edit edit(MidiEditName(action));
        ASSERT_TRUE(EditMidi(region, action));
        edit.end();
    }

    Document* document;
    std::optional<support::Score> score;
};

// The second half of the first measure, and the second measure.
TMXREGION from_third_beat() { return MakeRegion(kScoreStaves, 1, 1, 2048, 1, 2, kMeasureEnd); }

MIDIACTION action(MidiView view, MidiEditKind kind, int value1, int value2 = 0, int value3 = 0,
                  int16_t status = MidiExprs::kController) {
    MIDIACTION made = NewMidiAction(view, kind, status, 7);
    made.value1 = value1, made.value2 = value2, made.value3 = value3;
    return made;
}

}  // namespace

TEST_F(MidiEdits, NotesOfARegionChangeByTheirTimeAndBeat) {
    write("4/4 |\ntreble: 4c5 4d5 4e5 4f5 | 2g5 4a5 4b5+d6");
    MIDIACTION halves = NewMidiAction(kKeyVelocityView, kPercent);
    halves.percent = 5000;
    const std::pair<MIDIACTION, const char*> velocity_edits[] = {
        {action(kKeyVelocityView, kSetTo, 100), " 64 64 100 100 | 100 100 100 100"},
        {action(kKeyVelocityView, kScale, 40, 100), " 64 64 40 50 | 60 80 90 90"},
        {action(kKeyVelocityView, kAdd, -24), " 64 64 16 26 | 36 56 66 66"},
        {halves, " 64 64 8 13 | 18 28 33 33"},
        {action(kKeyVelocityView, kLimit, 10, 30), " 64 64 10 13 | 18 28 30 30"},
        {action(kKeyVelocityView, kAlterFeel, 10, 5), " 64 64 15 18 | 28 33 35 35"},
    };
    for (const auto& [what, result] : velocity_edits) {
        edit(from_third_beat(), what);
        EXPECT_EQ(velocities(), result) << "after edit " << int(what.editKind);
    }
    halves = NewMidiAction(kNoteDurationsView, kPercent);
    halves.percent = 5000;
    edit(from_third_beat(), action(kNoteDurationsView, kSetTo, 10, -20));
    edit(from_third_beat(), halves);
    EXPECT_EQ(times(), " 0/0 0/0 10/-517 10/-517 | 10/-1029 10/-517 10/-517 10/-517");
    EXPECT_EQ(velocities(), velocity_edits[5].second);

    Edit clearing(0);
    for (const MidiView view : {kKeyVelocityView, kNoteDurationsView})
        EXPECT_TRUE(ClearMidi(from_third_beat(), NewMidiAction(view, kSetTo)));
    clearing.end();
    int32_t entry = 0;
    int16_t inci = -1;
    EXPECT_FALSE(PERFDATA::SweepAll(entry, inci));
}

TEST_F(MidiEdits, EventsAreLaidOutAndStayInTheirRange) {
    write("4/4 |\ntreble: 1c5 | 1c5\nbass: 1c3 | 1c3");
    TMXREGION region = from_third_beat();
    region.end.slot = 2;
    const std::pair<MIDIACTION, const char*> edits[] = {
        {action(kContinuousDataView, kSetTo, 100), " 2048:100 | 0:100"},
        {action(kContinuousDataView, kScale, 0, 40, 10), " 2048:0 3584:10 | 1024:20 2560:30"},
        {action(kContinuousDataView, kAdd, 110), " 2048:110 3584:120 | 1024:127 2560:127"},
        {action(kContinuousDataView, kAdd, -115), " 2048:0 3584:5 | 1024:12 2560:12"},
    };
    for (const auto& [what, result] : edits) {
        edit(region, what);
        EXPECT_EQ(events(1), result);
        EXPECT_EQ(events(2), result);
    }
    Edit clearing(0);
    EXPECT_TRUE(ClearMidi(region, edits[0].first));
    clearing.end();

    const TMXREGION moment = MakeRegion(kScoreStaves, 1, 1, 2048, 1, 1, 2048);
    edit(moment, action(kContinuousDataView, kScale, 12288, 100, 1, MidiExprs::kPitchWheel));
    EXPECT_EQ(events(), " 2048:12288 |");
    for (const auto& [percent, result] : {std::pair(50, " 2048:10240 |"), {900, " 2048:16383 |"}}) {
        MIDIACTION share = NewMidiAction(kContinuousDataView, kPercent, MidiExprs::kPitchWheel);
        share.percent = percent * 100;
        edit(region, share);
        EXPECT_EQ(events(), result);
    }
}

TEST_F(MidiEdits, TemposRampAndCopiesKeepTheirTimes) {
    write("4/4 | | |\ntreble: 4c5 4d5 4e5 4f5 | 1g5 | 2a5 4b5 4c6 | 1c6");
    edit(from_third_beat(), action(kTempoView, kScale, 12000, 10000, 500));
    EXPECT_EQ(tempos(), " 2048:120 3584:115 | 1024:110 2560:105 | |");

    // Onto measures that overlap with their source.
    const TMXREGION region = MakeRegion(kScoreStaves, 1, 1, 0, 1, 2, kMeasureEnd);
    edit(region, action(kContinuousDataView, kScale, 0, 40, 10));
    edit(region, action(kKeyVelocityView, kScale, 40, 120));
    Edit copying(0);
    for (const MidiView view : {kKeyVelocityView, kContinuousDataView})
        CopyMidi(region, {kScoreStaves, 1, 2, 0}, NewMidiAction(view, kSetTo, MidiExprs::kController, 7));
    copying.end();
    EXPECT_EQ(velocities(), " 40 50 60 70 | 40 | 80 64 64 | 64");
    EXPECT_EQ(events(), " 0:0 2048:10 | 0:0 2048:10 | 0:20 2048:30 |");
}

TEST_F(MidiEdits, DialogsSpeakOfWhatAPersonHears) {
    enum Item : int16_t { kOk = 1, kFirst = 3, kSecond = 4, kStep = 5, kAsPercentages = 10 };
    const auto ask = [](MIDIACTION made, std::vector<std::string> typed, int16_t button = 0) {
        const DialogScripts scripts({[&](EDLG dialog) {
            if (button) press(dialog, button);
            for (size_t i = 0; i < typed.size(); ++i) SetDlgItemText(dialog, int16_t(kFirst + i), typed[i]);
            press(dialog, kOk);
        }});
        EXPECT_TRUE(AskForMidiEdit(made));
        return std::vector{made.value1, made.value2, made.value3, made.percent};
    };
    EXPECT_THAT(ask(NewMidiAction(kKeyVelocityView, kSetTo), {}), ElementsAre(64, 64, 1, 10000));
    EXPECT_THAT(ask(NewMidiAction(kKeyVelocityView, kSetTo), {"200"}), ElementsAre(127, _, _, _));
    EXPECT_THAT(ask(NewMidiAction(kTempoView, kScale), {"120", "100", "2"}),
                ElementsAre(12000, 10000, 200, _));
    EXPECT_THAT(ask(NewMidiAction(kTempoView, kScale), {"100", "95.5"}, kAsPercentages),
                ElementsAre(10000, 9550, _, _));
    EXPECT_THAT(ask(NewMidiAction(kTempoView, kPercent), {"95.5"}), ElementsAre(_, _, _, 9550));
    EXPECT_THAT(ask(NewMidiAction(kContinuousDataView, kSetTo, MidiExprs::kPitchWheel), {"-8192"}),
                ElementsAre(0, _, _, _));
    MIDIACTION no_dialog = NewMidiAction(kTempoView, kAlterFeel);
    EXPECT_FALSE(AskForMidiEdit(no_dialog));
}

TEST_F(MidiEdits, EachKindOfDataHasItsDialogs) {
    int shown = 0;
    const auto look = [&](const std::function<bool()>& ask) {
        const DialogScripts scripts({[&](EDLG dialog) {
            platform::run_waiting();
            dialog.form()->picture().save(support::picture_path("midi-edit-" + std::to_string(++shown)));
            press(dialog, 2);
        }});
        EXPECT_FALSE(ask());
    };
    for (const MidiView view : {kKeyVelocityView, kNoteDurationsView, kContinuousDataView, kTempoView})
        for (const MidiEditKind kind : {kSetTo, kScale, kAdd, kPercent, kLimit, kAlterFeel, kRandomize})
            look([made = NewMidiAction(view, kind, MidiExprs::kController, 7)]() mutable {
                return AskForMidiEdit(made);
            });
    EXPECT_EQ(shown, 24);
    look([made = NewMidiAction(kContinuousDataView, kSetTo, MidiExprs::kProgram)]() mutable {
        return AskForMidiEdit(made);
    });
    int16_t status = MidiExprs::kController, controller = 7;
    look([&] { return MIDIExpressionDialog(status, controller, false); });
}

// The MIDI tool, with keys and clicks. No edition offers it.
class MidiTool : public MidiEdits {
protected:
    MidiTool() {
        gMidiTool = {};
        write("4/4 | | |\ntreble: 4c5 4d5 4e5 4f5 | 2g5 2a5 | 4c5 4d5 4e5 4f5 | 1c5");
        ApplyAutomaticSpacing(1, CountMeasures(), 0);
        SetCurrentTool(TTID_MIDI);
        NewUpdateMusicView(kUpdateNow);
        platform::run_waiting();
    }

    static MusicView& view() { return *GetCurrentMusicView(); }
    static platform::Point at(int16_t measure) {
        view().page_cache();
        const IMTRACKER cell = GetIMTReport(find_imt(1, measure, nullptr))->cell;
        return ToViewPoint(cell.CellToDevice({cell.x + 4, cell.topLine - 84}));
    }
    static std::string undo_name() {
        std::string name;
        GetUndoString(name);
        return name;
    }

    const StWholeEdition whole;
};

TEST_F(MidiTool, VelocitiesOfTwoMeasuresAreScaledAndHeardInTheExport) {
    platform::robot::click(view(), at(1));
    platform::robot::click(view(), at(2), platform::kShift);
    platform::run_waiting();
    EXPECT_EQ(program.state_of(command("MIve")), "checked");
    {
        const DialogScripts scripts({[](EDLG dialog) {
            SetDlgItemText(dialog, 3, "40"), SetDlgItemText(dialog, 4, "100");
            press(dialog, 1);
        }});
        program.choose(command("MIsc"));
    }
    EXPECT_EQ(undo_name(), "Undo Scale Key Velocities");
    const std::string scaled = " 40 48 55 63 | 70 85 | 64 64 64 64 | 64";
    EXPECT_EQ(velocities(), scaled);
    program.picture("midi-tool");

    std::string heard;
    std::istringstream csv(output_of("midicsv", save_as("scaled.mid")));
    for (std::string line; getline(csv, line);)
        if (line.find("Note_on_c") != line.npos) heard += line.substr(line.rfind(','));
    EXPECT_THAT(heard, StartsWith(", 40, 48, 55, 63, 70, 85, 64"));

    program.choose(command("undo"));
    EXPECT_EQ(velocities(), " 64 64 64 64 | 64 64 | 64 64 64 64 | 64");
    program.choose(command("redo"));
    EXPECT_EQ(velocities(), scaled);
}

TEST_F(MidiTool, DataIsDraggedOntoOtherMusic) {
    edit(MakeRegion(kScoreStaves, 1, 1, 0, 1, 1, kMeasureEnd), action(kKeyVelocityView, kScale, 40, 80));
    program.choose(command("MIdi"));
    platform::robot::click(view(), at(1));
    {
        const DialogScripts scripts({[](EDLG dialog) { SetDlgItemText(dialog, 3, "3"), press(dialog, 1); }});
        platform::robot::drag(view(), at(1), at(3));
        platform::run_waiting();
        EXPECT_EQ(scripts.opened.size(), 1u);
    }
    EXPECT_EQ(velocities(), " 40 50 60 70 | 64 64 | 40 50 60 70 | 40 |");
    EXPECT_EQ(undo_name(), "Undo Copy Key Velocities");
    program.choose(command("undo"));
    EXPECT_EQ(velocities(), " 40 50 60 70 | 64 64 | 64 64 64 64 | 64");
    program.choose(command("MIcl"));
    EXPECT_EQ(velocities(), " 64 64 64 64 | 64 64 | 64 64 64 64 | 64");
}

TEST_F(MidiTool, TheWindowEditsWhatIsPickedThere) {
    enum Item : int16_t { kClose = 1, kGraph = 9, kMusic = 16 };
    constexpr double kFirstMeasureEnds = 130;  // dots
    const TMXREGION all = MakeRegion(kScoreStaves, 1, 1, 0, 1, 4, kMeasureEnd);
    edit(all, action(kContinuousDataView, kSetTo, 50));
    gMidiTool.controller = 7;
    std::string undone, cleared;
    const auto look = [&](EDLG dialog, const char* name) {
        platform::run_waiting();
        dialog.form()->picture().save(support::picture_path(std::string("midi-window-") + name));
    };
    const auto drag = [](EDLG dialog, Item item) {
        platform::View& pane = *item_as<platform::DrawnControl>(dialog, item)->view();
        platform::robot::drag(pane, {2, 2}, {kFirstMeasureEnds, pane.height() - 2});
        platform::run_waiting();
    };
    const auto choose = [](EDLG dialog, Command code) {
        SendDlgMessage(dialog, WM_COMMAND, code, kMenuCommand);
        platform::run_waiting();
    };
    const DialogScripts scripts({[&](EDLG window) {
                                     platform::run_waiting();
                                     drag(window, kMusic);
                                     choose(window, command("MIsc"));
                                     look(window, "velocities");
                                     choose(window, command("MIen"));
                                     choose(window, command("MIst"));
                                     choose(window, command("undo"));
                                     press(window, 3), look(window, "durations");
                                     gMidiTool.view = kContinuousDataView;
                                     drag(window, kGraph);
                                     choose(window, command("MIst"));
                                     look(window, "controller");
                                     choose(window, command("undo"));
                                     undone = events();
                                     choose(window, command("redo"));
                                     gMidiTool.lists_events = true, look(window, "events");
                                     platform::robot::press_key(platform::kDeleteKey);
                                     platform::run_waiting();
                                     cleared = events();
                                     choose(window, command("undo"));
                                     press(window, 21), look(window, "tempo");
                                     press(window, kClose);
                                 },
                                 [](EDLG dialog) {
                                     SetDlgItemText(dialog, 3, "40"), SetDlgItemText(dialog, 4, "100");
                                     press(dialog, 1);
                                 },
                                 [&](EDLG dialog) {
                                     EXPECT_EQ(GetDlgItemText(dialog, 6) + GetDlgItemText(dialog, 12),
                                               "7240");
                                     look(dialog, "note");
                                     SetDlgItemText(dialog, 8, "-20"), SetDlgItemText(dialog, 12, "33");
                                     press(dialog, 1);
                                 },
                                 [&](EDLG dialog) {
                                     EXPECT_EQ(GetDlgItemText(dialog, 3), "33") << "what the note has";
                                     SetDlgItemText(dialog, 3, "90"), press(dialog, 1);
                                 },
                                 [](EDLG dialog) { SetDlgItemText(dialog, 3, "100"), press(dialog, 1); }});
    platform::robot::click(view(), at(1), 0, 2);
    platform::run_waiting();
    EXPECT_EQ(scripts.opened, (std::vector<int16_t>{9997, 25996, 14127, 14126, 28772}));
    EXPECT_EQ(cleared, " | 0:50 | 0:50 | 0:50");
    EXPECT_EQ(velocities(), " 33 60 80 100 | 64 64 | 64 64 64 64 | 64");
    EXPECT_THAT(times(), StartsWith(" -20/0 0/0 0/0"));
    EXPECT_EQ(undone, " 0:50 | 0:50 | 0:50 | 0:50");
    EXPECT_EQ(events(), " 0:100 | 0:50 | 0:50 | 0:50");
    EXPECT_FALSE(GetShowCurrentLayerOnly());
    EXPECT_THAT(output_of("midicsv", save_as("picked.mid")),
                AllOf(HasSubstr(", 0, Control_c, 0, 7, 100"), HasSubstr(", 4096, Control_c, 0, 7, 50"),
                      HasSubstr(", 3072, Note_on_c, 0, 77, 100")));
}

TEST_F(MidiTool, TheWindowOfTheTempoStaffEditsTempos) {
    enum Item : int16_t { kClose = 1, kVelocity = 2, kGraph = 9, kStaffBefore = 11, kNextStaff = 14 };
    INSTUSED::DuplicateIULISTForStudio(kScoreStaves);
    SetTmxView(kStudioView);
    SetCurrentRegion(MakeRegion(kStudioStaves, kTapTempoStaff, 2, 0, kTapTempoStaff, 3, kMeasureEnd));
    const auto edits_velocities = [](EDLG window) {
        return gMidiTool.view == kKeyVelocityView && GetDlgItem(window, kVelocity)->enabled();
    };
    const DialogScripts scripts({[&](EDLG window) {
                                     platform::run_waiting();
                                     EXPECT_EQ(gMidiTool.view, kTempoView);
                                     EXPECT_FALSE(GetDlgItem(window, kVelocity)->enabled());
                                     SendDlgMessage(window, WM_COMMAND, command("sall"), kMenuCommand);
                                     SendDlgMessage(window, WM_COMMAND, command("MIst"), kMenuCommand);
                                     window.form()->picture().save(
                                         support::picture_path("midi-window-of-tempos"));
                                     press(window, kNextStaff);
                                     EXPECT_TRUE(edits_velocities(window));
                                     press(window, kStaffBefore);
                                     EXPECT_FALSE(edits_velocities(window));
                                     press(window, kClose);
                                 },
                                 [](EDLG dialog) { SetDlgItemText(dialog, 3, "77"), press(dialog, 1); }});
    program.press(platform::kReturnKey);
    EXPECT_EQ(gMidiTool.view, kKeyVelocityView);
    EXPECT_EQ(TempoDef::Count(1), 0);
    EXPECT_EQ(TIMESIG(0, 2).RTURatioToBPMValue(TempoDef(2, 0).GetRatio(uSECS)), 7700);
}

TEST(TimeSlices, OneIsCutOrBegunAndSwallowsWhatItReaches) {
    TimeSlices slices;
    const auto drag = [&](double from, double to, bool beside_others) {
        slices.Begin(from, beside_others), slices.DragTo(to), slices.End();
        std::string all;
        for (const TimeSlices::Slice& slice : slices.all())
            all += std::to_string(int(slice.left)) + '-' + std::to_string(int(slice.right)) + ' ';
        return all;
    };
    EXPECT_EQ(drag(10, 20, false), "10-20 ");
    EXPECT_EQ(drag(50, 40, true), "10-20 40-50 ");
    EXPECT_EQ(drag(45, 47, true), "10-20 40-47 ") << "cut, and its end dragged on";
    EXPECT_EQ(drag(60, 70, true), "10-20 40-47 60-70 ");
    EXPECT_EQ(drag(15, 42, true), "10-42 60-70 ");
    EXPECT_EQ(drag(65, 65, false), "");
}
