#pragma once

#include <vector>

// Stretches of the graph that a person marks by dragging, from left to right, in dots.
class TimeSlices {
public:
    struct Slice {
        double left = 0, right = 0;
        bool holds(double x) const { return left <= x && x < right; }
    };

    const std::vector<Slice>& all() const { return slices_; }
    bool hold(double x) const;
    void Clear() { slices_.clear(); }
    void SetTo(Slice slice) { slices_ = {slice}; }

    // A press begins a slice, or cuts the one that lies there; then its end follows the mouse. The others
    // stay only with `beside_others`, until this one reaches them.
    void Begin(double x, bool beside_others);
    void DragTo(double x);
    // A slice without any width was only a click.
    void End();

private:
    std::vector<Slice> slices_;
    double anchor_ = 0;
    Slice dragged_;
};
