#pragma once

#include <cstddef>
#include <cstdint>
#include <span>
#include <string>
#include <vector>

#include "engine/graphics/eps_file.h"
#include "engine/records/file_kinds.h"
#include "engine/records/points.h"
#include "engine/records/rectangles.h"
#include "platform/drawing/images.h"
#include "platform/files/files.h"

// The contents of a picture file, ready to be drawn. Of an EPS file the preview shows; its program runs only
// for paper, and PostScript takes it as it is.
class Picture {
public:
    Picture() = default;  // of a file that can't be read
    Picture(const platform::FilePath& path, EFILE_TYPE kind);
    Picture(const Picture&) = delete;
    Picture& operator=(const Picture&) = delete;

    const platform::Image& image() const;        // empty when there is nothing to show
    const EpsFile& eps() const { return eps_; }  // without a program for any other file
    // In OVPU, as its file tells it; 0 when that can't be read.
    EPOINT size() const { return size_; }
    // What it takes up, with all reduced copies.
    int64_t memory() const;
    // Leaves the reduced copies that the screen has used. The whole is read again when it is needed; what
    // other programs have to read stays.
    void drop_whole();

    // Has the program of an EPS file draw what paper gets from now on. False when that fails: its preview
    // prints.
    bool prepare_for_paper();

    // Stretched into a place of the document: with all its dots on paper, as many as show on the screen.
    // False when there is nothing to show.
    bool draw(const EFRECT& place) const;

private:
    const platform::Image& reduced_to(int width) const;
    const platform::Image& fitted_to(int width, int height) const;

    std::string file_;  // of EPS only
    EpsFile eps_;
    mutable platform::Image image_;
    platform::Image printed_;
    platform::FilePath path_;  // where the image can be read again
    bool has_run_ = false;
    EPOINT size_;

    // Copies for the screen, made when they are needed.
    int width_ = 0, height_ = 0;  // of the whole
    mutable std::vector<platform::Image> halves_;
    mutable platform::Image fitted_;
    mutable int last_width_ = 0, last_height_ = 0;  // it was painted in
};

void DrawPictureFrame(const EFRECT& place, bool fill);
// Stands for a picture that can't be shown: a frame with its name.
void DrawPicturePlaceholder(const std::string& name, const EFRECT& place);
