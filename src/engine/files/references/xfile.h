#pragma once

#include <memory>
#include <optional>
#include <string>
#include <string_view>

#include "engine/utility/files/file_object.h"

// What a file is to a document. Each kind keeps its references under tags of its own.
enum OthersTagSet : int32_t { kGraphicFiles = 0, kMovieFiles = 1, kAudioFiles = 2 };

struct FileReferenceTags {
    int16_t descriptor, name, alias, cache;
};
inline constexpr FileReferenceTags kFileReferenceTags[] = {
    {138, 139, 137, 2}, {284, 285, 286, 287}, {293, 294, 295, 296}};

struct FILEDESC {
    enum PathKind : int16_t { kNameOnly = 1, kNameAndAlias = 2 };

    int16_t version = 0x0100;
    int16_t pathKind = kNameAndAlias;
    uint16_t path = 0;  // the number of name and alias
    int16_t volume = 0;
    int32_t directory = 0;  // the inode of the folder
};
static_assert(sizeof(FILEDESC) == 12);

// A document's reference to a file: one that lies outside (linked), or of which the document keeps a copy
// (embedded). A file that can't be found is a state, not an error. It is looked for where it was, beside the
// document, and in the folders of music and of libraries.
//
//     const auto picture = XFile::CreateXFileFromDescriptor(graphic.fileRef, graphic.embedNumber,
//     kGraphicFiles); if (picture && picture->Open()) picture->Read(4, &first_bytes);
class XFile {
public:
    static constexpr int16_t kNotStored = -1;
    static constexpr int32_t kOpenPictureDialog = 114, kOpenAudioDialog = 140;

    // One that is for writing keeps no records. Without a dialog to open it, it is chosen in that for saving.
    XFile(int16_t descriptor, bool is_new, uint16_t embedded, EFILE_MODE mode, int32_t open_dialog,
          int32_t save_dialog, const ORVENAFILE* file, OthersTagSet set);
    // A copy is closed, and writes no records.
    XFile(const XFile& other);
    XFile& operator=(const XFile& other);

    // They answer null when the person cancels, or the records are missing.
    static std::unique_ptr<XFile> CreateXFileFromOpenDialog(int32_t dialog, bool keeps_records,
                                                            bool offer_embedding, OthersTagSet set);
    static std::unique_ptr<XFile> CreateXFileFromDescriptor(int16_t descriptor, uint16_t embedded,
                                                            OthersTagSet set);
    static std::unique_ptr<XFile> CreateMovieXFileFromEfile(const ORVENAFILE& file);
    // Some bytes of another one, as a file that can only be read.
    static std::unique_ptr<XFile> CreateXSubFile(const XFile& file, int32_t start, int32_t length);

    int16_t descriptor() const { return state_.descriptor; }
    uint16_t embedded() const { return state_.embedded; }  // the number of the document's copy; 0: linked
    EFILE_TYPE kind() const { return state_.file.kind; }   // once it was found
    const std::string& GetName() const { return state_.file.CopyFileName(); }
    bool IsMissing();  // looks for it
    // Of what is read. 0, or kFileNotFound; `reload` asks the records.
    int16_t GetFSSpec(FSSpec& path, bool reload) const;
    // The name alone while it is missing. That of the copy only if `of_embedded`.
    std::string GetFullPath(bool reload, bool of_embedded) const;

    // ---- its records

    // With `reload` those that it has are brought up to date; else a new one gets its numbers.
    void SaveRecord(bool reload, bool force);
    bool LoadRecord(bool search);
    void DeleteRecord();
    bool FindFile();
    bool GetFileType();  // whether it is there, and of a kind that the program knows

    // ---- with the person, who is told what fails

    // Asks for the file, and saves the records.
    bool GetRecord(bool any_kind, bool offer_embedding, bool propose_name);
    // Another file in its place. The caller saves the records.
    bool ChooseFile(bool offer_embedding);
    // To link, the copy is saved where the person wants it. Answers the number of the copy afterwards.
    uint16_t SetEmbedded(bool embed);

    // ---- its bytes. All fail while it isn't open.

    bool Open();  // looks for it
    void Close() { data_.CloseOrvenaFile(); }
    bool SetPos(int32_t position);
    int32_t GetPos() const { return data_.IsOpen() ? position_ : -1; }
    int32_t GetEOF() const { return length_; }
    // False when fewer were left; those are read all the same.
    bool Read(int32_t count, void* buffer);
    bool Write(int32_t count, const void* buffer);
    bool DeleteFile();
    // What stands behind the next `key` up to the end of its line, where the position then is. Nothing, and
    // the position stays, when the line doesn't end or is longer than `most`.
    std::optional<std::string> ScanFile(std::string_view key, size_t most);

private:
    const FileReferenceTags& tags() const { return kFileReferenceTags[state_.set]; }
    ORVENAFILE source() const;  // the copy, or the file outside
    bool is_for_writing() const { return state_.mode != EFILE_READ; }
    void SavePath(FILEDESC& descriptor) const;
    void LoadPath(const FILEDESC& descriptor);
    bool embed();
    bool link();

    struct Range {
        int32_t start, length;
    };
    struct {
        OthersTagSet set;
        int16_t descriptor;
        uint16_t embedded;
        int32_t openDialog, saveDialog;
        EFILE_MODE mode;
        bool isNew;
        bool missing = true;
        ORVENAFILE file = {};  // outside; an embedded one keeps its name from there
        std::optional<Range> range = {};
    } state_;
    bool keeps_records_ = false;
    ORVENAFILE data_;  // while it is open
    int32_t position_ = 0, length_ = 0;
};

bool MovieFileDescRecordExists();
bool MovieFileDataExists();  // any record of one
