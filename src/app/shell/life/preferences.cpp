#include "app/shell/life/preferences.h"

#include <algorithm>
#include <cstdio>
#include <cstdlib>
#include <map>

#include "app/shell/life/start_up.h"
#include "engine/utility/files/file_types.h"
#include "platform/files/resource_file.h"
#include "platform/texts.h"
#include "platform/windows/alerts.h"

using platform::FilePath;
using platform::ResourceFile;

namespace {

constexpr int32_t kSettingsVersion = 0x0D000401;
constexpr size_t kSignaturePlace = 0, kWriterPlace = 4, kOldestReaderPlace = 8, kHeaderSize = 12;
constexpr size_t kGeneralBlockSize = 972;
constexpr int kUnsavedSettingsAlert = 29110;

// Beside each block of single values stands one of this type, with a byte that is set for each place that was
// written. So a setting that the writer didn't know gets its default, not the 0 that fills the gaps.
constexpr uint32_t kWrittenPlacesType = file_type("TPRW");

using Values = std::map<uint16_t, Preference>;  // by their places

// Filled before main(), from files whose order nobody knows.
struct Registry {
    std::map<int16_t, Values> values;
    std::vector<PreferenceBlock> blocks;
};

Registry& registry() {
    static Registry the_registry;
    return the_registry;
}

// One beside the program is used in place of the person's own.
FilePath settings_file() {
    const FilePath name = platform::text(10201, 1);
    std::error_code error;
    const FilePath beside = platform::program_folder() / name;
    return std::filesystem::exists(beside, error) ? beside : platform::settings_folder() / name;
}

// Without the blocks that are damaged. An error tells that there may be more in the file than was read.
std::error_code read_settings(ResourceFile& file) {
    const std::error_code error = file.read(settings_file());
    return error == platform::kDamagedBlocks ? std::error_code() : error;
}

ResourceFile stored_settings() {
    ResourceFile file;
    read_settings(file);
    return file;
}

std::string header() {
    std::string bytes;
    PutNumberInBlock(bytes, kSignaturePlace, int32_t(kProgramCreator), 4);
    PutNumberInBlock(bytes, kWriterPlace, kSettingsVersion, 4);
    PutNumberInBlock(bytes, kOldestReaderPlace, kSettingsVersion, 4);
    return bytes;
}

bool has_our_header(std::string_view block) {
    return block.size() >= kHeaderSize &&
           NumberInBlock(block, kSignaturePlace, 4) == int32_t(kProgramCreator) &&
           NumberInBlock(block, kOldestReaderPlace, 4) <= kSettingsVersion;
}

void load_values(const ResourceFile& file, int16_t number, const Values& values) {
    std::string_view block = file.get(kPreferenceType, number);
    if (!has_our_header(block)) block = {};
    const std::string_view written = file.get(kWrittenPlacesType, number);
    for (const auto& [place, value] : values) {
        const int32_t stored = NumberInBlock(block, place, value.bytes);
        const bool present = size_t(place + value.bytes) <= block.size() &&
                             (written.empty() || NumberInBlock(written, place, 1) != 0);
        value.set(present && stored >= value.lowest && stored <= value.highest ? stored : value.initial);
    }
}

void save_values(ResourceFile& file, int16_t number, const Values& values) {
    std::string block = header(), written;
    if (number == kGeneralBlock) block.resize(kGeneralBlockSize);
    for (const auto& [place, value] : values) {
        PutNumberInBlock(block, place, value.get(), value.bytes);
        PutNumberInBlock(written, place, 1, 1);
    }
    file.put(kPreferenceType, number, block);
    file.put(kWrittenPlacesType, number, written);
}

void load_block(const ResourceFile& file, const PreferenceBlock& block) {
    std::string_view bytes = file.get(block.type, block.number);
    if (block.headed) bytes = has_our_header(bytes) ? bytes.substr(kHeaderSize) : std::string_view();
    block.set(block.size == 0 || bytes.size() == block.size ? bytes : std::string_view());
}

void save_block(ResourceFile& file, const PreferenceBlock& block) {
    if (const std::optional<std::string> bytes = block.get())
        file.put(block.type, block.number, block.headed ? header() + *bytes : *bytes);
    else
        file.remove(block.type, block.number);
}

// What the change doesn't touch stays as it is in the file.
std::error_code change_settings(const std::function<void(ResourceFile&)>& change) {
    ResourceFile before;
    if (const std::error_code error = read_settings(before)) return error;
    ResourceFile file = before;
    change(file);
    return file == before ? std::error_code() : file.write(settings_file());
}

const StartUpStep kLoading(Stage::kSettings, InitProgramOptions);

}  // namespace

Preference Preference::wide() const {
    Preference changed = *this;
    changed.bytes = 4;
    return changed;
}

Preference Preference::narrow() const {
    Preference changed = *this;
    changed.bytes = 1;
    return changed;
}

Preference Preference::in_block(int16_t number) const {
    Preference changed = *this;
    changed.block = number;
    return changed;
}

Preference Preference::within(int32_t least, int32_t most) const {
    Preference changed = *this;
    changed.lowest = least;
    changed.highest = most;
    return changed;
}

Preferences::Preferences(std::initializer_list<Preference> values) {
    for (const Preference& value : values) {
        if (registry().values[value.block].emplace(value.place, value).second) continue;
        std::fprintf(stderr, "Place %d of block %d is registered twice.\n", value.place, value.block);
        std::abort();
    }
}

// The path runs to the block's end: its length byte can't count the longest ones.
PreferenceBlock PathBlock(int16_t number, FilePath& path) {
    constexpr int kVersion = 1;
    constexpr size_t kLengthPlace = 70, kPathPlace = 71;
    const auto get = [&path]() -> std::optional<std::string> {
        if (path.empty()) return std::nullopt;
        std::string block;
        PutNumberInBlock(block, 0, kVersion);
        PutNumberInBlock(block, kLengthPlace, int32_t(std::min<size_t>(path.native().size(), UINT8_MAX)), 1);
        return block + path.native();
    };
    const auto set = [&path](std::string_view block) {
        const bool sound = block.size() > kPathPlace && NumberInBlock(block, 0) == kVersion &&
                           block[kPathPlace] == '/' && block.find('\0', kPathPlace) == block.npos;
        path = sound ? block.substr(kPathPlace) : std::string_view();
    };
    return {.number = number, .get = get, .set = set};
}

PreferenceBlocks::PreferenceBlocks(std::initializer_list<PreferenceBlock> blocks) {
    registry().blocks.insert(registry().blocks.end(), blocks);
}

void InitProgramOptions() {
    const ResourceFile file = stored_settings();
    for (const auto& [number, values] : registry().values) load_values(file, number, values);
    for (const PreferenceBlock& block : registry().blocks) load_block(file, block);
}

bool SaveProgramOptions() {
    const std::error_code error = change_settings([](ResourceFile& file) {
        for (const auto& [number, values] : registry().values) save_values(file, number, values);
        for (const PreferenceBlock& block : registry().blocks) save_block(file, block);
    });
    if (error)
        platform::show_alert(
            platform::alert(kUnsavedSettingsAlert, {settings_file().string(), error.message()}));
    return !error;
}

std::string LoadPreferenceEntry(uint32_t type, int16_t number) {
    return std::string(stored_settings().get(type, number));
}

bool SavePreferenceEntries(const std::vector<PreferenceEntry>& entries) {
    return !change_settings([&entries](ResourceFile& file) {
        for (const PreferenceEntry& entry : entries)
            entry.bytes.empty() ? file.remove(entry.type, entry.number)
                                : file.put(entry.type, entry.number, entry.bytes);
    });
}

int32_t NumberInBlock(std::string_view block, size_t place, size_t bytes) {
    if (place + bytes > block.size()) return 0;
    uint32_t value = 0;
    for (const char byte : block.substr(place, bytes)) value = value << 8 | uint8_t(byte);
    return bytes == 2 ? int16_t(value) : int32_t(value);
}

void PutNumberInBlock(std::string& block, size_t place, int32_t value, size_t bytes) {
    block.resize(std::max(block.size(), place + bytes));
    for (size_t i = bytes; i-- > 0; value >>= 8) block[place + i] = char(value);
}
