#pragma once

#include <functional>
#include <optional>

#include "app/tools/selection_table.h"
#include "app/tools/shape_editor/new_objects.h"
#include "app/tools/shape_editor/shape_history.h"

// Edits one shape with clicks, drags and keys, without a window of its own. All calls need the graphics
// state of the area where the shape is drawn, with its origin at (0, 0); places are dots there.
//
//     ShapeEditor editor(path);
//     editor.SetTool(kShapeLineTool);
//     editor.Press({.at = from}), editor.Drag(to), editor.Release();
class ShapeEditor {
public:
    explicit ShapeEditor(const EGraphicsPath& path);

    // Measures the shape anew: at first, and at another scaling.
    void Refresh();
    EGraphicsPath& path() { return state_.path; }
    SELTABLE& handles() { return handles_; }

    ShapeTool tool() const { return tool_; }
    void SetTool(ShapeTool tool);

    struct Click {
        EHPOINT at;
        bool shift = false, option = false, again = false;  // again: the second one of a double-click
    };
    void Press(const Click& click);
    void Drag(EHPOINT at);
    void Release();
    // While a rubber band is dragged.
    std::optional<EHRECT> band() const;

    // Keys of platform/event.h. False: it wasn't for the tool.
    bool Key(int32_t key);
    // In the character set of the text's font. False when nothing can be typed.
    bool Type(uint8_t character);
    ORVENAFONT TypingFont() const;
    // A line from the baseline upwards, where the next character goes.
    struct Caret {
        EPOINT foot;
        OVPU height;
    };
    std::optional<Caret> caret() const;

    bool CanUndo() const { return history_.UndoIsAvailable(); }
    bool CanRedo() const { return history_.RedoIsAvailable(); }
    void Undo();
    void Redo();

    // Is told each point that is clicked or dragged, and answers the one to take in its place.
    std::function<EPOINT(EPOINT)> show_point = [](EPOINT point) { return point; };
    // Has the person choose a picture. False when there is none.
    std::function<bool(EHPOINT at, int32_t& number, EPOINT& size)> choose_graphic;

private:
    // ---- the arrow (selecting.cpp)
    void select(const Click& click);
    void press_handle(const SELECTIONS& handle, const Click& click);
    void press_object(int32_t object, const Click& click);
    int32_t object_at_press() const;

    // ---- the drawing tools (drawing.cpp); false: nothing came of it, or the path is full
    bool draw(const Click& click);
    bool press_box(const Click& click);
    bool press_curve(const Click& click);
    bool press_line(const Click& click);
    int32_t place_after_object() const;
    int32_t add_object(int32_t at, PathCode code, std::initializer_list<PATHDATA> values);
    void drag_curve(int32_t object, int32_t curve, bool start, bool shift);
    void end_figure();

    // ---- texts (typing.cpp)
    bool press_text();
    bool type_key(int32_t key);

    EPOINT show(EPOINT point) { return shown_ = show_point(point); }
    // One undoable step. False from the change puts the state back.
    void edit(const std::function<bool()>& change);
    void go_to(const SHPATHINFO& state);

    SHPATHINFO state_;
    ShapeTool tool_ = kShapeSelectTool;
    SELTABLE handles_;
    SHUNDO history_;
    EPOINT shown_;

    // ---- while the button is down
    // Each step changes the path as it was when the drag began.
    using Step = std::function<void(EPOINT place)>;
    void begin_drag(Step step);
    Step step_;
    EGraphicsPath before_drag_;
    EPOINT pressed_;
    EHPOINT pressed_at_, at_;
    SHPATHINFO before_press_;
    bool needs_size_ = false;  // a click without a drag leaves nothing
    std::function<void()> at_release_;
    bool is_band_ = false;
};
