#include "app/documents/printing/eps_export.h"

#include <set>

#include "app/dialogs/dialog_class.h"
#include "app/documents/file_dialogs.h"
#include "app/shell/documents/document.h"
#include "app/shell/documents/document_window.h"
#include "engine/graphics/fonts/document_fonts.h"
#include "engine/libraries/definitions/font_uses.h"
#include "engine/postscript/fonts/standard_fonts.h"
#include "engine/postscript/score_pages.h"
#include "engine/utility/error_reports.h"
#include "engine/utility/texts/texts.h"
#include "texts/10014-who-saved-a-file.h"
#include "texts/10225-printed-labels.h"

namespace {

// The names of the fonts that the document uses and the machine lacks.
std::set<std::string> missing_fonts() {
    std::set<std::string> names;
    ChangeFontUses([&names](const FontUse& use) {
        const std::string name = GetOrvenaFontName(use.font.id);
        if (!name.empty() && GetAvailFontDataTypes(name) == 0) names.insert(name);
    });
    return names;
}

class MissingFontsDialog : public KCTamsorDialog {
public:
    explicit MissingFontsDialog(const std::set<std::string>& names)
        : KCTamsorDialog(29563), text_(HardGetString(kFontsReplacedInPrint) + "\n") {
        for (const std::string& name : names) text_ += "\n" + name;
    }
    bool OnInitDialog() override { return SetDlgItemText(kText, text_), true; }

private:
    static constexpr int16_t kText = 3;
    std::string text_;
};

}  // namespace

// A name without the sign gets the number at its end when there are several pages.
ORVENAFILE ExportGraphic::getOrvenaFile(int16_t page) const {
    constexpr std::string_view kNumber = "%d";
    std::string name = settings_.name;
    const std::string number = std::to_string(page);
    if (const size_t at = name.find(kNumber); at != name.npos)
        name.replace(at, kNumber.size(), number);
    else if (settings_.last_page > settings_.first_page)
        name.insert(name.size() - platform::FilePath(name).extension().string().size(), " " + number);
    ORVENAFILE file;
    file.SetFSSpec(settings_.folder, name);
    return file;
}

bool ExportGraphic::Export() {
    if (settings_.name.empty()) {
        ORVENAFILE file = GetTopDocumentWindow()->document().file();
        if (!TamsorFileSaveDlg(file, save_dialog(), true)) return false;
        settings_.folder = file.GetFullPath().parent_path();
        settings_.name = file.CopyFileName();
    }
    for (int16_t page = settings_.first_page; page <= settings_.last_page; ++page) {
        ORVENAFILE file = getOrvenaFile(page);
        if (const std::error_code error = write_page(file, page)) {
            file.system_error = system_error_number(error);
            HardError(kFileNotWritten, &file);
            return false;
        }
    }
    return true;
}

bool ExportEPS::Export() {
    if (const std::set<std::string> missing = missing_fonts(); !missing.empty())
        MissingFontsDialog(missing).DoModal();
    return ExportGraphic::Export();
}

std::error_code ExportEPS::write_page(const ORVENAFILE& to, int16_t page) {
    constexpr double kPoints = 1. / kOvpuPerPoint.value;
    const psPageInfo whole = with_page({}, page);
    platform::Rect box{0, 0, whole.page_width, whole.page_height};
    const ERECT* region = settings().region ? &*settings().region : nullptr;
    if (region)
        box = {region->left.value * kPoints, region->bottom.value * kPoints, region->right.value * kPoints,
               region->top.value * kPoints};
    PSOutFile file;
    file.create_psf(to.GetFullPath(), {.title = GetTopDocumentWindow()->document().GetDescriptor(),
                                       .creator = HardGetString(kFullEdition),
                                       .recipient = eps_.recipient,
                                       .creation_date = eps_.creation_date,
                                       .box = box,
                                       .eps_flags = uint16_t(eps_.flags | kEPS),
                                       .embed_fonts = eps_.embed_fonts});
    WriteScorePage(file, settings().list, page, whole, region);
    return file.close_psf();
}
