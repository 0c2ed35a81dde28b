#include "app/documents/file_dialogs.h"

#include <algorithm>

#include "app/shell/documents/document.h"
#include "app/shell/documents/document_window.h"
#include "engine/files/file_kind.h"
#include "engine/utility/asks.h"
#include "engine/utility/error_reports.h"
#include "engine/utility/files/file_dialogs.h"
#include "engine/utility/files/file_names.h"
#include "engine/utility/texts/texts.h"
#include "platform/files/file_dialogs.h"
#include "texts/10241-open-dialogs.h"

using Asks = platform::FileQuestion::Asks;

namespace {

// Each group of types; all of them together, where there are several, and that is shown first; all files.
void offer_for_opening(platform::FileQuestion& question, const std::vector<FileTypeInfo>& types) {
    question.choices = file_choices(types);
    if (question.choices.size() > 1) {
        std::vector<FileTypeInfo> together = types;
        for (FileTypeInfo& type : together) type.group = 0;
        question.choice = question.choices.size();
        question.choices.push_back(
            {GetFileDescriptionPString(kAllReadableFiles), file_choices(together).front().extensions});
    }
    question.choices.push_back({GetFileDescriptionPString(kAllFiles), {}});
}

std::vector<ORVENAFILE> ask_to_open(const platform::FileQuestion& question) {
    const platform::FileAnswer answer = platform::ask_for_files(question);
    std::vector<ORVENAFILE> files;
    for (const FSSpec& path : answer.files) {
        SetOrvenaFileInfoFromFSSpec(files.emplace_back(path), path, true, 0, 0);
        files.back().checkbox = !question.checkbox.empty() && !answer.checked;
    }
    return files;
}

EFILE_TYPE expected_kind(const std::vector<FileTypeInfo>& types) {
    const uint32_t only = types.size() == 1 ? types.front().type : 0;
    return only == file_type("MooV") ? kMovieFile : only == file_type("TIFF") ? kTiffFile : kNoFileKind;
}

// "Op. 5" has no extension to lose: only those of the program's own files go.
std::string without_extension(std::string name, const std::vector<FileTypeInfo>& formats) {
    std::vector<std::string> known;
    for (const uint32_t documents : {file_type("TMX3"), file_type("OXF3"), file_type("TEXT")})
        for (const std::string& extension : extensions_of({0, 0, documents, 0, 0}))
            known.push_back(extension);
    for (const FileTypeInfo& format : formats)
        for (const std::string& extension : extensions_of(format)) known.push_back(extension);
    const auto is_there = [&](const std::string& extension) {
        return ExtensionsMatch(FindExtensionAsOSType(name), FindExtensionAsOSType("name." + extension));
    };
    if (std::ranges::any_of(known, is_there)) DeleteExtension(name);
    return name;
}

}  // namespace

std::vector<ORVENAFILE> AskForDocuments(bool templates) {
    platform::FileQuestion question;
    question.asks = Asks::kFiles;
    question.title = HardGetString(templates ? kOpenTemplateTitle : kOpenTitle);
    GetInitialFolder(question.folder, templates ? kTemplatesFolder : kMusicFolder, true);
    std::vector<FileTypeInfo> types{{1, 1, file_type("TMX3"), 0, 0}};
    if (!templates) types.push_back({3, 3, file_type("Midi"), 0, 0});
    offer_for_opening(question, types);
    return ask_to_open(question);
}

bool AskWhereToSave(ORVENAFILE& file, const std::vector<FileTypeInfo>& formats, const FolderSpec& folder,
                    const std::string& title) {
    platform::FileQuestion question;
    question.asks = Asks::kNewFile;
    question.title = title;
    question.folder = folder;
    for (const FileTypeInfo& format : formats)
        question.choices.push_back({GetFileDescriptionPString(format), extensions_of(format)});
    question.name = without_extension(file.CopyFileName(), formats);
    if (const auto& extensions = question.choices.front().extensions;
        !question.name.empty() && !extensions.empty())
        question.name += '.' + extensions.front();

    const platform::FileAnswer answer = platform::ask_for_files(question);
    if (!answer) return false;
    const FileTypeInfo& chosen = formats[answer.choice < formats.size() ? answer.choice : 0];
    return SetOrvenaFileInfoFromFSSpec(file, answer.files.front(), false, chosen.creator, chosen.type);
}

bool doTamsorFileOpenDlg(std::vector<ORVENAFILE>& files, int32_t dialog, const OpenDialogOptions& options) {
    UFileDlgInfo info;
    if (!info.Load(dialog)) return false;
    platform::FileQuestion question;
    question.asks = options.several ? Asks::kFiles : Asks::kFile;
    question.title = info.title();
    question.folder = options.folder;
    question.checkbox = options.checkbox;
    offer_for_opening(question, info.types());
    files = ask_to_open(question);
    for (ORVENAFILE& file : files)
        if (const ORVENA_ERROR error = VerifyOrvenaFile(file, expected_kind(info.types()))) {
            HardError(error, &file);
            return false;
        }
    return !files.empty();
}

bool TamsorFileOpenDlg(ORVENAFILE& file, int32_t dialog, const std::string& checkbox) {
    std::vector<ORVENAFILE> files;
    if (!doTamsorFileOpenDlg(files, dialog, {false, {}, checkbox})) return false;
    file = files.front();
    return true;
}

bool TamsorFileSaveDlg(ORVENAFILE& file, int32_t dialog, bool propose_name) {
    UFileDlgInfo info;
    if (!info.Load(dialog)) return false;
    std::vector<FileTypeInfo> formats = info.types();
    std::ranges::stable_partition(formats,
                                  [&](const FileTypeInfo& format) { return format.type == file.type; });

    ORVENAFILE asked = file;
    if (!propose_name)
        asked.ClearOrvenaFileName();
    else if (const DocumentWindow* top = GetTopDocumentWindow(); top && !file.IsSpecified(true))
        asked.SetFileName(top->document().GetDescriptor());
    FolderSpec folder;
    file.GetInitialFolder(folder);
    if (!AskWhereToSave(asked, formats, folder, info.title())) return false;
    file = asked;
    return true;
}
