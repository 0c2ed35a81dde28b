#pragma once

#include <cstdint>
#include <string>
#include <vector>

#include "engine/records/staff_lists.h"
#include "engine/store/undo/edits.h"

// What paper and PostScript both need of the layout: sizes of pages, and staves laid out as parts.

// As it is printed, with the page's own percentage. Without such a page: that of the document's new ones.
void GetPageSizeInPoints(int16_t page, double& width, double& height);

// Takes pages, systems, multimeasure rests, locks and cut measures out of the current part. One set is kept
// at a time: false, and nothing happens, while there is one.
bool SavePageFormatRecords();
// Puts them in the place of those that are there now; nothing without a kept set.
void RestorePageFormatRecords();

// The pair of them. Throws while another set is kept.
class StSavedPageLayout {
public:
    StSavedPageLayout();
    ~StSavedPageLayout() { RestorePageFormatRecords(); }
    StSavedPageLayout(const StSavedPageLayout&) = delete;
    StSavedPageLayout& operator=(const StSavedPageLayout&) = delete;
};

// What one player reads: a staff with those that stand at its height, or the staves of an instrument, which
// have no names of their own in a named group.
using PrintedPart = std::vector<int16_t>;
std::vector<PrintedPart> PartsToPrint(uint16_t list);
// That of its first staff. One without a name has its group's, with its place there when others come before
// it.
std::string NameOfPart(uint16_t list, const PrintedPart& part);

// While it lives, the pages of the document are those of this part alone: its staves are kPrintedStaves, and
// its rests gathered. All is taken back at the end. Draw the pages within a StPartLook.
class StPrintedPart {
public:
    explicit StPrintedPart(const PrintedPart& staves);

private:
    Edit taken_back_;
    int16_t below_titles_;  // where the score's first system stands
    StSavedPageLayout score_;
};

// Staves show their own pitches and what parts show. These are options of the current document, which another
// window's paint would store: let no events in meanwhile.
class StPartLook {
public:
    StPartLook();
    ~StPartLook();
    StPartLook(const StPartLook&) = delete;
    StPartLook& operator=(const StPartLook&) = delete;

private:
    bool transposed_;
    EXTRACTMODE mode_;
};
