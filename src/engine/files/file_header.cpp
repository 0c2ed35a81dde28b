#include "engine/files/file_header.h"

#include <algorithm>
#include <cstring>

#include "engine/files/file_kind.h"
#include "engine/files/version_text.h"
#include "engine/graphics/asks.h"
#include "engine/records/tags.h"
#include "engine/store/caret_commands.h"
#include "engine/store/tables/arrays.h"
#include "engine/text/asks.h"
#include "engine/text/file_info.h"
#include "engine/utility/files/byte_order.h"
#include "engine/utility/files/file_object.h"
#include "engine/utility/texts/texts.h"
#include "platform/texts.h"
#include "texts/10014-who-saved-a-file.h"
#include "texts/10201-program.h"

namespace {

constexpr int kInformationTexts = 10014;  // the text list

// Letters in files are no texts: translations must leave them alone.
constexpr char kOurApplication[] = "TQL", kOurPlatform[] = "MAC", kWindows[] = "WIN";
constexpr struct {
    std::string_view letters;
    int16_t application;
} kApplications[] = {
    {kOurApplication, kThisProgram},
    {"TMX", kThisProgram},
    {"TQC", 4},
    {"TQV", 6},
    {"TQK", 7},
    {"TQS", 8},
    {"TQP", 14},
};

// Where the size stands in a file, and in the fields what follows it.
constexpr int kSizeOffset = offsetof(FileHeaderFields, flags);
constexpr int kRestSize = sizeof(FileHeaderFields) - kSizeOffset;
static_assert(kSizeOffset + 2 + kRestSize == OrvenaFileHeader::kFixedSize);

// The document keeps its header in records of this tag, under these numbers.
constexpr uint16_t kFieldsNumber = 1, kDescriptionNumber = 2;

template <size_t kSize>
void set_text(char (&field)[kSize], std::string_view text) {
    std::memset(field, 0, kSize);
    text.copy(field, kSize);
}

template <size_t kSize>
std::string_view text_of(const char (&field)[kSize]) {
    return {field, std::find(field, field + kSize, '\0')};
}

void reverse_versions(FileHeaderFields& fields) {
    for (EFILEVERSIONINFO& version : fields.versions) {
        version.compatibility = reversed_bytes<uint32_t>(version.compatibility);
        version.program_version = reversed_bytes<uint32_t>(version.program_version);
        version.file_version = reversed_bytes<uint32_t>(version.file_version);
    }
}

void stamp(EFILEVERSIONINFO& record) {
    record.date = GetCurrentOrvenaDate();
    record.compatibility = kCurrentFileVersion;
    set_text(record.application, kOurApplication);
    set_text(record.platform, kOurPlatform);
    record.program_version = kCurrentProgramVersion;
    record.file_version = kCurrentFileVersion;
    record.region = 0;
}

}  // namespace

// ---- in files

ORVENA_ERROR OrvenaFileHeader::ReadOrvenaFileHeader(ORVENAFILE& file) {
    char* const bytes = reinterpret_cast<char*>(static_cast<FileHeaderFields*>(this));
    int16_t size = 0;
    file.swapped = false;
    ORVENA_ERROR error = file.SetOrvenaFilePos(0);
    if (!error) error = file.ReadOrvenaFileBuf(bytes, kSizeOffset);
    if (!error) error = file.ReadNumber(size);
    if (!error) error = file.ReadOrvenaFileBuf(bytes + kSizeOffset, kRestSize);
    if (error) return error;
    if (flags & kBigEndian) {
        file.swapped = true;
        size = reversed_bytes(size);
        reverse_versions(*this);
    }
    if (size < kFixedSize) return kFileDamaged;

    std::string text(static_cast<size_t>(size - kFixedSize), '\0');
    if ((error = file.ReadOrvenaFileBuf(text.data(), static_cast<int32_t>(text.size())))) return error;
    SetDescription(text.c_str());
    file.version = versions[kLastSavedRecord].file_version;
    file.application = GetApplication(kLastSavedRecord);
    file.platform = GetPlatform(kLastSavedRecord);
    return 0;
}

ORVENA_ERROR OrvenaFileHeader::WriteOrvenaFileHeader(ORVENAFILE& file) const {
    FileHeaderFields fields = *this;
    fields.flags = static_cast<uint8_t>(file.swapped ? flags | kBigEndian : flags & ~kBigEndian);
    if (file.swapped) reverse_versions(fields);
    const char* const bytes = reinterpret_cast<const char*>(&fields);
    std::string text = description_;
    text.resize(static_cast<size_t>(GetHeaderSize() - kFixedSize));
    ORVENA_ERROR error = file.SetOrvenaFilePos(0);
    if (!error) error = file.WriteOrvenaFileBuf(bytes, kSizeOffset);
    if (!error) error = file.WriteNumber(static_cast<int16_t>(GetHeaderSize()));
    if (!error) error = file.WriteOrvenaFileBuf(bytes + kSizeOffset, kRestSize);
    if (!error) error = file.WriteOrvenaFileBuf(text.data(), static_cast<int32_t>(text.size()));
    return error;
}

ORVENA_ERROR OrvenaFileHeader::WriteNewOrvenaFileHeader(ORVENAFILE& file, uint32_t file_version) {
    *this = OrvenaFileHeader();
    file.swapped = false;  // it may have been read before
    UpdateOrvenaFileHeader(true, kDocumentFile);
    UpdateOrvenaFileHeader(false, kDocumentFile);
    versions[kLastSavedRecord].file_version = file_version;
    return WriteOrvenaFileHeader(file);
}

ORVENA_ERROR read_file_header(ORVENAFILE& file) { return OrvenaFileHeader().ReadOrvenaFileHeader(file); }
ORVENA_ERROR write_file_header(ORVENAFILE& file, uint32_t version) {
    return OrvenaFileHeader().WriteNewOrvenaFileHeader(file, version);
}

int32_t OrvenaFileHeader::GetHeaderSize() const {
    const int32_t needed = kFixedSize + static_cast<int32_t>(description_.size()) + 1;
    return std::max(needed, kSmallestSize);
}

void OrvenaFileHeader::UpdateOrvenaFileHeader(bool created, EFILE_TYPE kind) {
    set_text(identification, GetOrvenaFileHeaderString(kind));
    set_text(program, HardGetString(kProgramName));
    flags = static_cast<uint8_t>((flags & ~kBigEndian) | kChecked);
    stamp(versions[created ? kCreatedRecord : kLastSavedRecord]);
}

// ---- in the document

void OrvenaFileHeader::GetOrvenaFileHeader() {
    FileHeaderFields fields;
    if (LoadArrayFromOthers(kFileHeaderTag, kFieldsNumber, 0, &fields, sizeof fields) < sizeof fields) {
        UpdateOrvenaFileHeader(true, kDocumentFile);
        return;
    }
    static_cast<FileHeaderFields&>(*this) = fields;
    if (const std::string text = LoadStringFromOthers(kFileHeaderTag, kDescriptionNumber, 0); !text.empty())
        SetDescription(text);
}

void OrvenaFileHeader::SaveOrvenaFileHeader() const {
    const FileHeaderFields& fields = *this;
    SaveArrayToOthers(kFileHeaderTag, kFieldsNumber, 0, &fields, sizeof fields);
    SaveStringToOthers(kFileHeaderTag, kDescriptionNumber, 0, description_);
}

void OrvenaFileHeader::ConvertFileInfoText() {
    constexpr int32_t kMostDescriptionTaken = 4095;
    set_text(title, GetFileInfoStringStripped(kCaretTitle, sizeof title - 1));
    set_text(composer, GetFileInfoStringStripped(kCaretComposer, sizeof composer - 1));
    set_text(copyright, GetFileInfoStringStripped(kCaretCopyright, sizeof copyright - 1));
    SetDescription(GetFileInfoStringStripped(kCaretDescription, kMostDescriptionTaken));
}

void OrvenaFileHeader::SetDescription(std::string_view text) {
    description_ = text.substr(0, kMostDescription);
}

// ---- what it tells

void OrvenaFileHeader::SetTextEncoding(TEXT_ENCODING text_encoding) {
    flags |= kEncodingKnown;
    if (text_encoding == kWindowsEncoding)
        encoding &= 0xFE;
    else if (text_encoding == kMacEncoding)
        encoding |= 1;
    else
        flags &= static_cast<uint8_t>(~kEncodingKnown);
}

TEXT_ENCODING OrvenaFileHeader::GetTextEncoding() const {
    if (!(flags & kEncodingKnown)) return kUnknownEncoding;
    return encoding & 1 ? kMacEncoding : kWindowsEncoding;
}

int16_t OrvenaFileHeader::GetDefaultView() const {
    const int view = flags & kDefaultView;
    return view == kFirstView ? 0 : view == kSecondView ? 1 : -1;
}

int16_t OrvenaFileHeader::GetApplication(VersionRecord record) const {
    for (const auto& row : kApplications)
        if (text_of(versions[record].application) == row.letters) return row.application;
    return -1;
}

int16_t OrvenaFileHeader::GetPlatform(VersionRecord record) const {
    const std::string_view letters = text_of(versions[record].platform);
    return letters == kOurPlatform ? kMacPlatform : letters == kWindows ? kWindowsPlatform : -1;
}

std::string OrvenaFileHeader::CreateDocumentInformationString(VersionRecord record) const {
    return ::CreateDocumentInformationString(GetPlatform(record), GetApplication(record),
                                             versions[record].program_version);
}

std::string CreateDocumentInformationString(int16_t platform, int16_t application, uint32_t program_version) {
    constexpr uint32_t kNewName = 0x08000000;
    const std::string unknown = HardGetString(kUnknownProgram);
    if (platform == -1 && application == -1 && program_version == 0) return unknown;

    const auto name = [&] {
        switch (application) {
            case kThisProgram:
                return HardGetString(kFullEdition);
            case 4:
                return program_version < kNewName ? HardGetString(kCompactEdition)
                                                  : HardGetString(kSmallEdition);
            case 6:
                return HardGetString(kViewerEdition);
            case 7:
                return HardGetString(kClassroomEdition);
            case 8:
                return HardGetString(kStarterEdition);
            case 14:
                return HardGetString(kPracticeEdition);
        }
        return unknown;
    };
    const std::string system = platform == kMacPlatform       ? HardGetString(kMacOrLinux)
                               : platform == kWindowsPlatform ? HardGetString(kWindowsSystem)
                                                              : HardGetString(kUnknownSystem);
    const std::string version =
        program_version ? FormatVersionComplete(program_version, platform, application) : unknown;
    return platform::fill_text(HardGetString(kSavedByProgram), {name(), version, system});
}

std::string FormatOrvenaFileModifiedDate(EDATEFORM form) {
    OrvenaFileHeader header;
    header.GetOrvenaFileHeader();
    return FormatOrvenaDate(header.versions[kLastSavedRecord].date, form);
}
