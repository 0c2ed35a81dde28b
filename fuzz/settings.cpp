#include <zlib.h>

#include <algorithm>
#include <cstring>

#include "app/settings/command_table.h"
#include "app/shell/documents/document.h"
#include "app/shell/life/preferences.h"
#include "app/shell/life/program_options.h"
#include "engine/utility/files/file_object.h"
#include "engine/utility/files/file_types.h"
#include "fuzz/reader.h"
#include "platform/event_loop.h"
#include "support/program.h"

namespace fuzz {

// Each block of a file of settings has a check word, which is made right again: but not that of the windows'
// places, since the toolkit trusts what it saved there.
static std::string with_check_words(std::string bytes) {
    constexpr Bytes kMark = "QUILLET2";
    constexpr uint32_t kPlaces = file_type("TWin");
    for (size_t at = 0; (at = bytes.find(kMark, at)) != bytes.npos;) {
        const size_t head = at + kMark.size() + 4, data = head + 12;
        if (data > bytes.size()) break;
        const size_t next = std::min(bytes.find(kMark, data), bytes.size());
        at = next;
        if (!std::memcmp(&bytes[head], &kPlaces, sizeof kPlaces)) continue;
        const auto size = uint32_t(next - data);
        std::memcpy(&bytes[data - 4], &size, 4);
        const auto word = uint32_t(crc32_z(0, reinterpret_cast<const Bytef*>(&bytes[head]), next - head));
        std::memcpy(&bytes[head - 4], &word, 4);
    }
    return bytes;
}

static void start_with_settings(Bytes input, unsigned) {
    const std::string sound = with_check_words(std::string(input));
    program().restart([&] { platform::replace_file(platform::settings_folder() / "preferences", sound); });
    if (Document* const document = Document::OpenDocument({}, kNewFromDefaultFile)) document->Close();
    platform::run_waiting();
}

static Inputs settings() {
    NewWindowViewPercent = 120;
    SaveProgramOptions();
    return {{"changed", bytes_of(platform::settings_folder() / "preferences")}};
}

static void load_keys(Bytes input, unsigned) {
    platform::replace_file(GetKeyMapsFile(), input);
    KCCommandTable().Load(1, true);
}

static Inputs keys() {
    KCCommandTable table;
    table.LoadDefaults();
    table.Save(1);
    return {{"defaults", bytes_of(GetKeyMapsFile())}};
}

const Readers kReaders{{"settings", start_with_settings, settings}, {"keys", load_keys, keys}};

}  // namespace fuzz
