#include "engine/score/frames/layers.h"

#include "engine/records/tags.h"
#include "engine/score/frames/cells.h"
#include "engine/store/options/option_variables.h"
#include "engine/store/tables/others.h"

static int16_t current_layer = 0;

int16_t GetCurrentLayer() { return current_layer; }
void SetCurrentLayer(int16_t layer) { current_layer = layer; }
bool GetShowCurrentLayerOnly() { return SHOWMASTERLAYER; }
void SetShowCurrentLayerOnly(bool on) { SHOWMASTERLAYER = on; }

bool LAYERATTS::LoadLayerAttributes(int16_t layer) {
    return LoadOther(kLayerAttributesTag, uint16_t(layer), 0, this);
}
void LAYERATTS::SaveLayerAttributes(int16_t layer) const {
    SaveOther(kLayerAttributesTag, uint16_t(layer), 0, this);
}

bool LayerAttributesList::LoadLayerAttributesList() {
    bool found = false;
    for (int16_t i = 0; i < kLayers; ++i) found = layers[i].LoadLayerAttributes(i);
    return found;
}

bool GetShowLayer(int16_t layer, const LAYERATTS* attributes) {
    if (layer == current_layer) return true;
    if (SHOWMASTERLAYER || layer < 0 || layer >= kLayers) return false;
    return !(attributes ? *attributes : LAYERATTS(layer)).has(kLayerHiddenWhenOther);
}

bool IsLayerPlayed(int16_t layer) {
    LAYERATTS attributes;
    return !attributes.LoadLayerAttributes(layer) || attributes.has(kLayerPlays);
}

int16_t CountVisibleLayers(int16_t layer, const GFHOLD& cell, const LayerAttributesList& attributes) {
    int16_t count = 0;
    for (int16_t i = 0; i < kLayers; ++i)
        count += cell.frames[i] && (i == layer || !attributes[i].has(kLayerHiddenWhenOther));
    return count;
}
