#pragma once

#include <algorithm>
#include <string>

#include "engine/graphics/contexts/bounds.h"
#include "engine/reports/cell.h"
#include "engine/reports/find_cells.h"
#include "engine/reports/hit_tests.h"
#include "engine/reports/page.h"
#include "engine/reports/page_space.h"
#include "support/drawing.h"
#include "support/score_picture.h"
#include "support/score_text.h"

// A score whose first page is drawn and current. Places are in OVPU.
struct DrawnScore {
    explicit DrawnScore(const std::string& text) : score(text) {
        support::space_music();
        draw();
    }
    void draw() { support::draw_page(page, 1, 100, "items"); }
    void draw_enlarged(const std::string& picture) {
        const support::StPaperLook look;
        support::draw_page(page, 1, 400, picture);
        draw();
    }

    const IMTREPORT& measure(int16_t number, int16_t staff = 1) const {
        return *GetIMTReport(find_imt(staff, number, nullptr));
    }
    const IMTRACKER& cell() const { return measure(1).cell; }
    const ENTREPORT& entry(int index, int16_t in = 1) const { return measure(in).entries[index]; }
    ERECT notes(int index, int16_t in = 1) const { return GetRectOVPU(entry(index, in).bounds); }
    template <class Report>
    ERECT item(int of_entry, int index = 0, int16_t in = 1) const {
        return GetRectOVPU(entry(of_entry, in).attached.list<Report>()[index].bounds);
    }

    // Whether a click in the middle of a report finds it.
    bool finds(const Report_Object& report, ReportKind kind) const {
        const support::Drawing window(1, 1);
        const ERECT r = GetRectOVPU(report.bounds);
        const EHPOINT at = page_to_device({(r.left + r.right) / 2, (r.top + r.bottom) / 2});
        HitList hits;
        HitTestEPage({at.v, at.h, at.v, at.h}, kind, 0, hits);
        return std::ranges::any_of(
            hits, [&](const HitList_Item& hit) { return hit.report()->bounds == report.bounds; });
    }

    support::Score score;
    EPage page;
    const StCurrentEPage current{page};
};

inline double centre(const ERECT& r) { return double(r.left + r.right) / 2; }
