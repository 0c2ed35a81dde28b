#include "engine/graphics/fonts/font_annotation.h"
#include "fuzz/reader.h"

namespace fuzz {

static void read_annotation(Bytes input, unsigned choice) { FontAnnotation().Read(input, choice % 2); }

static Inputs annotations() {
    FontAnnotation annotation("Old Notes");
    annotation.characters[81] = {1, -2, 3, -4, 5, -6};
    return {{"one", annotation.Write()}};
}

const Readers kReaders{{"annotations", read_annotation, annotations}};

}  // namespace fuzz
