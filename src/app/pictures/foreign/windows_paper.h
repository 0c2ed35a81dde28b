#pragma once

#include <array>
#include <cstdint>

// Sheets by the numbers that Windows programs give them, in points. All 0: the number names no sheet of a
// fixed size.
struct PaperInPoints {
    int16_t height = 0, width = 0;
    bool operator==(const PaperInPoints&) const = default;
};

inline constexpr std::array<PaperInPoints, 68> WinPaperSizes{{
    {792, 612},  {792, 612},   {1224, 792}, {792, 1224}, {1008, 612}, {612, 396},  {756, 522},  {1190, 841},
    {841, 595},  {841, 595},   {595, 419},  {1000, 708}, {728, 515},  {936, 612},  {779, 609},  {1008, 720},
    {1224, 792}, {792, 612},   {639, 279},  {684, 297},  {747, 324},  {792, 342},  {828, 360},  {0, 0},
    {0, 0},      {0, 0},       {623, 311},  {649, 459},  {1298, 918}, {918, 649},  {459, 323},  {649, 323},
    {1000, 708}, {708, 498},   {354, 498},  {651, 311},  {540, 279},  {468, 261},  {792, 1071}, {864, 612},
    {936, 612},  {1000, 708},  {419, 283},  {792, 648},  {792, 720},  {792, 1080}, {623, 623},  {0, 0},
    {0, 0},      {864, 684},   {1080, 684}, {1296, 842}, {914, 667},  {792, 612},  {841, 595},  {864, 684},
    {1009, 643}, {1380, 864},  {914, 612},  {935, 595},  {595, 419},  {728, 515},  {1261, 912}, {666, 493},
    {782, 569},  {1683, 1190}, {1190, 841}, {1261, 912},
}};

constexpr PaperInPoints GetWinPaperSize(int number) {
    return number >= 1 && number <= int(WinPaperSizes.size()) ? WinPaperSizes[size_t(number - 1)]
                                                              : PaperInPoints();
}
