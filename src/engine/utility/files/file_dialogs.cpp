#include "engine/utility/files/file_dialogs.h"

#include <algorithm>
#include <cstring>

#include "engine/utility/asks.h"
#include "engine/utility/files/file_object.h"
#include "engine/utility/files/notices.h"
#include "engine/utility/texts/texts.h"
#include "platform/files/file_dialogs.h"
#include "platform/files/resources.h"
#include "texts/10105-new-files.h"

namespace {

struct OwnKind {
    EFILE_TYPE kind;
    uint32_t type, older_type;  // both are opened; 0: none
    int title;                  // of the save dialog, in the text list; 0: can't be saved
};

constexpr int kSaveTitles = 10207;  // the text list
constexpr OwnKind kMidi = {kUnknownFile, file_type("Midi"), 0, 9};
constexpr OwnKind kOwnKinds[] = {
    {kDocumentFile, file_type("TMX3"), file_type("RVNA"), 2},
    {kPlaybackFile, file_type("PLY3"), file_type("TPLY"), 3},
    {kClipFile, file_type("TCP3"), 0, 4},
    {kLibraryFile, file_type("LIB3"), file_type("TQLB"), 5},
    {kTransportableFile, file_type("OXF3"), file_type("TEXT"), 6},
    {kTrackMapFile, file_type("TkM3"), file_type("TkMp"), 7},
    {kNotationFile, file_type("TQN3"), file_type("TQNF"), 8},
    {kDocumentWithoutEntries, file_type("????"), 0, 0},
    {kMidiFile, file_type("LSN3"), 0, 0},
};

const OwnKind* own_kind(EFILE_TYPE kind) {
    for (const OwnKind& own : kOwnKinds)
        if (own.kind == kind) return &own;
    return nullptr;
}

FolderSpec folder_of(EFILE_TYPE kind) {
    FolderSpec folder;
    if (kind != kLibraryFile || !GetInitialFolder(folder, kLibrariesFolder, true)) folder.clear();
    return folder;
}

}  // namespace

std::vector<platform::FileChoice> file_choices(const std::vector<FileTypeInfo>& types) {
    std::vector<platform::FileChoice> choices;
    for (size_t i = 0; i < types.size(); ++i) {
        if (i == 0 || types[i].group != types[i - 1].group)
            choices.push_back({GetFileDescriptionPString(types[i]), {}});
        std::vector<std::string>& known = choices.back().extensions;
        for (const std::string& extension : extensions_of(types[i]))
            if (std::find(known.begin(), known.end(), extension) == known.end()) known.push_back(extension);
    }
    return choices;
}

bool DisplayGetFile(platform::Window* over, const std::vector<FileTypeInfo>& types, const FolderSpec& folder,
                    ORVENAFILE& file, uint32_t creator, uint32_t type) {
    platform::FileQuestion question;
    question.over = over;
    question.folder = folder;
    question.choices = file_choices(types);
    const platform::FileAnswer answer = platform::ask_for_files(question);
    if (answer) SetOrvenaFileInfoFromFSSpec(file, answer.files.front(), type == 0, creator, type);
    return static_cast<bool>(answer);
}

bool DisplayPutFile(platform::Window* over, const std::string& name, const FolderSpec& folder,
                    ORVENAFILE& file, uint32_t creator, uint32_t type, const std::string& title) {
    platform::FileQuestion question;
    question.over = over;
    question.asks = platform::FileQuestion::Asks::kNewFile;
    question.title = title;
    question.folder = folder;
    question.name = name;
    question.choices = file_choices({{0, 0, type, creator, 0}});
    const platform::FileAnswer answer = platform::ask_for_files(question);
    if (answer) SetOrvenaFileInfoFromFSSpec(file, answer.files.front(), type == 0, creator, type);
    return static_cast<bool>(answer);
}

bool OrvenaOpenDlg(ORVENAFILE* file, EFILE_TYPE kind) {
    const OwnKind* own = own_kind(kind);
    if (!own) return false;
    std::vector<FileTypeInfo> types = {{0, 0, own->type, kProgramCreator, 0}};
    if (own->older_type) types.push_back({0, 0, own->older_type, 0, 0});
    return DisplayGetFile(nullptr, types, folder_of(kind), *file, kProgramCreator, 0);
}

bool OrvenaSaveAsDlg(ORVENAFILE* file, EFILE_TYPE kind, bool offer_name) {
    const OwnKind* own = own_kind(kind);
    if (!own || own->title == 0) own = &kMidi;
    const bool named = offer_name && file->IsSpecified(true);
    notices::save_dialog_is_open(true);
    const bool chosen =
        DisplayPutFile(nullptr, named ? file->CopyFileName() : HardGetString(kUntitledFile), folder_of(kind),
                       *file, kProgramCreator, own->type, HardGetString(text_id(kSaveTitles, own->title)));
    notices::save_dialog_is_open(false);
    return chosen;
}

bool UFileDlgInfo::Load(int32_t number) {
    std::string_view packed = platform::resource("file_dialogs", number);
    uint32_t count = 0;
    if (packed.empty()) return false;
    std::memcpy(&count, packed.data(), sizeof count);
    types_.resize(count);
    std::memcpy(types_.data(), packed.data() + sizeof count, count * sizeof types_[0]);
    title_ = packed.substr(sizeof count + count * sizeof types_[0]);
    return true;
}

void UFileDlgInfo::GetTypeInfo(uint32_t& type, uint32_t& creator) const {
    if (types_.empty()) return;
    type = types_.front().type;
    creator = types_.front().creator;
}
