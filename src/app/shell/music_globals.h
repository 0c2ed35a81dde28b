#pragma once

#include <cstdint>
#include <map>

#include "app/shell/per_view.h"
#include "engine/records/units.h"
#include "engine/records/view_kinds.h"

// From the top of a scroll view to its first staff.
OVPU GetScrollViewFirstStaffDrop();
void SetScrollViewFirstStaffDrop(OVPU drop);
constexpr OVPU GetStudioViewOVPUMargin(bool vertical) { return OVPU(vertical ? 144 : 36); }

// What one view has of all that is declared as PerView.
class MusicGlobalsRec {
public:
    MusicGlobalsRec() = default;
    ~MusicGlobalsRec();
    MusicGlobalsRec(const MusicGlobalsRec&) = delete;
    MusicGlobalsRec& operator=(const MusicGlobalsRec&) = delete;

    // In the place of those that are installed, which are archived. The view's page is the current one.
    void MusicGlobals_Install(TMXVIEW kind);
    void MusicGlobals_Archive();
    bool installed() const;

    OVPU first_staff_drop() const;
    uint16_t staff_list(TMXVIEW kind) const;

private:
    template <class T>
    std::remove_reference_t<T> value_of(const PerView<T>& state) const;

    std::map<const shell::ViewState*, std::any> values_;  // as they were when it lost the focus
};
