#include "engine/utility/files/hfile.h"

#include <cerrno>
#include <cstdarg>
#include <string>

namespace Brightplay {

namespace fs = std::filesystem;

HFile& HFile::operator=(const HFile& other) {
    if (this != &other) {
        Close();
        file_ = other.file_;
        error_.clear();
    }
    return *this;
}

bool HFile::succeeded(const std::error_code& error) {
    error_ = error;
    return !error;
}

CharString HFile::GetFileName() const { return file_.filename().string(); }

CharString HFile::GetFullPath() const {
    std::error_code ignored;
    return file_.empty() ? CharString() : CharString(fs::absolute(file_, ignored).string());
}

bool HFile::Exists() const {
    std::error_code ignored;
    return fs::exists(file_, ignored);
}

bool HFile::FileExists() const { return Exists() && !DirExists(); }

bool HFile::DirExists() const {
    std::error_code ignored;
    return fs::is_directory(file_, ignored);
}

bool HFile::open(const char* mode) {
    Close();
    if (DirExists()) return succeeded(std::make_error_code(std::errc::is_a_directory));
    stream_.reset(std::fopen(file_.c_str(), mode));
    return succeeded(stream_ ? std::error_code() : std::error_code(errno, std::generic_category()));
}

bool HFile::OpenForRead() { return open("rbe"); }
bool HFile::Create() { return open("w+be"); }

bool HFile::Close() {
    if (!stream_) return true;
    const bool complete = !std::ferror(stream_.get());
    if (std::fclose(stream_.release()) != 0) {
        return succeeded({errno, std::generic_category()});
    }
    return complete;
}

int32_t HFile::Read(void* bytes, int32_t count) {
    return stream_ && count > 0 ? static_cast<int32_t>(std::fread(bytes, 1, count, stream_.get())) : 0;
}

int32_t HFile::Write(const void* bytes, int32_t count) {
    if (!stream_ || count <= 0) return 0;
    const auto written = static_cast<int32_t>(std::fwrite(bytes, 1, count, stream_.get()));
    if (written < count) error_ = {errno, std::generic_category()};
    return written;
}

int32_t HFile::FormatWrite(const char* format, ...) {
    if (!stream_) return 0;
    va_list arguments;
    va_start(arguments, format);
    const int written = std::vfprintf(stream_.get(), format, arguments);
    va_end(arguments);
    if (written < 0) error_ = {errno, std::generic_category()};
    return std::max(written, 0);
}

bool HFile::ReadLine(CharString& line, EOL_TYPE* ending) {
    std::string text;
    EOL_TYPE met = EOL_TYPE::kEndOfFile;
    if (stream_) {
        int c;
        while ((c = std::getc(stream_.get())) != EOF && c != '\r' && c != '\n') text += static_cast<char>(c);
        // An end of line that ends the file counts as the end of the file.
        const int next = c == EOF ? EOF : std::getc(stream_.get());
        if (next != EOF) {
            const bool pair = next != c && (next == '\r' || next == '\n');
            if (!pair) std::ungetc(next, stream_.get());
            met = pair ? EOL_TYPE::kPair : c == '\r' ? EOL_TYPE::kCR : EOL_TYPE::kLF;
        }
    }
    if (ending) *ending = met;
    line = text;
    return met != EOL_TYPE::kEndOfFile || !line.empty();
}

bool HFile::IsEOF() { return GetPosition() >= GetEndOfFile(); }

int64_t HFile::GetPosition() { return stream_ ? ::ftello(stream_.get()) : 0; }

int64_t HFile::GetEndOfFile() {
    if (!stream_) return 0;
    const int64_t position = GetPosition();
    if (::fseeko(stream_.get(), 0, SEEK_END) != 0) return 0;
    const int64_t length = GetPosition();
    ::fseeko(stream_.get(), position, SEEK_SET);
    return length;
}

bool HFile::Delete() {
    Close();
    std::error_code error;
    if (!fs::remove(file_, error) && !error)
        error = std::make_error_code(std::errc::no_such_file_or_directory);
    return succeeded(error);
}

bool HFile::Rename(const CharString& name) {
    Close();
    const FSSpec plain = name.str();
    if (plain.empty() || plain.filename() != plain) {
        return succeeded(std::make_error_code(std::errc::invalid_argument));
    }
    return succeeded(platform::rename_file(file_, file_.parent_path() / plain));
}

int64_t HFile::Copy(const HFile& source) {
    Close();
    constexpr size_t kBlock = 65536;
    platform::File from, to;
    platform::Replacement next;
    int64_t length = 0;
    const auto copy = [&]() -> std::error_code {
        if (auto error = from.open(source.file_, platform::OpenMode::kRead)) return error;
        if (auto error = next.begin(file_)) return error;
        if (auto error = to.open(next.path(), platform::OpenMode::kRewrite)) return error;
        std::string block(kBlock, '\0');
        for (size_t got = kBlock; got == kBlock; length += static_cast<int64_t>(got)) {
            if (auto error = from.read(length, block.data(), kBlock, got)) return error;
            if (auto error = to.write(length, block.data(), got)) return error;
        }
        if (auto error = to.close()) return error;
        return next.commit();
    };
    return succeeded(copy()) ? length : 0;
}

}  // namespace Brightplay
