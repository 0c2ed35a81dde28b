#include "engine/utility/files/file_types.h"

#include <string_view>

#include "engine/utility/files/file_names.h"
#include "engine/utility/texts/texts.h"

namespace {

constexpr int kFileTypeNames = 999;  // the text list

struct KnownType {
    uint32_t type;
    int description;  // index in the text list
    uint32_t extensions[3];
};

constexpr KnownType kKnownTypes[] = {
    {file_type("TMX3"), 1, {file_type("tqs "), file_type("ttm "), file_type("twm ")}},
    {file_type("OXF3"), 2, {file_type("oxf ")}},
    {file_type("Midi"), 3, {file_type("mid "), file_type("midi")}},
    {file_type("PLY3"), 4, {file_type("tqp ")}},
    {file_type("LIB3"), 5, {file_type("tql ")}},
    {file_type("TQN3"), 7, {file_type("tqn ")}},
    {file_type("TCP3"), 9, {file_type("tqc ")}},
    {file_type("TEXT"), 10, {file_type("txt ")}},
    {kAllFiles, 11, {}},
    {file_type("TIFF"), 12, {file_type("tif "), file_type("tiff")}},
    {file_type("EPSF"), 13, {file_type("eps "), file_type("epsf")}},
    {file_type("PICT"), 18, {file_type("pct "), file_type("pict")}},
    {kAllReadableFiles, 19, {}},
    {file_type("fan "), 20, {file_type("fan ")}},
    {file_type("LSN3"), 22, {file_type("lsn ")}},
    {file_type("TkM3"), 24, {file_type("tkm ")}},
    {file_type("TPA3"), 25, {file_type("tpa ")}},
    {file_type("WAVE"), 26, {file_type("wav ")}},
    {file_type("MP3 "), 27, {file_type("mp3 ")}},
    {file_type("AIFF"), 28, {file_type("aif "), file_type("aiff")}},
    {file_type("XML3"), 37, {file_type("xml ")}},
    {file_type("MooV"), 38, {file_type("mov "), file_type("mp4 ")}},
};

// Contents that name themselves. A binary file of ours can be of several types: its extension tells, or it
// is taken for a document.
constexpr struct {
    std::string_view text;
    uint32_t type;
} kFirstBytes[] = {
    {"ORVENA T", file_type("OXF3")},
    {"ORVENA t", file_type("OXF3")},
    {"TAMSOR PERFORMANCE ASSESSMENT", file_type("TPA3")},
    {"MThd", file_type("Midi")},
    {"[Lesson ", file_type("LSN3")},
    {std::string_view("II*\0", 4), file_type("TIFF")},
    {std::string_view("MM\0*", 4), file_type("TIFF")},
};

uint32_t type_of_extension(uint32_t extension) {
    for (const KnownType& known : kKnownTypes)
        for (const uint32_t its : known.extensions)
            if (ExtensionsMatch(its, extension)) return known.type;
    return 0;
}

}  // namespace

int32_t CountTypeGroups(const FileTypeInfo* types, int32_t count) {
    int32_t groups = 0;
    for (int32_t i = 0; i < count; ++i)
        if (i == 0 || types[i].group != types[i - 1].group) ++groups;
    return groups;
}

std::vector<std::string> extensions_of(const FileTypeInfo& type) {
    std::vector<uint32_t> codes = {type.extension};
    for (const KnownType& known : kKnownTypes)
        if (type.extension == 0 && known.type == type.type)
            codes.assign(std::begin(known.extensions), std::end(known.extensions));
    std::vector<std::string> extensions;
    for (const uint32_t code : codes) {
        std::string extension;
        for (int shift = 24; shift >= 0; shift -= 8)
            if (const char c = static_cast<char>(code >> shift); c != ' ' && c != 0)
                extension += c >= 'A' && c <= 'Z' ? static_cast<char>(c + 32) : c;
        if (!extension.empty()) extensions.push_back(extension);
    }
    return extensions;
}

std::string GetFileDescriptionPString(uint32_t type) {
    for (const KnownType& known : kKnownTypes)
        if (known.type == type) return HardGetString(text_id(kFileTypeNames, known.description));
    return {};
}

std::string GetFileDescriptionPString(const FileTypeInfo& type) {
    std::string name;
    if (type.description > 0) name = HardGetString(text_id(kFileTypeNames, type.description));
    if (name.empty()) name = GetFileDescriptionPString(type.type);
    if (name.empty()) {
        name = "'    '";
        for (int i = 0; i < 4; ++i)
            name[static_cast<size_t>(1 + i)] = static_cast<char>(type.type >> (24 - 8 * i));
    }
    return name;
}

uint32_t FSGetFileFDType(const FSRef& file) {
    char bytes[32];
    size_t count = 0;
    platform::File contents;
    if (contents.open(file, platform::OpenMode::kRead) || contents.read(0, bytes, sizeof bytes, count))
        return 0;
    const std::string_view begins(bytes, count);
    for (const auto& [text, type] : kFirstBytes)
        if (begins.starts_with(text)) return type;
    const uint32_t type = type_of_extension(FindExtensionAsOSType(file.filename().string()));
    return type == 0 && begins.starts_with("ORVENA B") ? file_type("TMX3") : type;
}
