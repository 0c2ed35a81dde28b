// Single services, and calls that only do something elsewhere.
#include "app/plugins/call_context.h"
#include "app/plugins/host_table.h"
#include "engine/records/tags.h"
#include "engine/score/frames/layers.h"
#include "engine/score/performance/tempo.h"
#include "engine/store/tables/details.h"

int32_t PX_DeleteMidiExpressions(uint16_t staff, uint16_t measure) {
    return ServePlugIn(PlugInNeeds::kChanges, [&] {
        SweepDeleteDetails(kMidiDataTag, staff, measure);
        return 1;
    });
}
int32_t PX_DeleteTempoRecords(int16_t measure) {
    return ServePlugIn(PlugInNeeds::kChanges, [&] {
        measure ? void(TempoDef::Delete(measure)) : TempoDef::DeleteAll();
        return 1;
    });
}
int32_t PX_SetDefaultMusicFont(int16_t font, int16_t size, uint16_t effects) {
    EDataID music = {};
    const PXFont chosen = {font, size, effects};
    return PX_SaveEData(PX_DEFAULT_FONT, &music, &chosen, sizeof chosen, PX_VERSION);
}

// No sampler that this program can load tells what its slots hold.
int32_t PX_QuerySamplerSlot(int32_t, int32_t, int32_t* id, uint32_t* flags, char* name, int32_t size) {
    if (id) *id = 0;
    if (flags) *flags = 0;
    if (name && size > 0) *name = '\0';
    return 0;
}

int32_t PX_GetMaxLayers() { return kLayers; }
int32_t PX_IsMachO() { return 1; }
int32_t PX_CopyMidi() { return 0; }
int32_t PX_PasteMidi() { return 0; }
int32_t PX_MassMoverMac() { return 1; }
int32_t PX_EnableBusyDetection() { return 1; }
void PX_RebuildMenuSystem() {}

const HostCalls kSmallCalls([](TamsorFuncs& table) {
    table.PX_DeleteMidiExpressions = PX_DeleteMidiExpressions;
    table.PX_DeleteTempoRecords = PX_DeleteTempoRecords;
    table.PX_QuerySamplerSlot = PX_QuerySamplerSlot;
    table.PX_GetMaxLayers = PX_GetMaxLayers;
    table.PX_CopyMidi = PX_CopyMidi;
    table.PX_PasteMidi = PX_PasteMidi;
    table.PX_MassMoverMac = PX_MassMoverMac;
    table.PX_EnableBusyDetection = PX_EnableBusyDetection;
    table.PX_RebuildMenuSystem = PX_RebuildMenuSystem;
});
