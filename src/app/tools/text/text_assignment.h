#pragma once

#include <optional>

#include "app/tools/selection.h"
#include "engine/records/colors.h"
#include "engine/text/measure_texts.h"
#include "engine/text/page_texts.h"

class HitList_Item;

// What puts a text block on a page or into a measure, named as its handle is: the tag of the record, its page
// or its staff and measure, and its number there. Places are those of the current page.
class TextAssignment {
public:
    explicit TextAssignment(const SelectionKey& key);
    explicit TextAssignment(const SELECTIONS& handle);

    // New ones, still without a block and not stored, at a place in the view. Without a cell on the page
    // there is none for a measure.
    static TextAssignment OnPage(EHPOINT place);
    static std::optional<TextAssignment> InMeasure(EHPOINT near, EHPOINT place);

    const SelectionKey& key() const { return key_; }
    bool is_on_page() const;
    uint16_t block() const {
        return is_on_page() ? on_page.textBlock : in_measure.textBlock;
    }  // 0: it is gone
    ECOLOR color() const;
    uint32_t object() const;  // in the page's display list; 0: nothing was drawn

    // The point that its block hangs on.
    struct Anchor {
        EPOINT at;
        float scale;  // of the text, by that of the view
        HRZALIGN horizontal;
        VRTALIGN vertical;
    };
    std::optional<Anchor> anchor() const;  // none when the page doesn't show it

    // At the scaling of the text. With `both_sides` on left and right pages alike.
    void Move(EPOINT by, bool both_sides = false);
    // Once it stands in another measure it belongs there. False when it doesn't.
    bool ChangeMeasure();
    void Create(uint16_t block);
    void Save(LINK_ITEMS_TYPE items = kLinkAll) const;
    void Delete() const;  // those behind it take the numbers before

    PageTextAssign on_page;
    MeasTextAssign in_measure;

private:
    void put_at(EHPOINT place);

    SelectionKey key_;
};

// Odd pages are right ones.
bool IsRightPageShown();

// The handle of a drawn text; its tag is 0 for anything else.
SelectionKey KeyOfText(const HitList_Item& item);
