#include "engine/postscript/placement.h"

#include <algorithm>
#include <cmath>

namespace {

constexpr double kOverlap = 72;
constexpr double kSliver = 2;  // sizes of paper are rounded, and so much needs no tile

// The tiles along one side of the page.
struct TiledSide {
    double paper, page;
    int count = 1;

    TiledSide(double paper, double page, bool tiled) : paper(paper), page(page) {
        constexpr double kMost = 100;
        if (tiled && page > paper + kSliver && step() > 0)
            count = int(std::clamp(std::ceil((page - kSliver - kOverlap) / step()), 1., kMost));
    }
    double step() const { return paper - kOverlap; }
    double covered() const { return (count - 1) * step() + paper; }
};

struct Tiles {
    explicit Tiles(const psPageInfo& i)
        : across(i.lengthwise ? i.paper_length : i.paper_width, i.page_width, i.tiled),
          down(i.lengthwise ? i.paper_width : i.paper_length, i.page_height, i.tiled) {}
    TiledSide across, down;
};

}  // namespace

int psPageInfo::tiles() const {
    const Tiles tiles(*this);
    return tiles.across.count * tiles.down.count;
}

// The first tile shows the upper left corner, and the page's upper edge lies on that of the tiles.
PSMove doTransformationPS(const psPageInfo& info, int tile) {
    const auto [across, down] = Tiles(info);
    const int column = tile % across.count, row = tile / across.count;
    PSMove move;
    move.dx = -column * across.step();
    move.dy = down.paper - info.page_height + row * down.step();
    if (info.centred) {
        move.dx += (across.covered() - info.page_width) / 2;
        move.dy -= (down.covered() - info.page_height) / 2;
    }
    if (info.lengthwise) {
        move.degrees = -90;
        move.dx -= across.paper;
    }
    return move;
}

platform::Rect box_on_paper(const psPageInfo& info) {
    const PSMove move = doTransformationPS(info, 0);
    const double right = move.dx + info.page_width, top = move.dy + info.page_height;
    if (info.lengthwise) return {move.dy, -right, top, -move.dx};
    return {move.dx, move.dy, right, top};
}
