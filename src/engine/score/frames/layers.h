#pragma once

#include <cstdint>

#include "engine/records/bits.h"

struct GFHOLD;

inline constexpr int kLayers = 4;  // of a staff in a measure

// LAYERATTS::layerFlags.
enum LayerFlag : uint16_t {
    kLayerHiddenWhenOther = 0x0002,  // while another layer is the current one
    kLayerTiesFollowStems = 0x0080,
    kLayerOnlyWithOthers = 0x0100,  // rests and stems are fixed only where other layers have music
    kLayerFixesRests = 0x0200,
    kLayerStemsUp = 0x0400,
    kLayerFixesStems = 0x0800,
    kLayerPlays = 0x1000,
    kLayerAlwaysSet = 0x2000,       // nothing reads it
    kLayerOnlyWhenForced = 0x4000,  // with kLayerOnlyWithOthers: only when the caller asks
};

// How a layer of the document looks and plays.
struct LAYERATTS {
    int16_t restOffset = 0;  // staff position of its floating rests
    int16_t reserved[4] = {};
    uint16_t layerFlags = 0;

    LAYERATTS() = default;
    explicit LAYERATTS(int16_t layer) { LoadLayerAttributes(layer); }
    bool LoadLayerAttributes(int16_t layer);
    void SaveLayerAttributes(int16_t layer) const;
    bool has(LayerFlag flag) const { return (layerFlags & flag) != 0; }
};
static_assert(sizeof(LAYERATTS) == 12);

struct LayerAttributesList {
    LAYERATTS layers[kLayers];

    bool LoadLayerAttributesList();
    const LAYERATTS& operator[](int layer) const { return layers[layer]; }
};

// The layer that is edited, 0 to 3, and whether it alone is shown.
int16_t GetCurrentLayer();
void SetCurrentLayer(int16_t layer);
class StCurrentLayer {
public:
    explicit StCurrentLayer(int16_t layer) { SetCurrentLayer(layer); }
    ~StCurrentLayer() { SetCurrentLayer(before_); }
    StCurrentLayer(const StCurrentLayer&) = delete;
    StCurrentLayer& operator=(const StCurrentLayer&) = delete;

private:
    const int16_t before_ = GetCurrentLayer();
};
bool GetShowCurrentLayerOnly();
void SetShowCurrentLayerOnly(bool on);

// Whether a layer shows now; without attributes its stored ones count.
bool GetShowLayer(int16_t layer, const LAYERATTS* attributes = nullptr);
bool IsLayerPlayed(int16_t layer);
// Of the layers with music in the cell, those that show while this one is current.
int16_t CountVisibleLayers(int16_t layer, const GFHOLD& cell, const LayerAttributesList& attributes);
