#pragma once

#include "engine/reports/report.h"

class Page_Att_Text_Object
    : public ReportOf<Page_Att_Text_Object, Page_Attached_Report_Obj, kReportText, TTID_Text> {
public:
    using ReportOf::ReportOf;
    auto key() const { return std::tie(record, item); }
    bool SharesAnchor(const Page_Att_Text_Object& other) const { return record == other.record; }
};

class Page_Att_Ossia_Object
    : public ReportOf<Page_Att_Ossia_Object, Page_Attached_Report_Obj, kReportOssia, TTID_Ossia> {
public:
    using ReportOf::ReportOf;
    auto key() const { return std::tie(record, item); }
    bool SharesAnchor(const Page_Att_Ossia_Object& other) const { return record == other.record; }
};

// The name of a staff beside a system; `item` is the staff. It is hit whatever the mask of a hit test.
class StaffName_Object : public ReportOf<StaffName_Object, Report_Object, ReportKind(0), TTID_Staff> {
public:
    int16_t system = 0;

    StaffName_Object() = default;
    explicit StaffName_Object(int16_t system) : system(system) {}
    auto key() const { return std::tie(system, item); }
};
