#pragma once

#include <string>
#include <string_view>

#include "engine/records/measurement_units.h"
#include "engine/records/units.h"

// The unit that kUserUnit stands for.
extern EUNIT UnitsOfMeasurement;

double ovpus_per(EUNIT unit);

// To the nearest multiple of the step; halves go up.
double fround(double x, double step);

// A length without its unit and with a decimal point: "1.5", in picas "1p6".
std::string OVPUsToUserUnits(double ovpus, EUNIT unit = kUserUnit);

// A length with a decimal point. A unit behind the number holds over the given one: 1.5in, 1.5", 3.81cm, 5mm,
// 9p0, 108pt, 3s, 100e. 0 without a number.
double UserUnitsToOVPUs(std::string_view text, EUNIT unit = kUserUnit);
OVPU UserUnitsToOVPUsLong(std::string_view text, EUNIT unit = kUserUnit);
