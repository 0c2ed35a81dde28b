#pragma once

#include <functional>
#include <optional>
#include <ranges>
#include <vector>

#include "app/tools/page_overlay.h"
#include "app/tools/selection.h"

struct TM_MOUSECLICK_DATA;

// For a search: what isn't given matches all.
struct SelectionPattern {
    std::optional<uint16_t> cmper1 = {}, cmper2 = {};
    std::optional<int16_t> tag = {}, inci = {}, data0 = {};
    std::optional<bool> selected = {};
    std::optional<bool> active = true;
};

// The items that the open tool lets a person pick, in the order in which they were added. A tool fills it
// whenever the page was drawn, and what was selected stays so:
//
//     bool DoUpdateDoneHandler() override {
//         SelectTable().Rebuild([](SELTABLE& table) { for (...) table.AddSelect(key).SetEPoint(x, y); });
//
// A pointer to a record is good until one is added or removed. Changes show with the next sel_update().
class SELTABLE {
public:
    auto& all() { return records_; }
    auto active() { return records_ | std::views::filter(&SELECTIONS::active); }
    auto selected() { return active() | std::views::filter(&SELECTIONS::selected); }

    // ---- filling

    // An inactive record of this key comes back with all it had; else a new one is added.
    SELECTIONS& AddSelect(const SelectionKey& key);
    void deactivate_all();
    void purge_inactive();
    // Both around `add`; then the handles are shown.
    void Rebuild(const std::function<void(SELTABLE&)>& add);
    void del_select(const SELECTIONS& record);
    void clr_select();  // the handles go too

    // ---- searching; null when there is none

    SELECTIONS* Find(const SelectionPattern& pattern, const SELECTIONS* after = nullptr);
    // The active record after this one, or the first.
    SELECTIONS* NextSelect(const SELECTIONS* after, bool selected_only);
    // Of active records; tag 0: with any.
    int CountSelectHandles(int16_t tag, bool selected_only);
    // Of the selected records that have one.
    std::vector<uint32_t> GetObjectIDs();
    // The uppermost active handle at a place in the view.
    SELECTIONS* pt_select(EHPOINT place, bool skip_locked = false, EHPOINT origin = GetDeviceOrigin());

    // ---- selecting

    void deselect();
    void sel_all(bool skip_locked = true);
    // With `toggle` the record changes sides. Else it becomes the only selected one, unless it is selected
    // already: then nothing changes, and the answer is false.
    bool ShiftSelect(SELECTIONS& record, bool toggle);
    // False for a rectangle so small that it was meant as a click.
    bool SelectHandlesInRect(const EHRECT& rect, bool deselect_first);

    // ---- in the current view (handles.cpp)

    // Shows the handles of the active records as they are now.
    void sel_update();
    // Hides them until the next sel_update.
    void zip_select(bool selected_only = false);
    // Lines through the selected handles, across the whole view, from now on or no longer.
    void DrawSelectionCrosshairs(bool show);
    // Selects what a rubber band from this place encloses when the button is released.
    bool DragSelectHandles(EHPOINT start, bool deselect_first);
    // What most tools do with a click: it selects the handle there, with Shift beside the others, or else
    // begins a rubber band. Answers the handle if it is now selected, and so may be dragged.
    SELECTIONS* ClickHandles(const TM_MOUSECLICK_DATA& click);
    // The same with a record whose handle was found otherwise.
    SELECTIONS* Click(SELECTIONS& record, bool toggle);

private:
    void ShowDrawn();

    std::vector<SELECTIONS> records_;
    bool crosshairs_ = false;
    PageOverlay overlay_;
};

// The current table: the program's, unless a StSelectTable says otherwise. It is emptied when the tool
// closes.
SELTABLE& SelectTable();

class StSelectTable {
public:
    explicit StSelectTable(SELTABLE& table);
    ~StSelectTable();
    StSelectTable(const StSelectTable&) = delete;
    StSelectTable& operator=(const StSelectTable&) = delete;

private:
    SELTABLE* before_;
};

// In the current table: of a staff's own key or metre, and of a measure or a rest of several.
SELECTIONS* FindFLSel(int16_t staff, int16_t measure);
SELECTIONS* FindMSSel(int16_t measure);
