// Plug-ins work on linked parts.
#include "app/plugins/call_context.h"
#include "app/plugins/host_table.h"
#include "engine/store/current_document.h"
#include "engine/store/parts/part_definition.h"

int32_t PX_GetCurrentPartID() {
    return ServePlugIn(PlugInNeeds::kDocument, [] { return int32_t(CurrOrvenaDocClass::CurrentOrvenaPart); });
}
int32_t PX_SetCurrentPartID(int16_t part) {
    return ServePlugIn(PlugInNeeds::kDocument, [&] {
        if (part && (part < 0 || !KCPartDefinition::Exist(uint16_t(part)))) return 0;
        SetCurrentOrvenaPart(part, false);
        return 1;
    });
}
int32_t PX_GetNextPartID(int16_t part) {
    return ServePlugIn(PlugInNeeds::kDocument,
                       [&] { return KCPartDefinition::Sweep(part) ? int32_t(part) : -1; });
}
int32_t PX_CountParts() {
    return ServePlugIn(PlugInNeeds::kDocument, [] { return int32_t(KCPartDefinition::CountParts()); });
}

const HostCalls kPartCalls([](TamsorFuncs& table) {
    table.PX_GetCurrentPartID = PX_GetCurrentPartID;
    table.PX_SetCurrentPartID = PX_SetCurrentPartID;
    table.PX_GetNextPartID = PX_GetNextPartID;
    table.PX_CountParts = PX_CountParts;
});
