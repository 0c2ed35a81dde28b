#pragma once

#include <array>
#include <cstdint>
#include <string>
#include <string_view>

#include "engine/records/midi_patch.h"

// An instrument is a virtual channel and a patch under a name. Staves name it by its route, 0 to 127; its
// records are those of output channel route + 1.

inline constexpr int16_t kRoutes = 128;

struct OUTPUTCHANNEL {
    int16_t virtChan = 0;
    TMX_PATCH patch;
    int16_t unused[3] = {};
    bool operator==(const OUTPUTCHANNEL&) const = default;

    void Init() { *this = {}; }
    bool LoadOUTPUTCHANNEL(int16_t number);  // all zero when there is none
    void SaveOUTPUTCHANNEL(int16_t number) const;

    TMX_PATCH GetTmxPatch() const { return patch; }
    void SetTmxPatch(const TMX_PATCH& to) { patch = to; }
    int16_t GetOutputRouteInfo() const { return virtChan; }
};
static_assert(sizeof(OUTPUTCHANNEL) == 12);

using OutputRouteTable = std::array<int16_t, kRoutes>;  // virtual channels; -1 where there is no instrument
using ChannelPatchTable = std::array<TMX_PATCH, 128>;   // by virtual channel

// An output channel exists when it has a name, which may be empty.
class OutputChannel : public OUTPUTCHANNEL {
public:
    static constexpr size_t kLongestName = 23;

    // UTF-8.
    std::string GetName() const;
    void SetName(std::string_view name);

    bool LoadOutputChannel(int16_t number);
    void SaveOutputChannel(int16_t number) const;
    static bool Exist(int16_t number);
    static void Delete(int16_t number);
    static void DeleteAll();
    static int16_t GetNextAvailOutputChannel();  // may lie above kRoutes

    // The lowest one for drums, or for anything else, that no staff plays on; 0 when there is none.
    static int16_t NextAvailableVirtChannel(bool drum);
    // These answer a number or -1; what staves play through comes first. An unused one that has the patch
    // counts only on a channel that no staff plays on.
    static int16_t FindByPatch(const TMX_PATCH& patch);
    static int16_t FindByChannel(int16_t channel);
    static TMX_PATCH LoadChannelPatch(int16_t channel);
    static ChannelPatchTable LoadAllChannelPatches();

private:
    std::string name_;  // as stored
};

OutputRouteTable LoadOutputChannels();

// The same records by the instrument's number, which is its route.
struct InstrumentRecords {
    static std::string GetDefaultName(int16_t instrument);
    static std::string LoadName(int16_t instrument);  // the default name for an empty one
    // Another instrument than this one has the name, or differs from it in capital letters alone.
    static bool HasName(std::string_view name, int16_t beside = -1);
    static void StoreName(int16_t instrument, std::string_view name);
    static void StoreInstSettings(int16_t instrument, int16_t channel, const TMX_PATCH& patch);
    static void CreateInst(int16_t instrument, int16_t channel, const TMX_PATCH& patch,
                           std::string_view name);
    static void CreateDefaultInst();
    static void DeleteInst(int16_t instrument) { OutputChannel::Delete(int16_t(instrument + 1)); }
    static int16_t LoadNumInstruments();
    static int16_t FindNextInst(int16_t after);  // -1 stands before the first and after the last
};

// A staff without an instrument of its own plays through instrument 0, which is made if there is none.
void InitPlaybackOfNewStaff(int16_t staff);
