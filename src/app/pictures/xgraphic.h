#pragma once

#include <memory>
#include <string>

#include "engine/records/graphic_id.h"
#include "engine/records/placed_graphic.h"
#include "engine/reports/report.h"

class PictureFile;

// A placed picture on a drawn page. It was looked for when the page was drawn, and isn't again until the page
// is drawn anew.
class XGraphic : public Report_Object {
public:
    XGraphic(const GraphicID& id, const TGRAPHIC& record);

    GraphicID id;
    TGRAPHIC record;  // a size that it lacks is the picture's own

    // Whether the record names the file that this one shows.
    bool Shows(const TGRAPHIC& other) const;

    // Where its record places it, as an object of the display list. A hidden one has a frame on the screen.
    void Draw();
    // Its picture, or a frame with its name.
    void DrawGraphic(const EFRECT& place) const;
    // On the page as it is drawn now, at any zoom.
    EBOUNDRECT PlacedBounds() const;

    bool Equivalent(const Report_Object& other) const override;
    TMXTOOLID GetObjectTool() const override { return TTID_Graphics; }
    void Hilite(HILITE_TYPE type) const override;
    std::unique_ptr<Report_Object> Clone() const override { return std::make_unique<XGraphic>(*this); }

private:
    std::string name_;                   // that stands in place of the picture
    std::shared_ptr<PictureFile> file_;  // null: it is missing
};
