#pragma once

#include <quillet_plugin.h>

#include <cstring>

#include "app/plugins/text_buffer.h"
#include "platform/files/files.h"

// Paths as plug-ins give and get them: absolute, with their end within PX_PATH_SIZE bytes.

// Empty for one that isn't so.
inline platform::FilePath path_of_plug_in(const char* path) {
    const bool is_whole = path && path[0] == '/' && strnlen(path, PX_PATH_SIZE) < PX_PATH_SIZE;
    return is_whole ? platform::FilePath(path) : platform::FilePath();
}
// False, with an empty buffer, for one that is too long.
inline bool put_path(char* buffer, const platform::FilePath& path) {
    const bool fits = path.native().size() < PX_PATH_SIZE;
    put_text(buffer, PX_PATH_SIZE, fits ? path.native() : "");
    return fits;
}
// The path of a document's file, or the name that an untitled one has.
platform::FilePath NameForPlugIn(int16_t document);
