#include "engine/reports/hit_list.h"

#include "engine/graphics/contexts/bounds.h"
#include "engine/graphics/rectangles.h"
#include "engine/reports/cell.h"

namespace {

template <class Report>
std::unique_ptr<Report> copy(const std::unique_ptr<Report>& report) {
    return report ? std::make_unique<Report>(*report) : nullptr;
}

}  // namespace

HitList_Item::HitList_Item() = default;
HitList_Item::HitList_Item(HitList_Item&&) noexcept = default;
HitList_Item& HitList_Item::operator=(HitList_Item&&) noexcept = default;
HitList_Item::~HitList_Item() = default;

HitList_Item::HitList_Item(const Report_Object& report) : report_(report.Clone()) {}

HitList_Item::HitList_Item(const HitList_Item& other)
    : report_(other.report_ ? other.report_->Clone() : nullptr),
      cell_(copy(other.cell_)),
      entry_(copy(other.entry_)) {}

HitList_Item& HitList_Item::operator=(const HitList_Item& other) {
    if (this != &other) *this = HitList_Item(other);
    return *this;
}

void HitList_Item::SetReport(const Report_Object& report) { report_ = report.Clone(); }
void HitList_Item::SetIMT(const IMTRACKER& cell) {
    if (report_) cell_ = std::make_unique<IMTRACKER>(cell);
}
void HitList_Item::SetEntry(const ENTREPORT& entry) {
    if (report_) entry_ = std::make_unique<ENTREPORT>(entry);
}

bool IntersectSelections(const ERECT& hit, const ERECT& object) {
    if (hit.left == hit.right && hit.top == hit.bottom)
        return PtToRectDist(object, EPOINT{hit.left, hit.top}) == 0;
    ERECT common;
    return IntersectOrvenaRect(common, hit, object) && common == object;
}

bool HitTestReport(const Report_Object& report, const ERECT& hit, const HitContext& context, HitList& hits) {
    if (IsEmpty(report.bounds)) return false;
    if (!IntersectSelections(hit, GetRectOVPU(report.GetBoundRect(true)))) return false;
    HitList_Item item(report);
    if (context.entry) item.SetEntry(*context.entry);
    if (context.cell) item.SetIMT(*context.cell);
    hits.AddItem(std::move(item));
    return true;
}
