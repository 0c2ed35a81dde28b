#pragma once

#include <cstdint>
#include <string>
#include <vector>

#include "engine/graphics/fonts/document_fonts.h"

namespace platform {
struct Menu;
}

struct DOC_FONT_INFO {
    static constexpr int16_t kNotInDocument = -1;

    std::string name;
    EFONTINFO record;
    int16_t id = kNotInDocument;
    bool installed = true;
};

// The fonts that a person can choose: the document's music font first, then those of the machine and of the
// current document, by their letters and by name. It shows the font table as it is now, so make one each time
// the menu opens. Items count from 1.
class DOC_FONT_MENU {
public:
    static constexpr int16_t kMenu = 154;

    explicit DOC_FONT_MENU(bool machine_only = false);

    const std::vector<DOC_FONT_INFO>& items() const { return items_; }
    int16_t GetMenuItemNum(int16_t font) const;  // -1 when the document has no such font
    // The number of an item's font, which enters the document as an undoable edit if it has to. 0 for no
    // item.
    int16_t AddFontToDoc(int16_t item);

    // Fonts that the machine lacks stand in italics. With `samples` each name shows in its own font.
    void fill(platform::Menu& menu, int16_t checked_font, bool samples) const;

private:
    void AddDocFont(int16_t id);

    std::vector<DOC_FONT_INFO> items_;
};
