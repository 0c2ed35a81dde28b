#pragma once

#include <cstdint>
#include <string>
#include <string_view>
#include <vector>

#include "app/dialogs/handle.h"
#include "platform/geometry.h"

namespace platform {
class Canvas;
class ListControl;
}  // namespace platform

struct TITLE_LIST_ELEM {
    int32_t number = 0;
    std::string title;
    std::string family;  // that it is written in; empty: the window's
    uint16_t face = 0;   // FontEffect
};

// A dialog's list of the fonts that a person can choose (kFontTag), or of the texts that the records of
// another tag hold, each in its own font.
class TitleBox {
public:
    static constexpr int32_t kNone = -1;
    static constexpr int32_t kFirstMachineFont = 64511;  // the numbers of fonts that the document lacks

    // Records are listed from the number `first` on. With the `style` kTextRepeatDefinitionTag a row also
    // shows the key that calls it.
    TitleBox(EDLG dialog, int16_t item, int16_t tag, int32_t selected, uint16_t first = 0, int16_t style = 0);
    TitleBox(const TitleBox&) = delete;
    TitleBox& operator=(const TitleBox&) = delete;

    int32_t selected() const;
    int CmperToIndex(int32_t number) const;  // -1 when it isn't listed
    int32_t IndexToCmper(int index) const;
    std::string GetTitleString(int32_t number) const;
    // The row at a place of the dialog, or -1.
    int IndexAt(platform::Point place) const;

    // These bring the row into sight. An index that the list lacks changes nothing.
    void TitleSelectIndex(int index);
    // From the index `start` on: the first title that begins so, else the one that would follow it.
    void SearchSelect(std::string_view text, int start);
    void SelectNone();

    // The document's number for a listed font, which enters it if it has to.
    int16_t AddFontName(int32_t number) const;

private:
    void list_fonts(int32_t selected);
    void list_records(int16_t tag, uint16_t first);
    void paint_row(platform::Canvas& canvas, const platform::Rect& row, int index, bool selected) const;

    platform::ListControl& list_;
    const bool shows_keys_;
    const int row_height_;
    std::vector<TITLE_LIST_ELEM> entries_;
};
