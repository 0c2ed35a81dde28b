#include "engine/playback/settings/new_instruments.h"

#include "engine/playback/settings/output_channels.h"

int16_t AutoCreateInst(int16_t wished) {
    constexpr int16_t kNotMade = -2;
    const bool is_free = wished >= 0 && wished < kRoutes && !OutputChannel::Exist(int16_t(wished + 1));
    const auto number = is_free ? wished : int16_t(OutputChannel::GetNextAvailOutputChannel() - 1);
    if (number < 0 || number >= kRoutes) return kNotMade;
    const std::string name = InstrumentRecords::GetDefaultName(number);
    if (InstrumentRecords::HasName(name)) return kNotMade;
    InstrumentRecords::CreateInst(number, 0, OutputChannel::LoadChannelPatch(0), name);
    return number;
}
