#include "app/pictures/placing.h"

#include "app/pictures/attachers.h"
#include "app/pictures/picture_file.h"
#include "engine/files/references/xfile.h"
#include "engine/graphics/picture.h"
#include "engine/records/tags.h"
#include "engine/score/attached/placed_graphics.h"
#include "engine/utility/message_box.h"
#include "engine/utility/texts/texts.h"
#include "texts/10226-pictures.h"

bool MakeGraphic(GraphicID& id, EHPOINT place, std::unique_ptr<XFile> file) {
    if (!file) file = XFile::CreateXFileFromOpenDialog(XFile::kOpenPictureDialog, true, true, kGraphicFiles);
    const std::shared_ptr<PictureFile> picture = file ? PictureFile::Find(*file) : nullptr;
    const EPOINT size = picture ? picture->contents().size() : EPOINT();
    if (size.x <= 0 || size.y <= 0) {
        if (file) TmxMessageBox(nullptr, kNoteSign, kNotAPicture);
        return false;
    }

    TGRAPHIC record{.version = TGRAPHIC::kSized, .displayType = kGraphicOnOnePage, .savedFlag = 1};
    record.fileRef = uint16_t(file->descriptor());
    record.embedNumber = file->embedded();
    record.leftAlign = kNewGraphicAlignment;
    record.width = int16_t(size.x.value), record.height = int16_t(size.y.value);
    record.naturalWidth = uint16_t(record.width), record.naturalHeight = uint16_t(record.height);
    const bool on_page = id.kind == kPageGraphicTag;
    if (on_page) record.firstPage = record.lastPage = id.cmper;

    const ERECT corner = MakeAttacher(id, record)->DeviceRectToRect({place.v, place.h, place.v, place.h});
    record.x = saturated<int16_t>(corner.left.value);
    // A page's pictures hang from their upper edge.
    record.y = saturated<int16_t>(corner.top.value - (on_page ? 0 : record.height));
    return CreateRecord(id, record);
}
