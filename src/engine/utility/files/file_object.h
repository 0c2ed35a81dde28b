#pragma once

#include <algorithm>
#include <concepts>
#include <cstdint>
#include <functional>
#include <memory>
#include <string>
#include <string_view>

#include "engine/records/file_kinds.h"
#include "engine/utility/errors.h"
#include "platform/files/files.h"

enum EFILE_MODE : int32_t {
    EFILE_READ = 0,
    EFILE_WRITE = 1,  // both forms of writing begin with an empty file, created when missing
    EFILE_READ_WRITE = 2,
};

enum COPY_EFILE_MODE : int32_t { COPY_BOTH_FORKS = 0, COPY_DATA_FORK = 1, COPY_RESOURCE_FORK = 2 };

// A file that the engine reads or writes in small pieces: a name, what is known about the contents, and,
// while it is open, a position and a buffer. A copy of an object is closed.
//
// Besides its bytes (the data fork) a file in the process's temporary folder can have a second stream, the
// resource fork, as another file beside it. All other files have an empty one that can't be written.
class ORVENAFILE {
public:
    static constexpr int32_t kBufferSize = 24576;  // longer transfers go to the file directly

    ORVENAFILE() = default;
    explicit ORVENAFILE(const FSSpec& path) { SetFSSpec(path); }

    // What the readers of files find out and callers ask for.
    EFILE_TYPE kind = kNoFileKind;
    ORVENA_ERROR error = 0;  // the last failure that no caller has cleared
    uint32_t version = 0;    // of the file's format
    int16_t platform = -1;   // 1 Mac, 2 Windows: where the file was saved; -1 unknown
    int16_t application = -1;
    bool swapped = false;   // the file's numbers are in the other byte order
    bool checkbox = false;  // the box of the dialog that chose the file was not ticked
    uint32_t creator = 0;   // four characters each; how the file is written follows from its type
    uint32_t type = 0;
    int16_t system_error = 0;  // what the system said to the last call for this file

    EFILE_TYPE GetEfileType() const { return kind; }
    // Back to the state of a new object.
    void Clear() { *this = ORVENAFILE(); }

    // The name. A name never leads out of its folder: a slash in it becomes a hyphen.
    void SetFSSpec(const FSSpec& path);
    void SetFSSpec(const FolderSpec& folder, std::string_view name);
    void SetFileName(std::string_view name);
    void ClearOrvenaFileName() { name_.clear(); }
    const std::string& CopyFileName() const { return name_; }
    int32_t GetPathNameLen() const { return static_cast<int32_t>(name_.size()); }
    // False when the object has no folder, as a file that was never saved.
    bool GetInitialFolder(FolderSpec& folder) const;
    // The path; 0, or kFileNotFound for a file that doesn't exist or has no name or folder.
    int16_t GetFSSpec(FSSpec& path) const;
    // The path; empty without a name or a folder.
    FSSpec GetFullPath() const;
    // Whether it has a name; or, unless that is enough, whether the file exists.
    bool IsSpecified(bool name_is_enough) const;
    bool OrvenaFileExists() const { return IsSpecified(false); }
    // Whether the file exists but this user can't write it.
    bool OrvenaFileIsLocked() const;
    // Whether both name the same file.
    static bool CompareOrvenaFile(const ORVENAFILE& a, const ORVENAFILE& b);

    // Bytes. All answer 0 or an engine error.
    ORVENA_ERROR OpenOrvenaFile(EFILE_MODE mode);
    ORVENA_ERROR OpenOrvenaFileFork(EFILE_MODE mode, bool data_fork);
    // Writes what the buffer still holds; only this tells whether all bytes arrived.
    ORVENA_ERROR CloseOrvenaFile();
    bool IsOpen() const { return open_.fork != nullptr; }
    // kFileEnded when fewer bytes than asked for were left; `delivered` says how many came.
    ORVENA_ERROR ReadOrvenaFileBuf(void* to, int32_t count, int32_t* delivered = nullptr);
    ORVENA_ERROR WriteOrvenaFileBuf(const void* from, int32_t count);
    ORVENA_ERROR WriteOrvenaFileByte(char byte) { return WriteOrvenaFileBuf(&byte, 1); }
    // Numbers in the file's own byte order, which `swapped` tells.
    template <std::integral Number>
    ORVENA_ERROR ReadNumber(Number& value) {
        const ORVENA_ERROR failure = ReadOrvenaFileBuf(&value, sizeof value);
        if (swapped) reverse_bytes(value);
        return failure;
    }
    template <std::integral Number>
    ORVENA_ERROR WriteNumber(Number value) {
        if (swapped) reverse_bytes(value);
        return WriteOrvenaFileBuf(&value, sizeof value);
    }

    int32_t GetOrvenaFilePos();
    ORVENA_ERROR GetOrvenaFilePos(int32_t& position);
    // Beyond the end only while writing; the gap then reads as zeros.
    ORVENA_ERROR SetOrvenaFilePos(int32_t position);
    ORVENA_ERROR GetOrvenaFileLen(int32_t& length) const;
    ORVENA_ERROR SetOrvenaFileLen(int32_t length);
    ORVENA_ERROR SetOrvenaFileLen() { return SetOrvenaFileLen(position_); }
    bool IsEndOfFile() const { return position_ == length_; }

    // The file as a whole.
    ORVENA_ERROR CreateOrvenaFile();  // fails when it exists
    ORVENA_ERROR DeleteOrvenaFile();
    // Gives `file` the name of the other object, which must be free.
    static ORVENA_ERROR RenameOrvenaFile(ORVENAFILE& file, const ORVENAFILE& renamed);
    // The target stays as it was until its new bytes are complete. `skip_same`: copying a file to itself does
    // nothing; `copy_kind`: the target takes over the source's kind.
    static ORVENA_ERROR CopyOrvenaFile(ORVENAFILE& source, ORVENAFILE& target, COPY_EFILE_MODE mode,
                                       bool skip_same, bool copy_kind);
    static ORVENA_ERROR CopyOrvenaFileFork(ORVENAFILE& source, ORVENAFILE& target, bool data_fork);
    // Gives it new bytes, which `write` puts into an open file of the same kind. The old ones stay until the
    // new file is whole and `check` agrees. After a failure the object tells why.
    ORVENA_ERROR ReplaceOrvenaFile(const std::function<ORVENA_ERROR(ORVENAFILE& next)>& write,
                                   const platform::Replacement::Check& check = {});
    // A name in the process's temporary folder that was never given before.
    ORVENA_ERROR GetOrvenaTempFileName();
    ORVENA_ERROR CreateOrvenaTempFile();

private:
    template <class Number>
    static void reverse_bytes(Number& value) {
        char* bytes = reinterpret_cast<char*>(&value);
        std::reverse(bytes, bytes + sizeof value);
    }

    struct Fork;
    struct OpenFork {  // a copy is closed
        OpenFork();
        OpenFork(const OpenFork&);
        OpenFork(OpenFork&&) noexcept;
        OpenFork& operator=(OpenFork) noexcept;
        ~OpenFork();
        std::unique_ptr<Fork> fork;
    };

    // Stores why the system refused and answers `failure`; 0 when it didn't.
    ORVENA_ERROR result(const std::error_code& said, ORVENA_ERROR failure);

    FolderSpec folder_;
    std::string name_;
    OpenFork open_;
    int32_t position_ = 0;
    int32_t length_ = 0;  // with the bytes that are still in the buffer
    EFILE_MODE mode_ = EFILE_READ;
};

// Names a file and what it is: by the given creator and type, or, when asked to look, by its contents. False
// when it can't be looked at.
bool SetOrvenaFileInfoFromFSSpec(ORVENAFILE& file, const FSSpec& path, bool look, uint32_t creator,
                                 uint32_t type);
