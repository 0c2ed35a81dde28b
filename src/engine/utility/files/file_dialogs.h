#pragma once

#include <cstdint>
#include <string>
#include <vector>

#include "engine/records/file_kinds.h"
#include "engine/utility/files/file_types.h"

class ORVENAFILE;
namespace platform {
class Window;
struct FileChoice;
}  // namespace platform

// Asks for a file of one of the types. The answer names `file` and gives it creator and type; 0 for the type
// takes that of the contents. False when cancelled. An empty folder: where the last dialog ended.
bool DisplayGetFile(platform::Window* over, const std::vector<FileTypeInfo>& types, const FolderSpec& folder,
                    ORVENAFILE& file, uint32_t creator, uint32_t type);
// Asks where to save a file of this type.
bool DisplayPutFile(platform::Window* over, const std::string& name, const FolderSpec& folder,
                    ORVENAFILE& file, uint32_t creator, uint32_t type, const std::string& title);

// The same for a kind of the engine's own files. Kinds that can't be opened answer false at once; those that
// can't be saved are saved as MIDI files.
bool OrvenaOpenDlg(ORVENAFILE* file, EFILE_TYPE kind);
bool OrvenaSaveAsDlg(ORVENAFILE* file, EFILE_TYPE kind, bool offer_name);

// What the dialogs show for a type list: one choice for each group.
std::vector<platform::FileChoice> file_choices(const std::vector<FileTypeInfo>& types);

// The types of a dialog that resources/file_dialogs describes.
class UFileDlgInfo {
public:
    bool Load(int32_t number);  // false when there is none
    const std::string& title() const { return title_; }
    const std::vector<FileTypeInfo>& types() const { return types_; }
    // The first type; unchanged when nothing is loaded.
    void GetTypeInfo(uint32_t& type, uint32_t& creator) const;

private:
    std::string title_;
    std::vector<FileTypeInfo> types_;
};
