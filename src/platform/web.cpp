#include "platform/web.h"

#include <QDesktopServices>
#include <QFileInfo>
#include <QUrl>

#include "platform/files/files.h"
#include "platform/texts.h"
#include "platform/windows/alerts.h"

namespace platform {

std::function<bool(const std::string&)> address_opener;

namespace {

constexpr int32_t kHelpFileName = text_id(10192, 5);
constexpr int32_t kNoHelp = text_id(304, 115);

std::string words(int32_t id) { return std::string(text(id >> 16, id & 0xFFFF)); }

bool hand_to_desktop(const QUrl& url) {
    if (address_opener) return address_opener(url.toString(QUrl::FullyEncoded).toStdString());
    return QDesktopServices::openUrl(url);
}

QFileInfo help_pages() {
    return QFileInfo(installed_data_folder() / "help" / (words(kHelpFileName) + "_csh.htm"));
}

bool open_help_page(std::string_view name) {
    const QFileInfo page = help_pages();
    if (!page.isFile()) return false;
    QUrl url = QUrl::fromLocalFile(page.canonicalFilePath());
    url.setFragment(QString::fromUtf8(name.data(), qsizetype(name.size())));
    return hand_to_desktop(url);
}

}  // namespace

bool has_help() { return help_pages().isFile(); }

bool open_web_page(const std::string& address) {
    const QUrl url(QString::fromStdString(address), QUrl::TolerantMode);
    const QString scheme = url.scheme().toLower();
    if (!url.isValid() || (scheme != "http" && scheme != "https" && scheme != "mailto")) return false;
    return hand_to_desktop(url);
}

}  // namespace platform

using namespace platform;

bool OpenHelpItem(std::string_view name) {
    if (name.empty()) return false;
    Alert missing;
    missing.text = words(kNoHelp);
    missing.kind = AlertKind::kCaution;
    if (!open_help_page(name)) show_alert(missing);
    return true;
}
