#include "app/shell/commands/web_links.h"

#include "engine/utility/asks.h"
#include "engine/utility/files/ini_file.h"
#include "engine/utility/message_box.h"
#include "engine/utility/texts/texts.h"
#include "platform/web.h"
#include "texts/10110-links.h"
#include "texts/304-messages.h"

namespace {

std::string dealer_address(int32_t key, int32_t usual) {
    FolderSpec folder;
    if (!GetInitialFolder(folder, kComponentFilesFolder, true)) return HardGetString(usual);
    const Brightplay::INIFile dealer(Brightplay::HFile(folder, HardGetString(kDealerFile)));
    return dealer.ReadString(HardGetString(kDealerSection), HardGetString(key), HardGetString(usual)).str();
}

}  // namespace

bool LaunchURL(const std::string& address, bool show_error) {
    if (platform::open_web_page(address)) return true;
    if (show_error) TmxMessageBox(nullptr, kStopSign, kLinkNotOpened, address);
    return false;
}

std::string GetWebPageAddress() { return dealer_address(kDealerWebKey, kWebAddress); }
std::string GetDealerMailAddress() { return dealer_address(kDealerMailKey, kMailAddress); }
