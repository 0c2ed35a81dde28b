#include "app/setup/web/reader_offer.h"

#include "app/dialogs/dialog_class.h"
#include "app/shell/commands/web_links.h"
#include "engine/utility/texts/texts.h"

bool OfferPdfReader() {
    const std::string address = HardGetString(text_id(10192, 6));
    return !address.empty() && KCTamsorDialog(10103).DoModal() && LaunchURL(address, true);
}
