#include "engine/files/asks.h"
#include "engine/files/references/xfile.h"
#include "engine/store/tables/graphics.h"
#include "engine/utility/error_reports.h"
#include "engine/utility/message_box.h"
#include "engine/utility/texts/texts.h"
#include "texts/10226-pictures.h"
#include "texts/29740-picture-files.h"

namespace {

bool is_picture(EFILE_TYPE kind) { return kind == kTiffFile || kind == kEpsFile || kind == kPictFile; }

int32_t dialog_to_save(EFILE_TYPE picture) {
    constexpr int32_t kSaveEps = 111, kSavePict = 112, kSaveTiff = 113;
    return picture == kEpsFile ? kSaveEps : picture == kPictFile ? kSavePict : kSaveTiff;
}

}  // namespace

std::unique_ptr<XFile> XFile::CreateXFileFromOpenDialog(int32_t dialog, bool keeps_records,
                                                        bool offer_embedding, OthersTagSet set) {
    auto file = std::make_unique<XFile>(kNotStored, true, uint16_t(0), EFILE_READ, dialog, 0, nullptr, set);
    file->keeps_records_ = keeps_records;
    return file->GetRecord(dialog != kOpenPictureDialog, offer_embedding, true) ? std::move(file) : nullptr;
}

bool XFile::GetRecord(bool any_kind, bool offer_embedding, bool propose_name) {
    ORVENAFILE chosen = state_.file;
    if (!state_.openDialog) {
        if (!TamsorFileSaveDlg(chosen, state_.saveDialog, propose_name)) return false;
        chosen.checkbox = false;
    } else if (!TamsorFileOpenDlg(chosen, state_.openDialog,
                                  offer_embedding ? HardGetString(kLinkToTheFile) : "")) {
        return false;
    } else if (!any_kind && !is_picture(chosen.kind)) {
        TmxMessageBox(nullptr, kNoteSign, kNotAPicture);
        return false;
    }
    Close();
    state_.file = chosen;
    state_.embedded = 0;
    state_.missing = false;
    if (chosen.checkbox) embed();
    SaveRecord(false, false);
    return true;
}

bool XFile::ChooseFile(bool offer_embedding) {
    if (state_.descriptor == kNotStored) return false;
    const int32_t usual = state_.set == kAudioFiles ? kOpenAudioDialog : kOpenPictureDialog;
    const auto chosen = CreateXFileFromOpenDialog(state_.openDialog ? state_.openDialog : usual, false,
                                                  offer_embedding, state_.set);
    if (!chosen) return false;
    Close();
    state_.file = chosen->state_.file;
    state_.embedded = chosen->state_.embedded;
    state_.missing = false;
    return true;
}

uint16_t XFile::SetEmbedded(bool wanted) {
    if (wanted == (state_.embedded != 0)) return state_.embedded;
    Close();
    if (wanted ? embed() : link()) SaveRecord(true, false);
    return state_.embedded;
}

bool XFile::embed() {
    state_.embedded = state_.file.OrvenaFileExists() ? CreateGraphic(state_.file) : uint16_t(0);
    if (!state_.embedded) TmxMessageBox(nullptr, kExclamationSign, kPictureNotEmbedded, GetName());
    return state_.embedded != 0;
}

bool XFile::link() {
    GetFileType();
    ORVENAFILE copy = source(), target = state_.file;
    if (!TamsorFileSaveDlg(target, dialog_to_save(kind()), target.IsSpecified(true))) return false;
    if (!CopyGraphicData(copy, target)) {
        HardError(kFileNotWritten, &target);
        return false;
    }
    state_.file = target;
    state_.embedded = 0;
    return true;
}
