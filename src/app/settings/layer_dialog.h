#pragma once

struct LayerSwap;

// Asks which layers of the selection go where, and warns when music would be written over. It begins with the
// `move` that it is given.
bool MMLayerModDlg(LayerSwap& swap);
