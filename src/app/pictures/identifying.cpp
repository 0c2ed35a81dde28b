#include "engine/files/asks.h"
#include "engine/utility/files/file_object.h"
#include "engine/utility/files/file_types.h"

namespace {

// A copy in a document has no name that could tell.
bool has_pict_version(const ORVENAFILE& file) {
    constexpr int32_t kVersionAt = 522;
    constexpr std::string_view kFirstVersion("\x11\x01", 2), kSecondVersion("\x00\x11\x02\xFF", 4);
    ORVENAFILE reading = file;
    char bytes[4] = {};
    if (reading.OpenOrvenaFile(EFILE_READ) || reading.SetOrvenaFilePos(kVersionAt) ||
        reading.ReadOrvenaFileBuf(bytes, sizeof bytes))
        return false;
    const std::string_view version(bytes, sizeof bytes);
    return version.starts_with(kFirstVersion) || version == kSecondVersion;
}

}  // namespace

EFILE_TYPE IdentifyGraphicFile(const ORVENAFILE& file, std::string_view first_bytes) {
    constexpr std::string_view kEpsWithSections = "\xC5\xD0\xD3\xC6";
    constexpr std::string_view kLowFirstTiff("II*\0", 4), kHighFirstTiff("MM\0*", 4);
    const std::string_view text = first_bytes.substr(0, first_bytes.find('\0'));
    if (text.starts_with("%!PS-Adobe") && text.find("EPSF") != text.npos) return kEpsFile;
    if (first_bytes.starts_with(kEpsWithSections)) return kEpsFile;
    if (first_bytes.starts_with(kLowFirstTiff) || first_bytes.starts_with(kHighFirstTiff)) return kTiffFile;
    if (file.type == file_type("EPSF")) return kEpsFile;
    return file.type == file_type("PICT") || has_pict_version(file) ? kPictFile : kUnknownFile;
}
