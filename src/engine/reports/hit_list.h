#pragma once

#include <cstdint>
#include <memory>

#include "engine/containers/list.h"

class ENTREPORT;
class IMTRACKER;
class Report_Object;
struct ERECT;

// What was hit: a copy of its report, and of the cell and the entry that it hangs on.
class HitList_Item {
public:
    HitList_Item();
    explicit HitList_Item(const Report_Object& report);
    HitList_Item(const HitList_Item& other);
    HitList_Item(HitList_Item&&) noexcept;
    HitList_Item& operator=(const HitList_Item& other);
    HitList_Item& operator=(HitList_Item&&) noexcept;
    ~HitList_Item();

    const Report_Object* report() const { return report_.get(); }
    const IMTRACKER* cell() const { return cell_.get(); }
    const ENTREPORT* entry() const { return entry_.get(); }

    void SetReport(const Report_Object& report);
    // These do nothing without a report.
    void SetIMT(const IMTRACKER& cell);
    void SetEntry(const ENTREPORT& entry);

private:
    std::unique_ptr<Report_Object> report_;
    std::unique_ptr<IMTRACKER> cell_;
    std::unique_ptr<ENTREPORT> entry_;
};
using HitList = TMXLIST<HitList_Item>;

// The cell and the entry that hits of a table carry.
struct HitContext {
    const IMTRACKER* cell = nullptr;
    const ENTREPORT* entry = nullptr;
};

// Whether a click (a rectangle without extent) lies on the object or its edge, or a marquee encloses all of
// it.
bool IntersectSelections(const ERECT& hit, const ERECT& object);
// Adds the report when its widened bounds are hit. Places on the page as it is drawn, in OVPU.
bool HitTestReport(const Report_Object& report, const ERECT& hit, const HitContext& context, HitList& hits);
