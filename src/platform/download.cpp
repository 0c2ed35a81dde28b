#include "platform/download.h"

#include <QNetworkAccessManager>
#include <QNetworkProxy>
#include <QNetworkReply>
#include <QSslCertificate>
#include <QSslConfiguration>
#include <QSysInfo>
#include <QTimer>

#include "platform/event_loop.h"

namespace platform {

std::string added_certificate;

namespace {

constexpr int kMostRedirects = 5;

QUrl url_of(const std::string& address) { return {QString::fromStdString(address), QUrl::TolerantMode}; }

// The toolkit would read files too, and send a user's name.
bool may_be_fetched(const QUrl& url) {
    return url.isValid() && !url.host().isEmpty() && url.userInfo().isEmpty() &&
           (url.scheme() == "http" || url.scheme() == "https");
}

// The toolkit would take passwords for a proxy from the environment.
class SystemProxy : public QNetworkProxyFactory {
    QList<QNetworkProxy> queryProxy(const QNetworkProxyQuery& query) override {
        QList<QNetworkProxy> proxies = systemProxyForQuery(query);
        for (QNetworkProxy& proxy : proxies) proxy.setUser({}), proxy.setPassword({});
        return proxies;
    }
};

QNetworkRequest request_for(const QUrl& url) {
    QNetworkRequest request(url);
    request.setRawHeader("User-Agent", "Brightplay " + QSysInfo::prettyProductName().toUtf8());
    request.setRawHeader("Accept-Language", "*");         // else it tells the person's
    request.setRawHeader("Accept-Encoding", "identity");  // what comes packed could unpack to anything
    for (const auto no :
         {QNetworkRequest::CookieLoadControlAttribute, QNetworkRequest::CookieSaveControlAttribute,
          QNetworkRequest::AuthenticationReuseAttribute})
        request.setAttribute(no, QNetworkRequest::Manual);
    request.setAttribute(QNetworkRequest::RedirectPolicyAttribute,
                         QNetworkRequest::UserVerifiedRedirectPolicy);
    request.setMaximumRedirectsAllowed(kMostRedirects);
    if (!added_certificate.empty()) {
        QSslConfiguration trust = request.sslConfiguration();
        trust.addCaCertificates(QSslCertificate::fromData(QByteArray::fromStdString(added_certificate)));
        request.setSslConfiguration(trust);
    }
    return request;
}

}  // namespace

struct Download::Inside : std::enable_shared_from_this<Inside> {
    void start(const Task& task);
    void take();
    void follow(const QUrl& next);
    void finish();
    void tell(std::optional<std::string> answer);

    std::function<void(std::optional<std::string>)> ended;
    std::function<void(int)> progress;
    QNetworkAccessManager manager;
    QTimer patience;
    QNetworkReply* reply = nullptr;  // the manager's
    QUrl url;                        // where the last redirect led
    std::string bytes;
    std::size_t most_bytes = 0;
};

void Download::Inside::start(const Task& task) {
    url = url_of(task.address);
    if (!may_be_fetched(url)) return tell({});
    most_bytes = task.most_bytes;
    manager.setProxyFactory(new SystemProxy);  // becomes the manager's
    reply = manager.get(request_for(url));
    reply->setReadBufferSize(qint64(most_bytes) + 1);
    QObject::connect(reply, &QNetworkReply::redirected, [this](const QUrl& next) { follow(next); });
    QObject::connect(reply, &QNetworkReply::readyRead, [this] { take(); });
    QObject::connect(reply, &QNetworkReply::finished, [this] { finish(); });
    QObject::connect(&patience, &QTimer::timeout, reply, &QNetworkReply::abort);
    patience.setSingleShot(true);
    patience.start(task.most_time);
}

void Download::Inside::follow(const QUrl& next) {
    const bool less_safe = url.scheme() == "https" && next.scheme() != "https";
    if (!may_be_fetched(next) || less_safe) return reply->abort();
    url = next;
    emit reply->redirectAllowed();
}

void Download::Inside::take() {
    bytes += reply->readAll().toStdString();
    if (bytes.size() > most_bytes) return reply->abort();
    const qint64 length = reply->header(QNetworkRequest::ContentLengthHeader).toLongLong();
    if (progress && length > 0) progress(int(qint64(bytes.size()) * 100 / length));
}

void Download::Inside::finish() {
    patience.stop();
    const int status = reply->attribute(QNetworkRequest::HttpStatusCodeAttribute).toInt();
    const QVariant length = reply->header(QNetworkRequest::ContentLengthHeader);
    const bool whole = !length.isValid() || length.toULongLong() == bytes.size();
    const bool good = reply->error() == QNetworkReply::NoError && status / 100 == 2 && whole &&
                      !reply->hasRawHeader("Content-Encoding");
    tell(good ? std::optional(std::move(bytes)) : std::nullopt);
}

// From the loop: whoever hears it may destroy the download.
void Download::Inside::tell(std::optional<std::string> answer) {
    post([self = weak_from_this(), answer = std::move(answer)] {
        if (const auto inside = self.lock()) inside->ended(answer);
    });
}

Download::Download(const Task& task, std::function<void(std::optional<std::string>)> ended,
                   std::function<void(int)> progress)
    : inside_(std::make_shared<Inside>()) {
    inside_->ended = std::move(ended);
    inside_->progress = std::move(progress);
    inside_->start(task);
}

Download::~Download() {
    if (inside_->reply) inside_->reply->disconnect();
}

std::string host_of_safe_address(const std::string& address) {
    const QUrl url = url_of(address);
    return may_be_fetched(url) && url.scheme() == "https" ? url.host(QUrl::FullyEncoded).toStdString() : "";
}

}  // namespace platform
