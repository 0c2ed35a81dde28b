#pragma once

#include <cstdint>

// Kinds of texts; raw texts are numbered for each kind.
enum TextKind : int16_t {
    kVerseText = 2001,
    kChorusText = 2002,
    kSectionText = 2003,
    kBlockText = 2004,
    kSmartShapeText = 2005,
    kExpressionText = 2006,
    kFileInfoText = 2007,
};
