#include "engine/graphics/display/overlay.h"

#include <gmock/gmock.h>

#include <memory>

#include "engine/graphics/contexts/bounds.h"
#include "support/drawing.h"

using testing::ElementsAre;
using testing::IsEmpty;

TEST(Overlay, paints_again_only_where_something_changed) {
    std::vector<float> changed;  // the left edges
    auto overlay =
        std::make_unique<Overlay>([&](const EFRECT& place, float) { changed.push_back(place.left); });
    OverlayItems drag(*overlay);
    {
        OverlayItems handles(*overlay);
        handles.set({OverlayItem::handle_at({1, 0}, false), OverlayItem::handle_at({2, 0}, false)});
        changed.clear();
        handles.set({OverlayItem::handle_at({1, 0}, false), OverlayItem::handle_at({3, 0}, false)});
        EXPECT_THAT(changed, ElementsAre(2, 3));  // the old place and the new one
        changed.clear();
    }
    EXPECT_THAT(changed, ElementsAre(1, 3));  // they went with their owner
    overlay.reset();
    drag.add(OverlayItem::line({0, 0}, {9, 9}, ECOLOR_RED));  // no view shows it any more
}

TEST(Overlay, stands_around_the_music_it_belongs_to) {
    const support::Drawing drawing(200, 120, 300);
    Overlay overlay([](const EFRECT&, float) {});
    OverlayItems items(overlay);
    items.add(OverlayItem::handle_at({20, 100}, false));
    items.add(OverlayItem::handle_at({40, 100}, true));
    items.add(OverlayItem::handle_at({60, 100}, true, OverlayItem::kDiamond));
    items.add(OverlayItem::line({80, 110}, {80, 90}, ECOLOR_BLUE, 2));
    items.add(OverlayItem::text_at({90, 95}, "4 | 2", ECOLOR_PURPLE));

    setfont(kFontClefs);
    EOBJDATA clef;
    clef.StartOrvenaObject(kObjectClef);
    {
        const MeasureScope measure;
        GetGraphicsContext().EGC_Char('?', OVPU(60), OVPU(40));
    }
    clef.EndOrvenaObject();
    items.add_highlight(clef.GetBoundRect(), kHiliteFill);
    items.add_highlight(clef.GetBoundRect(), kHiliteFrame, ECOLOR_RED);

    overlay.paint_below_music();
    GetGraphicsContext().EGC_Char('?', OVPU(60), OVPU(40));
    overlay.paint_above_music();
    drawing.save("overlay");
    EXPECT_EQ(drawing.dot(20, 100), platform::kWhite);
    EXPECT_EQ(drawing.dot(40, 100), platform::kBlack);
}
