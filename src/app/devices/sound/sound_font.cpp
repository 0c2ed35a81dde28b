#include "app/devices/sound/sound_font.h"

#include "app/shell/life/preferences.h"
#include "app/shell/life/start_up.h"
#include "engine/utility/asks.h"
#include "engine/utility/files/file_types.h"
#include "engine/utility/texts/texts.h"
#include "platform/files/file_dialogs.h"
#include "texts/10254-sound-fonts.h"

namespace {

constexpr uint32_t kSoundFontEntryType = file_type("alis");
constexpr int16_t kSoundFontEntry = 128;

FSSpec selected_sound_font;  // empty until the first use
const StartUpStep kSoundFontIsChosenAnew(Stage::kSettings, [] { selected_sound_font.clear(); });

bool is_plain_file(const FSSpec& path) {
    std::error_code missing;
    return std::filesystem::is_regular_file(path, missing);
}

}  // namespace

const FSSpec& SoundFontSelect::GetSoundFontFileRep() {
    if (selected_sound_font.empty()) selected_sound_font = LoadSoundFontPrefAlias();
    if (selected_sound_font.empty()) SetToDefaultSoundFont();
    return selected_sound_font;
}

void SoundFontSelect::SetSoundFontFileRep(const FSSpec& file) { selected_sound_font = file; }

bool SoundFontSelect::SetSoundFontFileRep() {
    platform::FileQuestion question;
    question.title = HardGetString(kChooseSoundFontTitle);
    question.folder = GetSoundFontFileRep().parent_path();
    const platform::FileAnswer answer = platform::ask_for_files(question);
    if (!answer || !is_plain_file(answer.files.front())) return false;
    SetSoundFontFileRep(answer.files.front());
    return true;
}

bool SoundFontSelect::IsValidSoundFont() { return is_plain_file(GetSoundFontFileRep()); }

FSSpec SoundFontSelect::DefaultSoundFont() {
    FolderSpec folder;
    GetInitialFolder(folder, kComponentFilesFolder, true);
    return folder / "tamsorgm.sf2";
}

FSSpec LoadSoundFontPrefAlias() { return LoadPreferenceEntry(kSoundFontEntryType, kSoundFontEntry); }

bool SaveSoundFontPrefAlias(const FSSpec& file) {
    return SavePreferenceEntries({{kSoundFontEntryType, kSoundFontEntry, file.string()}});
}
