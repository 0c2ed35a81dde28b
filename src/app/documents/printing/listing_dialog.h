#pragma once

#include <cstdint>
#include <string>

#include "engine/postscript/placement.h"

// How listings come onto paper. It lasts while the program runs.
struct PSListingPaper {
    psPageInfo page;
    bool embed_fonts = true;
    bool was_chosen = false;  // else the score's first page tells how it lies
};
inline PSListingPaper gPSListingPaper;

// What a person chooses for one listing.
struct PSListing {
    bool parts = false;
    int16_t first_page = 0, last_page = 0;  // 0: all
    bool manual_feed = false;
    std::string creation_date, recipient;
};

// Cancel changes nothing.
bool compost_dialog(PSListing& listing);
