// Dialogs that no command of this edition opens by itself.

#include <gmock/gmock.h>

#include "app/dialogs/answers.h"
#include "app/dialogs/items/items.h"
#include "app/dialogs/items/popups.h"
#include "app/dialogs/items/typed_items.h"
#include "app/settings/alternate_notation_dialog.h"
#include "app/settings/array_dialog.h"
#include "app/settings/changes/change_dialogs.h"
#include "app/settings/choosers/selection_dialog.h"
#include "app/settings/spacing/allotment_dialog.h"
#include "app/settings/spacing/widths_dialog.h"
#include "app/shell/documents/document.h"
#include "engine/records/tags.h"
#include "engine/score/performance/exec_shape.h"
#include "engine/score/staves/staff_record.h"
#include "engine/store/tables/others.h"
#include "platform/controls/form.h"
#include "platform/drawing/images.h"
#include "platform/texts.h"
#include "platform/windows/alerts.h"
#include "support/program.h"
#include "support/support.h"
#include "texts/304-messages.h"

using testing::ElementsAre;

namespace {

class WithheldDialogs : public testing::Test {
protected:
    WithheldDialogs() { Document::OpenDocument({}, kNewFromDefaults); }

    // Opens it, lets the script work, takes its picture and presses OK.
    template <class Open>
    bool with(const std::string& name, const DialogScripts::Script& script, Open open) {
        const DialogScripts scripts({[&](EDLG dialog) {
            script(dialog);
            dialog.form()->picture().save(support::picture_path("dialog-of-" + name));
            press(dialog, 1);
        }});
        return open();
    }

    support::Program program;
};

void type_allotment(EDLG dialog, int16_t duration, int16_t width) {
    SetDlgItemSignedShort(dialog, 8, duration), SetDlgItemUserShort(dialog, 10, width);
}

}  // namespace

TEST_F(WithheldDialogs, AlternateNotationKeepsWhatNobodyChanged) {
    const ALTNOTSTUFF two_bars{.style = kTwoBarRepeat, .layer = 2, .showsOtherItems = false};
    ALTNOTSTUFF notation = two_bars;
    const auto open = [&] { return AlternateNotationDialog(notation, nullptr); };
    EXPECT_TRUE(with(
        "notation", [](EDLG) {}, open));
    EXPECT_TRUE(notation == two_bars);
    with(
        "notation", [](EDLG dialog) { press(dialog, 6), press(dialog, 20), press(dialog, 21); }, open);
    EXPECT_TRUE((notation == ALTNOTSTUFF{kRhythmicNotation, 2, true, false, false, true, true}));
}

TEST_F(WithheldDialogs, ArraysScrollAndEndAtTheirFirstZero) {
    std::vector<int16_t> values{3, 0, 7, 9, 0, 0};
    const auto open = [&] { return ArrayDialog(nullptr, values, kDefaultGroupName, 1); };
    with(
        "array",
        [](EDLG dialog) {
            SetDlgItemText(dialog, 5, "-4");
            for (int i = 0; i < 3; ++i) press(dialog, 9);
            SetDlgItemText(dialog, 7, "8");
        },
        open);
    EXPECT_THAT(values, ElementsAre(3, -4, 0, 0, 0, 8));
    values = {1, 2};
    with(
        "short-array",
        [](EDLG dialog) { press(dialog, 9), press(dialog, 3), SetDlgItemText(dialog, 4, "5"); }, open);
    EXPECT_THAT(values, ElementsAre(5, 0));
}

TEST_F(WithheldDialogs, AnExecutableShapeIsStoredWithItsSteps) {
    enum { kOk = 1, kCancel, kTimes = 7, kTimesOver = 9, kStep = 15, kSteps, kRepeats = 18, kEveryStep };
    const auto type_steps = [](EDLG dialog) { SetDlgItemText(dialog, 5, "12"), press(dialog, kOk); };
    const auto edit_as = [&](int16_t end, const char* first_step) {
        return std::vector<DialogScripts::Script>{
            [=](EDLG dialog) {
                SetDlgItemText(dialog, kTimes, "300"), SetDlgItemText(dialog, kTimesOver, "2");
                SetDlgItemText(dialog, kStep, "5"), SetDlgItemText(dialog, kRepeats, "1");
                press(dialog, kEveryStep), press(dialog, kSteps);
                dialog.form()->picture().save(support::picture_path("dialog-of-executable-shape"));
                press(dialog, end);
            },
            [=](EDLG dialog) { SetDlgItemText(dialog, 4, first_step), type_steps(dialog); }};
    };
    int16_t number = 0;
    const auto edit = [&](int16_t end, const char* first_step) {
        const DialogScripts scripts(edit_as(end, first_step));
        return CreateEditExecutableShapeCallback(nullptr, &number);
    };
    EXPECT_TRUE(edit(kOk, "8"));
    const EXECSHAPE stored(number);
    EXPECT_EQ(std::tuple(stored.timeScale, stored.valueScale, stored.step, stored.repeats),
              std::tuple(0x2C02, EXECSHAPE::kOneToOne, 5, 1));
    EXPECT_EQ(stored.flags, kSendsEveryStep | kHasSampleList);
    EXPECT_THAT(strip_sample(number), ElementsAre(8, 12));
    EXPECT_FALSE(edit(kCancel, "0"));
    EXPECT_THAT(strip_sample(number), ElementsAre(8, 12));
    EXPECT_TRUE(edit(kOk, "0"));
    EXPECT_EQ(EXECSHAPE(number).flags, 0);
    EXPECT_FALSE(ExistOther(kExecShapeListTag, uint16_t(number)));
}

TEST_F(WithheldDialogs, AllotmentsStaySortedAndSingle) {
    LAYOUT_OPTIONS options;
    auto& table = options.allotments;
    const auto open = [&] { return DurationAllotmentDialog(nullptr, table); };
    with(
        "allotments",
        [](EDLG dialog) {
            press(dialog, 6);
            for (const int16_t duration : {1024, 256, 512, 2048})
                type_allotment(dialog, duration, 48), press(dialog, 5);
            press(dialog, 6), press(dialog, 3);
            type_allotment(dialog, 256, 24);
        },
        open);
    EXPECT_THAT(std::span(table, 3), ElementsAre(Allotment{256, 24}, Allotment{1024, 48}, Allotment{}));

    for (int i = 0; i < kMostAllotments; ++i) table[i] = {int16_t(i + 1), 24};
    const LAYOUT_OPTIONS full = options;
    with(
        "allotments", [](EDLG dialog) { type_allotment(dialog, 100, 48), press(dialog, 5); }, open);
    EXPECT_TRUE(options == full);
}

TEST_F(WithheldDialogs, SpacingWidthsRefuseWhatCannotSpace) {
    LAYOUT_OPTIONS options;
    const platform::AlertRecorder told;
    with(
        "widths",
        [](EDLG dialog) {
            for (const auto& [typed, bound] : {std::pair("nan", 1), {"2.5", 2}}) {
                SetDlgItemText(dialog, 14, typed), press(dialog, 1);
                EXPECT_EQ(GetDlgItemFloat(dialog, 14), bound);
            }
            SetDlgItemText(dialog, 9, "0"), press(dialog, 1);
            SetDlgItemText(dialog, 9, "512"), press(dialog, 4), press(dialog, 6);
        },
        [&] { return SpacingWidthsDialog(nullptr, options); });
    EXPECT_EQ(told.alerts.size(), 2u);
    EXPECT_EQ(std::tuple(options.ratio, options.referenceDuration, options.useAllotments),
              std::tuple(2.f, 512, true));
    EXPECT_TRUE(options.switches & kScaleShorterDuration);
}

TEST_F(WithheldDialogs, ChangesOfARegionAnswerWhatWasAsked) {
    NOTEDUR_STUFF durations;
    const auto open = [&] { return ChangeNoteDurDialog(nullptr, durations); };
    EXPECT_FALSE(with(
        "durations", [](EDLG) {}, open));
    EXPECT_TRUE(with(
        "durations", [](EDLG dialog) { press(dialog, 7); }, open));
    EXPECT_EQ(std::pair(durations.byPercent, durations.to), std::pair(false, ODU(512)));

    NoteheadChange heads{.from = 'a'};
    with(
        "noteheads", [](EDLG dialog) { press(dialog, 12), SetDlgItemChar(dialog, 13, 207); },
        [&] { return ChgNoteheadDialog(nullptr, heads); });
    EXPECT_EQ(std::pair(+heads.from, +heads.to), std::pair(0, 207));

    CHORD_STUFF chords;
    with(
        "chords",
        [](EDLG dialog) {
            SetDlgButton3State(dialog, 5, kStateOff), SetDlgButton3State(dialog, 8, kStateOn);
        },
        [&] { return ChangeChordDialog(nullptr, chords); });
    EXPECT_EQ(chords.mask.rootWord, kChordShowsRoot | kChordShowsFretboard);
    EXPECT_EQ(chords.values.rootWord, kChordShowsFretboard);

    MarkChange marks;
    with(
        "expressions", [](EDLG dialog) { press(dialog, 6), SetDlgItemUserShort(dialog, 17, 24); },
        [&] { return ChangeStaffExpressionsDialog(nullptr, marks); });
    EXPECT_EQ(std::tuple(marks.find, marks.replacement, marks.offset.y), std::tuple(1, 0, OVPU(24)));
    with(
        "articulations",
        [](EDLG dialog) {
            press(dialog, 8), SetDlgItemText(dialog, 15, "3"), SetTamsorPopupByIndex(dialog, 17, 2);
        },
        [&] { return PosArticDialog(nullptr, marks); });
    EXPECT_EQ(std::tuple(marks.find, marks.replacement, marks.setsPosition), std::tuple(0, 3, true));
}
