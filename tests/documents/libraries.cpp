// Libraries carry definitions to another score: through the menus, the dialogs and real clicks.
#include <gmock/gmock.h>

#include "app/dialogs/answers.h"
#include "app/dialogs/dialog.h"
#include "app/dialogs/focus.h"
#include "app/dialogs/items/items.h"
#include "app/documents/libraries/library_dialogs.h"
#include "app/shell/current_view.h"
#include "app/shell/documents/document.h"
#include "app/tools/chords/chord_moves.h"
#include "engine/files/document_saving.h"
#include "engine/graphics/fonts/document_fonts.h"
#include "engine/graphics/paths/shape_path.h"
#include "engine/libraries/definitions/elements.h"
#include "engine/records/tags.h"
#include "engine/reports/page.h"
#include "engine/score/chords/fret_group.h"
#include "engine/score/chords/fret_style.h"
#include "engine/score/entries/entry.h"
#include "engine/score/marks/chords.h"
#include "engine/score/pitch/key.h"
#include "engine/score/pitch/percussion.h"
#include "engine/store/options/option_variables.h"
#include "engine/store/options/options.h"
#include "engine/store/tables/arrays.h"
#include "engine/store/tables/entries.h"
#include "engine/store/tables/others.h"
#include "engine/store/undo/edits.h"
#include "platform/controls/form.h"
#include "platform/drawing/images.h"
#include "platform/event_loop.h"
#include "platform/files/file_dialogs.h"
#include "platform/robot.h"
#include "platform/windows/alerts.h"
#include "platform/windows/menus.h"
#include "support/edit_checks.h"
#include "support/program.h"
#include "support/score_picture.h"
#include "support/score_text.h"
#include "support/support.h"

namespace {

using platform::AlertRecorder;
using platform::command;

constexpr const char* kMono = "Liberation Mono";

ORVENAFILE written_score() {
    const support::Score score("4/4\ntreble: 1c5 | 2d5 bass 2e4\nbass: 1c3");
    ORVENAFILE file(platform::temporary_folder() / "libraries.tqs");
    EXPECT_EQ(SaveMusicFile(file), 0);
    return file;
}

uint16_t diamond(int size) {
    EGraphicsPath path;
    path.Append_st_startobject(0, 0);
    path.Append_st_linewidth(OFIX(320));
    for (const int turn : {1, -1}) path.Append_st_rlineto(OVPU(turn * size), OVPU(2 * size));
    path.Append_st_stroke();
    path.Append_End();
    return uint16_t(path.SaveShape(0));
}

// The look of a suffix and the name of a style are the same wherever they are numbered.
void define_chords(char look, const char* style_name) {
    CHSUFFIX character;
    character.character = uint8_t(look);
    character.SetOrvenaFont({AddOrvenaFontName(kMono, 1), 20, 0});
    const uint16_t suffix = CHSUFFIX::GetNewChordSuffixID();
    character.SaveChordSuffix(suffix, 0);
    KCFretGroup group;
    for (int string = 1; string < 5; ++string)
        group.board(KCFretGroup::kBoardOfC).AddFretCell(string, string, 0, kClosedMark);
    group.SaveFretGroup(suffix, -1);
    KCFretStyle style;
    style.SetName(style_name);
    style.closedShape = int16_t(diamond(look));
    style.SaveFretStyle(true);
}

void define_all() {
    define_chords('x', "Diamonds");
    ClefChart[kTrebleClef].shape = diamond(30), ClefChart[kTrebleClef].flags = kClefIsShape;
    ClefChart[kBassClef] = {2, 'F', -2, 0, 0, AddOrvenaFontName(kMono, 1), 30, 0, kClefHasOwnFont};
    PackGlobals();
    KEYSATTRIB major;
    major.Load(0), major.symbolList = 1, major.Save(0);
    SaveStringToDetails(kAccidentalSymbolTag, 1, 1, 0, "#");
    DRUMLIB map;
    map.AddDrumItem({.key = 60, .info = {.level = 4}});
    map.SaveDrumLib(GetAvailableDrumLibCmper());
    SaveDrumLibName(1, "Box");
}

void show_chord_with_diamonds() {
    Edit edit(1);
    ChordAssign chord;
    CHSUFFIX character;
    for (int16_t inci = 0; CHSUFFIX::SweepChordSuffix(chord.suffix, inci);)
        if (character.LoadChordSuffix(chord.suffix) && character.character == 'x') break;
    for (uint16_t style = 0; KCFretStyle::Sweep(style);)
        if (KCFretStyle(style).GetName() == "Diamonds") chord.fretStyle = style;
    HENTRY note(GetNextEntryNumber(0));
    note.flags |= kHasChords;
    note.SaveEntry();
    chord.CreateChordAssign(note.entnum);
    if (!gFretboardOptions) ToggleGlobalShowFretboards();
    edit.end();
    NewUpdateMusicView(kUpdateNow);
}

std::vector<std::byte> picture_of_page(const std::string& name) {
    EPage page;
    EXPECT_TRUE(support::draw_page(page, 1, 100, name));
    return platform::Image::load(support::picture_path(name))->encode("bmp");
}

class Libraries : public testing::Test {
protected:
    Libraries() {
        platform::replace_file_dialogs([this](const platform::FileQuestion&) {
            return platform::FileAnswer{.files = {program.home() / picked}};
        });
    }
    ~Libraries() override {
        platform::replace_file_dialogs({});
        platform::refuse_file_step = {};
    }

    // With undo, as a person's own work.
    void open_score(const std::function<void()>& define) {
        const platform::FilePath copy = program.home() / (std::to_string(++opened) + ".tqs");
        std::filesystem::copy_file(score.GetFullPath(), copy);
        Document::OpenDocument(ORVENAFILE(copy), kOpenFile);
        Edit edit(1);
        define();
        edit.end();
        NewUpdateMusicView(kUpdateNow);
    }
    void save_library(std::initializer_list<int16_t> boxes = {6, 7, 11, 12, 16}) {
        const DialogScripts scripts({[=](EDLG dialog) {
            for (const int16_t box : {6, 7, 11, 12, 16})
                if (IsCheckboxChecked(dialog, box) != (std::ranges::count(boxes, box) > 0))
                    platform::robot::click(*dialog.form()->item(box));
            platform::run_waiting();
            dialog.form()->picture().save(support::picture_path("save-library"));
            platform::robot::click(*dialog.form()->item(1));
        }});
        program.choose(command("SvLb"));
    }
    void load_library() { program.choose(command("LdLb")); }

    const ORVENAFILE score = written_score();
    support::Program program;
    std::string picked = "mine.tql";
    int opened = 0;
};

TEST_F(Libraries, AllKindsLookTheSameInAScoreThatNumbersThemOtherwise) {
    const AlertRecorder alerts;
    open_score(define_all);
    save_library();
    show_chord_with_diamonds();
    const auto expected = picture_of_page("library-saved");

    open_score([] {
        AddOrvenaFontName("Filler", 1);
        diamond(11), diamond(12);
        define_chords('y', "Own");
    });
    const std::string before = support::records_of_all_parts();
    load_library();
    const std::string loaded = support::records_of_all_parts();
    EXPECT_NE(loaded, before);
    load_library();
    EXPECT_EQ(support::records_of_all_parts(), loaded) << "nothing comes twice";
    program.choose(command("undo"));
    EXPECT_EQ(support::records_of_all_parts(), before);
    program.choose(command("redo"));
    show_chord_with_diamonds();
    EXPECT_TRUE(picture_of_page("library-loaded") == expected);
    EXPECT_TRUE(alerts.alerts.empty());
}

TEST_F(Libraries, AFullDiskLeavesTheOldLibraryWhole) {
    constexpr int kReplace = 1;
    const AlertRecorder alerts({kReplace});
    open_score(define_all);
    save_library();
    std::string before, after;
    platform::read_file(program.home() / picked, before);
    platform::refuse_file_step = [](platform::FileStep step, const platform::FilePath&) {
        return step == platform::FileStep::kWrite ? std::make_error_code(std::errc::no_space_on_device)
                                                  : std::error_code();
    };
    save_library({7});
    EXPECT_EQ(alerts.alerts.size(), 2u);
    platform::read_file(program.home() / picked, after);
    EXPECT_TRUE(before == after && !before.empty());
}

TEST_F(Libraries, OtherFilesAreRefusedWithOneMessage) {
    open_score([] {});
    const std::string before = support::records_of_all_parts();
    for (const auto& [name, bytes] : {std::pair("picture.tql", "\x89PNG\r\n\x1a\n    IHDR"),
                                      std::pair("text.tql", "Dear reader, this is no library at all."),
                                      std::pair("empty.tql", ""), std::pair("score.tql", "")}) {
        const AlertRecorder alerts;
        picked = name;
        platform::replace_file(program.home() / picked, bytes);
        if (picked == "score.tql")
            std::filesystem::copy_file(score.GetFullPath(), program.home() / picked,
                                       std::filesystem::copy_options::overwrite_existing);
        load_library();
        EXPECT_EQ(alerts.alerts.size(), 1u) << name;
        EXPECT_EQ(support::records_of_all_parts(), before);
    }
}

TEST_F(Libraries, AMissingFontIsAskedAboutOnce) {
    constexpr const char* kMissing = "Nowhere Sans";
    open_score([] {
        CHSUFFIX character;
        character.character = 'x';
        character.SetOrvenaFont({AddOrvenaFontName(kMissing, 1), 20, 0});
        for (const uint16_t suffix : {1, 2}) character.SaveChordSuffix(suffix, 0), character.character = 'y';
    });
    save_library({6});
    enum { kKeep = 1, kStop, kReplace };
    for (const int answer : {kStop, kKeep, kReplace}) {
        open_score([] {});
        const std::string before = support::records_of_all_parts();
        const AlertRecorder alerts({answer});
        const DialogScripts scripts({[](EDLG fonts) { press(fonts, 1); }});
        load_library();
        EXPECT_EQ(alerts.alerts.size(), 1u);
        EXPECT_EQ(support::records_of_all_parts() == before, answer == kStop);
        CHSUFFIX character;
        if (answer == kStop) continue;
        ASSERT_TRUE(character.LoadChordSuffix(1));
        EXPECT_EQ(GetOrvenaFontName(character.GetOrvenaFont().id) == kMissing, answer == kKeep);
    }
}

TEST_F(Libraries, ADefinitionThatIsUsedGoesAsThePersonSays) {
    open_score([] { define_chords('x', "Diamonds"), define_chords('y', "Own"); });
    show_chord_with_diamonds();
    const int32_t entry = GetNextEntryNumber(0);
    const auto suffix = [=] {
        ChordAssign chord;
        return chord.LoadChordAssign(entry, 0) ? int(chord.suffix) : -1;
    };
    const DialogScripts scripts({
        [](EDLG dialog) { platform::robot::click(*dialog.form()->item(2)); },
        [](EDLG dialog) {
            dialog.form()->picture().save(support::picture_path("uses-of-a-definition"));
            SetDlgFocus(dialog, 8), platform::robot::type(U"2");
            platform::robot::click(*dialog.form()->item(1));
        },
        [](EDLG dialog) {
            platform::robot::click(*dialog.form()->item(10));
            platform::run_waiting();
            EXPECT_FALSE(dialog.form()->item(8)->enabled());
            platform::robot::click(*dialog.form()->item(1));
        },
    });
    const auto remove = [] { return DeleteLibraryElement(nullptr, kChordSuffixTag, 1, 0, nullptr, 0); };
    EXPECT_FALSE(remove());
    EXPECT_EQ(suffix(), 1);
    EXPECT_TRUE(remove());
    EXPECT_EQ(suffix(), 1) << "the other one, which moved down";
    EXPECT_TRUE(remove());
    EXPECT_EQ(suffix(), 0);
}

}  // namespace
