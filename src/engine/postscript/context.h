#pragma once

#include <optional>
#include <vector>

#include "engine/graphics/contexts/figure_context.h"

class PSFont;
struct PSPage;

// Writes what is drawn as PostScript, with the procedures of KCPostScriptPrologue. The unit is the dot of
// HardContext(), the origin the lower left corner of the page.
class EGraphicsContextPostScript : public EGraphicsContextFigures {
public:
    // Where drawing goes. Without a page it goes nowhere.
    void SetPage(PSPage* page);
    PSPage* page() const { return page_; }

    void SetColor(const ECOLOR&) override {}  // OrvenaColor() is looked up when something is drawn
    void Clip(const ERECT& rect) override;
    void RestoreClip() override;
    bool TakePicture(const Picture& picture, const EFRECT& place) override;

protected:
    void draw(FPOINT from, FPOINT to, EPEN_VMODE mode) override;
    void draw(const Figure& figure, FigureStyle style) override;
    void draw(const GlyphRun& text, FPOINT at, const EROTATION& rotation) override;
    void EGCH_Stem(float x, float y1, float y2, EPEN_VMODE mode) override;
    void EGCH_Beam(float x1, float y1, float x2, float y2, float thickness, EPEN_VMODE start,
                   EPEN_VMODE end) override;

private:
    class TextWriter;

    // What the interpreter was told last. It is written again only when it differs.
    struct Written {
        std::optional<float> width;
        std::optional<std::vector<double>> dashes;
        std::optional<ECOLOR> color;
        const PSFont* font = nullptr;
        float font_size = 0;
    };
    void use_color(const ECOLOR& color);
    void use_pen();
    void save();
    void restore();  // afterwards nothing counts as written

    PSPage* page_ = nullptr;
    Written written_;
};

EGraphicsContextPostScript& PostScriptContext();
