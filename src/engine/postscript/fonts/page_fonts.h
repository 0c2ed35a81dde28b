#pragma once

#include <bitset>
#include <cstdint>
#include <memory>
#include <string>
#include <vector>

class CFontMetrics;
class CTTtoT1;
class PSText;

// A font of the document as a file of PostScript knows it: embedded, or only named.
class PSFont {
public:
    using Codes = std::bitset<256>;

    // `base` is what the interpreter calls a font that is only named.
    PSFont(const CFontMetrics& metrics, std::string base, std::string name, bool embedded);
    ~PSFont();

    const std::string& name() const { return name_; }
    // Whether a printer has this character in its font "Symbol" only (CodeInSymbol).
    bool needs_symbol(uint8_t code) const;
    // Defines it with these characters, for the rest of the page.
    void write(PSText& text, const Codes& codes) const;

private:
    std::string program(const Codes& codes) const;

    const CFontMetrics& metrics_;
    const std::string base_, name_;
    const bool embedded_;
    mutable std::unique_ptr<CTTtoT1> truetype_;  // read for the first page that needs it
};

// The fonts of one file.
class PSFonts {
public:
    explicit PSFonts(bool embed) : embed_(embed) {}
    // The same one for the same font, style and character set; their names differ.
    PSFont& of(const CFontMetrics& metrics);
    const std::vector<std::unique_ptr<PSFont>>& all() const { return fonts_; }

private:
    const bool embed_;
    std::vector<const CFontMetrics*> metrics_;
    std::vector<std::unique_ptr<PSFont>> fonts_;
};
