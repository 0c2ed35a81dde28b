#pragma once

#include "app/dialogs/display.h"
#include "app/tools/shape_editor/shape_editor.h"
#include "engine/graphics/contexts/scaling.h"
#include "engine/graphics/display/overlay.h"

namespace platform {
struct Event;
}

// What the edit area shows beside the shape. Kept while the program runs.
inline bool ShowGrid = false;
inline bool ShowRuler = false;
inline bool ShowStaff = false;
inline bool ShowOrigin = true;
inline OVPU GridLines = 144;  // from one line of the grid to the next; below 1: none

// The drawn item of a dialog in which a shape is edited.
class ShapePane {
public:
    ShapePane(const EGraphicsPath& path, bool is_arrowhead);

    void Init(EDLG dialog, int16_t item);
    ShapeEditor& editor() { return editor_; }
    EHPOINT origin() const { return origin_; }
    void Redraw() const { InvalidateCntlRect(control_, nullptr, true); }
    // Calls of the editor go through here.
    template <class Call>
    auto with_editor(const Call& call) {
        const Area area(origin_);
        return call(editor_);
    }

    std::function<void()> on_change = [] {};  // of the shape, or where it lies

    static constexpr int16_t kPercent = 200;

private:
    // The graphics state of the item.
    class Area {
    public:
        explicit Area(EHPOINT origin);

    private:
        GrafGlobals state_;
        ESCALING scaling_{float(kPercent)};
    };

    static intptr_t procedure(ControlRef control, unsigned message, intptr_t wParam, intptr_t lParam,
                              void* pane);
    void paint(platform::Canvas& canvas);
    void draw_behind() const;
    std::vector<OverlayItem> handles_and_caret();
    void press(const platform::Event& event, EHPOINT at, bool again);
    void drag(EHPOINT at);
    void release();
    bool key(const platform::Event& event);
    bool type(char32_t character);

    ControlRef control_ = nullptr;
    EHPOINT origin_ = {}, last_ = {};
    bool moves_paper_ = false;
    bool is_arrowhead_;
    Overlay overlay_{[](const EFRECT&, float) {}};
    OverlayItems marks_{overlay_};
    ShapeEditor editor_;
};
