#include "app/dialogs/dialog.h"
#include "app/dialogs/focus.h"
#include "app/dialogs/items/item_records.h"
#include "app/dialogs/items/items.h"
#include "app/dialogs/items/text_edit.h"
#include "app/dialogs/items/timed_items.h"
#include "app/dialogs/items/typed_items.h"
#include "app/dialogs/items/user_units.h"
#include "dialogs/desk.h"
#include "engine/utility/texts/key_names.h"
#include "engine/utility/texts/time_code.h"
#include "platform/event.h"
#include "platform/robot.h"
#include "platform/windows/alerts.h"
#include "platform/windows/windows.h"

using namespace platform;

namespace {

constexpr int16_t kTop = 4, kField = 5, kNotes = 16;

struct Typed : Desk {
    ~Typed() override { EndTamsorModelessDialog(dialog); }
    const EDLG dialog = TamsorModelessDialog(nullptr, 20001);
};

TEST(Lengths, are_read_in_any_unit_and_written_in_one) {
    for (const char* text :
         {"1.5in", "1.5\"", " 1.5", "3.81cm", "38.1 mm", "9p0", "8p12", "108pt", "18s", "432e"})
        EXPECT_NEAR(UserUnitsToOVPUs(text, kUnitInches), 432, 1e-9) << text;
    EXPECT_EQ(UserUnitsToOVPUs("-0p6", kUnitInches), -24);
    EXPECT_EQ(UserUnitsToOVPUs("2", kUnitPicas), 96);
    const struct {
        double ovpus;
        EUNIT unit;
        const char* text;
    } cases[] = {{432, kUnitCentimeters, "3.81"}, {288, kUnitInches, "1"},       {1, kUnitInches, "0.00347"},
                 {-60, kUnitPicas, "-1p3"},       {95.99999, kUnitPicas, "2p0"}, {-0.0001, kUnitInches, "0"}};
    for (const auto& [ovpus, unit, text] : cases) EXPECT_EQ(OVPUsToUserUnits(ovpus, unit), text);
}

TEST_F(Typed, what_lies_out_of_range_is_clamped_and_never_wrapped) {
    using Reader = int64_t (*)(EDLG);
    const Reader length = [](EDLG d) -> int64_t { return GetDlgItemUserShort(d, kField, kUnitOVPUs); };
    const Reader fine = [](EDLG d) -> int64_t { return GetDlgItemUserOFIX(d, kField, kUnitOVPUs).value; };
    const Reader program = [](EDLG d) -> int64_t { return GetDlgItemMidiPatch(d, kField); };
    const Reader controller = [](EDLG d) -> int64_t { return GetDlgItemMidiController(d, kField); };
    const Reader wheel = [](EDLG d) -> int64_t { return GetDlgItemMidiPitchWheel(d, kField); };
    const Reader channel = [](EDLG d) -> int64_t { return GetDlgItemVirtualChannel(d, kField, true); };
    const Reader key = [](EDLG d) -> int64_t { return GetDlgItemMidiNote(d, kField); };
    const Reader time = [](EDLG d) -> int64_t { return GetDlgItemTime(d, kField); };
    const Reader hex = [](EDLG d) { return GetDlgItemHex(d, kField); };
    const struct {
        Reader read;
        const char* text;
        int64_t value;
    } cases[] = {
        {length, "-2.5", -2},
        {length, "500in", INT16_MAX},
        {fine, "-2.5", -160},
        {fine, "99999999999", 2147483584},
        {program, "1", 0},
        {program, "257", 127},
        {controller, "300", 127},
        {controller, "-1", 0},
        {wheel, "0", 8192},
        {wheel, "9000", 16383},
        {wheel, "-9000", 0},
        {channel, "", -1},
        {channel, "200", 127},
        {key, "c#4", 61},
        {key, "Bb-1", 10},
        {key, "64", 64},
        {key, "C9999", 127},
        {time, "1:2:3.25", 3723250},
        {time, "9000", INT32_MAX},
        {hex, "$1f", 31},
        {hex, "0X1F", 31},
        {hex, "-10", -10},
        {hex, "1G", 0},
        {hex, "$123456789", UINT32_MAX},
    };
    for (const auto& [read, text, value] : cases) {
        SetDlgItemText(dialog, kField, text);
        EXPECT_EQ(read(dialog), value) << text;
    }
    for (const auto& [text, number, valid] : {std::tuple{"  12 34", 12, true},
                                              {"12a", 12, false},
                                              {"-5", 0, false},
                                              {"4294967297", INT32_MAX, false}}) {
        bool ok;
        EXPECT_EQ(ConvertDialogTextToNum(text, &ok, false), number) << text;
        EXPECT_EQ(ok, valid) << text;
    }
}

TEST_F(Typed, time_code_holds_only_figures_that_exist) {
    for (const auto& [typed, shown] : {std::pair{"1:2:3:4", "1:02:03:04"},
                                       {"2:08", "2:08:00:00"},
                                       {"257:-1:60:30", "23:00:59:29"},
                                       {"soon", "0:00:00:00"}}) {
        SetDlgItemText(dialog, kField, typed);
        SetDlgItemSMPTETime(dialog, kField, GetDlgItemSMPTETime(dialog, kField));
        EXPECT_EQ(GetDlgItemText(dialog, kField), shown);
    }
}

TEST_F(Typed, a_limit_refuses_only_what_makes_the_text_longer) {
    for (const int16_t field : {kTop, kNotes}) {
        SetDlgItemTextLimit(dialog, field, 3);
        SetDlgItemText(dialog, field, "12345");
        SelectDlgText(dialog, field, 0, INT16_MAX);
        robot::press_key('C', kCommand);
        robot::press_key(kEndKey);
        robot::type(U"6");
        robot::press_key('V', kCommand);
        robot::press_key(kBackspaceKey);
        run_waiting();
        EXPECT_EQ(GetDlgItemText(dialog, field), "1234");
        robot::press_key('A', kCommand);
        robot::type(U"abcd");
        robot::press_key(kLeftKey);
        robot::type(U"e");
        run_waiting();
        EXPECT_EQ(GetDlgItemText(dialog, field), "abc");
    }
}

TEST_F(Typed, news_of_long_work_are_shown_ten_times_a_second) {
    CUIntDlgItem count(dialog, kField);
    const uint32_t start = TickCount();
    for (uint16_t number = 1; GetDlgItemText(dialog, kField) == "1" || number == 1; number = 2)
        count.SetControlUInt(number);
    EXPECT_GE(TickCount() - start, 6u);
}

TEST(Times, carry_when_they_are_rounded) {
    EXPECT_EQ(FormatTime(3599960, kHoursToTenths), "01:00:00.0");
    EXPECT_EQ(FormatTime(-3723250, kMinutesToHundredths), "-02:03.25");
    EXPECT_EQ(FormatTime(29500, kMinutes), "  1");
    EXPECT_EQ(MidiNoteNumToMidiNoteStr(10, true), "Bb-1");
}

TEST_F(Typed, a_field_keeps_the_keys_until_its_number_is_valid) {
    KillFocus(dialog);
    IntegerTextEdit first(GetDlgItem(dialog, kTop), 5, 1, 10);
    RealTextEdit second(GetDlgItem(dialog, kField), 2.5, -4, 4);
    first.target().next = &second.target();
    AlertRecorder alerts;
    SetDlgFocus(dialog, kTop);
    robot::type(U"1-x.2");
    robot::press_key(kTabKey);
    run_waiting();
    ASSERT_EQ(alerts.alerts.size(), 1u);
    EXPECT_EQ(alerts.alerts[0].text, "Type a number from 1 to 10.");
    char cut[2];
    EXPECT_EQ(first.GetCText(cut, sizeof cut), 2);
    EXPECT_STREQ(cut, "1");

    robot::type(U"7");
    robot::press_key(kTabKey);
    robot::type(U"-.25");
    robot::press_key(kReturnKey);
    run_waiting();
    EXPECT_EQ(first.GetValue(), 7);
    EXPECT_EQ(second.GetValue(), -0.25);
    EXPECT_EQ(TargetHandler::GetCurrentTarget(), nullptr);
}

TEST_F(Desk, a_field_stands_in_a_painted_window) {
    Window window(kFirstModeless, std::make_unique<View>());
    window.content().set_smallest_size(120, 60);
    window.show();
    {
        TextEdit field(&window, window.content(), {10, 10, 100, 36});
        field.SetCText("old");
        TargetHandler::SetCurrentTarget(&field.target());
        robot::type(U"Neué");
        robot::press_key(kBackspaceKey);
        run_waiting();
        EXPECT_EQ(field.text(), "Neu");
    }
    EXPECT_EQ(TargetHandler::GetCurrentTarget(), nullptr);
}

}  // namespace
