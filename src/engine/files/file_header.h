#pragma once

#include <cstdint>
#include <string>
#include <string_view>

#include "engine/records/file_kinds.h"
#include "engine/utility/errors.h"
#include "engine/utility/texts/local_forms.h"

class ORVENAFILE;

// Versions are words: release, minor release, stage and build, a byte each.
constexpr uint32_t kCurrentFileVersion = 0x0D000003;
constexpr uint32_t kCurrentProgramVersion = 0x0D000401;

enum TEXT_ENCODING : int16_t { kUnknownEncoding = -1, kWindowsEncoding = 0, kMacEncoding = 1 };

// A version as records hold it, where it can lie at any even place.
class VersionWord {
public:
    constexpr VersionWord(uint32_t version = 0)
        : low_(static_cast<uint16_t>(version)), high_(static_cast<uint16_t>(version >> 16)) {}
    constexpr operator uint32_t() const { return uint32_t{high_} << 16 | low_; }

private:
    uint16_t low_, high_;
};

// Who wrote a file, when, and in which form. Lies like this in the file.
struct EFILEVERSIONINFO {
    OrvenaDate date;
    uint8_t reserved[3] = {};
    VersionWord compatibility;
    char application[4] = {};  // three letters and a zero
    char platform[4] = {};
    VersionWord program_version;
    VersionWord file_version;  // decides whether and how the file can be read
    uint8_t region = 0;
    uint8_t reserved_too[11] = {};
};
static_assert(sizeof(EFILEVERSIONINFO) == 38);

enum VersionRecord : int16_t { kCreatedRecord = 0, kLastSavedRecord = 1, kCarriedRecord = 2 };

// The header's fields of fixed length, as the document's own records keep them. In a file the header's size
// stands between `program` and `flags`, and the description follows.
struct FileHeaderFields {
    enum Flags : uint8_t {
        kBigEndian = 0x01,
        kChecked = 0x02,  // the document has passed the integrity check
        kEncodingKnown = 0x04,
        kDefaultView = 0x18,
        kFirstView = 0x08,
        kSecondView = 0x10,
    };

    char identification[32] = {};
    char program[64] = {};
    uint8_t flags = kEncodingKnown;
    uint8_t encoding = kMacEncoding;
    uint16_t reserved = 0;
    EFILEVERSIONINFO versions[3];
    char title[64] = {};  // these texts are full, or end at their zero
    char composer[32] = {};
    char copyright[64] = {};
};
static_assert(sizeof(FileHeaderFields) == 374);

// What every binary file of the engine begins with.
class OrvenaFileHeader : public FileHeaderFields {
public:
    static constexpr int kFixedSize = 376;  // in a file, up to the description
    static constexpr int kSmallestSize = 512;
    static constexpr size_t kMostDescription = 0x7FFF - kFixedSize - 1;

    // Reads it from the start of an open file and leaves the file behind it. The file object then knows its
    // byte order, its version and who saved it.
    ORVENA_ERROR ReadOrvenaFileHeader(ORVENAFILE& file);
    ORVENA_ERROR WriteOrvenaFileHeader(ORVENAFILE& file) const;
    // Writes a new header for the file's kind, with this program as its writer.
    ORVENA_ERROR WriteNewOrvenaFileHeader(ORVENAFILE& file, uint32_t file_version);
    int32_t GetHeaderSize() const;

    // Names this program as the one that created the file, or that saved it last.
    void UpdateOrvenaFileHeader(bool created, EFILE_TYPE kind);

    // The header of the current document. One that has none yet was created by this program; the encoding
    // that was set before then stays.
    void GetOrvenaFileHeader();
    void SaveOrvenaFileHeader() const;
    // Takes title, composer, copyright and description from the document's file information.
    void ConvertFileInfoText();

    const std::string& description() const { return description_; }
    void SetDescription(std::string_view text);

    // What the document's texts are written in.
    void SetTextEncoding(TEXT_ENCODING encoding);
    TEXT_ENCODING GetTextEncoding() const;
    // The view that the document opens in: 0, 1, or -1 when the file doesn't say.
    int16_t GetDefaultView() const;
    // Codes of version_text.h, or -1.
    int16_t GetApplication(VersionRecord record) const;
    int16_t GetPlatform(VersionRecord record) const;
    // "Tamsor Quillet R13.r1, Mac"
    std::string CreateDocumentInformationString(VersionRecord record) const;

private:
    std::string description_;
};

std::string CreateDocumentInformationString(int16_t platform, int16_t application, uint32_t program_version);
