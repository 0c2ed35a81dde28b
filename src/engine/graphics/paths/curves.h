#pragma once

#include <vector>

#include "engine/records/points.h"
#include "engine/utility/rotation.h"

class LBezier;
class POLYCURVEBASE;

// Appends a cubic curve of four points as straight pieces, without points that repeat the one before.
// Answers how many were added.
int32_t FlattenCurve(const DPOINT* four_points, std::vector<DPOINT>& points, int steps = -1);

// A cubic curve: start, first and second control point, end.
class FBezier {
public:
    enum CP_TYPE : int32_t {
        kAbsolute = 0,
        kRelative = 1,  // each point counts from the one before it
    };

    FBezier() = default;
    explicit FBezier(const DPOINT* four_points, CP_TYPE type = kAbsolute) {
        SetControlPointsAndCPType(four_points, type);
    }
    FBezier(const EPOINT* four_points, CP_TYPE type);
    explicit FBezier(const LBezier& curve);
    virtual ~FBezier() = default;

    void SetControlPointsAndCPType(const DPOINT* four_points, CP_TYPE type);
    void GetControlPoints(DPOINT* four_points) const;
    const DPOINT& start() const { return points_[0]; }
    const DPOINT& end() const { return points_[3]; }
    CP_TYPE type() const { return type_; }
    // Only from relative to absolute; nothing asks for the other way.
    void ChangeCPType(CP_TYPE type);

    void Offset(double dx, double dy);
    void Offset(DPOINT by) { Offset(by.x, by.y); }
    void Scale(double x, double y);  // in thousandths
    void Reverse();

    // False, and nothing happens, for no rotation.
    bool Rotate(const DPOINT& centre, const EROTATION& rotation, EROT_DIRECTION direction);
    bool RotateAroundStart(const EROTATION& rotation, EROT_DIRECTION direction);
    bool RotateAroundEnd(const EROTATION& rotation, EROT_DIRECTION direction);
    // Turn the curve about one end and stretch it, so that the other end only moves up or down.
    bool ScaleRotateAroundStart(const EROTATION& rotation, EROT_DIRECTION direction);
    bool ScaleRotateAroundEnd(const EROTATION& rotation, EROT_DIRECTION direction);
    // Raise one end by so much in the same manner.
    void ScaleLiftStart(double lift);
    void ScaleLiftEnd(double lift);

    int32_t GetPointList(std::vector<DPOINT>& points, int steps = -1) const {
        return FlattenCurve(points_, points, steps);
    }
    void DrawBezier() const;

protected:
    // After each change of the points.
    virtual void Recalc() {}

    DPOINT points_[4];
    CP_TYPE type_ = kAbsolute;

private:
    bool scale_rotate(int about, const EROTATION& rotation, EROT_DIRECTION direction);
    void lift(int about, double dy, EROT_DIRECTION upwards);
};

// A curve with a body: a second, inner curve runs back from the end, and blunt tips join the two.
class FSlur : public FBezier {
public:
    FSlur() = default;
    // Thickness at the first and at the second control point, across the chord; width of the tips in OVPU.
    FSlur(const FBezier& outer, ETOFFSET start_thickness, ETOFFSET end_thickness, double tip_width);

    void GetInnerPoints(DPOINT* four_points) const;
    void CreatePointList(std::vector<DPOINT>& points) const;  // outer curve, then the inner one
    void CreatePointList(POLYCURVEBASE& outline) const;
    // Enlarges the open drawn object too.
    void DrawSlur() const;

protected:
    void Recalc() override;

private:
    DPOINT inner_[4];
    ETOFFSET start_thickness_, end_thickness_;
    double tip_width_ = 0;
};

// A plain curve to be cut, in any unit.
class LBezier {
public:
    LBezier() = default;
    explicit LBezier(const FBezier& curve) { curve.GetControlPoints(points); }

    // Into two halves.
    void Split(LBezier& left, LBezier& right) const;
    // Into the part up to t, and this one from there on.
    void TSplit(LBezier& first, double t);
    // The parameter at which the curve is so long. `length` keeps what the curve is too short for.
    double TAtLength(double& length, double tolerance) const;

    DPOINT points[4];
};
