#include "app/setup/web/reader_offer.h"

#include "app/dialogs/dialog_class.h"
#include "app/shell/commands/web_links.h"
#include "engine/utility/texts/texts.h"
#include "texts/10192-help.h"

bool OfferPdfReader() {
    const std::string address = HardGetString(kReaderAddress);
    return !address.empty() && KCTamsorDialog(10103).DoModal() && LaunchURL(address, true);
}
