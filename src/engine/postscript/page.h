#pragma once

#include <map>
#include <utility>
#include <vector>

#include "engine/postscript/fonts/page_fonts.h"
#include "engine/postscript/ps_text.h"

// What was drawn of one page, and the characters of each font that it needs. The fonts are written before it.
struct PSPage {
    explicit PSPage(PSFonts& fonts) : fonts(fonts) {}

    PSFonts& fonts;
    PSText drawing;
    std::vector<std::pair<const PSFont*, PSFont::Codes>> used;

    PSFont::Codes& codes_of(const PSFont& font) {
        for (auto& [known, codes] : used)
            if (known == &font) return codes;
        return used.emplace_back(&font, PSFont::Codes()).second;
    }
    void write_fonts(PSText& text) const {
        for (const auto& [font, codes] : used) font->write(text, codes);
    }
};
