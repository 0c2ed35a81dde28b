#pragma once

// For the platform room alone: the widget behind an item, and the makers of each kind.

#include <QIcon>
#include <QLabel>
#include <QPointer>
#include <QWidget>
#include <memory>
#include <vector>

#include "platform/controls/control.h"
#include "platform/controls/form_spec.h"

namespace platform {

struct Control::Inside {
    Form& form;
    ItemKind kind;
    int16_t number;
    QPointer<QWidget> widget;
    ItemSpec spec;                     // what its file says
    QPointer<QLabel> label = nullptr;  // the words whose key leads to it
};

inline QWidget& widget_of(const Control& control) { return *control.inside().widget; }

// Makes an item of the form below `parent`. A kind that isn't in the table of kinds.cpp is a fault of the
// program: the build checks the files.
std::unique_ptr<Control> make_control(Form& form, const ItemSpec& spec, QWidget& parent);

// What every maker gets.
struct MakerOrder {
    Form& form;
    const ItemSpec& spec;
    QWidget& parent;

    // The inner half of a control whose widget has been made.
    std::unique_ptr<Control::Inside> inside(ItemKind kind, QWidget* widget) const;
};

std::unique_ptr<Control> make_label(const MakerOrder& order);
std::unique_ptr<Control> make_line(const MakerOrder& order);
std::unique_ptr<Control> make_group(const MakerOrder& order);
std::unique_ptr<Control> make_button(const MakerOrder& order);
std::unique_ptr<Control> make_check(const MakerOrder& order);
std::unique_ptr<Control> make_radio(const MakerOrder& order);
std::unique_ptr<Control> make_edit(const MakerOrder& order);
std::unique_ptr<Control> make_drawn(const MakerOrder& order);
std::unique_ptr<Control> make_picture(const MakerOrder& order);
std::unique_ptr<Control> make_popup(const MakerOrder& order);
std::unique_ptr<Control> make_spinner(const MakerOrder& order);
std::unique_ptr<Control> make_scroller(const MakerOrder& order);
std::unique_ptr<Control> make_slider(const MakerOrder& order);
std::unique_ptr<Control> make_dial(const MakerOrder& order);
std::unique_ptr<Control> make_swatch(const MakerOrder& order);
std::unique_ptr<Control> make_progress(const MakerOrder& order);
std::unique_ptr<Control> make_list(const MakerOrder& order);
std::unique_ptr<Control> make_table(const MakerOrder& order);
std::unique_ptr<Control> make_tabs(const MakerOrder& order);

// What the file lists for a popup, a list or tabs.
std::vector<std::string> entries_of(const ItemSpec& spec);
// A file of resources/icons; empty when there is none.
QImage named_picture(std::string_view name);

// An SVG file there, drawn in the colour of words where it says "currentColor".
QIcon line_icon(std::string_view file);

// Tells the form what a person did.
void report(const Control& control, Act act);

// So many digits wide in the widget's font, as it is now.
int digits_wide(const QWidget& widget, int digits);

}  // namespace platform
