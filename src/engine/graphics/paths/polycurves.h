#pragma once

#include <vector>

#include "engine/records/points.h"
#include "engine/records/rectangles.h"

class FBezier;

// Figures of lines and cubic curves that are painted in one go. Builders fill either kind through this.
class POLYCURVEBASE {
public:
    virtual ~POLYCURVEBASE() = default;
    virtual void AddMoveTo(DPOINT to) = 0;
    virtual void AddLineTo(DPOINT from, DPOINT to) = 0;
    virtual void AddLineTo(DPOINT to) = 0;
    virtual void AddCurveTo(DPOINT control1, DPOINT control2, DPOINT end) = 0;
    virtual void AddCurveTo(const FBezier& curve) = 0;
    // Around all points, control points too. Leaves r alone when there are none; answers GetSize().
    virtual int32_t GetBoundingBox(EDRECT& r) const = 0;
    virtual void Clear() = 0;
    virtual int32_t GetSize() const = 0;
};

// One connected figure: its first point, then three for each piece. A line is a curve (from, to, to).
class POLYCURVE : public POLYCURVEBASE {
public:
    void AddMoveTo(DPOINT to) override;  // only before the first piece
    void AddLineTo(DPOINT from, DPOINT to) override;
    void AddLineTo(DPOINT to) override;
    void AddCurveTo(DPOINT control1, DPOINT control2, DPOINT end) override;  // not as the first
    void AddCurveTo(const FBezier& curve) override;
    int32_t GetBoundingBox(EDRECT& r) const override;
    void Clear() override { points_.clear(); }
    int32_t GetSize() const override { return int32_t(points_.size()); }

    const std::vector<DPOINT>& points() const { return points_; }

private:
    std::vector<DPOINT> points_;
};

// Any number of figures, as a list of steps.
class MULTIPOLYCURVE : public POLYCURVEBASE {
public:
    enum Kind : int32_t { kMove = 0, kLine = 1, kCurve = 2 };
    struct DRAW_OP {
        Kind kind = kMove;
        DPOINT points[3];  // a curve's two control points and end; else the first alone counts
        const DPOINT& end() const { return points[kind == kCurve ? 2 : 0]; }
    };

    MULTIPOLYCURVE() = default;
    explicit MULTIPOLYCURVE(const POLYCURVE& figure);

    void AddMoveTo(DPOINT to) override;
    void AddLineTo(DPOINT from, DPOINT to) override;  // moves to `from` if it isn't there
    void AddLineTo(DPOINT to) override;
    void AddCurveTo(DPOINT control1, DPOINT control2, DPOINT end) override;  // not as the first
    void AddCurveTo(const FBezier& curve) override;
    int32_t GetBoundingBox(EDRECT& r) const override;
    void Clear() override { operations_.clear(); }
    int32_t GetSize() const override { return int32_t(operations_.size()); }

    // Around what shows: curves count as far as they reach, not their control points.
    EDRECT GetCoveredBox() const;

    const std::vector<DRAW_OP>& operations() const { return operations_; }

private:
    std::vector<DRAW_OP> operations_;
};
