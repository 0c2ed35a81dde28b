#pragma once

#include <string>

#include "app/plugins/call_context.h"
#include "app/plugins/plug_in.h"

// Builds a bundle from C as its authors do, in the folder for temporary files.
platform::FilePath build_bundle(const std::string& name, const std::string& source,
                                const std::string& flags = {},
                                const platform::FilePath& resources = "tests/plugins/sample/resources");

// While it lives, a plug-in runs whose code is the test's.
class RunningTest {
    TmxPlugIn plug_in_{"/no such bundle"};
    StPlugInCall call_{plug_in_, 0};
};
