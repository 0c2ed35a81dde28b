#pragma once

#include <cstdint>
#include <cstdio>
#include <memory>
#include <string_view>
#include <system_error>

#include "engine/utility/texts/char_string.h"
#include "platform/files/files.h"

namespace Brightplay {

// How a line ended.
enum class EOL_TYPE { kEndOfFile = -1, kCR = 1, kPair = 2, kLF = 3 };

// A file by its place, and its bytes as a buffered stream. A copy names the same file and isn't open.
// What fails answers false or 0; error() tells why.
class HFile {
public:
    HFile() = default;
    explicit HFile(FSSpec file) : file_(std::move(file)) {}
    HFile(const FolderSpec& folder, std::string_view name) : file_(folder / name) {}
    HFile(const HFile& other) : file_(other.file_) {}
    HFile& operator=(const HFile& other);

    const FSSpec& GetFSSpec() const { return file_; }
    CharString GetFileName() const;
    CharString GetFullPath() const;

    bool Exists() const;
    bool FileExists() const;
    bool DirExists() const;

    bool OpenForRead();
    // Empties a file that exists.
    bool Create();
    // False when the disk didn't take all that was written.
    bool Close();
    bool IsOpen() const { return stream_ != nullptr; }

    int32_t Read(void* bytes, int32_t count);
    int32_t Write(const void* bytes, int32_t count);
    int32_t FormatWrite(const char* format, ...) __attribute__((format(printf, 2, 3)));
    // The next line without its end, whichever system wrote it; false when the file has no more.
    bool ReadLine(CharString& line, EOL_TYPE* ending = nullptr);
    // Whether nothing is left to read.
    bool IsEOF();
    // The length of the open file.
    int64_t GetEndOfFile();
    int64_t GetPosition();

    bool Delete();
    // Gives the file another name in its folder, unless it is taken; this object keeps the old name.
    bool Rename(const CharString& name);
    // Replaces this file by a copy of the other and answers its length. A copy that fails leaves this file
    // as it was.
    int64_t Copy(const HFile& source);

    const std::error_code& error() const { return error_; }

private:
    bool open(const char* mode);
    bool succeeded(const std::error_code& error);

    struct Closer {
        void operator()(std::FILE* stream) const { std::fclose(stream); }
    };
    FSSpec file_;
    std::unique_ptr<std::FILE, Closer> stream_;
    std::error_code error_;
};

}  // namespace Brightplay
