#include "support/pictures.h"
#include "engine/graphics/picture.h"
#include "fuzz/reader.h"
#include "support/drawing.h"

namespace fuzz {

static void draw_picture(Bytes input, unsigned) {
    constexpr Bytes kMarksOfTiff = "IM";
    const bool is_tiff = !input.empty() && kMarksOfTiff.find(input[0]) != Bytes::npos;
    const support::Drawing drawing(100, 100);
    Picture(write_file("picture", input), is_tiff ? kTiffFile : kEpsFile)
        .draw(EFRECT(0.f, 100.f, 100.f, 0.f));
}

static Inputs pictures() {
    return {{"tiff", bytes_of(support::write_tiff(place("red.tif"), {255, 0, 0}))},
            {"eps", bytes_of(support::write_eps(place("box.eps"), "0 0 9 9 rectfill"))}};
}

const Readers kReaders{{"pictures", draw_picture, pictures}};

}  // namespace fuzz
