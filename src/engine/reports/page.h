#pragma once

#include <cstdint>
#include <memory>

#include "engine/containers/list.h"
#include "engine/records/rectangles.h"
#include "engine/reports/cell.h"
#include "engine/reports/page_tables.h"
#include "engine/score/pages/pages.h"

class DISPLIST;
class GraphicGroup;
struct SSYSINFO;
struct SSYSTRACKER;

// The memory of a drawn page: what lies where, and the recorded drawing. Drawing fills it (engine/layout),
// and everybody else asks it; it stays as it is until the page is drawn anew.
//
//     EPage page;                        a page of one's own, for printing or measuring
//     const StCurrentEPage current(page);
//
// Pointers to cells, systems and reports are good until something is added or cleared.
class EPage {
public:
    EPage();
    ~EPage();
    EPage(const EPage&) = delete;
    EPage& operator=(const EPage&) = delete;

    int16_t number = 0;  // 0: scroll or studio view
    PAGESPEC record;
    uint16_t staffList = 0;     // it was drawn with
    int32_t viewScale = 10000;  // at which it was drawn, hundredths of a percent
    EHRECT paper;               // on the device, without its origin
    TMXLIST<IMTREPORT> cells;   // by measure, system and slot
    TMXLIST<SSYSINFO> systems;  // from the top
    MultiPoint_Attached_Table spanning;
    Page_Attached_Table items;
    int16_t document = 0, part = 0;  // whose layout it is; 0 = nothing was filed yet

    DISPLIST& list() { return *list_; }
    // What tools do to objects of the list when they have only the id of a report: 0 means that there is
    // none.
    static bool DeleteDisplayListObject(uint32_t id);
    static bool SelectDisplayListObject(uint32_t id, bool select);

    // The placed pictures; made when first asked for.
    GraphicGroup& GetGraphicGroup();
    GraphicGroup* graphics() { return graphics_.get(); }

    void SetPageNum(int16_t page);  // loads its record too
    void ClearEPage();
    void ClearReports();  // keeps page, record and list
    // The page's own size with the zoom, in percent.
    double percent() const;
    // Sets `paper` from the record and the zoom.
    void place_paper();
    // In the window, as it is scrolled now; all 0 for page 0.
    EHRECT GetHardPageRect() const;

    // ---- filing. A report takes the place of the one that shows the same.

    SSYSINFO* AddSSys(const SSYSTRACKER& system);
    IMTREPORT* AddIMT(const IMTRACKER& cell);  // computes its geometry

    // ---- null when it isn't there

    SSYSINFO* find_sysinfo(int16_t system);
    // The stored report that shows what the item's report shows.
    Report_Object* FindReport(const HitList_Item& item);
    bool HitTest(const EHRECT& device, uint32_t kinds, uint16_t options, HitList& hits);

private:
    void stamp();

    std::unique_ptr<DISPLIST> list_;
    std::unique_ptr<GraphicGroup, void (*)(GraphicGroup*)> graphics_;
};

// All look-ups go to the current page. There always is one: without another it is the engine's own.
EPage* GetCurrentEPagePtr();
void SetCurrentEPagePtr(EPage* page);

class StCurrentEPage {
public:
    explicit StCurrentEPage(EPage& page) : before_(GetCurrentEPagePtr()) { SetCurrentEPagePtr(&page); }
    ~StCurrentEPage() { SetCurrentEPagePtr(before_); }
    StCurrentEPage(const StCurrentEPage&) = delete;
    StCurrentEPage& operator=(const StCurrentEPage&) = delete;

private:
    EPage* before_;
};
