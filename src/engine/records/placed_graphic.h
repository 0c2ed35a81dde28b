#pragma once

#include <cstdint>

// TGRAPHIC::displayType. One of the first four says which pages of its range show a picture.
enum GraphicDisplay : uint16_t {
    kGraphicOnOnePage = 0x0001,
    kGraphicOnEveryPage = 0x0002,
    kGraphicOnOddPages = 0x0004,
    kGraphicOnEvenPages = 0x0008,
    kGraphicPagesMask = 0x000F,
    kGraphicHidden = 0x0010,
};

// TGRAPHIC::leftAlign and rightAlign: from where on the page the place counts, and which point of the picture
// lies there.
enum GraphicAlignment : uint16_t {
    kGraphicFromLeft = 0x0001,
    kGraphicFromRight = 0x0002,
    kGraphicFromCentre = 0x0004,
    kGraphicFromTop = 0x0008,
    kGraphicFromBottom = 0x0010,
    kGraphicFromMiddle = 0x0020,
    kGraphicWithinMargins = 0x0040,
    kGraphicWithinEdges = 0x0080,
    kGraphicKeepsSize = 0x0100,  // on a reduced page; only in leftAlign

    kNewGraphicAlignment = kGraphicFromLeft | kGraphicFromTop | kGraphicWithinMargins | kGraphicKeepsSize,
};

// A picture on a page, in a measure or in a shape. Places and sizes are in OVPU, y upwards.
struct TGRAPHIC {
    static constexpr uint16_t kSized = 0x0100;

    uint16_t version = 0;           // kSized once the natural size is known
    int16_t x = 0, y = 0;           // left and bottom edge, before alignment
    int16_t width = 0, height = 0;  // 0: not known yet
    uint16_t fileRef = 0;           // the descriptor of its XFile
    uint16_t reserved = 0;
    uint16_t displayType = 0;
    uint16_t leftAlign = 0;
    int16_t firstPage = 0, lastPage = 0;  // 0: to the end
    uint16_t savedFlag = 0;
    uint16_t naturalWidth = 0, naturalHeight = 0;
    uint16_t rightAlign = 0;  // 0: right pages are like left ones
    int16_t rightX = 0, rightY = 0;
    uint16_t embedNumber = 0;    // of the document's copy; 0: linked to a file
    uint16_t reserved2[2] = {};  // stored in measures only

    bool operator==(const TGRAPHIC&) const = default;
};
static_assert(sizeof(TGRAPHIC) == 40);
