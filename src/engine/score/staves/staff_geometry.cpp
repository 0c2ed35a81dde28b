#include <algorithm>
#include <bit>
#include <cstdlib>

#include "engine/score/pitch/clefs.h"
#include "engine/score/staves/staff_record.h"
#include "engine/store/options/option_variables.h"

namespace {

constexpr uint32_t kLineBits = 0x07FFFFFF;  // of a custom line mask
constexpr int16_t kMostLines = 100;
constexpr int32_t kWidestSpacing = 4096;  // OVPU
constexpr int kLinesAssumed = 5;          // where a staff without lines must have a height

OVPU top_line_position;

}  // namespace

OFIX GetStaffDeltaOFIX(OVPU distance, int16_t percent) { return scaled(OFIX(distance), percent, 100); }

OVPU SetTopStaffLinePos(OVPU position) { return std::exchange(top_line_position, position); }
OVPU GetTopStaffLinePos() { return top_line_position; }

OVPU STAFFSPEC_BASE::GetLineSpacing() const {
    const int32_t spacing = to_ovpu(OFIX(lineSpacing)).value + 1;
    return OVPU(std::clamp(spacing / 2 * 2, 2, kWidestSpacing));
}
void STAFFSPEC_BASE::SetLineSpacing(OVPU spacing) {
    lineSpacing = OFIX(OVPU(std::max((spacing.value + 1) / 2 * 2, 2))).value;
}
void STAFFSPEC_BASE::SetLineSpacingOFIX(OFIX spacing) {
    lineSpacing = spacing.value;
    SetLineSpacing(GetLineSpacing());
}

void STAFFSPEC_BASE::SetNormalStaffLines(int16_t lines) {
    staffLinesLow = 0;
    staffLinesHigh = lines;
}
uint32_t STAFFSPEC_BASE::GetCustomStaffLines() const {
    return (uint32_t(uint16_t(staffLinesHigh)) << 16 | staffLinesLow) >> 5 & kLineBits;
}
void STAFFSPEC_BASE::SetCustomStaffLines(uint32_t mask) {
    const uint32_t packed = (mask & kLineBits) << 5 | 1;
    staffLinesLow = uint16_t(packed);
    staffLinesHigh = int16_t(packed >> 16);
}
void STAFFSPEC_BASE::SetCustomStaffLineState(int bit, bool on) {
    if (bit < 0 || bit > 26) return;
    const uint32_t mask = GetCustomStaffLines();
    SetCustomStaffLines(on ? mask | 1u << bit : mask & ~(1u << bit));
}

int16_t STAFFSPEC_BASE::CountStaffLines() const {
    if (has_custom_lines()) return int16_t(std::popcount(GetCustomStaffLines()));
    return std::clamp<int16_t>(staffLinesHigh, 0, kMostLines);
}

STAFFLINES STAFFSPEC_BASE::GetStaffLines() const {
    const bool custom = has_custom_lines();
    return {custom, custom ? int16_t(0) : staffLinesHigh, custom ? GetCustomStaffLines() : 0,
            GetLineSpacingOFIX()};
}

bool STAFFSPEC_BASE::IsStaffLineVisible(int16_t line) const {
    if (has_custom_lines())
        return line >= -kReferenceLineBit && line <= 15 &&
               GetCustomStaffLines() >> (line + kReferenceLineBit) & 1;
    return line >= 0 && line < (staffLinesHigh > 0 ? staffLinesHigh : kLinesAssumed);
}

int16_t STAFFSPEC_BASE::GetLineOffsetForTopStaffLine() const {
    const uint32_t mask = has_custom_lines() ? GetCustomStaffLines() : 0;
    return mask ? int16_t(std::countr_zero(mask) - kReferenceLineBit) : int16_t(0);
}
int16_t STAFFSPEC_BASE::GetLineOffsetForBottomStaffLine() const {
    if (!has_custom_lines()) return int16_t((staffLinesHigh > 0 ? staffLinesHigh : kLinesAssumed) - 1);
    const uint32_t mask = GetCustomStaffLines();
    return mask ? int16_t(std::bit_width(mask) - 1 - kReferenceLineBit) : int16_t(kLinesAssumed - 1);
}

OVPU STAFFSPEC_BASE::GetStaffTopOVPU(OVPU reference) const {
    return reference - GetLineSpacing() * GetLineOffsetForTopStaffLine();
}
OVPU STAFFSPEC_BASE::GetStaffBottomOVPU(OVPU reference) const {
    return reference - GetLineSpacing() * GetLineOffsetForBottomStaffLine();
}
OVPU STAFFSPEC_BASE::GetStaffHeightOVPU(int16_t percent) const {
    return scaled(GetStaffTopOVPU(0) - GetStaffBottomOVPU(0), percent, 100);
}
OFIX STAFFSPEC_BASE::GetStaffTopOFIX(OVPU reference, int16_t percent) const {
    return OFIX(reference) + GetStaffDeltaOFIX(GetStaffTopOVPU(0), percent);
}
OFIX STAFFSPEC_BASE::GetStaffBottomOFIX(OVPU reference, int16_t percent) const {
    return OFIX(reference) + GetStaffDeltaOFIX(GetStaffBottomOVPU(0), percent);
}
OFIX STAFFSPEC_BASE::GetBarlineTopOFIX(OVPU reference, int16_t percent) const {
    return GetStaffTopOFIX(reference, percent) + GetStaffDeltaOFIX(OVPU(topBarlineOffset), percent);
}
OFIX STAFFSPEC_BASE::GetBarlineBottomOFIX(OVPU reference, int16_t percent) const {
    return GetStaffBottomOFIX(reference, percent) + GetStaffDeltaOFIX(OVPU(bottomBarlineOffset), percent);
}

OFIX STAFFSPEC_BASE::GetStaffLinePositionOFIX(int16_t i) const {
    if (i < 0 || i >= CountStaffLines()) return 0;
    if (!has_custom_lines()) return -(GetLineSpacingOFIX() * i);
    uint32_t mask = GetCustomStaffLines();
    while (i-- > 0) mask &= mask - 1;
    return GetLineSpacingOFIX() * (kReferenceLineBit - std::countr_zero(mask));
}
OVPU STAFFSPEC_BASE::GetStaffLinePosition(int16_t i) const { return to_ovpu(GetStaffLinePositionOFIX(i)); }

OVPU STAFFSPEC_BASE::GetHarmonicMidLine(OVPU top) const { return top + GetLineSpacing() * referenceLine / 2; }

int16_t STAFFSPEC_BASE::CalcMidLine(int16_t clef) const {
    return int16_t(referenceLine - ClefChart[clef >= 0 && clef < kClefs ? clef : uDEFCLEF].middleC);
}

bool STAFFSPEC_BASE::IsInStaff(OVPU y) const { return y <= GetStaffTopOVPU(0) && y >= GetStaffBottomOVPU(0); }

bool STAFFSPEC_BASE::IsOnLine(OVPU y) const {
    const OVPU spacing = GetLineSpacing();
    return std::abs((y % spacing).value) < spacing / 4;
}

bool STAFFSPEC_BASE::IsOnStaffLine(OVPU y) const {
    const OVPU near = GetLineSpacing() / 4;
    for (int16_t i = 0; i < CountStaffLines(); ++i)
        if (std::abs((y - GetStaffLinePosition(i)).value) < near) return true;
    return false;
}

StaffLocation STAFFSPEC_BASE::GetStaffLocation(OVPU y) const {
    if (IsOnLine(y))
        return (has_custom_lines() ? IsOnStaffLine(y) : IsInStaff(y)) ? kOnStaffLine : kOnOutsideLine;
    return IsInStaff(y) ? kInStaffSpace : kInOutsideSpace;
}

OVPU STAFFSPEC_BASE::SnapToSpace(OVPU y, int16_t direction, bool to_space, OVPU threshold) const {
    const int16_t lines = CountStaffLines();
    if (!lines || !IsInStaff(y)) return y;
    int16_t nearest = 0;
    const auto distance = [&](int16_t i) { return std::abs((y - GetStaffLinePosition(i)).value); };
    for (int16_t i = 1; i < lines; ++i)
        if (distance(i) < distance(nearest)) nearest = i;

    const OVPU line = GetStaffLinePosition(nearest);
    const OVPU half = GetLineSpacing() / 2;
    const OVPU above = nearest == 0 ? line + half : (line + GetStaffLinePosition(int16_t(nearest - 1))) / 2;
    const OVPU below =
        nearest == lines - 1 ? line - half : (line + GetStaffLinePosition(int16_t(nearest + 1))) / 2;
    if (to_space) {
        if (y == (y < line ? below : above)) return y;
        return (y < line ? direction >= 1 : direction >= 0) ? above : below;
    }
    if (std::abs((y - line).value) >= threshold) return y;
    return direction > 0 ? std::min(line + threshold, above) : std::max(line - threshold, below);
}
