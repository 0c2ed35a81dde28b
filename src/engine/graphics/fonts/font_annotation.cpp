#include "engine/graphics/fonts/font_annotation.h"

#include <algorithm>
#include <cstring>
#include <system_error>

#include "engine/graphics/asks.h"
#include "engine/graphics/fonts/font_metrics.h"
#include "platform/drawing/fonts.h"
#include "platform/files/resources.h"

namespace {

constexpr int16_t kSegment = 14, kNameRecord = 1, kCharacterRecord = 2;
constexpr int16_t kNameField = 32, kNameLength = 36, kCharacterLength = 30;
constexpr int32_t kSegmentHead = 6, kRecordHead = 4;
constexpr uint32_t kWrittenVersion = 0x06000107, kFirstUnknownVersion = 0x07000211;

// Numbers from bytes that may be in the other byte order. Past the end it reads zeros, and knows it.
struct Reader {
    std::string_view left;
    bool swapped;
    bool ended = false;

    template <class Number>
    Number take() {
        Number value = 0;
        if (left.size() < sizeof value) {
            ended = true;
            return 0;
        }
        char* bytes = reinterpret_cast<char*>(&value);
        std::copy_n(left.data(), sizeof value, bytes);
        if (swapped) std::reverse(bytes, bytes + sizeof value);
        left.remove_prefix(sizeof value);
        return value;
    }
};

template <class Number>
void put(std::string& bytes, Number value) {
    bytes.append(reinterpret_cast<const char*>(&value), sizeof value);
}

std::string lower(std::string_view text) {
    std::string result(text);
    std::ranges::transform(result, result.begin(),
                           [](char c) { return c >= 'A' && c <= 'Z' ? char(c + 32) : c; });
    return result;
}

}  // namespace

ORVENA_ERROR FontAnnotation::Read(std::string_view segment, bool swapped) {
    Reader head{segment, swapped};
    const auto type = head.take<int16_t>();
    const auto length = head.take<int32_t>();
    if (head.ended || type != kSegment || length < kSegmentHead || size_t(length) > segment.size())
        return kFileDamaged;

    FontAnnotation read;
    std::string_view records = segment.substr(kSegmentHead, length - kSegmentHead);
    while (!records.empty()) {
        Reader record{records, swapped};
        const auto kind = record.take<int16_t>();
        const auto size = record.take<int16_t>();
        if (record.ended || size < kRecordHead || size_t(size) > records.size()) return kFileDamaged;
        record.left = records.substr(kRecordHead, size - kRecordHead);
        if (kind == kNameRecord) {
            const std::string_view field = record.left.substr(0, kMostNameBytes);
            read.name = field.substr(0, field.find('\0'));
        } else if (kind == kCharacterRecord) {
            const auto code = record.take<int16_t>();
            CharAnnotation character;
            for (OFIX* value : {&character.reference_y, &character.reference_x, &character.top,
                                &character.bottom, &character.right, &character.left})
                *value = OFIX(record.take<int32_t>());
            if (record.ended || code < 0 || code > 0xFF) return kFileDamaged;
            read.characters[code] = character;
        }
        records.remove_prefix(size);
    }
    if (read.name.empty()) return kFileDamaged;  // of no font
    name = std::move(read.name);
    characters = read.characters;
    return 0;
}

std::string FontAnnotation::Write() const {
    std::string records;
    put(records, kNameRecord);
    put(records, kNameLength);
    records += name.substr(0, kMostNameBytes);
    records.resize(kNameLength);
    for (int16_t code = 0; code < int16_t(characters.size()); ++code) {
        const CharAnnotation& c = characters[code];
        if (c.IsEmpty()) continue;
        put(records, kCharacterRecord);
        put(records, kCharacterLength);
        put(records, code);
        for (OFIX value : {c.reference_y, c.reference_x, c.top, c.bottom, c.right, c.left})
            put(records, value.value);
    }
    std::string segment;
    put(segment, kSegment);
    put(segment, int32_t(kSegmentHead + records.size()));
    return segment + records;
}

ORVENA_ERROR FontAnnotation::ReadFile() {
    const auto read = [this](std::string& segment) -> ORVENA_ERROR {
        if (const ORVENA_ERROR error = read_file_header(file)) return error;
        if (file.version >= kFirstUnknownVersion) return kFileTooNew;
        int32_t length;
        if (const ORVENA_ERROR error = file.GetOrvenaFileLen(length)) return error;
        segment.resize(length - file.GetOrvenaFilePos());
        return file.ReadOrvenaFileBuf(segment.data(), int32_t(segment.size()));
    };
    std::string segment;
    ORVENA_ERROR error = file.OpenOrvenaFile(EFILE_READ);
    if (!error) error = read(segment);
    file.CloseOrvenaFile();
    return error ? error : Read(segment, file.swapped);
}

ORVENA_ERROR FontAnnotation::WriteFile() {
    const std::string segment = Write();
    // Written elsewhere first: the old file stays until the new one is complete.
    ORVENAFILE complete;
    ORVENA_ERROR error = complete.GetOrvenaTempFileName();
    if (!error) error = complete.OpenOrvenaFile(EFILE_WRITE);
    if (!error) error = write_file_header(complete, kWrittenVersion);
    if (!error) error = complete.WriteOrvenaFileBuf(segment.data(), int32_t(segment.size()));
    const ORVENA_ERROR closing = complete.CloseOrvenaFile();
    if (!error) error = closing;
    if (!error) error = ORVENAFILE::CopyOrvenaFile(complete, file, COPY_DATA_FORK, false, false);
    complete.DeleteOrvenaFile();
    file.kind = kFontAnnotationFile;
    return error;
}

FontAnnotationList::FontAnnotationList() {
    FontAnnotation own;
    own.Read(platform::resource(platform::kFontResources, platform::kMusicFontAnnotations));
    SetFontAnnotation(std::move(own));
}

void FontAnnotationList::LoadFiles(const FolderSpec& folder) {
    std::error_code error;
    for (const auto& item : std::filesystem::directory_iterator(folder, error)) {
        if (item.is_directory(error) || lower(item.path().extension().string()) != ".fan") continue;
        FontAnnotation annotation;
        annotation.file.SetFSSpec(item.path());
        if (!annotation.ReadFile()) SetFontAnnotation(std::move(annotation));
    }
}

void FontAnnotationList::SetFontAnnotation(FontAnnotation annotation) {
    std::string key = lower(annotation.name);
    fonts_[std::move(key)] = std::move(annotation);
}

const FontAnnotation* FontAnnotationList::GetFontAnnotation(std::string_view font) const {
    const auto found = fonts_.find(lower(font.substr(0, FontAnnotation::kMostNameBytes)));
    return found == fonts_.end() ? nullptr : &found->second;
}

FontAnnotationList& font_annotations() {
    static FontAnnotationList list;
    return list;
}

EFRECT GetCharBox(const CFontMetrics& font, uint16_t code, float size) {
    if (const FontAnnotation* annotation = font_annotations().GetFontAnnotation(font.font().family()))
        return GetCharBox(font, code, size, annotation->characters[code & 0xFF]);
    if (!font.names_glyphs()) return GetCharBox(font, code, size, {});
    const platform::Rect ink = font.font().with_size(size).box(font.GetGlyphIndex(code));
    return EFRECT(float(ink.left), float(-ink.top), float(ink.right), float(-ink.bottom));
}

EFRECT GetCharBox(const CFontMetrics& font, uint16_t code, float size, const CharAnnotation& annotation) {
    const float scale = size / kAnnotatedSize;
    return EFRECT(annotation.left.value * scale, font.ascent(size) + annotation.top.value * scale,
                  font.GetCharWidth(code, size) + annotation.right.value * scale,
                  annotation.bottom.value * scale - font.descent(size));
}

FontAnnotation AnnotationToEdit(std::string_view name, const CFontMetrics& font) {
    if (const FontAnnotation* known = font_annotations().GetFontAnnotation(name)) return *known;
    FontAnnotation assumed(name);
    for (uint16_t code = 0; code < assumed.characters.size(); ++code) {
        const EFRECT box = GetCharBox(font, code, kAnnotatedSize);
        const EFRECT cell = GetCharBox(font, code, kAnnotatedSize, {});
        CharAnnotation& character = assumed.characters[code];
        character.top = OFIX(box.top - cell.top);
        character.bottom = OFIX(box.bottom - cell.bottom);
        character.right = OFIX(box.right - cell.right);
        character.left = OFIX(box.left - cell.left);
    }
    return assumed;
}
