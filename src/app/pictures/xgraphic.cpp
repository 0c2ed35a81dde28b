#include "app/pictures/xgraphic.h"

#include "app/documents/printing/print_manager.h"
#include "app/pictures/attachers.h"
#include "app/pictures/picture_file.h"
#include "engine/files/references/xfile.h"
#include "engine/graphics/contexts/bounds.h"
#include "engine/graphics/contexts/canvas_context.h"
#include "engine/graphics/contexts/gstate.h"
#include "engine/graphics/contexts/scaling.h"
#include "engine/graphics/display/display_list.h"
#include "engine/graphics/display/overlay.h"
#include "engine/graphics/picture.h"
#include "engine/reports/filing.h"
#include "engine/utility/texts/texts.h"
#include "texts/10229-placed-pictures.h"

namespace {

// Nothing shows on a page that is only recorded.
bool is_painted() { return !GState::CurGState.IsScreen() || HardContext().canvas().paints(); }

}  // namespace

XGraphic::XGraphic(const GraphicID& id, const TGRAPHIC& record) : id(id), record(record) {
    const auto reference = FileOfPicture(record);
    if (reference) {
        name_ = record.embedNumber ? HardGetString(kEmbeddedPicture) : reference->GetName();
        file_ = PictureFile::Find(*reference);
    }
    if (record.width && record.height) return;
    const EPOINT own = file_ ? file_->contents().size() : EPOINT();
    this->record.width = int16_t(own.x > 0 ? own.x.value : kOvpuPerInch.value);
    this->record.height = int16_t(own.y > 0 ? own.y.value : kOvpuPerInch.value);
}

bool XGraphic::Shows(const TGRAPHIC& other) const {
    return record.fileRef == other.fileRef && record.embedNumber == other.embedNumber;
}

bool XGraphic::Equivalent(const Report_Object& other) const {
    const auto* graphic = dynamic_cast<const XGraphic*>(&other);
    return graphic && graphic->id == id;
}

// It would hide what lies under it.
void XGraphic::Hilite(HILITE_TYPE type) const {
    Report_Object::Hilite(type == kHiliteFill ? kHiliteFrame : type);
}

void XGraphic::Draw() {
    const std::unique_ptr<Attacher> attacher = MakeAttacher(id, record);
    if (attacher->hidden && !GState::CurGState.IsScreen()) return;
    const ESCALING own(attacher->percent());
    const ERECT place = attacher->RectToEMURect(attacher->StoredRect(record));
    *this = Reported(*this, DLOBJ_GRAPHIC, kObjectAny, [&] {
        UpdateOrvenaObject(place.top, place.left, place.bottom, place.right);
        if (GState::CurGState.bounds_only) return;
        DISPLIST::AddToDisplayList(DLDATA_XGRAPHIC{place.left, place.bottom, place.right - place.left,
                                                   place.top - place.bottom, id});
        DrawGraphic(place);
    });
}

void XGraphic::DrawGraphic(const EFRECT& place) const {
    if (!is_painted()) return;
    const SuspendObjects counted;
    if (MakeAttacher(id, record)->hidden) return DrawPictureFrame(place, false);
    const uint16_t output = GState::CurGState.output_state;
    const bool printing = output & kOutputPrinting && !(output & kToPostScript);
    if (file_ && printing && !file_->contents().prepare_for_paper() && KCPrintManager::sManager)
        KCPrintManager::sManager->NotePoorPicture(name_);
    if (!file_ || !file_->Draw(place)) DrawPicturePlaceholder(name_, place);
}

EBOUNDRECT XGraphic::PlacedBounds() const {
    const std::unique_ptr<Attacher> attacher = MakeAttacher(id, record);
    const EHRECT device = attacher->RectToDeviceRect(attacher->StoredRect(record));
    const ESCALING page(100);
    return DeviceToOFIXRect(device);
}
