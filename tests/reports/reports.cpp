#include <gtest/gtest.h>

#include "engine/graphics/contexts/bounds.h"
#include "engine/graphics/contexts/gstate.h"
#include "engine/reports/drawn_system.h"
#include "engine/reports/find_cells.h"
#include "engine/reports/find_entries.h"
#include "engine/reports/page.h"
#include "engine/store/current_document.h"
#include "support/drawing.h"

namespace {

EBOUNDRECT box(OVPU left, OVPU bottom, OVPU right, OVPU top) { return {left, top, right, bottom}; }

template <class Report>
Report item(int16_t number, EBOUNDRECT bounds = {}) {
    Report report;
    report.item = number;
    report.bounds = bounds;
    return report;
}

TEST(ReportTables, HoldOneReportOfEachThing) {
    IMT_Attached_Table table;
    Clef_Object clef = item<Clef_Object>(0, box(0, 0, 10, 10));
    table.AddItem(clef);
    clef.bounds = box(5, 5, 20, 20);
    table.AddItem(clef);
    EXPECT_EQ(table.list<Clef_Object>().count(), 1);
    EXPECT_EQ(table.FindItem(item<Clef_Object>(0))->bounds, clef.bounds);
    clef.ownerMeasure = 7;
    EXPECT_EQ(table.FindItem(clef), nullptr) << "the clef of the next measure is another one";
    const Report_Object& of_another_class = item<Key_Sig_Object>(0);
    EXPECT_EQ(table.FindItem(of_another_class), nullptr);
}

TEST(ReportTables, DeletingRenumbersTheItemsOfOneAnchor) {
    MultiPoint_Attached_Table table;
    const auto add = [&](int32_t entry, int16_t number) {
        Tuplet_Object tuplet = item<Tuplet_Object>(number);
        tuplet.start = {1, entry};
        return *table.AddItem(tuplet);
    };
    add(10, 0);
    add(10, 1);
    add(20, 1);
    EXPECT_TRUE(table.DeleteItem(add(10, 0)));
    const auto& left = table.list<Tuplet_Object>();
    ASSERT_EQ(left.count(), 2);
    EXPECT_EQ(left[0].item, 0);
    EXPECT_EQ(left[1].item, 1);

    IMT_Attached_Table signs;
    Repeat_Object text(kTextRepeatObject, 5, false);
    text.item = 1;
    signs.AddItem(text);
    EXPECT_TRUE(signs.DeleteItem(Repeat_Object(*signs.AddItem(Repeat_Object()))));
    EXPECT_TRUE(signs.FindItem(text)) << "a repeat bar isn't one of the measure's texts";
}

TEST(ReportTables, ProbesFindAnyOrOnePieceOfAShape) {
    MultiPoint_Attached_Table table;
    for (int16_t system : {3, 4}) {
        Note_Att_Smartshape_Object piece;
        piece.shape.shape = 9;
        piece.shape.centre = uint16_t(system);
        piece.shape.system = system;
        table.AddItem(piece);
    }
    Note_Att_Smartshape_Object probe;
    probe.shape.shape = 9;
    probe.shape.system = -1;
    EXPECT_EQ(table.FindItem(probe)->shape.system, 3);
    probe.shape.system = 4;
    EXPECT_EQ(table.FindItem(probe)->shape.system, 4);
    probe.shape.shape = 8;
    EXPECT_EQ(table.FindItem(probe), nullptr);
}

TEST(HitTests, ClicksHitWhatIsSmallAndMarqueesWhatTheyEnclose) {
    const support::Drawing drawing(500, 500);
    Page_Attached_Table table;
    table.AddItem(item<Page_Att_Text_Object>(0, box(100, 100, 300, 200)));
    table.AddItem(item<Page_Att_Ossia_Object>(0, box(400, 400, 401, 401)));
    const auto hits = [&](ERECT r, uint32_t kinds = kReportText | kReportOssia) {
        HitList list;
        table.HitTest(r, kinds, {}, list);
        return list.count();
    };
    EXPECT_EQ(hits({100, 150, 100, 150}), 1);  // on the edge
    EXPECT_EQ(hits({99, 150, 99, 150}), 0);
    EXPECT_EQ(hits({50, 250, 290, 50}), 0);
    EXPECT_EQ(hits({50, 250, 350, 50}), 1);
    EXPECT_EQ(hits({50, 250, 350, 50}, kReportOssia), 0);
    EXPECT_EQ(hits({405, 395, 405, 395}), 1);  // a handle's size around it
}

TEST(Page, FindsCellsOfTheCurrentDocument) {
    const StCurrentDocument document(1);
    EPage page;
    const StCurrentEPage current(page);
    const auto add = [&](int16_t system, int16_t slot, int16_t measure) {
        IMTRACKER cell;
        cell.system = system, cell.slot = slot, cell.measure = measure;
        cell.staff = int16_t(slot * 10);
        return page.AddIMT(cell);
    };
    // Measure 2 is split between the systems.
    for (int16_t slot : {2, 1})
        for (int16_t measure : {1, 2}) add(1, slot, measure);
    for (int16_t slot : {1, 2})
        for (int16_t measure : {2, 3}) add(2, slot, measure);

    IMTRACKER cell;
    EXPECT_EQ(CountIMT(), 8);
    EXPECT_EQ(find_imt(20, 2, &cell), 3);
    EXPECT_EQ(cell.system, 1);
    EXPECT_EQ(FindSysIMT(2, 20, 2, &cell), 5);
    EXPECT_EQ(cell.system, 2);
    EXPECT_EQ(find_imt(20, 4, &cell), -1);
    EXPECT_EQ(cell.measure, 2);

    ENTREPORT entry;
    entry.entnum = 77;
    AddEntryReport(*GetIMTReport(5), entry);
    AddEntryReport(*GetIMTReport(5), entry);
    EXPECT_EQ(GetIMTReport(5)->entries.count(), 1);
    ASSERT_TRUE(FindEntryReport(20, 2, 77, &cell));
    EXPECT_EQ(cell.system, 2);
    add(2, 2, 2);  // drawn again: its reports stay
    EXPECT_TRUE(FindEntryReport(20, 2, 77));

    const StCurrentDocument other(2);
    EXPECT_EQ(CountIMT(), 0);
}

TEST(Cells, LieOnTheDeviceByBothScales) {
    const support::Drawing drawing(2000, 2000, 200);
    IMTRACKER cell;
    cell.x = 100, cell.width = 400;
    cell.referenceY = cell.topLine = 800, cell.bottomLine = 704;
    cell.systemScale = 20000, cell.staffScale = 15000;
    cell.CalcGeometry();
    EXPECT_EQ(GetRectOVPU(cell.bounds), (ERECT{200, 1200, 1000, 1056}));
    EXPECT_EQ(cell.hard.right - cell.hard.left, HUNIT(GState::CurGState.OVPUtoHUNIT_X(400)));
    const EHPOINT place = cell.CellToDevice({100, 800});
    EXPECT_EQ(place, (EHPOINT{cell.hard.top, cell.hard.left}));
    EXPECT_EQ(cell.DeviceToCell(place), (EPOINT{100, 800}));
}

}  // namespace
