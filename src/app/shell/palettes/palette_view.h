#pragma once

#include <functional>

#include "app/shell/palettes/palette.h"
#include "platform/windows/spoken.h"
#include "platform/windows/view.h"

// The buttons of a palette whose tools are offered, in as many columns as its width holds. A click chooses a
// tool, a drag with Shift exchanges two buttons. With the focus, arrows walk, Space and Return choose, and
// Escape gives the keys back to the document.
class PaletteView : public platform::View, public platform::Spoken {
public:
    PaletteView(Palette palette, int columns);

    // Told the height that all rows need, whenever that may have changed.
    std::function<void(double)> on_height;

    const Palette& palette() const { return palette_; }
    int count() const { return int(shown_.size()); }
    int columns() const { return columns_; }
    int rows() const { return (count() + columns_ - 1) / columns_; }
    platform::Rect CellOf(TMXTOOLID tool) const;  // empty when it isn't shown

    // Looks anew which tools are offered, which are on, and how large they are to be.
    void Refresh();

    void paint(platform::Canvas& canvas, const platform::Rect& dirty) override;
    void mouse(const platform::Event& event) override;
    bool key(const platform::Event& event) override;
    void resized(double width, double height) override;
    void focus_changed(bool has_it) override;
    std::vector<platform::SpokenPart> spoken_parts() const override;
    int current_part() const override { return focused_; }
    std::string hint(platform::Point place) override;

protected:
    // The program's tools, unless a palette has a choice of its own.
    virtual bool Shows(TMXTOOLID tool) const;
    virtual bool Allows(TMXTOOLID tool) const;  // else it is dim
    virtual bool IsOn(TMXTOOLID tool) const;
    virtual void Choose(TMXTOOLID tool, uint16_t modifiers, bool double_click);
    virtual void LeaveKeysToDocument();

private:
    static constexpr int kNoCell = -1;

    platform::Rect Cell(int cell) const;
    int CellAt(platform::Point place) const;
    void PaintButton(platform::Canvas& canvas, int cell) const;
    void Hover(int cell);
    void DragToExchange(int cell);

    Palette palette_;
    std::vector<ToolButton> shown_;
    int columns_;
    int hovered_ = kNoCell;
    int focused_ = kNoCell;  // where the keys are
};

// The look of the palettes, a stored setting. All styles but the classic one look the same here.
inline int16_t gToolBarStyle = 9;
inline constexpr int16_t kClassicToolBar = 6;  // small buttons; notes in the colour of the current layer
