#pragma once

#include "app/shell/tool_messages.h"

// Whether an event stands for a preset (engine/score/marks/metatools.h). Only keys do, and only where the
// tool says that they are `allowed`.

// A capital letter or a digit; 0 for any other key.
inline int16_t GetMetaToolKey(const TM_KEYDOWN_DATA& key, bool allowed) {
    const int16_t code = key.base_key;
    return allowed && ((code >= 'A' && code <= 'Z') || (code >= '0' && code <= '9')) ? code : int16_t(0);
}
inline bool IsMetaToolActivateEvent(const TM_KEYDOWN_DATA& key, bool allowed) {
    return GetMetaToolKey(key, allowed) && key.virtual_key &&
           !(key.option || key.shift || key.command || key.control);
}
inline bool IsMetaToolRecordEvent(const TM_KEYDOWN_DATA&) { return false; }

inline int16_t GetMetaToolKey(const TM_MOUSECLICK_DATA&) { return 0; }
inline bool IsMetaToolActivateEvent(const TM_MOUSECLICK_DATA&) { return false; }
