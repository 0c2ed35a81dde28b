#pragma once

#include <tuple>
#include <type_traits>

#include "engine/containers/list.h"
#include "engine/reports/hit_list.h"
#include "engine/reports/report.h"

// Reports of drawn things: a list for each class. A table holds one report of each thing; a second one takes
// the place of the first. Pointers to reports are good until something is added to or deleted from their
// list.
template <class... Reports>
class ReportTable {
    template <class Report>
    static constexpr bool kHolds = (std::is_same_v<Report, Reports> || ...);

public:
    template <class Report>
    TMXLIST<Report>& list() {
        return std::get<TMXLIST<Report>>(lists_);
    }
    template <class Report>
    const TMXLIST<Report>& list() const {
        return std::get<TMXLIST<Report>>(lists_);
    }

    // Answers the stored report.
    template <class Report>
    requires kHolds<Report> Report* AddItem(const Report& report) {
        if (Report* stored = FindItem(report)) {
            *stored = report;
            return stored;
        }
        return list<Report>().GetItemPtr(list<Report>().AddItem(report));
    }

    // The first report that the probe fits; null when there is none.
    template <class Report>
    requires kHolds<Report> Report* FindItem(const Report& probe) {
        for (Report& report : list<Report>())
            if (report.Matches(probe)) return &report;
        return nullptr;
    }
    template <class Report>
    requires kHolds<Report>
    const Report* FindItem(const Report& probe) const {
        return const_cast<ReportTable*>(this)->FindItem(probe);
    }
    Report_Object* FindItem(const Report_Object& probe) {
        Report_Object* found = nullptr;
        with_class(probe, [&](const auto& p) { found = FindItem(p); });
        return found;
    }

    // The items behind it on the same anchor move up by one, as their records do.
    bool DeleteItem(const Report_Object& probe) {
        bool deleted = false;
        with_class(probe, [&](const auto& p) { deleted = erase(p); });
        return deleted;
    }

    void Clear() {
        for_each_list([](auto& reports) { reports.SetSize(0); });
    }
    // Adds all that another table holds.
    void AddTable(const ReportTable& other) { (add_all(other.list<Reports>()), ...); }
    template <class Use>
    void for_each_list(Use use) {
        (use(list<Reports>()), ...);
    }

    // In the order of the lists, those whose kind is asked for.
    bool HitTest(const ERECT& hit, uint32_t kinds, const HitContext& context, HitList& hits) const {
        const int32_t before = hits.count();
        (hit_test(list<Reports>(), hit, kinds, context, hits), ...);
        return hits.count() > before;
    }

private:
    template <class Use>
    void with_class(const Report_Object& probe, Use use) {
        const auto tried = [&](const auto* p) { return p && (use(*p), true); };
        (void)(tried(dynamic_cast<const Reports*>(&probe)) || ...);
    }
    template <class Report>
    void add_all(const TMXLIST<Report>& reports) {
        for (const Report& report : reports) AddItem(report);
    }
    template <class Report>
    bool erase(const Report& probe) {
        const Report* found = FindItem(probe);
        if (!found) return false;
        TMXLIST<Report>& reports = list<Report>();
        for (Report& report : reports)
            if (report.item > found->item && report.SharesAnchor(*found)) --report.item;
        return reports.DeleteItem(int32_t(found - reports.begin()));
    }
    template <class Report>
    static void hit_test(const TMXLIST<Report>& reports, const ERECT& hit, uint32_t kinds,
                         const HitContext& context, HitList& hits) {
        if (!(kinds & Report::kKind)) return;
        for (const Report& report : reports) HitTestReport(report, hit, context, hits);
    }

    std::tuple<TMXLIST<Reports>...> lists_;
};
