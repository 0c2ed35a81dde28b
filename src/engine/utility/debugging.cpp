#include "engine/utility/debugging.h"

#include <csignal>
#include <cstdarg>
#include <cstdio>

#include "engine/utility/files/file_names.h"

bool debugOn = false;

void TmxDebugStringFile(const char* name, const char* format, ...) {
    std::FILE* log = std::fopen((platform::log_folder() / safe_file_name(name)).c_str(), "a");
    if (!log) return;
    va_list arguments;
    va_start(arguments, format);
    std::vfprintf(log, format, arguments);
    va_end(arguments);
    std::fclose(log);
}

void CallTmxDebugger(const char* source, unsigned line) {
    if (!debugOn) return;
    std::fprintf(stderr, "TmxDebugger() called at %s, line %u\n", source, line);
    std::raise(SIGTRAP);
}
