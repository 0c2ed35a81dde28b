#pragma once

#include <atomic>
#include <future>
#include <memory>
#include <string>

#include "engine/records/file_kinds.h"
#include "engine/records/rectangles.h"
#include "platform/files/files.h"

class Picture;
class XFile;
struct TGRAPHIC;

// The file that a placed picture's record refers to.
std::unique_ptr<XFile> FileOfPicture(const TGRAPHIC& record);

// A picture file as it was when it was looked for. It is read when its contents are first needed, once for
// all pages and windows that show it, and also remembered when that fails.
class PictureFile {
public:
    // Null when the file is missing. The same object as long as the file stays as it is.
    static std::shared_ptr<PictureFile> Find(XFile& reference);

    PictureFile(platform::FilePath path, const platform::FileIdentity& identity, EFILE_TYPE kind);
    ~PictureFile();

    Picture& contents();  // good until the next picture is drawn
    // Of its contents; false when nothing can be shown. The oldest unused ones make room for it. The screen
    // doesn't wait for another program to read a file: views are painted again when it has.
    bool Draw(const EFRECT& place);

private:
    friend void forget_pictures(int16_t);
    static void make_room();
    bool has_come();
    // Nobody shows it. One that is being read stays until that has ended.
    static bool is_unused(const std::shared_ptr<PictureFile>& file) {
        return file.use_count() == 1 && (!file->coming_.valid() || file->is_read_);
    }

    const platform::FilePath path_;
    const platform::FileIdentity identity_;
    const EFILE_TYPE kind_;
    std::unique_ptr<Picture> contents_;
    std::atomic<bool> is_read_ = false;
    std::future<std::unique_ptr<Picture>> coming_;  // the last member: its thread uses the others
};
