#include "support/support.h"

#include <cstdlib>
#include <filesystem>

namespace support {

std::string picture_path(const std::string& name) {
    const char* folder = std::getenv("QUILLET_PICTURES");
    const std::filesystem::path pictures = folder ? folder : "build/check/pictures";
    std::filesystem::create_directories(pictures);
    return pictures / (name + ".png");
}

std::chrono::milliseconds soak_time() {
    const char* seconds = std::getenv("QUILLET_SOAK");
    return seconds ? std::chrono::seconds(std::atoi(seconds)) : std::chrono::milliseconds(300);
}

}  // namespace support
