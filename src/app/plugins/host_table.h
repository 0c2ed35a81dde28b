#pragma once

#include <quillet_plugin.h>

// The table of calls that every plug-in gets.
const TamsorFuncs& HostTable();

// Puts the calls of one family into the table. They stand in one file, which ends with
//
//     const HostCalls kDialogCalls([](TamsorFuncs& table) {
//         table.PX_Dialog = PX_Dialog;
//         ...
//     });
class HostCalls {
public:
    explicit HostCalls(void (*fill)(TamsorFuncs&));
};
