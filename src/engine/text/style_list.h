#pragma once

#include <cstdint>

#include "engine/containers/list.h"
#include "engine/records/text_style.h"

// What stands for something that is only known when a text is shown: the page number, the title, a date.
struct EMBEDINFO {
    int16_t tag = 0;         // a CaretCode; 0: no insert
    int32_t dateFormat = 0;  // EDATEFORM
    bool withSeconds = false;
    int16_t pageOffset = 0;  // added to the page number
    int16_t value = 0;
    uint32_t timeFormat = 0;

    // Only what this kind of insert has counts.
    bool operator==(const EMBEDINFO& other) const;
};

enum STYLETYPE : int32_t {
    kPlainText = 0,
    kInsertedText = 1,   // characters that stand for an insert
    kInsertedBlock = 2,  // a whole text block with styles of its own
};

struct TEXTSTYLE_LISTELEM {
    int16_t id = 0;  // within its list
    STYLETYPE type = kPlainText;
    TEXTSTYLE style = {};
    EMBEDINFO insert = {};

    bool operator==(const TEXTSTYLE_LISTELEM&) const = default;
    // The same but for the id.
    static bool Equivalent(const TEXTSTYLE_LISTELEM& a, const TEXTSTYLE_LISTELEM& b) {
        return a.type == b.type && a.style == b.style && a.insert == b.insert;
    }
};

// The styles that a text uses, each once, in the order of their ids, which begin with 1.
class TEXT_STYLE_LIST : public TMXLIST<TEXTSTYLE_LISTELEM> {
public:
    int16_t NewStyleID() const;

    // Its place, or -1.
    int32_t FindStyle(int16_t id) const;
    // Null when there is none.
    const TEXTSTYLE_LISTELEM* FindStylePtr(int16_t id) const { return GetItemPtr(FindStyle(id)); }
    void DeleteStyle(int16_t id) { DeleteItem(FindStyle(id)); }

    // The id of such a style; it is added when there is none.
    int16_t AddStyle(const TEXTSTYLE_LISTELEM& style);
};
