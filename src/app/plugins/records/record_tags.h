#pragma once

#include <cstdint>

#include "app/plugins/records/record_kind.h"

namespace plugins {

// Who serves a tag of a plug-in; null for nobody. Completes what the call says.
const RecordKind* FindRecordKind(uint32_t tag, RecordCall& call);

}  // namespace plugins
