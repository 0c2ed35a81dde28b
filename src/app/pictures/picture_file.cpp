#include "app/pictures/picture_file.h"

#include <algorithm>
#include <list>

#include "app/shell/current_view.h"
#include "app/shell/music_view.h"
#include "app/shell/notices.h"
#include "engine/files/references/xfile.h"
#include "engine/graphics/contexts/gstate.h"
#include "engine/graphics/picture.h"
#include "engine/records/placed_graphic.h"
#include "platform/event_loop.h"

namespace {

constexpr int64_t kMostMemory = int64_t{512} << 20;

// The last used one first.
std::list<std::shared_ptr<PictureFile>>& known_files() {
    static std::list<std::shared_ptr<PictureFile>> files;
    return files;
}

}  // namespace

std::unique_ptr<XFile> FileOfPicture(const TGRAPHIC& record) {
    return XFile::CreateXFileFromDescriptor(int16_t(record.fileRef), record.embedNumber, kGraphicFiles);
}

void forget_pictures(int16_t) {
    for (const std::shared_ptr<PictureFile>& file : known_files()) file->contents_.reset();
    std::erase_if(known_files(), PictureFile::is_unused);
}
static const Listener kForgetsPictures(notices::document_closes, Turn::kEngine, forget_pictures);

PictureFile::PictureFile(platform::FilePath path, const platform::FileIdentity& identity, EFILE_TYPE kind)
    : path_(std::move(path)), identity_(identity), kind_(kind) {}
PictureFile::~PictureFile() = default;

std::shared_ptr<PictureFile> PictureFile::Find(XFile& reference) {
    FSSpec path;
    if (reference.IsMissing() || reference.GetFSSpec(path, false)) return nullptr;
    const std::optional<platform::FileIdentity> identity = platform::identify_file(path);
    if (!identity) return nullptr;
    for (const std::shared_ptr<PictureFile>& file : known_files())
        if (file->path_ == path && file->identity_ == *identity) return file;
    return known_files().emplace_front(std::make_shared<PictureFile>(path, *identity, reference.kind()));
}

Picture& PictureFile::contents() {
    std::list<std::shared_ptr<PictureFile>>& files = known_files();
    files.splice(files.begin(), files, std::ranges::find(files, this, &std::shared_ptr<PictureFile>::get));
    if (!contents_) contents_ = coming_.valid() ? coming_.get() : std::make_unique<Picture>(path_, kind_);
    return *contents_;
}

bool PictureFile::has_come() {
    if (contents_) return true;
    if (coming_.valid()) return is_read_;
    is_read_ = false;
    coming_ = std::async(std::launch::async, [this] {
        auto picture = std::make_unique<Picture>(path_, kind_);
        is_read_ = true;
        platform::post([] { NewUpdateMusicView(uint16_t{kUpdateAllDocuments} | kReplay); });
        return picture;
    });
    return false;
}

bool PictureFile::Draw(const EFRECT& place) {
    if (kind_ == kPictFile && GState::CurGState.IsScreen() && !has_come()) return false;
    const bool shown = contents().draw(place);
    make_room();
    return shown;
}

// Never the last used one. Of the others the whole picture goes first, and what the screen shows of it stays
// as long as there is room. Those that nobody refers to any more go too, once they hold nothing.
void PictureFile::make_room() {
    int64_t wanted = 0, kept = 0;
    std::list<std::shared_ptr<PictureFile>>& files = known_files();
    for (const std::shared_ptr<PictureFile>& file : files) {
        if (!file->contents_) continue;
        wanted += file->contents_->memory();
        if (wanted <= kMostMemory || file == files.front()) continue;
        file->contents_->drop_whole();
        kept += file->contents_->memory();
        if (kept > kMostMemory) file->contents_.reset();
    }
    std::erase_if(files, [](const auto& file) { return !file->contents_ && is_unused(file); });
}
