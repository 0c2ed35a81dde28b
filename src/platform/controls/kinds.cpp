#include <stdexcept>

#include "platform/controls/control_inside.h"
#include "platform/controls/form_spec.h"

namespace platform {

namespace {

// The kinds that a dialog's file may name; tools/resources/dialogs.py lists what each may say.
constexpr struct {
    std::string_view name;
    std::unique_ptr<Control> (*make)(const MakerOrder&);
} kKinds[] = {
    {"label", make_label},   {"line", make_line},         {"group", make_group},
    {"button", make_button}, {"check", make_check},       {"radio", make_radio},
    {"edit", make_edit},     {"drawn", make_drawn},       {"picture", make_picture},
    {"popup", make_popup},   {"spinner", make_spinner},   {"scroller", make_scroller},
    {"slider", make_slider}, {"progress", make_progress}, {"list", make_list},
    {"table", make_table},   {"tabs", make_tabs},         {"dial", make_dial},
    {"swatch", make_swatch},
};

}  // namespace

std::unique_ptr<Control::Inside> MakerOrder::inside(ItemKind kind, QWidget* widget) const {
    return std::make_unique<Control::Inside>(form, kind, spec.number, widget, spec);
}

std::unique_ptr<Control> make_control(Form& form, const ItemSpec& spec, QWidget& parent) {
    for (const auto& kind : kKinds) {
        if (kind.name != spec.kind) continue;
        std::unique_ptr<Control> control = kind.make({form, spec, parent});
        QWidget& widget = widget_of(*control);
        if (control->kind() != ItemKind::label)
            widget.setAccessibleName(QString::fromStdString(std::string(spec.says("name"))));
        control->set_hint(std::string(spec.says("hint")));
        widget.setEnabled(!spec.says("disabled", 0));
        if (spec.says("hidden", 0)) widget.hide();
        return control;
    }
    throw std::logic_error("a dialog holds an item of the unknown kind " + spec.kind);
}

}  // namespace platform
