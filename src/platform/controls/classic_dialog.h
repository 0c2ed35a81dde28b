#pragma once

// For the platform room alone: dialogs in the older form that only the resources of plug-ins have. Each of
// their items has a place of its own.

#include <cstdint>
#include <optional>
#include <string>
#include <vector>

#include "platform/controls/form_spec.h"
#include "platform/geometry.h"

class QWidget;

namespace platform {

class Form;

struct ClassicItem {
    struct Letters {
        std::string family;  // empty: the desktop's
        int size = 0;        // 0: as usual
        bool bold = false, italic = false;
    };
    ItemSpec spec;
    Rect place;  // in the dots that such dialogs count in
    std::optional<Letters> letters;
    int least = 0, most = 0, value = 0;
};

struct ClassicDialog {
    std::string title = {};
    double width = 0, height = 0;
    std::vector<ClassicItem> items = {};
};

// Nothing for one that isn't there, that has another form too, or that is cut short.
std::optional<ClassicDialog> read_classic_dialog(int16_t dialog);
// Items alone, from a list of theirs: a dialog without size.
std::optional<ClassicDialog> read_classic_items(int16_t list);

// Makes them where they belong, as large as the desktop's letters ask for, numbered on from `after`.
void place_items(Form& form, const ClassicDialog& dialog, QWidget& holder, int16_t after);

}  // namespace platform
