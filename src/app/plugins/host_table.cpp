#include "app/plugins/host_table.h"

namespace {

// Filled before main(), from files whose order nobody knows.
TamsorFuncs& table_of_calls() {
    static TamsorFuncs table = {};
    table.size = sizeof table;
    table.version = PX_VERSION;
    return table;
}

}  // namespace

const TamsorFuncs& HostTable() { return table_of_calls(); }

HostCalls::HostCalls(void (*fill)(TamsorFuncs&)) { fill(table_of_calls()); }
