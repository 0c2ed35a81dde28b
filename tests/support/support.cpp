#include "support/support.h"

#include <cstdlib>
#include <filesystem>
#include <fstream>
#include <stdexcept>

#include "platform/files/files.h"

namespace support {

std::string picture_path(const std::string& name) {
    const char* folder = std::getenv("QUILLET_PICTURES");
    const std::filesystem::path pictures = folder ? folder : "build/check/pictures";
    std::filesystem::create_directories(pictures);
    return pictures / (name + ".png");
}

std::string pack_resources(const std::string& folder) {
    const std::string block = (platform::temporary_folder() / "resources.block").string();
    const std::string command = "tools/pack-resources " + block + " " + folder;
    if (std::system(command.c_str()) != 0) throw std::runtime_error(folder + " can't be packed");
    std::ifstream file(block, std::ios::binary);
    return {std::istreambuf_iterator<char>(file), {}};
}

std::chrono::milliseconds soak_time() {
    const char* seconds = std::getenv("QUILLET_SOAK");
    return seconds ? std::chrono::seconds(std::atoi(seconds)) : std::chrono::milliseconds(300);
}

}  // namespace support
