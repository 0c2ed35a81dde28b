#include "app/pictures/editing/picture_names.h"

#include "engine/files/references/xfile.h"
#include "engine/utility/texts/texts.h"
#include "texts/10229-placed-pictures.h"

std::string NameOfPictureKind(EFILE_TYPE kind) {
    switch (kind) {
        case kTiffFile:
            return HardGetString(kPlacedTiff);
        case kEpsFile:
            return HardGetString(kPlacedEps);
        case kPictFile:
            return HardGetString(kPlacedPict);
        case kPostScriptFile:
            return HardGetString(kPlacedMetafile);
        default:
            return HardGetString(kPlacedPicture);
    }
}

std::string PathOfPicture(XFile& file) {
    return file.embedded() ? HardGetString(kEmbeddedPicture) : file.GetFullPath(false, false);
}
