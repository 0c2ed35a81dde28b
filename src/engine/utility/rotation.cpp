#include "engine/utility/rotation.h"

#include <algorithm>
#include <cmath>

namespace {

// Stored angles were cut off after these digits; more would change what documents hold.
constexpr double kFullTurn = 6.28318530717958;
constexpr double kHalfTurn = 3.14159265358979;
constexpr double kStepsPerRadian = 100000;

// The form of older documents: the size of the sine in 1/1024, and two signs.
constexpr double kSineSteps = 1024;
constexpr uint32_t kSineNegative = 0x40000000;
constexpr uint32_t kCosineNegative = 0x80000000;
constexpr uint32_t kSineMask = 0x3FFFFFFF;

// Into 0 up to, but without, the turn.
double within_turn(double angle, double turn) {
    if (!std::isfinite(angle)) return 0;
    angle = std::fmod(angle, turn);
    if (angle < 0) angle += turn;
    return angle < turn ? angle : 0;
}

double signed_angle(double angle, double turn) { return angle >= turn / 2 ? angle - turn : angle; }

struct Direction {
    double cosine, sine;
};

Direction old_direction(uint32_t stored) {
    const double steps = std::min<double>(stored & kSineMask, kSineSteps);
    const double cosine = std::sqrt(kSineSteps * kSineSteps - steps * steps) / kSineSteps;
    return {stored & kCosineNegative ? -cosine : cosine,
            (stored & kSineNegative ? -steps : steps) / kSineSteps};
}

double angle_of(Direction to) {
    const double angle = std::asin(std::clamp(to.sine, -1.0, 1.0));
    if (to.cosine < 0) return kHalfTurn - angle;
    return to.sine < 0 ? angle + kFullTurn : angle;
}

OFIX to_ofix(double ovpu) { return OFIX(ovpu * 64); }
DPOINT to_ovpu(OFIXPOINT point) { return {double(point.x) / 64, double(point.y) / 64}; }

}  // namespace

EROTATION::EROTATION(double radians) {
    const auto steps = static_cast<uint32_t>(within_turn(radians, kFullTurn) * kStepsPerRadian);
    if (steps != 0) value_ = static_cast<int32_t>(steps | kHoldsAngle);
}

void EROTATION::MakeERotation(double y, double x) { MakeERotation(y, x, std::hypot(x, y)); }

void EROTATION::MakeERotation(double y, double x, double length) {
    *this = length == 0 || (y == 0 && x > 0) ? EROTATION() : EROTATION(angle_of({x, y / length}));
}

void EROTATION::SetDegrees(double degrees) { *this = EROTATION(degrees * kFullTurn / 360); }

void EROTATION::MakeOldRotationFromRadians(double radians) {
    const double angle = within_turn(radians, kFullTurn);
    value_ = 0;
    if (angle == 0) return;
    const double sine = std::sin(angle);
    uint32_t stored = static_cast<uint32_t>(std::lround(std::abs(sine) * kSineSteps));
    if (sine < 0) stored |= kSineNegative;
    if (std::cos(angle) < 0) stored |= kCosineNegative;
    value_ = static_cast<int32_t>(stored);
}

void EROTATION::ConvertRotationToOld() {
    if (value_ & kHoldsAngle) MakeOldRotationFromRadians(GetRadians());
}

double EROTATION::GetRadians() const {
    if (value_ == 0) return 0;
    if (value_ & kHoldsAngle) return (static_cast<uint32_t>(value_) & ~kHoldsAngle) / kStepsPerRadian;
    return angle_of(old_direction(value_));
}

double EROTATION::GetRadiansSigned() const { return signed_angle(GetRadians(), kFullTurn); }
double EROTATION::GetDegrees() const { return GetRadians() * 360 / kFullTurn; }
double EROTATION::GetDegreesSigned() const { return signed_angle(GetDegrees(), 360); }

void EROTATION::GetCosThetaAndSinTheta(EROT_DIRECTION direction, double& cosine, double& sine) const {
    Direction to{1, 0};
    if (value_ & kHoldsAngle) {
        to = {std::cos(GetRadians()), std::sin(GetRadians())};
    } else if (value_ != 0) {
        to = old_direction(value_);
    }
    cosine = to.cosine;
    sine = direction == kRotateBack ? -to.sine : to.sine;
}

double EROTATION::GetSinTheta(EROT_DIRECTION direction) const {
    double cosine, sine;
    GetCosThetaAndSinTheta(direction, cosine, sine);
    return sine;
}

double EROTATION::GetCosTheta(EROT_DIRECTION direction) const {
    double cosine, sine;
    GetCosThetaAndSinTheta(direction, cosine, sine);
    return cosine;
}

bool EROTATION::RotateShapePoint(DPOINT& point, const DPOINT& centre, EROT_DIRECTION direction) const {
    if (IsNullRotation() || point == centre) return false;
    double cosine, sine;
    GetCosThetaAndSinTheta(direction, cosine, sine);
    const double dx = point.x - centre.x, dy = point.y - centre.y;
    point = {centre.x + dx * cosine - dy * sine, centre.y + dx * sine + dy * cosine};
    return true;
}

bool EROTATION::RotateShapePoint(FPOINT& point, const FPOINT& centre, EROT_DIRECTION direction) const {
    DPOINT turned{point.x, point.y};
    if (!RotateShapePoint(turned, DPOINT{centre.x, centre.y}, direction)) return false;
    point = {float(turned.x), float(turned.y)};
    return true;
}

bool EROTATION::RotateShapePoint(EPOINT& point, const EPOINT& centre, EROT_DIRECTION direction) const {
    DPOINT turned{double(point.x), double(point.y)};
    if (!RotateShapePoint(turned, DPOINT{double(centre.x), double(centre.y)}, direction)) return false;
    point = {OVPU(turned.x), OVPU(turned.y)};
    return true;
}

bool EROTATION::RotateShapePoint(OFIXPOINT& point, const OFIXPOINT& centre, EROT_DIRECTION direction) const {
    DPOINT turned = to_ovpu(point);
    if (!RotateShapePoint(turned, to_ovpu(centre), direction)) return false;
    point = {to_ofix(turned.x), to_ofix(turned.y)};
    return true;
}

bool EROTATION::RotateShapePoint(DPOINT& point, EROT_DIRECTION direction) const {
    return RotateShapePoint(point, DPOINT{}, direction);
}

bool EROTATION::RotateShapePoint(FPOINT& point, EROT_DIRECTION direction) const {
    return RotateShapePoint(point, FPOINT{}, direction);
}

bool EROTATION::RotateShapeRect(const EDRECT& rect, std::array<DPOINT, 4>& corners, const DPOINT& centre,
                                EROT_DIRECTION direction) const {
    if (IsNullRotation()) return false;
    corners = {
        {{rect.left, rect.bottom}, {rect.right, rect.bottom}, {rect.right, rect.top}, {rect.left, rect.top}}};
    for (DPOINT& corner : corners) RotateShapePoint(corner, centre, direction);
    return true;
}

FPOINT EROTATION::CalcXYComponents(double length) const {
    DPOINT vector{length, 0};
    RotateShapePoint(vector, kRotate);
    return {float(vector.x), float(vector.y)};
}

OFIXPOINT EROTATION::CalcXYComponentsOFIX(OFIX length) const {
    const FPOINT vector = CalcXYComponents(double(length) / 64);
    return {to_ofix(vector.x), to_ofix(vector.y)};
}

ERECT CalcBoundRectForRotatedRect(const std::array<DPOINT, 4>& corners) {
    const auto [left, right] = std::ranges::minmax(corners, {}, &DPOINT::x);
    const auto [bottom, top] = std::ranges::minmax(corners, {}, &DPOINT::y);
    const auto whole = [](double v) { return OVPU(std::trunc(v)); };
    return {whole(left.x), whole(top.y), whole(right.x), whole(bottom.y)};
}
