#include "engine/utility/texts/musical_position.h"

#include <cstdio>
#include <cstring>

#include "engine/utility/asks.h"

void StringToMeasureAndOdu(const char* text, int16_t& measure, ODU& offset) {
    long read_measure = measure, beat = std::strchr(text, '|') ? 0 : 1, extra = 0;
    std::sscanf(text, "%ld|%ld|%ld", &read_measure, &beat, &extra);
    measure = saturated<int16_t>(read_measure);
    if (measure < 1) {
        offset = 0;
    } else if (beat >= 1) {
        offset = ODU(int64_t{measure_beat_start(measure, saturated<int16_t>(beat - 1)).value} +
                     saturated<int32_t>(extra));
    }
}

std::string MeasureAndOduToString(int16_t measure) {
    char text[8];
    std::snprintf(text, sizeof text, "%2d", measure);
    return text;
}
