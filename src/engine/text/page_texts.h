#pragma once

#include <cstdint>

#include "engine/records/alignment.h"
#include "engine/records/bits.h"
#include "engine/records/links.h"

// On which pages of its range a text stands.
enum PTXT_ASSIGN : int32_t { kOnEveryPage = 0, kOnOddPages = 1, kOnEvenPages = 2 };

// PageTextAssign::flags. The numbers between them have accessors.
enum PageTextFlag : uint16_t {
    kPageTextFromLeftEdge = 0x0040,  // places count from the edges of the page, not from its margins
    kPageTextHidden = 0x0080,        // a note for whoever edits, not printed
    kPageTextFromTopEdge = 0x0400,
    kPageTextOwnRightPlace = 0x0800,  // right pages have a place of their own
};

// Puts a text block on a page or on a range of pages.
//
// Those on a range stand under the number 0, those on a single page under its number, as all parts know it
// (PAGESPEC::AdjustPageNumForCoverPages). There they are counted from 0.
struct PageTextAssign {
    uint16_t textBlock = 0;
    int16_t x = 0, y = 0;                 // from its reference point, OVPU
    int16_t firstPage = 0, lastPage = 0;  // 0: to the end
    uint16_t flags = 0;                   // see PageTextFlag
    int16_t rightX = 0, rightY = 0;       // see GetPosition
    int16_t reserved[4] = {};

    bool operator==(const PageTextAssign&) const = default;

    // `count` gets how many the page has. Without one the object is empty.
    bool LoadPageTextAssign(uint16_t page, int16_t index, int16_t* count = nullptr);
    // Of the form that programs before release 3 wrote.
    bool LoadPageTextAssign_Tmx370b5(uint16_t page, int16_t index);
    // To the next one, of any page; (0, -1) stands before the first.
    bool SweepPageTextAssign(uint16_t& page, int16_t& index);
    // With a negative index as a new one. Answers its index. In a linked part the place, and whether it's
    // hidden, become the part's own where they change; with `force` they don't, and in the score it makes the
    // parts keep what they show.
    int16_t SavePageTextAssign(uint16_t page, int16_t index, bool force = false,
                               LINK_ITEMS_TYPE items = kLinkAll) const;
    // A negative index stands for all.
    static void Delete(uint16_t page, int16_t index);

    static LINK_STATE GetLinkState(uint16_t page, int16_t index);
    static void SetLinkState(LINK_STATE state, uint16_t page, int16_t index, LINK_ITEMS_TYPE items);

    // Whether a page of this number shows the text.
    bool IsOnPage(int16_t page) const {
        const PTXT_ASSIGN pages = GetAssignOddEven();
        return page >= firstPage && (lastPage == 0 || page <= lastPage) &&
               (pages == kOnEveryPage || (pages == kOnOddPages) == (page % 2 != 0));
    }
    void GetPosition(int16_t& out_x, int16_t& out_y, bool right_page) const {
        const bool own = right_page && IndRightPagePos();
        out_x = own ? rightX : x, out_y = own ? rightY : y;
    }
    void SetPosition(int16_t new_x, int16_t new_y, bool right_page) {
        const bool own = right_page && IndRightPagePos();
        (own ? rightX : x) = new_x, (own ? rightY : y) = new_y;
    }

    PTXT_ASSIGN GetAssignOddEven() const { return PTXT_ASSIGN(get_field<0, 2>(flags)); }
    void SetAssignOddEven(PTXT_ASSIGN pages) { set_field<0, 2>(flags, pages); }
    HRZALIGN GetAlignHorzLeft() const { return HRZALIGN(get_field<2, 2>(flags)); }  // on left pages
    void SetAlignHorzLeft(HRZALIGN align) { set_field<2, 2>(flags, align); }
    HRZALIGN GetAlignHorzRight() const { return HRZALIGN(get_field<4, 2>(flags)); }
    void SetAlignHorzRight(HRZALIGN align) { set_field<4, 2>(flags, align); }
    VRTALIGN GetAlignVert() const { return VRTALIGN(get_field<8, 2>(flags)); }
    void SetAlignVert(VRTALIGN align) { set_field<8, 2>(flags, align); }
    bool IsHorzEdgeAligned() const { return (flags & kPageTextFromLeftEdge) != 0; }
    void SetHorzEdgeAligned(bool on) { set_bits(flags, kPageTextFromLeftEdge, on); }
    bool IsVertEdgeAligned() const { return (flags & kPageTextFromTopEdge) != 0; }
    void SetVertEdgeAligned(bool on) { set_bits(flags, kPageTextFromTopEdge, on); }
    bool IsPostIt() const { return (flags & kPageTextHidden) != 0; }
    void SetPostIt(bool on) { set_bits(flags, kPageTextHidden, on); }
    bool IndRightPagePos() const { return (flags & kPageTextOwnRightPlace) != 0; }
    void SetIndRightPagePos(bool on) { set_bits(flags, kPageTextOwnRightPlace, on); }
};
static_assert(sizeof(PageTextAssign) == 24);
