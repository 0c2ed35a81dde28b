#include <sys/stat.h>

#include <cstring>

#include "engine/files/file_kind.h"
#include "engine/files/references/xfile.h"
#include "engine/graphics/fonts/typed_text.h"
#include "engine/store/open_documents.h"
#include "engine/store/tables/arrays.h"
#include "engine/store/tables/graphics.h"
#include "engine/store/tables/others.h"
#include "engine/utility/asks.h"

namespace {

// An alias is its length, the low word first, and so many bytes. Ours are this mark and the path of a folder.
// Those of other systems lead nowhere here.
constexpr std::string_view kOwnAliasMark = "TQFOLDER";
constexpr size_t kAliasLengthBytes = 4, kLongestFolderPath = 4096;

void save_alias(int16_t tag, uint16_t number, const FolderSpec& folder) {
    const std::string alias = std::string(kOwnAliasMark) + folder.string();
    const uint16_t length[] = {uint16_t(alias.size()), uint16_t(alias.size() >> 16)};
    const std::string bytes = std::string(reinterpret_cast<const char*>(length), sizeof length) + alias;
    SaveArrayToOthers(tag, number, 0, bytes.data(), bytes.size());
}

// Nothing unless the alias is one of ours.
std::optional<FolderSpec> load_alias(int16_t tag, uint16_t number) {
    std::string bytes(kAliasLengthBytes + kOwnAliasMark.size() + kLongestFolderPath, '\0');
    bytes.resize(LoadArrayFromOthers(tag, number, 0, bytes.data(), bytes.size()));
    if (bytes.empty()) return {};
    uint16_t length[2];
    std::memcpy(length, bytes.data(), sizeof length);
    const std::string alias = bytes.substr(kAliasLengthBytes, length[0] | size_t(length[1]) << 16);
    if (!alias.starts_with(kOwnAliasMark)) return {};
    return FolderSpec(alias.c_str() + kOwnAliasMark.size());
}

// A document from elsewhere can name any path, but it doesn't know this.
std::optional<int32_t> inode_of_folder(const FolderSpec& folder) {
    struct stat status;
    if (!folder.is_absolute() || ::stat(folder.c_str(), &status) || !S_ISDIR(status.st_mode)) return {};
    return int32_t(status.st_ino);
}

std::string last_component(const std::string& path, const char* separators) {
    const std::string name = path.substr(path.find_last_of(separators) + 1);
    return name == "." || name == ".." ? std::string() : name;
}

}  // namespace

void XFile::SaveRecord(bool reload, bool force) {
    if (!keeps_records_ && !force) return;
    FILEDESC record;
    const bool is_stored = (reload || !state_.isNew) && state_.descriptor != kNotStored &&
                           LoadOther(tags().descriptor, uint16_t(state_.descriptor), 0, &record);
    if (state_.set == kMovieFiles) {
        state_.descriptor = 0, record.path = 0;
    } else if (!is_stored) {
        record.path = GetNewOthersCmper(tags().name, 1, 0xFFFF, false);
        const uint16_t number = GetNewOthersCmper(tags().descriptor, 1, 0xFFFE, false);
        if (!record.path || !number) return;
        state_.descriptor = int16_t(number);
    }
    state_.isNew = false;
    record.version = FILEDESC().version;
    SavePath(record);
    SaveOther(tags().descriptor, uint16_t(state_.descriptor), 0, &record);
}

// Beside an alias of ours the name is as the machine has it, else in the letters of documents.
void XFile::SavePath(FILEDESC& record) const {
    record.pathKind = FILEDESC::kNameAndAlias;
    std::error_code ignored;
    const FolderSpec folder = std::filesystem::absolute(state_.file.GetFullPath(), ignored).parent_path();
    if (const auto inode = inode_of_folder(folder)) {
        record.volume = 0, record.directory = *inode;
        save_alias(tags().alias, record.path, folder);
    }
    SaveStringToOthers(tags().name, record.path, 0,
                       load_alias(tags().alias, record.path) ? GetName() : ToDocumentText(GetName()));
}

bool XFile::LoadRecord(bool search) {
    FILEDESC record;
    const bool is_stored = !state_.isNew && state_.descriptor != kNotStored &&
                           LoadOther(tags().descriptor, uint16_t(state_.descriptor), 0, &record);
    if (is_stored) LoadPath(record);
    if (state_.embedded) {
        state_.missing = !LoadGraphic(state_.embedded);
        if (search) GetFileType();
        return !state_.missing;
    }
    if (is_stored && search) FindFile();
    return is_stored;
}

void XFile::LoadPath(const FILEDESC& record) {
    if (record.pathKind != FILEDESC::kNameOnly && record.pathKind != FILEDESC::kNameAndAlias) return;
    const std::string stored = LoadStringFromOthers(tags().name, record.path, 0);
    const std::optional<FolderSpec> folder =
        record.pathKind == FILEDESC::kNameAndAlias ? load_alias(tags().alias, record.path) : std::nullopt;
    const std::string name =
        folder ? last_component(stored, "/") : last_component(FromDocumentText(stored), "/\\:");
    state_.file.Clear();
    if (name.empty()) return;
    state_.file.SetFSSpec(folder && inode_of_folder(*folder) == record.directory ? *folder : FolderSpec(),
                          name);
}

void XFile::DeleteRecord() {
    FILEDESC record;
    if (state_.isNew || !keeps_records_ ||
        !LoadOther(tags().descriptor, uint16_t(state_.descriptor), 0, &record))
        return;
    for (const int16_t tag : {tags().name, tags().alias, tags().cache})
        DeleteOthersMultiple(tag, record.path);
    DeleteOthersMultiple(tags().descriptor, uint16_t(state_.descriptor));
}

bool XFile::IsMissing() {
    LoadRecord(true);
    return state_.missing;
}

bool XFile::FindFile() {
    FolderSpec stored, of_document, of_music, of_libraries;
    state_.file.GetInitialFolder(stored);
    ORVENA_DOCUMENT(CurrOrvenaDocClass::CurrentOrvenaDocument).file.GetInitialFolder(of_document);
    GetInitialFolder(of_music, kMusicFolder, true);
    GetInitialFolder(of_libraries, kLibrariesFolder, true);

    const ORVENAFILE before = state_.file;
    for (const FolderSpec& folder : {stored, of_document, of_music, of_libraries}) {
        state_.file.SetFSSpec(before.IsSpecified(true) ? folder : FolderSpec(), before.CopyFileName());
        state_.missing = !GetFileType();
        if (!state_.missing) return true;
    }
    state_.file = before;
    return false;
}

bool XFile::GetFileType() {
    ORVENAFILE file = source();
    if (!file.OrvenaFileExists()) return false;
    if (!state_.embedded) SetOrvenaFileInfoFromFSSpec(file, file.GetFullPath(), true, 0, 0);
    if (file.OpenOrvenaFile(EFILE_READ)) return false;
    // What sounds and movies hold is for the devices to say.
    EFILE_TYPE kind = kUnknownFile;
    const bool is_known = state_.set != kGraphicFiles || IdentifyOrvenaFile(file, kind) == 0;
    state_.file.kind = kind, state_.file.type = file.type, state_.file.creator = file.creator;
    return is_known;
}

bool MovieFileDescRecordExists() { return ExistOther(kFileReferenceTags[kMovieFiles].descriptor, 0); }

bool MovieFileDataExists() {
    const FileReferenceTags& tags = kFileReferenceTags[kMovieFiles];
    return ExistOther(tags.descriptor, 0) || ExistOther(tags.name, 0) || ExistOther(tags.alias, 0);
}
