#pragma once

#include "platform/geometry.h"

// A page of the score and the paper it is printed on, in points.
struct psPageInfo {
    double paper_width = 612, paper_length = 792;  // as the paper is fed
    double page_width = 612, page_height = 792;
    bool lengthwise = false;  // the page lies along the paper
    bool centred = false;
    bool tiled = false;  // a page that is too large goes on several sheets, which overlap by an inch

    int tiles() const;
};

// How the page is moved for one of its sheets: turned first, counter-clockwise.
struct PSMove {
    double degrees = 0, dx = 0, dy = 0;
};
PSMove doTransformationPS(const psPageInfo& info, int tile);
// What the page covers of its only sheet; y goes up.
platform::Rect box_on_paper(const psPageInfo& info);
