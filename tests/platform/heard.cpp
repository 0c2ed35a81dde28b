// What screen readers find, asked of the toolkit as their bus asks it.
#include <gmock/gmock.h>

#include <QAccessible>

#include "platform/controls/control_inside.h"
#include "platform/controls/form.h"
#include "platform/windows/main_window.h"
#include "platform/windows/spoken.h"
#include "platform/windows/view_inside.h"
#include "platform/windows/windows_inside.h"

using namespace platform;

namespace {

std::string words_of(QAccessibleInterface* heard) {
    constexpr std::pair<QAccessible::Role, const char*> kRoles[] = {
        {QAccessible::RadioButton, "radio"}, {QAccessible::CheckBox, "check"},
        {QAccessible::Dialog, "dialog"},     {QAccessible::Grouping, "group"},
        {QAccessible::Canvas, "canvas"},     {QAccessible::Button, "button"},
        {QAccessible::ComboBox, "popup"},    {QAccessible::Window, "palette"}};
    if (!heard) return "nothing";
    std::string words = "?";
    for (const auto& [role, name] : kRoles)
        if (role == heard->role()) words = name;
    for (const auto kind : {QAccessible::Name, QAccessible::Description})
        words += "|" + heard->text(kind).toStdString();
    return words + (heard->state().checked ? "|on" : "");
}
std::string words_of(QWidget& widget) { return words_of(QAccessible::queryAccessibleInterface(&widget)); }

TEST(Heard, ItemsOfADialogAreWhatTheyLookLike) {
    constexpr int16_t kPlaybackControls = 2002;
    const std::unique_ptr<Form> form = Form::read(kPlaybackControls);
    const std::pair<int16_t, const char*> expected[] = {
        {11, "radio|the view|From the first measure in sight"},
        {12, "radio|measure||on"},
        {49, "check|Export range|A MIDI file gets only what is played here"},
        {48, "button|Options of the style|Options of the style…"},
        {5, "button|To the start|To the start"},
        {54, "popup|1|Passes of the measure"},
    };
    for (const auto& [item, words] : expected) EXPECT_EQ(words_of(widget_of(*form->item(item))), words);
}

TEST(Heard, PaintedPartsAreChildrenOfTheirView) {
    struct Tools : View, Spoken {
        std::vector<SpokenPart> spoken_parts() const override {
            return {{.name = "Slur", .place = {0, 0, 20, 20}},
                    {.name = "Trill", .place = {20, 0, 40, 20}, .chosen = true}};
        }
        int current_part() const override { return 1; }
    };
    MainWindow main;
    Window palette(kFirstPalette, std::make_unique<Tools>());
    palette.set_title("Tools");
    EXPECT_EQ(words_of(*frame_of(palette)), "palette|Tools|");
    QAccessibleInterface* view = QAccessible::queryAccessibleInterface(widget_of(palette.content()));
    EXPECT_EQ(words_of(view), "group|Tools|");
    ASSERT_EQ(view->childCount(), 2);
    EXPECT_EQ(words_of(view->child(0)), "radio|Slur|");
    EXPECT_EQ(words_of(view->focusChild()), "radio|Trill||on");
    EXPECT_EQ(view->indexOfChild(view->child(1)), 1);
    const QRect place = view->child(1)->rect();
    EXPECT_EQ(view->childAt(place.center().x(), place.center().y()), view->child(1));
}

}  // namespace
