#pragma once

#include <cstddef>
#include <span>
#include <string>
#include <vector>

#include "engine/records/points.h"
#include "engine/records/rectangles.h"
#include "platform/drawing/images.h"

// The contents of a picture file, ready to be drawn. Of an EPS file the preview shows, and its program is
// kept for PostScript. What can't be shown is a frame with the picture's name.
class Picture {
public:
    Picture(std::span<const std::byte> file, std::string name);

    const platform::Image& image() const { return image_; }  // empty when there is nothing to show
    const std::vector<std::byte>& postscript() const { return postscript_; }
    // Of the image at its own resolution; an inch square without one.
    EPOINT size() const;

    // Stretched into a place of the document.
    void draw(const EFRECT& place) const;

private:
    void read_eps_with_preview(std::span<const std::byte> file);
    void draw_placeholder(const EFRECT& place) const;

    std::string name_;
    platform::Image image_;
    std::vector<std::byte> postscript_;
};
