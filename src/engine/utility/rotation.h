#pragma once

#include <array>
#include <cstdint>

#include "engine/records/points.h"
#include "engine/records/rectangles.h"

// Whether a rotation turns things by its angle or back.
enum EROT_DIRECTION : int32_t { kRotateBack = -1, kRotate = 1 };

// The angle of a rotated object as documents store it, in 32 bits. Angles grow counter-clockwise from the
// x axis, y upwards. Every new value holds the angle itself; older documents hold only a rounded sine and
// two signs, which are read as they are.
class EROTATION {
public:
    constexpr EROTATION() = default;
    explicit constexpr EROTATION(int32_t stored) : value_(stored == int32_t(kHoldsAngle) ? 0 : stored) {}
    explicit EROTATION(double radians);
    // The direction of the vector (x, y); y comes first. Its length can be given if it is known.
    EROTATION(double y, double x) { MakeERotation(y, x); }
    EROTATION(int32_t y, int32_t x) { MakeERotation(y, x); }
    EROTATION(int32_t y, int32_t x, double length) { MakeERotation(y, x, length); }
    template <class Tag>
    EROTATION(Unit<Tag> y, Unit<Tag> x) : EROTATION(y.value, x.value) {}

    void MakeERotation(double y, double x);
    void MakeERotation(double y, double x, double length);
    void SetDegrees(double degrees);
    void SetDegreesSigned(double degrees) { SetDegrees(degrees); }
    void MakeOldRotationFromRadians(double radians);
    void ConvertRotationToOld();

    int32_t stored() const { return value_; }
    bool operator==(const EROTATION&) const = default;
    bool IsNullRotation() const { return value_ == 0; }
    double GetRadians() const;        // 0 up to a full turn
    double GetRadiansSigned() const;  // from minus half a turn up to half a turn
    double GetDegrees() const;
    double GetDegreesSigned() const;
    double GetSinTheta(EROT_DIRECTION direction) const;
    double GetCosTheta(EROT_DIRECTION direction) const;
    void GetCosThetaAndSinTheta(EROT_DIRECTION direction, double& cosine, double& sine) const;

    EROTATION operator+(double radians) const { return EROTATION(GetRadians() + radians); }
    EROTATION operator-(double radians) const { return EROTATION(GetRadians() - radians); }
    EROTATION operator+(const EROTATION& other) const { return *this + other.GetRadians(); }
    EROTATION operator-(const EROTATION& other) const { return *this - other.GetRadians(); }
    EROTATION& operator+=(const EROTATION& other) { return *this = *this + other; }
    EROTATION& operator-=(const EROTATION& other) { return *this = *this - other; }

    // Turn a point about a centre, or about the origin. False when that leaves it where it is.
    bool RotateShapePoint(DPOINT& point, const DPOINT& centre, EROT_DIRECTION direction) const;
    bool RotateShapePoint(FPOINT& point, const FPOINT& centre, EROT_DIRECTION direction) const;
    bool RotateShapePoint(EPOINT& point, const EPOINT& centre, EROT_DIRECTION direction) const;
    bool RotateShapePoint(OFIXPOINT& point, const OFIXPOINT& centre, EROT_DIRECTION direction) const;
    bool RotateShapePoint(DPOINT& point, EROT_DIRECTION direction) const;
    bool RotateShapePoint(FPOINT& point, EROT_DIRECTION direction) const;
    // The turned corners: bottom left, bottom right, top right, top left. False, and none written, for no
    // rotation.
    bool RotateShapeRect(const EDRECT& rect, std::array<DPOINT, 4>& corners, const DPOINT& centre,
                         EROT_DIRECTION direction) const;

    // The vector of this length in the direction of the angle.
    FPOINT CalcXYComponents(double length) const;
    OFIXPOINT CalcXYComponentsOFIX(OFIX length) const;

private:
    static constexpr uint32_t kHoldsAngle = 0x20000000;
    int32_t value_ = 0;
};
static_assert(sizeof(EROTATION) == 4);

// The upright rectangle around four points.
ERECT CalcBoundRectForRotatedRect(const std::array<DPOINT, 4>& corners);
