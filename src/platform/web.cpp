#include "platform/web.h"

#include <QDesktopServices>
#include <QFileInfo>
#include <QMimeDatabase>
#include <QUrl>

#include "platform/files/files.h"
#include "platform/texts.h"
#include "platform/windows/alerts.h"
#include "texts/10192-help.h"
#include "texts/304-messages.h"

namespace platform {

std::function<bool(const std::string&)> address_opener;

namespace {

std::string words(int32_t id) { return std::string(text(id >> 16, id & 0xFFFF)); }

bool hand_to_desktop(const QUrl& url) {
    if (address_opener) return address_opener(url.toString(QUrl::FullyEncoded).toStdString());
    return QDesktopServices::openUrl(url);
}

QFileInfo help_page(const std::string& name) {
    return QFileInfo(installed_data_folder() / "help" / (name + ".htm"));
}

QFileInfo contents_of_help() { return help_page(words(kHelpFileName) + "_csh"); }

}  // namespace

bool has_help() { return contents_of_help().isFile(); }

bool open_web_page(const std::string& address) {
    const QUrl url(QString::fromStdString(address), QUrl::TolerantMode);
    const QString scheme = url.scheme().toLower();
    if (!url.isValid() || (scheme != "http" && scheme != "https" && scheme != "mailto")) return false;
    return hand_to_desktop(url);
}

bool open_document(const FilePath& path) {
    const QFileInfo file(path);
    if (!file.isFile() || file.isExecutable()) return false;
    for (const auto told_by : {QMimeDatabase::MatchExtension, QMimeDatabase::MatchContent}) {
        const QMimeType kind = QMimeDatabase().mimeTypeForFile(file, told_by);
        if (kind.inherits("application/x-desktop") || kind.inherits("application/x-executable")) return false;
    }
    return hand_to_desktop(QUrl::fromLocalFile(file.canonicalFilePath()));
}

}  // namespace platform

using namespace platform;

bool OpenHelpItem(std::string_view name) {
    if (name.empty()) return false;
    QFileInfo page = help_page(std::string(name));
    if (!page.isFile()) page = contents_of_help();
    Alert missing;
    missing.text = words(kHelpNotFound);
    missing.kind = AlertKind::kCaution;
    if (!page.isFile() || !hand_to_desktop(QUrl::fromLocalFile(page.canonicalFilePath())))
        show_alert(missing);
    return true;
}
