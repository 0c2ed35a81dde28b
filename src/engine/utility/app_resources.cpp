#include "engine/utility/app_resources.h"

#include <cstring>

#include "engine/records/colors.h"
#include "platform/files/resources.h"

bool GetRGBResource(int32_t number, ECOLOR& color) {
    color = ECOLOR_BLACK;
    const std::string_view packed = platform::resource("colors", number);
    uint16_t parts[3];
    if (packed.size() != sizeof parts) return false;
    std::memcpy(parts, packed.data(), sizeof parts);
    color = {parts[0], parts[1], parts[2]};
    return true;
}

FSSpec GetResourceFSSpec(std::string_view name) {
    const std::string_view bytes = platform::resource(name);
    if (!bytes.data()) return {};
    const FSSpec file = platform::temporary_folder() / "resources" / name;
    std::error_code error;
    if (std::filesystem::exists(file, error)) return file;
    std::filesystem::create_directories(file.parent_path(), error);
    return platform::replace_file(file, bytes) ? FSSpec() : file;
}
