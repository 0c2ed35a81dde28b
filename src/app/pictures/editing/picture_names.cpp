#include "app/pictures/editing/picture_names.h"

#include "engine/files/references/xfile.h"
#include "engine/utility/texts/texts.h"

std::string NameOfPictureKind(EFILE_TYPE kind) {
    switch (kind) {
        case kTiffFile:
            return HardGetString(text_id(10229, 2));
        case kEpsFile:
            return HardGetString(text_id(10229, 3));
        case kPictFile:
            return HardGetString(text_id(10229, 4));
        case kPostScriptFile:
            return HardGetString(text_id(10229, 5));
        default:
            return HardGetString(text_id(10229, 1));
    }
}

std::string PathOfPicture(XFile& file) {
    return file.embedded() ? HardGetString(text_id(10229, 6)) : file.GetFullPath(false, false);
}
