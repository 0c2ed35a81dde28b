#include "engine/graphics/eps_file.h"

#include <cmath>
#include <sstream>
#include <string>
#include <string_view>

namespace {

// A file with a preview begins with a head of 30 bytes: a mark, where its sections begin and how long they
// are, and a checksum. All numbers have their lowest byte first.
constexpr std::string_view kHeadMark = "\xC5\xD0\xD3\xC6";
enum HeadField : size_t { kProgramAt = 4, kPreviewAt = 20, kChecksumAt = 28, kHeadBytes = 30 };
constexpr uint16_t kNoChecksum = 0xFFFF;

std::string_view text_of(std::span<const std::byte> bytes) {
    return {reinterpret_cast<const char*>(bytes.data()), bytes.size()};
}

uint32_t number(std::span<const std::byte> head, size_t at, int bytes) {
    uint32_t value = 0;
    while (bytes-- > 0) value = value << 8 | uint32_t(head[at + size_t(bytes)]);
    return value;
}

bool has_head(std::span<const std::byte> file) {
    if (file.size() < kHeadBytes || !text_of(file).starts_with(kHeadMark)) return false;
    uint16_t sum = 0;
    for (const std::byte byte : file.first(kChecksumAt)) sum ^= uint16_t(int16_t(int8_t(byte)));
    const uint32_t stored = number(file, kChecksumAt, 2);
    return stored == kNoChecksum || stored == sum;
}

// Empty unless it lies whole in the file.
std::span<const std::byte> section(std::span<const std::byte> file, HeadField at) {
    const size_t start = number(file, at, 4), length = number(file, at + 4, 4);
    return start && start + length <= file.size() ? file.subspan(start, length)
                                                  : std::span<const std::byte>();
}

// What stands behind the next comment of this name; the text then begins there.
std::optional<std::string> next_comment(std::string_view& text, std::string_view name) {
    constexpr size_t kLongestLine = 512;
    const size_t found = text.find(name);
    if (found == text.npos) return {};
    text.remove_prefix(found + name.size());
    const size_t end = text.find_first_of("\r\n");
    return end <= kLongestLine ? std::optional(std::string(text.substr(0, end))) : std::nullopt;
}

}  // namespace

std::optional<EpsFile> ReadEps(std::span<const std::byte> file) {
    EpsFile eps;
    eps.program = file;
    if (has_head(file)) eps.program = section(file, kProgramAt), eps.preview = section(file, kPreviewAt);

    std::string_view text = text_of(eps.program);
    if (!next_comment(text, "%!PS-Adobe")) return {};
    std::optional<std::string> box = next_comment(text, "%%BoundingBox:");
    if (box && box->find("(atend)") != box->npos) box = next_comment(text, "%%BoundingBox:");
    double edges[4];
    std::istringstream numbers(box.value_or(""));
    for (double& edge : edges)
        if (!(numbers >> edge) || !(std::abs(edge) < INT32_MAX)) return {};
    eps.left = int32_t(edges[0]), eps.bottom = int32_t(edges[1]);
    eps.right = int32_t(edges[2]), eps.top = int32_t(edges[3]);
    return eps;
}
