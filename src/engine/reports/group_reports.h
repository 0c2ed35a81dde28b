#pragma once

#include "engine/reports/measure_reports.h"
#include "engine/reports/report.h"

// Reports of what belongs to a run of staves.
class Group_Repeat_Object
    : public ReportOf<Group_Repeat_Object, MultiPoint_Report_Obj, kReportRepeat, TTID_Repeat> {
public:
    Repeat_Object_Type type = kBackwardRepeatObject;
    int16_t measure = 0;
    int16_t firstStaff = 0, lastStaff = 0;

    auto key() const { return std::tie(type, measure, firstStaff, lastStaff, item); }
};

struct GroupKey {
    uint16_t list = 0;
    int16_t group = 0;
    int16_t system = 0;
    int16_t firstStaff = 0, lastStaff = 0;
    bool operator==(const GroupKey&) const = default;
};
class Group_Name_Object
    : public ReportOf<Group_Name_Object, MultiPoint_Report_Obj, kReportGroupName, TTID_Staff> {
public:
    GroupKey group;
    GroupKey key() const { return group; }
};
class Group_Bracket_Object
    : public ReportOf<Group_Bracket_Object, MultiPoint_Report_Obj, kReportGroupBracket, TTID_Staff> {
public:
    GroupKey group;
    GroupKey key() const { return group; }
};
