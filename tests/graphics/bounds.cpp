#include "engine/graphics/contexts/bounds.h"

#include <gmock/gmock.h>

#include <memory>

#include "engine/graphics/contexts/gstate.h"
#include "engine/graphics/contexts/scaling.h"

TEST(Bounds, count_in_the_scaling_that_each_piece_was_drawn_at) {
    const ESCALING whole(100);
    EOBJDATA measure, note;
    measure.StartOrvenaObject(kObjectStaffMeasure);
    UpdateOrvenaObject(OVPU(10), OVPU(0), OVPU(0), OVPU(10));
    {
        const ESCALING half(50);
        note.StartOrvenaObject(kObjectEntry);
        UpdateOrvenaObject(OFIX(0), OVPU(100), OVPU(40), OVPU(120));  // any order, any unit
        note.EndOrvenaObject();
    }
    EXPECT_EQ(note.GetERECT(), (ERECT{50, 20, 60, 0}));
    {
        const SuspendObjects none;
        UpdateOrvenaObject(OVPU(999), OVPU(0), OVPU(0), OVPU(999));
    }
    measure.EndOrvenaObject();
    EXPECT_EQ(measure.GetERECT(), (ERECT{0, 20, 60, 0}));

    ENTRYBOUNDRECTS entry;
    entry.attached.AddItem(note);
    entry.ScaleRects(2, 1);
    EXPECT_EQ(entry.attached[0].GetERECT(), (ERECT{100, 40, 120, 0}));
    EXPECT_EQ(EOBJDATA().GetBoundRect(), EBOUNDRECT());
}

TEST(Bounds, an_object_that_dies_while_open_is_forgotten) {
    EOBJDATA inner;
    {
        auto outer = std::make_unique<EOBJDATA>();
        outer->StartOrvenaObject(kObjectPage);
        inner.StartOrvenaObject(kObjectEntry);
    }
    UpdateOrvenaObject(OVPU(4), OVPU(0), OVPU(0), OVPU(4));
    inner.EndOrvenaObject();
    EXPECT_FALSE(IsOrvenaObjectUpdateable());
}

TEST(Bounds, update_rectangles_merge_when_that_paints_no_more) {
    UpdateRectList list;
    list.MergeRect(EHRECT{0, 0, 10, 10});
    list.MergeRect(EHRECT{10, 0, 20, 10});  // only touches
    list.MergeRect(EHRECT{2, 2, 8, 8});     // inside the first
    list.MergeRect(EHRECT{9, 9, 40, 40});   // the union would be larger than both
    EXPECT_EQ(list.count(), 3);
    list.MergeRect(EHRECT{0, 4, 10, 15});
    EXPECT_EQ(list[0], (EHRECT{0, 0, 10, 15}));

    // The least and the largest number mean "none"; a scaling must leave them so.
    EBOUNDRECT r;
    ScaleRect(r, 1, 2);
    EXPECT_TRUE(IsEmpty(r));
    EXPECT_EQ(GetRectOVPU(r).left, OVPU::max());
}
