#pragma once

#include <string>

#include "engine/records/file_kinds.h"

class XFile;

std::string NameOfPictureKind(EFILE_TYPE kind);
// Of a linked one as far as it is known; an embedded one has none.
std::string PathOfPicture(XFile& file);
