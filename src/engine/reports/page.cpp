#include "engine/reports/page.h"

#include <algorithm>
#include <tuple>

#include "engine/graphics/contexts/gstate.h"
#include "engine/graphics/display/display_list.h"
#include "engine/graphics/rectangles.h"
#include "engine/reports/asks.h"
#include "engine/reports/drawn_system.h"
#include "engine/reports/page_space.h"
#include "engine/store/current_document.h"

namespace {

EPage& default_page() {
    static EPage page;
    return page;
}
EPage* current = nullptr;  // null: the default one

}  // namespace

EPage* GetCurrentEPagePtr() { return current ? current : &default_page(); }
void SetCurrentEPagePtr(EPage* page) { current = page; }
MultiPoint_Attached_Table& GetMultiPointTable() { return GetCurrentEPagePtr()->spanning; }
Page_Attached_Table& GetPageAttachedTable() { return GetCurrentEPagePtr()->items; }

EPage::EPage() : list_(std::make_unique<DISPLIST>()), graphics_(nullptr, DeleteGraphicGroup) {}
EPage::~EPage() {
    if (current == this) current = nullptr;
}

bool EPage::DeleteDisplayListObject(uint32_t id) {
    return id && GetCurrentEPagePtr()->list().DeleteObject(id);
}
bool EPage::SelectDisplayListObject(uint32_t id, bool select) {
    DISPLIST& list = GetCurrentEPagePtr()->list();
    return select ? list.SelectObject(id) : list.DeselectObject(id);
}

GraphicGroup& EPage::GetGraphicGroup() {
    if (!graphics_) graphics_.reset(NewGraphicGroup(*this));
    return *graphics_;
}

void EPage::SetPageNum(int16_t page) {
    number = page;
    if (page > 0) record.LoadPageSpec(page);
}

void EPage::ClearEPage() {
    ClearReports();
    graphics_.reset();
    list_->NewList();
    number = 0;
    record = {};
    staffList = 0;
    viewScale = 10000;
    paper = {};
}

void EPage::ClearReports() {
    cells.SetSize(0);
    systems.SetSize(0);
    spanning.Clear();
    items.Clear();
    document = part = 0;
}

double EPage::percent() const {
    return viewScale * (record.pagePercent > 0 ? record.pagePercent : 100.0) / 10000;
}

void EPage::place_paper() {
    ERECT sheet;
    record.GetPageRect(sheet);
    const EHPOINT top_left = page_to_hard({0, sheet.top * (percent() / 100)});
    const EHPOINT bottom_right = page_to_hard({sheet.right * (percent() / 100), 0});
    paper = {top_left.v, top_left.h, bottom_right.v, bottom_right.h};
}

EHRECT EPage::GetHardPageRect() const {
    if (!number) return {};
    EHRECT r = paper;
    OffsetEHRECT(r, {GState::CurGState.device_top, GState::CurGState.device_left});
    return r;
}

void EPage::stamp() {
    document = CurrOrvenaDocClass::CurrentOrvenaDocument;
    part = CurrOrvenaDocClass::CurrentOrvenaPart;
}

SSYSINFO* EPage::AddSSys(const SSYSTRACKER& system) {
    stamp();
    if (SSYSINFO* filed = find_sysinfo(system.system)) {
        filed->tracker = system;
        return filed;
    }
    return systems.GetItemPtr(systems.AddItem(SSYSINFO(system, this)));
}

IMTREPORT* EPage::AddIMT(const IMTRACKER& cell) {
    stamp();
    const auto place = [](const IMTREPORT& report) {
        return std::tuple(report.cell.measure, report.cell.system, report.cell.slot);
    };
    const auto wanted = std::tuple(cell.measure, cell.system, cell.slot);
    int32_t index = int32_t(std::ranges::lower_bound(cells, wanted, {}, place) - cells.begin());
    if (index == cells.count() || place(cells[index]) != wanted) {
        if (cells.count() >= INT16_MAX) return nullptr;
        cells.InsertItems(index, 1, nullptr);
    }
    IMTREPORT& filed = cells[index];
    filed.cell = cell;
    filed.cell.CalcGeometry();
    return &filed;
}

SSYSINFO* EPage::find_sysinfo(int16_t system) {
    for (SSYSINFO& info : systems)
        if (system && info.tracker.system == system) return &info;
    return nullptr;
}
