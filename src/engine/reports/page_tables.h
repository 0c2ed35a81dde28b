#pragma once

#include "engine/reports/group_reports.h"
#include "engine/reports/page_reports.h"
#include "engine/reports/report_table.h"
#include "engine/reports/shape_reports.h"

// What reaches over several cells of a page.
using MultiPoint_Attached_Table =
    ReportTable<Meas_Att_Smartshape_Object, Note_Att_Smartshape_Object, Tuplet_Object, Group_Repeat_Object,
                Group_Name_Object, Group_Bracket_Object, Notehead_Att_Smartshape_Object, Tie_Object,
                Lyric_Att_Smartshape_Object>;
using Page_Attached_Table = ReportTable<Page_Att_Text_Object, Page_Att_Ossia_Object>;

// Those of the current page.
MultiPoint_Attached_Table& GetMultiPointTable();
Page_Attached_Table& GetPageAttachedTable();
